#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Document/DocumentNode.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/TypeValue.h"

namespace Model::Base {

class ProjectDeserializationContext;

/// How an object looks in one scene. An object has at most one state for each.
///
///   uuid identity | uuid scene | u8 hidden | f32 * 16 transformation
class SceneState : public DocumentNode {
public:
    /// Before, scenes kept how the objects look in them.
    static constexpr uint32_t FirstVersion = 2024000004;

    enum PropertyId : uint32_t {
        HiddenId = 0x580001,
        TransformationId = 0x580002,
    };

    SceneState(Document* document, const Core::Types::Uuid& sceneIdentity)
        : DocumentNode(document, TypeValue::SceneState), scene(sceneIdentity) {}

    /// Null when the context has failed.
    static std::unique_ptr<SceneState> Deserialize(ProjectDeserializationContext& context,
                                                   Core::IO::StreamReader& reader, Document* document);
    /// The place is that of the state, but for accessories.
    void Serialize(Core::IO::StreamWriter& writer, const Core::Types::Composite::Matrix4f& place) const;

    const Core::Types::Uuid scene;
    DocumentProperty<bool> hidden{this, HiddenId};
    DocumentProperty<Core::Types::Composite::Matrix4f> transformation{this, TransformationId};
};

} // namespace Model::Base
