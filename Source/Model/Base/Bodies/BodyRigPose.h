#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Bodies/BodyAnimation.h"
#include "Model/Base/Bodies/BodyRig.h"

#include <cstdint>
#include <vector>

namespace Model::Base {

/// A rig at one moment of an animation. It is valid as long as both live, and belongs to one thread at a
/// time.
class BodyRigPose {
public:
    BodyRigPose(const BodyRig& rig, const BodyAnimation& animation);

    /// False when no matrix has changed.
    bool Evaluate(float time);

    // Where a corner of the resting model goes. Renderers compute the same from all the matrices.

    Core::Types::Composite::Vector3f TransformPoint(const SkinWeights& weights,
                                                    const Core::Types::Composite::Vector3f& point) const;
    /// Of unit length.
    Core::Types::Composite::Vector3f TransformNormal(const SkinWeights& weights,
                                                     const Core::Types::Composite::Vector3f& normal) const;

    /// Two for each joint index: 2j moves points, 2j + 1 normals.
    const Core::Types::Collections::ValBuffer<Core::Types::Composite::Matrix4f>& GetMatrices() const {
        return matrices_;
    }

private:
    /// A node with what moves it.
    struct NodeState {
        const BodyRigNode* node;
        uint32_t parent; ///< The root's own index for the root.
        Core::Types::Composite::Vector3f translation;
        Core::Types::Composite::Quaternion rotation;
        Core::Types::Composite::Vector3f scale;
        const BodyAnimationSampler* samplers[3] = {}; ///< By path; null where nothing moves it.
        Core::Types::Composite::Matrix4f global;
    };

    void AddNode(const BodyRigNode& node, uint32_t parent);
    void LinkSamplers(const BodyAnimation& animation);
    bool UpdateJoint(const BodyRigNode::Joint& joint, const Core::Types::Composite::Matrix4f& global);

    std::vector<NodeState> states_; ///< Each node before its children.
    Core::Types::Collections::ValBuffer<Core::Types::Composite::Matrix4f> matrices_;
    Core::Types::Composite::Matrix4f toRig_;
    Core::Types::Composite::Matrix4f fromRig_;
};

} // namespace Model::Base
