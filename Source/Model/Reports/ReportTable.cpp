/*
 * Writes report tables for a chosen project version and reads them from any version it
 * distinguishes. Serialize and Deserialize go through the fields in the same order, and a field
 * that depends on the version has the same limit in both. Columns and sorting columns pass through
 * shared templates that choose between records and bare codes. When writing, codes that the target
 * version doesn't know are dropped; when reading, old lists are completed and sorting columns
 * without an order removed.
 */
#include "Model/Reports/ReportTable.h"

#include "Model/Base/Records/StoredLists.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <functional>
#include <iterator>

namespace Model::Reports {

using Core::IO::StreamReader;
using Core::IO::StreamWriter;
using Reading = Base::ProjectDeserializationContext;
using Writing = Base::ProjectSerializationContext;

namespace {

namespace Since {
constexpr uint32_t Caption = 2021000022;
constexpr uint32_t ColumnRecords = 2021000023;
constexpr uint32_t SortingColumnRecords = 2021000024;
constexpr uint32_t SplitFilterColumns = 2021000025;
constexpr uint32_t SecondOthers = 2022000012;
} // namespace Since

using CodeFilter = std::function<bool(uint32_t code)>;

ReportCode::List ReadCodes(Reading& context, StreamReader& reader) {
    ReportCode::List codes;
    context.ReadBuffer(reader, codes);
    return codes;
}

// The codes are filtered into a list of their own first, because the size is written before them
// and must count only those that stay.
void WriteCodes(StreamWriter& writer, const ReportCode::List& codes, const CodeFilter& isKnown) {
    ReportCode::List known;
    for (const uint32_t code : codes) {
        if (isKnown(code))
            known.Add(code);
    }
    writer.WriteBuffer(known);
}

/// Once, columns were codes.
template <typename Column>
void ReadColumns(Reading& context, StreamReader& reader, Base::Project& project,
                 Base::DocumentNodeList<Column>& columns, uint32_t firstVersionWithRecords) {
    if (context.version >= firstVersionWithRecords)
        return Base::ReadItems(context, reader, project, columns);
    // CompleteSplit returns a new list, which lives as long as the loop, so it doesn't matter that
    // the one from ReadCodes is gone by then.
    for (const uint32_t code : ReportCode::CompleteSplit(ReadCodes(context, reader)))
        columns.AppendWithoutUndo(std::make_unique<Column>(&project, code));
}

template <typename Column>
void WriteColumns(Writing& context, StreamWriter& writer, const Base::DocumentNodeList<Column>& columns,
                  uint32_t firstVersionWithRecords, const CodeFilter& isKnown) {
    if (context.version >= firstVersionWithRecords)
        return Base::WriteItems(context, writer, columns,
                                [&isKnown](const Column& column) { return isKnown(column.code.Get()); });
    // Only codes fit into such a version, so titles of columns and flags of sorting columns are
    // lost. For 2021000023, columns are still written as records, but sorting columns as codes.
    ReportCode::List codes;
    for (const Column* const column : columns)
        codes.Add(column->code.Get());
    WriteCodes(writer, codes, isKnown);
}

/// Some projects sort by columns that have no order.
void RemoveUnsortable(Base::DocumentNodeList<ReportSortingColumn>& columns) {
    // Backwards, so that a removal moves only columns that were already checked. With an empty
    // list the loop ends at once, before i is used.
    for (uint32_t i = columns.GetCount(); i-- > 0;) {
        if (columns.At(i)->code.Get() == ReportCode::Unsortable)
            columns.RemoveAtWithoutUndo(i);
    }
}

} // namespace

void ReportTable::Serialize(Writing& context, StreamWriter& writer) const {
    const uint32_t version = context.version;
    // It refers to locals and to this table, so it must not outlive the call.
    const CodeFilter isKnown = [&](uint32_t column) {
        return ReportCode::IsColumnKnown(column, version, itemKinds.Get());
    };
    SerializeItem(writer);
    WriteCodes(writer, itemKinds.Get(), [version](uint32_t kind) {
        return version >= Since::SecondOthers || kind != ReportCode::SecondOthers;
    });
    WriteColumns(context, writer, columns, Since::ColumnRecords, isKnown);
    WriteCodes(writer, groupingColumns.Get(), isKnown);
    WriteColumns(context, writer, sortingColumns, Since::SortingColumnRecords, isKnown);
    WriteCodes(writer, filterColumns.Get(), isKnown);
    if (version >= Since::Caption)
        Base::WriteProperty(writer, caption);
    Base::WriteProperty(writer, text);
}

std::unique_ptr<ReportTable> ReportTable::Deserialize(Reading& context, StreamReader& reader,
                                                      Base::Project* project) {
    auto table = std::make_unique<ReportTable>(project);
    table->DeserializeItem(context, reader);
    table->itemKinds.Store(ReadCodes(context, reader));
    // The project is dereferenced here and must not be null.
    ReadColumns(context, reader, *project, table->columns, Since::ColumnRecords);
    table->groupingColumns.Store(ReadCodes(context, reader));
    ReadColumns(context, reader, *project, table->sortingColumns, Since::SortingColumnRecords);
    // This is needed for records as well as for bare codes, so it stands outside of ReadColumns.
    RemoveUnsortable(table->sortingColumns);
    table->filterColumns.Store(ReadCodes(context, reader));
    // Filter columns are codes in every version, so they don't go through ReadColumns and need
    // their own check for the split.
    if (context.version < Since::SplitFilterColumns)
        table->filterColumns.Store(ReportCode::CompleteSplit(table->filterColumns.Get()));
    if (context.version >= Since::Caption)
        Base::ReadProperty(reader, table->caption);
    Base::ReadProperty(reader, table->text);
    return Base::CompleteRecord(context, reader, std::move(table));
}

} // namespace Model::Reports
