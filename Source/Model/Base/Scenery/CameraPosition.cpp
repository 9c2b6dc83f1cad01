/*
 * Writes and reads the record of one camera position. Both methods go through the same sequence:
 * the item data, name and number, transformation and focal distance, then the vertical field of
 * view. A field moved in one must be moved in the other, or what follows it is misread.
 */
#include "Model/Base/Scenery/CameraPosition.h"

#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

namespace {

constexpr uint32_t Numbered = 2022000017;

} // namespace

void CameraPosition::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeItem(writer);
    if (context.version >= Numbered)
        WriteProperties(writer, name, number);
    WriteProperties(writer, transformation, focalDistance);
    if (context.version >= Numbered)
        WriteProperty(writer, verticalFieldOfView);
}

std::unique_ptr<CameraPosition> CameraPosition::Deserialize(ProjectDeserializationContext& context,
                                                            Core::IO::StreamReader& reader,
                                                            Project* project) {
    auto position = std::make_unique<CameraPosition>(project);
    position->DeserializeItem(context, reader);
    // A record of 2022000016, for example, has no name, number or field of view, so these keep
    // what the constructor gave them.
    if (context.version >= Numbered)
        ReadProperties(reader, position->name, position->number);
    ReadProperties(reader, position->transformation, position->focalDistance);
    if (context.version >= Numbered)
        ReadProperty(reader, position->verticalFieldOfView);
    return CompleteRecord(context, reader, std::move(position));
}

} // namespace Model::Base
