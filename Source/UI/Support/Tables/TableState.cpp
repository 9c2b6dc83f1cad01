/*
 * Carries column widths, sort column and selected rows between a table, this state and the
 * settings. Load checks the record against the widths already present, so the state should first
 * be taken from the table with FromTable; ApplyTo then puts the loaded state into it.
 */
#include "UI/Support/Tables/TableState.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/IO/StreamingContext.h"

#include <algorithm>

namespace UI::Support {
namespace {

constexpr uint32_t Version = 1;
constexpr int32_t MinWidth = 10;
constexpr int32_t MaxWidth = 4000;

} // namespace

TableState TableState::FromTable(PropertyTable& table) {
    TableState state;
    for (int32_t i = 0; i < table.GetColumnCount(); ++i)
        state.columnWidths.Add(table.GetColumnWidth(i));
    state.sortColumn = table.GetSortColumn();
    table.ForEachSelectedRow([&](const Core::Windows::Controls::PropertyTableRow& row) {
        // Rows are found again by their id, so those without one are left out.
        if (!row.GetId().IsNil())
            state.selectedRows.Add(row.GetId());
    });
    return state;
}

void TableState::ApplyTo(PropertyTable& table) const {
    for (uint32_t i = 0; i < columnWidths.GetCount(); ++i)
        table.SetColumnWidth(static_cast<int32_t>(i), columnWidths[i]);
    if (sortColumn >= 0)
        table.SortByColumn(sortColumn);
    table.SelectRowsById({selectedRows.begin(), selectedRows.end()});
}

void TableState::Save(Model::Base::UISettings& settings, const String& name) const {
    Model::Base::UISettings::Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    writer.Write<uint32_t>(Version);
    writer.Write<uint32_t>(columnWidths.GetCount());
    writer.WriteBuffer(columnWidths);
    // Stored one higher, in a buffer that is empty when unsorted: column 2 is written as 3.
    writer.WriteBuffer(sortColumn >= 0 ? ValBuffer<int32_t>{sortColumn + 1} : ValBuffer<int32_t>());
    writer.WriteBuffer(selectedRows);
    settings.SetData(name, bytes);
}

/// Without its end, the record still says how wide the columns are.
bool TableState::Load(const Model::Base::UISettings& settings, const String& name) {
    Model::Base::UISettings::Bytes bytes;
    if (!settings.GetData(name, bytes))
        return false;
    Core::IO::MemoryStreamReader reader(bytes);
    const uint32_t columns = columnWidths.GetCount();
    // The two reads must keep this order, as in Save. A newer version or another number of columns
    // rejects the record, with the state still unchanged.
    if (reader.Read<uint32_t>() > Version || reader.Read<uint32_t>() != columns)
        return false;
    Core::IO::StreamingContext context;
    ValBuffer<int32_t> widths;
    context.ReadBuffer(reader, widths);
    if (widths.GetCount() != columns)
        return false;
    // A stored width of 3 becomes 10, and 9000 becomes 4000.
    for (int32_t& width : widths)
        width = std::clamp(width, MinWidth, MaxWidth);
    columnWidths = std::move(widths);

    ValBuffer<int32_t> sortColumns;
    context.ReadBuffer(reader, sortColumns);
    // With 5 columns, stored values from 1 to 5 count and become 0 to 4; others mean unsorted.
    const bool isSorted =
        sortColumns.GetCount() > 0 && sortColumns[0] > 0 && static_cast<uint32_t>(sortColumns[0]) <= columns;
    sortColumn = isSorted ? sortColumns[0] - 1 : -1;
    selectedRows = {};
    context.ReadBuffer(reader, selectedRows);
    return true;
}

} // namespace UI::Support
