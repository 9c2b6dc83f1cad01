/*
 * Stores a named and numbered list of camera positions: the catalog's own data, a u32 count, then
 * one record for each position. Reading takes the same order.
 */
#include "Model/Base/Scenery/CameraPositionCatalog.h"

#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

void CameraPositionCatalog::Serialize(ProjectSerializationContext& context,
                                      Core::IO::StreamWriter& writer) const {
    SerializeItem(writer);
    WriteProperties(writer, name, number);
    writer.Write<uint32_t>(positions.GetCount());
    for (const CameraPosition* const position : positions)
        position->Serialize(context, writer);
}

std::unique_ptr<CameraPositionCatalog>
CameraPositionCatalog::Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                   Project* project) {
    auto catalog = std::make_unique<CameraPositionCatalog>(project);
    catalog->DeserializeItem(context, reader);
    ReadProperties(reader, catalog->name, catalog->number);
    const auto count = reader.Read<uint32_t>();
    // Both failure tests end the loop early, so a damaged count of four billion does not run on
    // after the data has ended. A position that comes back null is left out.
    for (uint32_t i = 0; i < count && !context.IsFailed() && !reader.IsFailed(); ++i) {
        if (auto position = CameraPosition::Deserialize(context, reader, project))
            catalog->positions.AppendWithoutUndo(std::move(position));
    }
    return CompleteRecord(context, reader, std::move(catalog));
}

} // namespace Model::Base
