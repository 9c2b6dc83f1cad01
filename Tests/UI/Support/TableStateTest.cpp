/*
 * Checks that the column widths, sorting and selection of a table survive being saved to the
 * settings and loaded again. The first test goes the whole way, from one real table through the
 * bytes to another at a different resolution. The second writes the bytes by hand, cuts them short
 * or spoils them, and loads them over known defaults. A load that is refused leaves those defaults
 * as they were.
 */
#include "UI/Support/Tables/TableState.h"

#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Types/IntProperty.h"
#include "Core/Windows/WindowFixture.h"
#include "Platform/Controls/ListView.h"

using namespace Core::Windows;
using namespace Core::Windows::Controls;
using Core::Types::String;
using Core::Types::Uuid;
using Model::Base::UISettings;
using UI::Support::TableState;

namespace {

using Numbers = std::vector<int32_t>;

struct Row : PropertyTableRow {
    explicit Row(int32_t value) : number(U"", value, 0, 100) {}
    // Derived from the number alone, so that equal rows in two tables have the same id and a
    // selection can pass from one to the other.
    Uuid GetId() const override {
        return Uuid::CreateNameBased({}, static_cast<uint32_t>(number.GetValue()));
    }
    Core::Types::Property* GetProperty(int32_t) const override {
        return const_cast<Core::Types::IntProperty*>(&number);
    }
    Core::Types::IntProperty number;
};

class TableStates : public WindowFixture {
protected:
    // Resets the system while the members of this class still exist; they are destroyed after this
    // body.
    ~TableStates() override { system.reset(); }

    PropertyTable& OpenTable(int dpi) {
        Begin(dpi);
        PropertyTable* const table = PropertyTable::Create(*Open(), nullptr);
        table->SetColumns(std::vector<PropertyTableColumn>(3, {U"Title", 100}), true);
        for (const int32_t value : {3, 1, 2})
            table->AddRow(std::make_unique<Row>(value));
        return *table;
    }
    static Numbers GetWidths(const TableState& state) {
        return {state.columnWidths.begin(), state.columnWidths.end()};
    }
    /// Over the defaults of a table of two columns.
    TableState Load(std::span<const uint8_t> bytes, bool isTaken) {
        settings.SetData(U"Table", bytes);
        TableState state{{50, 60}, 1, {Uuid::CreateNameBased({}, 9)}};
        EXPECT_EQ(state.Load(settings, U"Table"), isTaken);
        return state;
    }

    UISettings settings;
};

TEST_F(TableStates, AnotherScreenShowsTheTableAsItWas) {
    PropertyTable& table = OpenTable(144);
    const auto list = Platform::Windows::GetChildren(table.GetHandle()).front();
    // Pixels at 144 dpi. The state is independent of the resolution, so the table at 96 dpi gets
    // 240 * 96 / 144 = 160.
    Platform::Controls::ListView::SetColumnWidth(list, 1, 240); // as the user pulls it
    table.SortByColumn(2);
    const std::vector ids{Uuid::CreateNameBased({}, 1), Uuid::CreateNameBased({}, 3)};
    table.SelectRowsById(ids);
    TableState::FromTable(table).Save(settings, U"Table");

    PropertyTable& other = OpenTable(96);
    // Starts with three widths, as many as were saved. With two, as further below, the load is
    // refused.
    TableState state{{1, 2, 3}};
    ASSERT_TRUE(state.Load(settings, U"Table"));
    state.ApplyTo(other);
    const TableState shown = TableState::FromTable(other);
    EXPECT_EQ(GetWidths(shown), (Numbers{100, 160, 100}));
    EXPECT_EQ(shown.sortColumn, 2);
    EXPECT_TRUE(std::ranges::equal(shown.selectedRows, ids));

    state = {{1, 2}};
    EXPECT_FALSE(state.Load(settings, U"Table"));
    EXPECT_EQ(GetWidths(state), (Numbers{1, 2}));
}

TEST_F(TableStates, SpoiledOnesLeaveTheTableUsable) {
    // Each buffer is preceded by its count of 4 bytes. With two widths this makes 4 + 4 + (4 + 8)
    // + (4 + 4) + (4 + 16) = 48 bytes: the widths end at 20, the sort column at 28 and the row id
    // at 48.
    const auto make = [](uint32_t version, Numbers widths, int32_t sortColumn) {
        UISettings::Bytes bytes;
        Core::IO::MemoryStreamWriter writer(bytes);
        writer.Write<uint32_t>(version);
        writer.Write<uint32_t>(2);
        writer.WriteBuffer(Core::Types::Collections::ValBuffer<int32_t>(std::span<const int32_t>(widths)));
        writer.WriteBuffer(Core::Types::Collections::ValBuffer<int32_t>{sortColumn});
        writer.WriteBuffer(Core::Types::Collections::ValBuffer<Uuid>{{}});
        return bytes;
    };
    const UISettings::Bytes bytes = make(1, {70, 80}, 1);
    ASSERT_EQ(bytes.GetCount(), 48u);
    for (uint32_t size = 0; size <= 48; ++size) {
        SCOPED_TRACE(size);
        // The widths decide whether the state is taken. What is cut off behind them only falls
        // back: to no sorting, which is -1, and to no selected rows.
        const bool hasWidths = size >= 20;
        const TableState state = Load({bytes.GetData(), size}, hasWidths);
        EXPECT_EQ(GetWidths(state), (hasWidths ? Numbers{70, 80} : Numbers{50, 60}));
        // The column is stored one higher than it is used, so the 1 in the bytes becomes 0. The
        // other 1 is the default that a refused load keeps.
        EXPECT_EQ(state.sortColumn, !hasWidths ? 1 : size >= 28 ? 0 : -1);
        EXPECT_EQ(state.selectedRows.GetCount(), !hasWidths || size == 48 ? 1u : 0u);
    }
    Load(make(2, {70, 80}, 1), false);
    Load(make(1, {70}, 1), false);
    // Version 0 is still accepted, and widths are brought into the range from 10 to 4000.
    EXPECT_EQ(GetWidths(Load(make(0, {-1, 2'000'000'000}, 1), true)), (Numbers{10, 4000}));
    // For two columns only 1 and 2 name a column in the bytes; others mean that the table is not
    // sorted.
    for (const int32_t none : {-1, 0, 3, 2'000'000'000})
        EXPECT_EQ(Load(make(1, {70, 80}, none), true).sortColumn, -1);
}

} // namespace
