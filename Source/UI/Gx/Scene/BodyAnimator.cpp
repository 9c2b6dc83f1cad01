/*
 * Plays one animation of a body in a loop and keeps its joint matrices in a buffer on the device.
 * Evaluate comes first and tells whether Upload is needed.
 */
#include "UI/Gx/Scene/BodyAnimator.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

// Needs a mesh with a rig and a valid index. The duration is the latest last key of all samplers,
// which relies on ascending times.
BodyAnimator::BodyAnimator(const Model::Base::BodyModel& mesh, uint32_t animation, float speed)
    : mesh_(&mesh), speed_(speed), pose_(*mesh.rig, mesh.animations[animation]) {
    for (const Model::Base::BodyAnimationSampler& sampler : mesh.animations[animation].samplers) {
        if (!sampler.times.IsEmpty())
            duration_ = std::max(duration_, sampler.times[sampler.times.GetCount() - 1]);
    }
}

bool BodyAnimator::Evaluate(double seconds) {
    // With a duration of 2 and a speed of 1.5, second 3 gives 4.5 and thus 0.5. Speed -1 at second
    // 0.5 gives -0.5, which becomes 1.5 below.
    auto time = static_cast<float>(duration_ > 0 ? std::fmod(seconds * speed_, duration_) : 0);
    if (time < 0) // It plays backwards.
        time += duration_;
    const bool hasMoved = pose_.Evaluate(time);
    poseNumber_ += hasMoved;
    // Without a buffer the answer is true even for a pose at rest, so the first upload takes
    // place.
    return hasMoved || !joints_;
}

void BodyAnimator::Upload(Renderer& renderer, RenderCommandEncoder& encoder) {
    const auto& matrices = pose_.GetMatrices();
    const std::span bytes(reinterpret_cast<const uint8_t*>(matrices.GetData()),
                          matrices.GetCount() * sizeof(Core::Types::Composite::Matrix4f));
    if (joints_)
        encoder.SetBufferData(joints_, bytes);
    else
        joints_ = renderer.CreateBuffer({.size = static_cast<uint32_t>(bytes.size()),
                                         .usage = BufferUsage::Dynamic,
                                         .bindings = BufferBindings::ShaderReadable,
                                         .elementFormat = TextureFormat::Rgba32F},
                                        bytes);
}

} // namespace UI::Gx
