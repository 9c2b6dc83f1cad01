/*
 * Writes a report column to its record and reads it back, where the item's own part comes first
 * and then code and title, in the same order both ways.
 */
#include "Model/Reports/ReportColumn.h"

#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Reports {

void ReportColumn::Serialize(Base::ProjectSerializationContext&, Core::IO::StreamWriter& writer) const {
    SerializeItem(writer);
    Base::WriteProperties(writer, code, title);
}

std::unique_ptr<ReportColumn> ReportColumn::Deserialize(Base::ProjectDeserializationContext& context,
                                                        Core::IO::StreamReader& reader,
                                                        Base::Project* project) {
    auto column = std::make_unique<ReportColumn>(project);
    column->DeserializeItem(context, reader);
    Base::ReadProperties(reader, column->code, column->title);
    // The column is given away here, so only what CompleteRecord returns may be used afterwards.
    return Base::CompleteRecord(context, reader, std::move(column));
}

} // namespace Model::Reports
