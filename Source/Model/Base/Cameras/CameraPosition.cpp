/*
 * Writes and reads a stored camera position. Both directions run through the same field list,
 * after the data of the item itself, so they can't differ in the order of the fields; reading ends
 * with CompleteRecord, which decides what the caller gets.
 */
#include "Model/Base/Cameras/CameraPosition.h"

#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

namespace {

void ListFields(const auto& fields) {
    constexpr uint32_t Numbered = 2022000017;
    fields.Since(Numbered, &CameraPosition::name, &CameraPosition::number);
    // These two are in records of every version and stand between fields that aren't, so the order
    // of the three calls is the layout of the record.
    fields(&CameraPosition::transformation, &CameraPosition::focalDistance);
    fields.Since(Numbered, &CameraPosition::verticalFieldOfView);
}

} // namespace

void CameraPosition::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeItem(writer);
    ListFields(WriteFields(context, writer, *this));
}

std::unique_ptr<CameraPosition> CameraPosition::Deserialize(ProjectDeserializationContext& context,
                                                            Core::IO::StreamReader& reader,
                                                            Project* project) {
    auto position = std::make_unique<CameraPosition>(project);
    position->DeserializeItem(context, reader);
    ListFields(ReadFields(context, reader, *position));
    return CompleteRecord(context, reader, std::move(position));
}

} // namespace Model::Base
