/*
 * Writes and reads a catalogue together with its positions. Both methods go through item, name,
 * number and positions in this order, so a change to one has to be made in the other too.
 */
#include "Model/Base/Cameras/CameraPositionCatalog.h"

#include "Model/Base/Records/StoredLists.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

void CameraPositionCatalog::Serialize(ProjectSerializationContext& context,
                                      Core::IO::StreamWriter& writer) const {
    SerializeItem(writer);
    WriteProperties(writer, name, number);
    WriteItems(context, writer, positions);
}

std::unique_ptr<CameraPositionCatalog>
CameraPositionCatalog::Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                   Project* project) {
    auto catalog = std::make_unique<CameraPositionCatalog>(project);
    catalog->DeserializeItem(context, reader);
    ReadProperties(reader, catalog->name, catalog->number);
    // Positions are constructed with the project that they belong to, so it is handed on here.
    ReadItems(context, reader, *project, catalog->positions);
    return CompleteRecord(context, reader, std::move(catalog));
}

} // namespace Model::Base
