/*
 * Checks how reports and their tables are written to records, read back at several versions and
 * converted from older blocks, and when a report tells that its content changed. The fixture makes
 * reports inside the project and loose tables with the same columns in all their lists. Most tests
 * then write at a version, read at that same version and compare the column codes that are left.
 * Versions differ in the columns and item kinds they know, so the numbers in the case tables are
 * the file format's rules.
 */
#include "Model/Reports/Report.h"

#include "Model/Base/RecordTest.h"

#include <chrono>
#include <cstring>
#include <string>

namespace Model::Reports {
namespace {

using namespace Base;
using Core::Types::String;
using Codes = ReportCode::List;

// Keeps the order of the list, so a comparison also finds columns that changed places. Works for
// both shown columns and sorting columns, as both have a code.
template <typename Column>
Codes GetCodes(const DocumentNodeList<Column>& columns) {
    Codes codes;
    for (const Column* const column : columns)
        codes.Add(column->code.Get());
    return codes;
}

class ReportTest : public RecordTest {
protected:
    // The project owns the report, and the reference stays good for as long as the report is in
    // its list.
    Report& Add() { return *project->reports.Append(std::make_unique<Report>(project.get())); }
    ReportTable& AddTable(Report& report) {
        return *report.tables.Append(std::make_unique<ReportTable>(project.get()));
    }
    /// With these columns everywhere.
    std::unique_ptr<ReportTable> CreateTable(const Codes& itemKinds, const Codes& columns) {
        auto table = std::make_unique<ReportTable>(project.get());
        table->itemKinds.Store(itemKinds);
        table->groupingColumns.Store(columns);
        table->filterColumns.Store(columns);
        for (const uint32_t code : columns) {
            table->columns.Append(std::make_unique<ReportColumn>(project.get(), code));
            table->sortingColumns.Append(std::make_unique<ReportSortingColumn>(project.get(), code));
        }
        return table;
    }
};

// Overwrites each count in a record with 0xFFFFFFFF, about 4 billion. Reading has to refuse such a
// record, and do so quickly instead of first making room or looping for that many entries. The
// sizes pin the format: the places below are right only while an empty report takes 75 bytes and
// an empty table 46.
TEST_F(ReportTest, NoCountIsBelieved) {
    Report& report = Add();
    EXPECT_EQ(Write(report).size(), 75u);
    ReportTable& table = AddTable(report);
    EXPECT_EQ(Write(table).size(), 46u);
    const Bytes record = Write(report);
    const auto start = std::chrono::steady_clock::now();
    // The tables; item kinds, columns, grouping, sorting and filter columns.
    for (const size_t place : {71, 93, 97, 101, 105, 109}) {
        Bytes damaged = record;
        std::memset(&damaged[place], 0xFF, 4);
        EXPECT_FALSE(Read<Report>(damaged)) << place;
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
    // One column adds 26 bytes. With it the record has a list within a list when it is cut at
    // different lengths below.
    table.columns.Append(std::make_unique<ReportColumn>(project.get(), 5));
    EXPECT_EQ(Write(table).size(), 46u + 26u);
    ExpectOnlyWholeRecords(report);
}

// Each old block turns into a report with one or more tables, whose first table is compared in
// detail.
TEST_F(ReportTest, OldReportsBecomeTables) {
    const struct {
        const char* block;
        std::vector<std::pair<const char*, uint32_t>> values;
        size_t tables;
        Codes columns, sortingColumns, filterColumns;
    } cases[] = {
        {"EquipmentReport", {}, 8, {0xF000, 2, 0x10006, 5, 6}, {2}, {}},
        {"EquipmentReport",
         {{"IncludeFixtures", 0},
          {"IncludeFilters", 0},
          {"IncludeGobos", 0},
          {"IncludeAccessories", 0},
          {"IncludeTrusses", 0}},
         3,
         {0xF000, 1, 2, 5, 6},
         {2},
         {}},
        {"FixturesReport",
         {{"SortKey", 3}},
         1,
         {0x10001, 0x10002, 2, 0x10009, 0x10003, 0x10004, 4, 0x10007, 0x1000D, 0x10008},
         {0x10004, 0x10002},
         {}},
        {"FixturesReport",
         {{"SortKey", 7}, {"WithNotesOnly", 1}},
         1,
         {0x10001, 0x10002, 2, 0x1000B, 0x10009, 0x10003, 0x10004, 4, 0x10007, 0x1000D, 0x10008},
         {},
         {0x1000B}},
        {"FrameListsReport", {}, 1, {0x20001, 0x20002, 2}, {0x20002}, {}},
    };
    for (const auto& [name, values, tables, columns, sortingColumns, filterColumns] : cases) {
        SCOPED_TRACE(name);
        BlockTreeWriter block(name);
        block.AddText("Name", U"Mine");
        block.AddText("OthersText", U"Others");
        for (const auto& [key, value] : values)
            block.Add<uint32_t>(key, value);
        const auto report = ReadBlock<Report>(block);
        ASSERT_TRUE(report);
        EXPECT_EQ(report->name.Get(), U"Mine");
        ASSERT_EQ(report->tables.GetCount(), tables);
        const ReportTable& first = *report->tables.At(0);
        EXPECT_EQ(GetCodes(first.columns), columns);
        EXPECT_EQ(GetCodes(first.sortingColumns), sortingColumns);
        EXPECT_EQ(first.filterColumns.Get(), filterColumns);
        // The text for others goes to the last table. The single tables of the other cases are
        // left out here.
        if (tables >= 3) {
            EXPECT_EQ(report->tables.GetLast()->text.Get(), U"Others");
        }
    }
    // A block of another name gives no report.
    EXPECT_FALSE(ReadBlock<Report>(BlockTreeWriter("Plot")));
}

// For each case, the version before the first one that writes the column has to drop it from all
// four lists, and the first has to keep it. Column 2 stays in both, so the count goes from 1 to 2.
TEST_F(ReportTest, VersionsGetTheColumnsThatTheyKnow) {
    const struct {
        uint32_t column;
        Codes itemKinds;
        uint32_t first; ///< That writes it.
    } cases[] = {
        {0x10003, {0x40000}, 2024000017},
        {0x10010, {0x10000}, 2024000014},
        {0x10001, {0x30000, 0x60000}, 2024000006},
        {0x10001, {0x60000, 0x30000}, 2024000009},
        {0x10001, {0x80000}, 2021000025},
        {0x1000E, {0x90000}, 2022000012},
        {6, {0x60000}, 2022000008},
        {6, {0x90000}, 2020000003},
        {0x1000D, {0x10000}, 2021000025},
        {0x10003, {0x50000}, 2021000025},
        {0x10003, {0x50000, 0x10000}, 2020000003},
    };
    for (const auto& [column, itemKinds, first] : cases) {
        SCOPED_TRACE(column);
        const auto table = CreateTable(itemKinds, {2, column});
        for (const uint32_t version : {first - 1, first}) {
            // 2020000003 is the oldest version tried, so cases that start there are checked in
            // that version alone.
            if (version < 2020000003)
                continue;
            SCOPED_TRACE(version);
            const auto copy = Read<ReportTable>(Write(*table, version), version);
            ASSERT_TRUE(copy);
            const uint32_t count = version < first ? 1 : 2;
            EXPECT_EQ(copy->columns.GetCount(), count);
            EXPECT_EQ(copy->sortingColumns.GetCount(), count);
            EXPECT_EQ(copy->groupingColumns.Get().GetCount(), count);
            EXPECT_EQ(copy->filterColumns.Get().GetCount(), count);
        }
    }
    const auto newest = CreateTable({0xA0000}, {});
    // Versions may lack an item kind as well as a column; the table is then read without it.
    EXPECT_TRUE(Read<ReportTable>(Write(*newest, 2022000011), 2022000011)->itemKinds.Get().IsEmpty());
}

// Column 0x10007 became 0x10007 and 0x1000D, but the lists did not change in the same version. A
// split adds one to the three codes stored: the filter is split up to 2021000024, sorting up to
// 2021000023 and shown columns only in 2021000022, while grouping stays at three.
TEST_F(ReportTest, OneColumnWasSplitInTwo) {
    const auto table = CreateTable({0x10000}, {0xF000, 0x10007, 5});
    const Codes split = {0x10007, 0x1000D, 5};
    for (const auto& [version, isSplitInFilter, isSplitInColumns, isSplitInSorting] :
         {std::tuple(2021000022u, true, true, true),
          {2021000023u, true, false, true},
          {2021000024u, true, false, false},
          {2021000025u, false, false, false}}) {
        SCOPED_TRACE(version);
        const auto copy = Read<ReportTable>(Write(*table, version), version);
        ASSERT_TRUE(copy);
        EXPECT_EQ(copy->filterColumns.Get().GetCount(), 3u + isSplitInFilter);
        EXPECT_EQ(copy->groupingColumns.Get().GetCount(), 3u);
        EXPECT_EQ(copy->columns.GetCount(), 3u + isSplitInColumns);
        // Sorting comes back without 0xF000, so it has two codes, or three when split.
        EXPECT_EQ(GetCodes(copy->sortingColumns), isSplitInSorting ? split : (Codes{0x10007, 5}));
    }
}

TEST_F(ReportTest, ReportsSayWhenTheirContentChanges) {
    class Observed : public Report {
    public:
        using Report::Report;
        void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override {
            // The report's own handling comes first, and may itself send ContentChanged through
            // this override, which then counts it.
            Report::PropertyChanged(propertyId, flags);
            changes += propertyId == ContentChanged;
        }
        int changes = 0;
    };
    auto& report =
        static_cast<Observed&>(*project->reports.Append(std::make_unique<Observed>(project.get())));
    ReportTable& table = AddTable(report);
    ReportColumn& column = *table.columns.Append(std::make_unique<ReportColumn>(project.get()));
    const struct {
        // A new name, item kind or title changes the content once. A new index or column code
        // gives no notice here.
        std::function<void()> change;
        int notices;
    } cases[] = {
        {[&] { report.index.Set(1, false); }, 0},
        {[&] { report.name.Set(U"Lamps", false); }, 1},
        {[&] { table.itemKinds.Set({ReportCode::Gobos}, false); }, 1},
        {[&] { column.code.Set(2, false); }, 0},
        {[&] { column.title.Set(U"Model", false); }, 1},
    };
    for (const auto& [change, notices] : cases) {
        // Adding the table and the column may have been counted already, and so has the case
        // before.
        report.changes = 0;
        change();
        EXPECT_EQ(report.changes, notices) << &change - &cases[0].change;
    }
}

} // namespace
} // namespace Model::Reports
