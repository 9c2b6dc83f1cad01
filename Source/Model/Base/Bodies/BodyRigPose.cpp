/*
 * Poses a skeleton at a given time and provides the matrices that skin a mesh with it. The
 * constructor flattens the node tree into states_ and ties each state to the samplers that move
 * it. Evaluate walks that list once, builds global transformations and passes those of joints on
 * to UpdateJoint, which fills matrices_. TransformPoint and TransformNormal blend from these, so
 * Evaluate has to run before them.
 */
#include "Model/Base/Bodies/BodyRigPose.h"

#include <algorithm>
#include <cstring>
#include <unordered_map>

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Quaternion;
using Core::Types::Composite::Vector3f;

namespace {

Matrix4f CreateScale(const Vector3f& scale) {
    return {{scale.x, 0, 0, 0, 0, scale.y, 0, 0, 0, 0, scale.z, 0, 0, 0, 0, 1}};
}

Matrix4f Transpose(const Matrix4f& matrix) {
    Matrix4f result;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            result.m[4 * column + row] = matrix.m[4 * row + column];
    return result;
}

Quaternion Interpolate(const Quaternion& a, const Quaternion& b, float u, uint32_t path) {
    if (path != BodyAnimation::Rotation) {
        // Linear: from 2 to 6 at u = 0.25 gives 0.25 * 6 + 0.75 * 2 = 3. Evaluate takes only x, y
        // and z of it, so w stays 0.
        const float v = 1 - u;
        return {u * b.x + v * a.x, u * b.y + v * a.y, u * b.z + v * a.z, 0};
    }
    // q and -q are the same rotation. With a negative dot product, -b is the nearer of the two,
    // and the turn takes the shorter way.
    const bool isLongWay = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w < 0;
    return Quaternion::Slerp(a, isLongWay ? Quaternion{-b.x, -b.y, -b.z, -b.w} : b, u);
}

/// False when the sampler moves nothing.
bool Sample(const BodyAnimationSampler& sampler, float time, uint32_t path, Quaternion& value) {
    const uint32_t count = std::min(sampler.times.GetCount(), sampler.values.GetCount());
    if (count == 0 || sampler.interpolation > BodyAnimationSampler::Step)
        return false;
    const float* const times = sampler.times.GetData();
    // Negated so that NaN ends here too, with the first key.
    if (!(time >= times[0])) {
        value = sampler.values[0];
        return true;
    }
    // The first key later than time, so next is at least 1 and the divisor below is positive. Keys
    // at 0, 1 and 2 with time 1.5 give next = 2 and u = 0.5. The times have to ascend.
    const auto next = static_cast<uint32_t>(std::upper_bound(times, times + count, time) - times);
    if (next == count || sampler.interpolation == BodyAnimationSampler::Step) {
        value = sampler.values[next - 1];
        return true;
    }
    const float u = (time - times[next - 1]) / (times[next] - times[next - 1]);
    value = Interpolate(sampler.values[next - 1], sampler.values[next], u, path);
    return true;
}

} // namespace

BodyRigPose::BodyRigPose(const BodyRig& rig, const BodyAnimation& animation) {
    // A scale of 0 counts as 1, for toRig_ divides by it.
    const auto orOne = [](float scale) { return scale == 0 ? 1 : scale; };
    const Vector3f scale{orOne(rig.scale.x), orOne(rig.scale.y), orOne(rig.scale.z)};
    fromRig_ = CreateScale(scale);
    toRig_ = CreateScale({1 / scale.x, 1 / scale.y, 1 / scale.z});
    matrices_.SetCount(2 * (rig.root.GetMaxJointIndex() + 1));
    AddNode(rig.root, 0);
    LinkSamplers(animation);
}

void BodyRigPose::AddNode(const BodyRigNode& node, uint32_t parent) {
    // An index and no pointer, for push_back may move the states. The root gets 0 for itself as
    // well as for its parent.
    const auto index = static_cast<uint32_t>(states_.size());
    states_.push_back({&node, parent, node.translation, node.rotation, node.scale, {}, {}});
    for (const BodyRigNode& child : node.children)
        AddNode(child, index);
}

void BodyRigPose::LinkSamplers(const BodyAnimation& animation) {
    // Where an id stands twice, the later one counts.
    std::unordered_map<uint32_t, NodeState*> states;
    // These pointers hold because states_ has its final size by now.
    for (NodeState& state : states_)
        states[state.node->id] = &state;
    std::unordered_map<uint32_t, const BodyAnimationSampler*> samplers;
    for (const BodyAnimationSampler& sampler : animation.samplers)
        samplers[sampler.id] = &sampler;
    for (const BodyAnimation::Channel& channel : animation.channels) {
        const auto state = states.find(channel.node);
        // The check of the path also keeps the index into the three samplers in range.
        if (state == states.end() || channel.path > BodyAnimation::Scale)
            continue;
        const auto sampler = samplers.find(channel.sampler);
        state->second->samplers[channel.path] = sampler == samplers.end() ? nullptr : sampler->second;
    }
}

bool BodyRigPose::Evaluate(float time) {
    bool changed = false;
    for (NodeState& state : states_) {
        Quaternion value;
        const auto sample = [&](uint32_t path) {
            return state.samplers[path] && Sample(*state.samplers[path], time, path, value);
        };
        if (sample(BodyAnimation::Translation))
            state.translation = {value.x, value.y, value.z};
        if (sample(BodyAnimation::Rotation))
            state.rotation = value;
        if (sample(BodyAnimation::Scale))
            state.scale = {value.x, value.y, value.z};

        state.global = Matrix4f::CreateFromQuaternion(state.translation, state.rotation, state.scale);
        // The parent stands earlier in the list, so its global is already that of this time. The
        // root names itself as parent and must not be multiplied by itself.
        if (&state != &states_.front())
            state.global.Multiply(states_[state.parent].global);
        if (state.node->joint)
            changed |= UpdateJoint(*state.node->joint, state.global);
    }
    return changed;
}

bool BodyRigPose::UpdateJoint(const BodyRigNode::Joint& joint, const Matrix4f& global) {
    const Matrix4f matrix = toRig_ * joint.inverseBindMatrix * global * fromRig_;
    Matrix4f& points = matrices_[2 * joint.index];
    if (std::memcmp(&points, &matrix, sizeof(Matrix4f)) == 0)
        return false;
    points = matrix;
    Matrix4f inverse = matrix;
    inverse.Invert();
    // Normals need the transposed inverse to stay perpendicular to their surface when the scale is
    // uneven.
    matrices_[2 * joint.index + 1] = Transpose(inverse);
    return true;
}

Vector3f BodyRigPose::TransformPoint(const SkinWeights& weights, const Vector3f& point) const {
    Vector3f result;
    for (int i = 0; i < 4; ++i)
        if (weights.weights[i] != 0)
            result += matrices_[2 * weights.joints[i]].TransformPoint(point) * weights.weights[i];
    return result;
}

Vector3f BodyRigPose::TransformNormal(const SkinWeights& weights, const Vector3f& normal) const {
    Vector3f result;
    for (int i = 0; i < 4; ++i)
        if (weights.weights[i] != 0)
            result += matrices_[2 * weights.joints[i] + 1].TransformDirection(normal) * weights.weights[i];
    // A blend of unit vectors that differ is shorter than 1.
    return result.GetNormalized();
}

} // namespace Model::Base
