#pragma once

#include "Core/Types/Composite/Vector2i.h"
#include "Core/Types/Composite/Vector3f.h"
#include "UI/Gx/Frame/FrameRate.h"
#include "UI/Gx/Frame/FrameTiming.h"
#include "UI/Gx/Frame/LitFrame.h"
#include "UI/Gx/Frame/Mirror.h"
#include "UI/Gx/Frame/OverlayTexts.h"
#include "UI/Gx/Frame/QualityGovernor.h"
#include "UI/Gx/Frame/RenderTargets.h"
#include "UI/Support/Primitives/PickResult.h"

#include <functional>
#include <optional>

namespace Model::Base {
class Project;
}

namespace UI::Gx {

enum class DrawPhase : uint32_t;
class ProjectRenderer;
class RenderCommandEncoder;
class RenderResources;
struct CameraViewParameters;
struct ViewState;

/// Draws one view of a project, and says what lies at a place of it.
///
/// For the main thread, with the frame lock of the render resources. It takes the document's read lock.
class ViewportRenderer {
public:
    using Vector2i = Core::Types::Composite::Vector2i;
    using Vector3f = Core::Types::Composite::Vector3f;
    /// Gets an encoder for which the view reaches from -1 to 1.
    using DrawOverlay = std::function<void(RenderCommandEncoder& encoder)>;

    ViewportRenderer(Model::Base::Project& project, RenderResources& resources);

    /// The target has the size of the view. What the window has to show over it is drawn at the end.
    void Render(const Ref<TextureHandle>& target, ViewState& view, const CameraViewParameters& camera,
                const DrawOverlay& drawOverlay = {});

    /// The next picture is exposed for what it shows, not for what there was before.
    void ForgetExposure() { litFrame_.GetPostProcessing().ForgetAdaptation(); }

    // Picking. Places are unscaled pixels; those outside the view count as its edge.

    /// The object in front at this place or else next to it, at most two pixels away. In wireframes, one
    /// clicks through faces that aren't drawn, unless there is nothing else.
    Support::PickResult PickObjectIds(ViewState& view, const CameraViewParameters& camera, Vector2i place);
    /// From left to right, the objects that lie wholly in the rectangle; from right to left, all that it
    /// touches. Those behind others count, too.
    Support::PickResult PickObjectIdsInRectangle(ViewState& view, const CameraViewParameters& camera,
                                                 Vector2i from, Vector2i to);
    /// The point of the scene that is seen at this place, if there is one.
    std::optional<Vector3f> PickWorldPosition(ViewState& view, const CameraViewParameters& camera,
                                              Vector2i place);

    /// What the size of live pictures follows.
    const FrameTiming& GetTiming() const { return timing_; }
    /// Chooses that size. Who replaces another viewport may go on with its governor.
    QualityGovernor& GetGovernor() { return governor_; }

private:
    /// In pixels of the target. The right and the lower side lie outside.
    struct Rectangle {
        float left, top, right, bottom;
    };

    /// Makes the targets, and chooses the size.
    void PrepareLitFrame(CommandBuffer& buffer, ViewState& view);
    /// Commits the buffer when there are any. Returns the one to go on with.
    CommandBuffer& RenderMirrors(CommandBuffer& buffer, ViewState& view, const CameraViewParameters& camera);
    /// Commits the buffer, and returns the one to go on with.
    CommandBuffer& RenderLitFrame(CommandBuffer& first, const Ref<TextureHandle>& target, ViewState& view,
                                  const CameraViewParameters& camera, const DrawOverlay& drawOverlay);
    OverlayTexts::Warning GetWarning(const ViewState& view) const;
    /// How large a view with light is drawn, before it is scaled.
    RenderTargets::Size ChooseSize(ViewState& view);
    void RenderBasicFrame(CommandBuffer& buffer, const Ref<TextureHandle>& target, ViewState& view,
                          const CameraViewParameters& camera, const DrawOverlay& drawOverlay);
    /// Covers what the camera wouldn't take. The encoder loses its views.
    void DrawCameraFrame(RenderCommandEncoder& encoder, const ViewState& view,
                         const CameraViewParameters& camera);
    /// All that may show in the block around a pixel, wherever the view's edge moves it. Outlines reach out a
    /// little.
    static Rectangle GetSurroundings(Vector2i pixel);
    /// Leaves ids and depths of what is in front there, or of a rectangle which objects lie in it and which
    /// outside.
    void RenderPickPass(ViewState& view, const CameraViewParameters& camera, DrawPhase phase,
                        const Rectangle& rectangle);

    Support::PickResult PickNearest(ViewState& view, const CameraViewParameters& camera, Vector2i pixel);

    template <typename Texel>
    [[nodiscard]] bool Read(Target target, Vector2i first, uint32_t width, std::span<Texel> texels);

    Model::Base::Project& project_;
    RenderResources& resources_;
    ProjectRenderer& objects_;
    RenderTargets targets_;

    // For views with light

    LitFrame litFrame_;
    FrameTiming timing_;
    FrameRate frameRate_;
    QualityGovernor governor_;
    uint32_t lightingLoad_ = 0; ///< for the governor, when it last asked
    OverlayTexts texts_;
    RenderTargets::Size size_; ///< in which the last frame was drawn
    std::vector<Mirror> mirrors_;
};

} // namespace UI::Gx
