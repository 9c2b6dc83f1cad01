#pragma once

#include "Core/Types/Composite/Angles.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Fixtures/LightingFixtureBody.h"
#include "Model/Base/Optics/LightingFixtureLensBody.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <memory>

namespace Model::Base {

/// A piece of a lighting fixture that may turn about an axis: the yoke on its base, the head in the yoke. Its
/// record:
///
///   i32 parent index | u32 kind of axis | u32 index of axis | f * 3 origin | f * 3 direction | f range
///                    | f minimum time | body
class LightingFixturePart : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        BodyId = 0x410001,
        LensBodyId = 0x410002,
        MountingTransformationId = 0x410003,
        RestTransformationId = 0x410004,
        MovingTransformationId = 0x410005,
    };

    enum class AxisKind : uint32_t { None, Pan, Tilt, Pitch };

    /// How the part hangs on its parent.
    struct Joint {
        int32_t parentIndex = -1; ///< In the list of the fixture's parts; -1 for the fixture itself.
        AxisKind axis = AxisKind::None;
        uint32_t axisIndex = 0; ///< Which of the fixture's axes of that kind moves the part, from 1 on.
        Core::Types::Composite::Vector3f origin{}; ///< In the fixture. The body stands there, too.
        Core::Types::Composite::Vector3f direction{};
        float range = 0;       ///< In degrees.
        float minimumTime = 0; ///< For the whole range.
    };

    LightingFixturePart(Project* project, const Joint& partJoint,
                        std::unique_ptr<LightingFixtureBody> partBody);

    std::unique_ptr<LightingFixturePart> Clone(Project* project) const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<LightingFixturePart> Deserialize(ProjectDeserializationContext& context,
                                                            Core::IO::StreamReader& reader, Project* project,
                                                            uint32_t powerConnectorLocation = 0);
    static std::unique_ptr<LightingFixturePart> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                                     const Core::IO::BlockTree& block,
                                                                     Project* project,
                                                                     uint32_t powerConnectorLocation = 0);

    DocumentNodeProperty<LightingFixtureBody> body{this, BodyId};
    DocumentNodeProperty<LightingFixtureLensBody> lensBody{this, LensBodyId};

    /// Where the body is in the fixture, with the axes where they are.
    Core::Types::Composite::Matrix4f GetPlace() const {
        return mountingTransformation.Get() * movingTransformation.Get();
    }

    /// For the frames: takes another place, of which triggers don't hear.
    void Move(const Core::Types::Composite::Matrix4f& matrix);

    /// Hands the second function each part that hangs on this one, directly or not, and its matrix: what its
    /// joint and those above it do. The first function gives the angle of a joint in degrees.
    template <typename GetAngle, typename Place>
    static void PlaceChildren(const DocumentNodeList<LightingFixturePart>& parts, int32_t parent,
                              const Core::Types::Composite::Matrix4f& parentMatrix, const GetAngle& getAngle,
                              const Place& place);

    // Derived, never stored

    /// Of accessories: from their place on the host.
    DocumentProperty<Core::Types::Composite::Matrix4f> mountingTransformation{this, MountingTransformationId};
    /// With every axis at its centre.
    DocumentProperty<Core::Types::Composite::Matrix4f> restTransformation{this, RestTransformationId};
    /// With the axes where they are.
    DocumentProperty<Core::Types::Composite::Matrix4f> movingTransformation{this, MovingTransformationId};

    const Joint joint;
};

template <typename GetAngle, typename Place>
void LightingFixturePart::PlaceChildren(const DocumentNodeList<LightingFixturePart>& parts, int32_t parent,
                                        const Core::Types::Composite::Matrix4f& parentMatrix,
                                        const GetAngle& getAngle, const Place& place) {
    using Core::Types::Composite::Matrix4f;
    for (uint32_t i = 0; i < parts.GetCount(); ++i) {
        LightingFixturePart& part = *parts.At(i);
        const Joint& joint = part.joint;
        if (joint.parentIndex != parent)
            continue;
        const float angle = getAngle(joint) * Core::Types::Composite::StoredDegree;
        const Matrix4f matrix = Matrix4f::CreateTranslation(joint.origin * -1) *
                                Matrix4f::CreateRotation(joint.direction, angle) *
                                Matrix4f::CreateTranslation(joint.origin) * parentMatrix;
        place(part, matrix);
        PlaceChildren(parts, static_cast<int32_t>(i), matrix, getAngle, place);
    }
}

} // namespace Model::Base
