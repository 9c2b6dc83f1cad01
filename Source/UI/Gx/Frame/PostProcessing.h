#pragma once

#include "UI/Gx/Device/CommandBuffer.h"
#include "UI/Gx/Frame/RenderTargets.h"
#include "UI/Gx/Frame/ScreenFaces.h"

#include <span>
#include <utility>

namespace UI::Gx {

class RenderResources;
struct CameraViewParameters;
struct FullScreenDraw;
struct ViewState;

/// Develops the light of a view into its picture: glare, exposure, film curve, smooth edges.
class PostProcessing {
public:
    using Size = RenderTargets::Size;

    PostProcessing(const RenderResources& resources, const RenderTargets& targets)
        : resources_(resources), targets_(targets), screenFaces_(resources, targets) {}

    /// From `Target::Main`, of which `used` was drawn, into the output, which has the size of the view. The
    /// exposure follows the light as the eye does in these seconds. `silhouettes` is the part that was drawn
    /// of `Target::SilhouetteDepth`, if any.
    void Render(CommandBuffer& buffer, const ViewState& view, const CameraViewParameters& camera,
                const Size& used, float seconds, const Ref<TextureHandle>& output,
                const Size& silhouettes = {});
    /// For pictures with silhouettes.
    ScreenFaces& GetScreenFaces() { return screenFaces_; }
    /// The next picture is exposed for itself.
    void ForgetAdaptation() { isAdapted_ = false; }

private:
    /// Of the light that glares, in a smaller size.
    struct GlarePicture {
        uint32_t left; ///< in its target
        Size size;
        float radius;
    };

    void RenderGlare(CommandBuffer& buffer, const ViewState& view, float strength);
    void BlurGlare(CommandBuffer& buffer, std::span<const GlarePicture, 2> pictures, bool vertical);
    void MeasureLuminance(CommandBuffer& buffer, float seconds);
    void ApplyExposure(CommandBuffer& buffer, const ViewState& view, const CameraViewParameters& camera);
    void ApplyAntialiasing(CommandBuffer& buffer, const ViewState& view, const Ref<TextureHandle>& output);
    void RefineSilhouettes(CommandBuffer& buffer);
    /// The used part of a target of the frame's size.
    void Enlarge(CommandBuffer& buffer, Target source, const Size& used, const Ref<TextureHandle>& output);
    bool HasFinerSilhouettes() const { return silhouettes_.width != 0; }

    const RenderResources& resources_;
    const RenderTargets& targets_;
    ScreenFaces screenFaces_;
    Size used_;
    Size silhouettes_;
    Target adaptation_ = Target::Adaptation; ///< the latest one,
    Target previousAdaptation_ = Target::Adaptation2;
    bool isAdapted_ = false; ///< as long as this is true.
};

} // namespace UI::Gx
