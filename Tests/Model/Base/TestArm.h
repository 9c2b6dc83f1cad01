/*
 * Makes a cylinder that bends like an arm: the mesh comes first, then a copy of it gets weights, a
 * rig of two nodes and an animation, and `Finish` completes the model.
 */
#pragma once

#include "Model/Base/Bodies/BodyModelBuilder.h"

#include <numbers>

namespace Model::Base {

/// An arm along x, with a shoulder in the origin and an elbow at 1. It bends by 90 degrees in each joint
/// between the times 0 and 1.
inline Core::Types::Ref<BodyModel> MakeArm() {
    using Core::Types::Composite::Matrix4f;
    using Core::Types::Composite::Vector3f;
    BodyModelBuilder builder;
    builder.AddCylinder({.start = {0, 0, 0},
                         .end = {2, 0, 0},
                         .startDiameter = 0.2f,
                         .endDiameter = 0.2f,
                         .segmentCount = 8});
    const Core::Types::Ref<BodyModel> model = builder.Finish()->Clone(nullptr);
    for (const Vector3f& position : model->positions)
        model->skinWeights.Add({{static_cast<uint16_t>(position.x > 1 ? 4 : 2)}, {1}});

    // The matrix takes the elbow from x = 1 to the origin, so the outer half turns about it.
    // Weights name the joints 2 and 4, while channels name the nodes 11 and 12.
    BodyRigNode hand{.id = 12,
                     .translation = {1, 0, 0},
                     .rotation = {0, 0, 0, 1},
                     .scale = {1, 1, 1},
                     .joint = BodyRigNode::Joint{4, Matrix4f::CreateTranslation(-1, 0, 0)}};
    model->rig = BodyRig{.root = {.id = 11,
                                  .rotation = {0, 0, 0, 1},
                                  .scale = {1, 1, 1},
                                  .children = {hand},
                                  .joint = BodyRigNode::Joint{2, {}}}};

    const float half = std::numbers::sqrt2_v<float> / 2;
    BodyAnimation bend{.identifier = 77, .name = U"Bend"};
    // The second value is a turn by 90 degrees about z. At time 1 the elbow is at (0, 1, 0), and
    // the tip, turned by 180 degrees in all, at (-1, 1, 0).
    bend.samplers.push_back({.id = 5, .times = {0, 1}, .values = {{0, 0, 0, 1}, {0, 0, half, half}}});
    // The rig has no node 99, so the last channel has nothing to move.
    bend.channels = {
        {5, 11, BodyAnimation::Rotation}, {5, 12, BodyAnimation::Rotation}, {5, 99, BodyAnimation::Rotation}};
    model->animations.push_back(bend);
    model->Finish();
    return model;
}

} // namespace Model::Base
