#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Frame/FirstDraws.h"
#include "UI/Gx/Frame/HazeFrame.h"
#include "UI/Gx/Frame/PlanarReflections.h"
#include "UI/Gx/Frame/PostProcessing.h"
#include "UI/Gx/Frame/RenderTargets.h"

#include <functional>

namespace UI::Gx {

class ProjectRenderer;
class RenderResources;
struct CameraViewParameters;
struct ViewState;

/// A view as its camera would see it: first what is there, then the light on it, then the picture. All passes
/// and their order stand in `Render`.
class LitFrame {
public:
    using Size = RenderTargets::Size;
    /// Gets an encoder for which the view reaches from -1 to 1.
    using DrawOverlay = std::function<void(RenderCommandEncoder& encoder)>;

    LitFrame(RenderResources& resources, ProjectRenderer& objects, const RenderTargets& targets)
        : resources_(resources), objects_(objects), targets_(targets), reflections_(resources, targets),
          hazeFrame_(resources, objects, targets), postProcessing_(resources, targets) {}

    /// Draws `used` of the frame's targets, which are there already, and scales it to the view. `seconds`
    /// have passed since the last frame. Commits the buffer, and returns the one to go on with.
    CommandBuffer& Render(CommandBuffer& first, const Ref<TextureHandle>& target, ViewState& view,
                          const CameraViewParameters& camera, const Size& used, float seconds,
                          const DrawOverlay& drawOverlay);

    const PlanarReflections& GetReflections() const { return reflections_; }
    const HazeFrame& GetHazeFrame() const { return hazeFrame_; }
    PostProcessing& GetPostProcessing() { return postProcessing_; }

private:
    /// None where the picture has as many lines itself, and where nobody wants them.
    Size ChooseSilhouetteSize(const ViewState& view) const;
    void RenderGBuffer(CommandBuffer& buffer, ViewState& view);
    void RenderSilhouettes(CommandBuffer& buffer, ViewState& view);
    void RenderDeferredLighting(CommandBuffer& buffer, const ViewState& view,
                                const CameraViewParameters& camera);
    /// Adds the light of everything that shines on surfaces. Depth and G-buffer are the first four textures
    /// of each of these draws.
    void ShadeDeferredLights(RenderCommandEncoder& encoder, const ViewState& view,
                             const CameraViewParameters& camera);
    void RenderEmitters(CommandBuffer& buffer, ViewState& view);
    void ShadeLamps(RenderCommandEncoder& encoder);
    /// What stands out over the picture, in the size of the view.
    void RenderOverlays(CommandBuffer& buffer, const Ref<TextureHandle>& target, ViewState& view,
                        const DrawOverlay& drawOverlay);
    void SetViewport(RenderCommandEncoder& encoder) const;
    bool HasFillLight(const CameraViewParameters& camera) const;
    /// What stands out has smooth edges. Live, that would cost a software renderer more than the picture.
    bool HasSmoothOverlays(const ViewState& view) const;
    bool IsSoftware() const;

    RenderResources& resources_;
    ProjectRenderer& objects_;
    const RenderTargets& targets_;
    const PlanarReflections reflections_;
    HazeFrame hazeFrame_;
    PostProcessing postProcessing_;
    FirstDraws firstDraws_;
    bool isFillDrawn_ = false; ///< The same of the soft light of the room.
    Size used_;
    Size silhouettes_;
    RenderCommandEncoder::View eye_;
};

} // namespace UI::Gx
