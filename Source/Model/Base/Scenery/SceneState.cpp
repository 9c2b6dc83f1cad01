/*
 * Reads and writes the state of one object in one scene: its own identity, the scene's, the hidden
 * flag and the matrix, in that order on both sides.
 */
#include "Model/Base/Scenery/SceneState.h"

#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Scenery/Object.h"

namespace Model::Base {

std::unique_ptr<SceneState> SceneState::Deserialize(ProjectDeserializationContext& context,
                                                    Core::IO::StreamReader& reader, Document* document) {
    // Read into a local because it stands before the scene's identity, which the constructor
    // needs.
    const Core::Types::Uuid identity = reader.ReadUuid();
    auto state = std::make_unique<SceneState>(document, reader.ReadUuid());
    state->SetIdentity(identity);
    state->hidden.Store(reader.Read<bool>());
    auto matrix = reader.Read<Core::Types::Composite::Matrix4f>();
    // Repaired before it is stored, so the state never holds the matrix as read.
    Object::RepairTransformation(matrix);
    state->transformation.Store(matrix);
    return CompleteRecord(context, reader, std::move(state));
}

void SceneState::Serialize(Core::IO::StreamWriter& writer,
                           const Core::Types::Composite::Matrix4f& place) const {
    writer.WriteUuid(GetIdentity());
    writer.WriteUuid(scene);
    writer.Write<bool>(hidden.Get());
    writer.Write<Core::Types::Composite::Matrix4f>(place);
}

} // namespace Model::Base
