/*
 * Writes a sorting column to its record and reads it back, where the item's own part comes first
 * and then code and flags, in the same order both ways.
 */
#include "Model/Reports/ReportSortingColumn.h"

#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Reports {

void ReportSortingColumn::Serialize(Base::ProjectSerializationContext&,
                                    Core::IO::StreamWriter& writer) const {
    SerializeItem(writer);
    Base::WriteProperties(writer, code, flags);
}

std::unique_ptr<ReportSortingColumn>
ReportSortingColumn::Deserialize(Base::ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                 Base::Project* project) {
    auto column = std::make_unique<ReportSortingColumn>(project);
    column->DeserializeItem(context, reader);
    Base::ReadProperties(reader, column->code, column->flags);
    // Ownership goes to CompleteRecord, so the local pointer is empty after this.
    return Base::CompleteRecord(context, reader, std::move(column));
}

} // namespace Model::Reports
