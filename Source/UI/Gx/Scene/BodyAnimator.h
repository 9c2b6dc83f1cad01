#pragma once

#include "Core/Types/Ref.h"
#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Bodies/BodyRigPose.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

/// Plays an animation of a mesh, over and over.
class BodyAnimator {
public:
    /// The mesh has a skin and this animation.
    BodyAnimator(const Model::Base::BodyModel& mesh, uint32_t animation, float speed);

    /// Takes the pose of this moment; for any thread, each animator by itself. False when it is the last one.
    bool Evaluate(double seconds);
    /// Sends that pose to the device.
    void Upload(Renderer& renderer, RenderCommandEncoder& encoder);

    const Model::Base::BodyRigPose& GetPose() const { return pose_; }
    /// Another one after each change.
    uint32_t GetPoseNumber() const { return poseNumber_; }
    /// For each joint a matrix for points and one for normals. None before the first upload.
    const Ref<BufferHandle>& GetJoints() const { return joints_; }

private:
    const Ref<const Model::Base::BodyModel> mesh_;
    const float speed_;
    float duration_ = 0;
    Model::Base::BodyRigPose pose_;
    uint32_t poseNumber_ = 0;
    Ref<BufferHandle> joints_;
};

} // namespace UI::Gx
