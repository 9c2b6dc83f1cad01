#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Quaternion.h"
#include "Core/Types/Composite/Vector3f.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Model::Base {

class ProjectDeserializationContext;

/// A place in the skeleton of a mesh, relative to the node above it. Corners hang on the nodes that are
/// joints.
///
///   u32 id | translation | rotation | scale | u32 count, children ... | u8 1, u32 joint index, matrix
///                                                                     | u8 0
struct BodyRigNode {
    static constexpr uint32_t MaxJointIndex = 65535; ///< What corners can name.

    struct Joint {
        uint32_t index = 0;
        /// From the model at rest into the joint's space.
        Core::Types::Composite::Matrix4f inverseBindMatrix;
    };

    /// Of the node and all below it.
    uint32_t ComputeHash() const;
    /// The largest of the node and all below it; 0 when there is no joint.
    uint32_t GetMaxJointIndex() const;

    void Serialize(Core::IO::StreamWriter& writer) const;
    /// Nothing when the context or the reader has failed.
    static std::optional<BodyRigNode> Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader);

    uint32_t id = 0; ///< Animations name nodes by it.
    Core::Types::Composite::Vector3f translation{};
    Core::Types::Composite::Quaternion rotation{0, 0, 0, 0};
    Core::Types::Composite::Vector3f scale{};
    std::vector<BodyRigNode> children{};
    std::optional<Joint> joint{};
};

/// The skeleton of a mesh. `BodyRigPose` moves it.
struct BodyRig {
    uint32_t ComputeHash() const;

    void Serialize(Core::IO::StreamWriter& writer) const;
    static std::optional<BodyRig> Deserialize(ProjectDeserializationContext& context,
                                              Core::IO::StreamReader& reader);

    BodyRigNode root{};
    uint32_t value = 0; ///< Only kept.
    /// From the rig's units to those of the model. A component of 0 counts as 1.
    Core::Types::Composite::Vector3f scale{1, 1, 1};
};

/// How much which joints move a corner.
struct SkinWeights {
    uint16_t joints[4] = {};
    float weights[4] = {};
};
static_assert(sizeof(SkinWeights) == 24);

} // namespace Model::Base
