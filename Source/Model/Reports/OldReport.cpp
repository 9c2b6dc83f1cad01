/*
 * Translates the settings of old reports into tables of a `Report`. Settings come either from a
 * binary stream or from a block tree; for equipment and fixtures, both readers fill the same
 * structure and hand it to a common function, so the resulting tables follow the same rules. Every
 * table is finally built by `AddTable`. The stream has no names, so its values must be read in
 * exactly the stored order, including those that aren't used.
 */
#include "Model/Reports/OldReport.h"

#include "Model/Reports/Report.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <set>
#include <utility>

namespace Model::Reports {

using Core::IO::BlockTree;
using Core::IO::StreamReader;
using Core::Types::String;
using Reading = Base::ProjectDeserializationContext;
using Codes = ReportCode::List;

namespace {

// The lists are given by position in the tables below; those left out at the end stay empty. The
// order of the codes is the order in which they are added to the table.
struct TableDefinition {
    Codes itemKinds;
    Codes columns;
    Codes sortingColumns = {};
    Codes groupingColumns = {};
    Codes filterColumns = {};
};

// The table is filled before the report receives it, and nothing here is recorded for undo, since
// this is part of loading.
void AddTable(Report& report, const TableDefinition& definition, const String& text = U"") {
    Base::Project* const project = report.GetProject();
    auto table = std::make_unique<ReportTable>(project);
    table->itemKinds.Store(definition.itemKinds);
    for (const uint32_t code : definition.columns)
        table->columns.AppendWithoutUndo(std::make_unique<ReportColumn>(project, code));
    for (const uint32_t code : definition.sortingColumns)
        table->sortingColumns.AppendWithoutUndo(std::make_unique<ReportSortingColumn>(project, code));
    table->groupingColumns.Store(definition.groupingColumns);
    table->filterColumns.Store(definition.filterColumns);
    table->text.Store(text);
    report.tables.AppendWithoutUndo(std::move(table));
}

// Equipment

struct Section {
    bool isIncluded = true;
    String text;
};
/// Fixtures, filters, gobos, accessories, trusses, others.
using Sections = std::array<Section, 6>;

// The number before each definition is an index into the sections. The last section stands for
// three tables, which all carry its text: with only gobos and others included, the report gets 1 +
// 3 = 4 tables, and with everything included 8.
void AddEquipment(Report& report, const Sections& sections) {
    using namespace ReportCode;
    const std::pair<size_t, TableDefinition> tables[] = {
        {0, {{Fixtures}, {Unsortable, 2, 0x10006, 5, 6}, {2}}},
        {1, {{Filters}, {Unsortable, 2, 3}, {2, 3}}},
        {2, {{Gobos}, {Unsortable, 2, 3}, {2, 3}}},
        {3, {{Accessories}, {Unsortable, 2, 3}, {2, 3}}},
        {4, {{Trusses}, {Unsortable, 2, 5}, {2}}},
        {5, {{FirstOthers}, {Unsortable, 1, 2, 5, 6}, {2}}},
        {5, {{SecondOthers}, {Unsortable, 2, 0x1000E}, {2}}},
        {5, {{ThirdOthers}, {Unsortable, 1, 2, 5, 6}, {2}}},
    };
    for (const auto& [section, definition] : tables) {
        if (sections[section].isIncluded)
            AddTable(report, definition, sections[section].text);
    }
}

void ReadEquipment(const Reading& context, StreamReader& reader, Report& report) {
    constexpr uint32_t EndOfExtraText = 240000001;
    Sections sections;
    for (Section& section : sections) {
        section.isIncluded = reader.Read<bool>();
        // Older records hold one more string in front of the last section's text. It is read and
        // dropped, because otherwise it would be taken for the text and all that follows would be
        // read from the wrong place.
        if (&section == &sections.back() && context.version < EndOfExtraText)
            reader.ReadString();
        // The text is stored also for a section that isn't included, so it is read in any case.
        section.text = reader.ReadString();
    }
    AddEquipment(report, sections);
}

void ReadEquipment(Reading& context, const BlockTree& block, Report& report) {
    // In the order of `Sections`, as the index links them: 2 reads `IncludeGobos` and `GobosText`.
    const String names[] = {U"Fixtures", U"Filters", U"Gobos", U"Accessories", U"Trusses", U"Others"};
    Sections sections;
    for (size_t i = 0; i < sections.size(); ++i) {
        block.GetBool(context, U"Include" + names[i], sections[i].isIncluded);
        block.GetString(context, names[i] + U"Text", sections[i].text);
    }
    AddEquipment(report, sections);
}

// Fixtures

struct FixtureSettings {
    uint32_t sorting = 0;
    // The starting state for both readers. A stream can change it column by column, while a block
    // tree has no switches and keeps it as it is.
    std::set<uint32_t> hiddenColumns = {0x10006, 0x10005, 0x1000A};
    bool isWithNotesOnly = false;
    bool hasNotes = false;
};

// The number is an index into the choices: 3 gives 0x10004, then 0x10002. Numbers from 7 on come
// from the file unchecked, and give no sorting instead of reading past the array.
Codes GetSortingColumns(uint32_t sorting) {
    const Codes choices[] = {{0x10001, 0x10004}, {0x10002, 0x10004}, {2, 0x10004},      {0x10004, 0x10002},
                             {0x10003, 0x10004}, {4, 0x10004},       {0x10009, 0x10004}};
    return sorting < std::size(choices) ? choices[sorting] : Codes();
}

void AddFixtures(Report& report, const FixtureSettings& settings) {
    TableDefinition definition{{ReportCode::Fixtures}, {}, GetSortingColumns(settings.sorting)};
    // This order is that of the columns in the table, whatever the order of the switches in the
    // file.
    for (const uint32_t code :
         {0x10001u, 0x10002u, 2u, ReportCode::FixtureNotes, 0x10006u, 0x10009u, 0x10003u, 0x10004u, 0x10005u,
          4u, 0x1000Au, ReportCode::SplitFirst, 0x10008u}) {
        // Notes have no switch among the hidden columns. They show when they were asked for, and
        // also when only fixtures with notes are listed.
        const bool isHidden = code == ReportCode::FixtureNotes
                                  ? !settings.hasNotes && !settings.isWithNotesOnly
                                  : settings.hiddenColumns.contains(code);
        if (!isHidden)
            definition.columns.Add(code);
    }
    // Needs the final choice of columns, so it comes after the loop.
    definition.columns = ReportCode::CompleteSplit(definition.columns);
    if (settings.isWithNotesOnly)
        definition.filterColumns = {ReportCode::FixtureNotes};
    AddTable(report, definition);
}

void ReadFixtures(const Reading& context, StreamReader& reader, Report& report) {
    // In the order of the stream, each with the first version that stores it. Versions compare as
    // plain numbers: a record of 240000002 holds five switches, without 0x10009 and 0x1000A, as
    // both came later.
    constexpr struct {
        uint32_t column;
        uint32_t since;
    } Switches[] = {{0x10006, 240000002}, {0x10009, 2019000017}, {0x10005, 240000002}, {4, 240000002},
                    {0x10007, 240000002}, {0x10008, 240000002},  {0x1000A, 240000006}};
    FixtureSettings settings;
    settings.sorting = reader.Read<uint32_t>();
    for (const auto& [column, since] : Switches) {
        // There is no byte to read for this column, which keeps its default: 0x10009 is shown and
        // 0x1000A hidden.
        if (context.version < since)
            continue;
        // True means shown, so the column leaves the hidden ones.
        if (reader.Read<bool>())
            settings.hiddenColumns.erase(column);
        else
            settings.hiddenColumns.insert(column);
    }
    settings.isWithNotesOnly = reader.Read<bool>();
    settings.hasNotes = reader.Read<bool>();
    AddFixtures(report, settings);
}

void ReadFixtures(Reading& context, const BlockTree& block, Report& report) {
    FixtureSettings settings;
    block.GetValue(context, U"SortKey", settings.sorting);
    block.GetBool(context, U"WithNotesOnly", settings.isWithNotesOnly);
    block.GetBool(context, U"IncludeNotes", settings.hasNotes);
    AddFixtures(report, settings);
}

// The others

void AddFrameLists(Report& report) {
    // This kind has no settings, so both sources give the same table, sorted by 0x20002 and
    // grouped by 0x20001.
    AddTable(report, {{ReportCode::FrameLists}, {0x20001, 0x20002, 2}, {0x20002}, {0x20001}});
}

void ReadGrouped(StreamReader& reader, Report& report) {
    using namespace ReportCode;
    Codes itemKinds = {Fixtures, FirstOthers, ThirdOthers};
    // The byte only decides whether trusses are listed too, in front of the others. Columns,
    // sorting and grouping are the same either way.
    if (reader.Read<bool>())
        itemKinds = {Trusses, Fixtures, FirstOthers, ThirdOthers};
    AddTable(report, {itemKinds, {4, Unsortable, 1, 2, 0x10006, 5, 6}, {1, 2}, {4}, {4}});
}

} // namespace

void OldReport::ReadTables(Reading& context, StreamReader& reader, Kind kind, Report& report) {
    switch (kind) {
    case Kind::Equipment:
        return ReadEquipment(context, reader, report);
    case Kind::Fixtures:
        return ReadFixtures(context, reader, report);
    case Kind::FrameLists:
        return AddFrameLists(report);
    case Kind::Grouped:
        return ReadGrouped(reader, report);
    }
    // Each known kind has returned by now. The number comes straight from the file and can lie
    // outside the enumeration.
    context.SetFailure({});
}

// The block's name takes the place of the kind. Three names are known here; for another, the
// report is left untouched and the caller gives up on the block.
bool OldReport::ReadTables(Reading& context, const BlockTree& block, Report& report) {
    if (block.GetName() == U"EquipmentReport")
        ReadEquipment(context, block, report);
    else if (block.GetName() == U"FixturesReport")
        ReadFixtures(context, block, report);
    else if (block.GetName() == U"FrameListsReport")
        AddFrameLists(report);
    else
        return false;
    return true;
}

} // namespace Model::Reports
