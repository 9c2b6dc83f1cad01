/*
 * Draws one view of a project into a texture, and reads back which objects or which point lie at a
 * place in it. Live pictures run through PrepareLitFrame, RenderMirrors and RenderLitFrame, which
 * hand the current command buffer on to each other; other pictures are recorded by
 * RenderBasicFrame into a single buffer. Picking draws ids and depths with RenderPickPass,
 * commits, and then copies texels back with Read. Both ways record under the document's read lock
 * and leave it before their last commit. The size chosen for one live frame stays in size_, where
 * the governor finds it for the next.
 */
#include "UI/Gx/Frame/ViewportRenderer.h"

#include "Core/Windows/Direct3D11/Adapter.h"
#include "Core/Windows/MessageBox.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/PictureSize.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace UI::Gx {

using Core::Types::Composite::Vector2i;
using Core::Types::Composite::Vector3f;
using Model::Base::DocumentReadLock;
using Model::Base::ViewDirection;
using Support::PickResult;

// litFrame_ is built from objects_ and targets_, so both must stay declared before it in the
// class: members are initialized in the order of their declaration, not of this list.
ViewportRenderer::ViewportRenderer(Model::Base::Project& project, RenderResources& resources)
    : project_(project), resources_(resources), objects_(ProjectRenderer::Get(project, resources)),
      targets_(resources.GetRenderer()), litFrame_(resources, objects_, targets_),
      timing_(resources.GetRenderer()), texts_(resources) {}

// Frames

namespace {

/// The better the picture, the finer the edges of shadows.
void ChooseShadows(ProjectRenderer& objects, int quality, bool isReduced) {
    // Quality 2 takes moments with 2 as the second argument, quality 3 and above with 4. Reduced
    // sampling brings that number down to 1, but keeps the moments.
    if (quality < 2)
        objects.SetShadowTechnique(ShadowTechnique::Variance, 1);
    else
        objects.SetShadowTechnique(ShadowTechnique::Moments32, isReduced ? 1 : quality == 2 ? 2 : 4);
}

} // namespace

void ViewportRenderer::Render(const Ref<TextureHandle>& target, ViewState& view,
                              const CameraViewParameters& camera, const DrawOverlay& drawOverlay) {
    const int quality = view.options.quality;
    Renderer& renderer = resources_.GetRenderer();
    renderer.anisotropicMaterials = quality >= 4;
    // The style alone isn't enough: a view in Live style whose live flag is off takes the basic
    // path, though Prepare is still told below that it has light.
    const bool isLit = view.style == RenderStyle::Live && view.live;
    // When Begin refuses the frame, the target keeps what it had. This is asked before a command
    // buffer is acquired, so there is nothing to discard.
    if (isLit && !timing_.Begin())
        return;
    // A pointer, because the steps of a lit frame commit buffers on the way and return the one to
    // go on with.
    CommandBuffer* buffer = &renderer.AcquireCommandBuffer();
    {
        const DocumentReadLock lock(project_.GetDocument());
        if (isLit)
            ChooseShadows(objects_, quality, renderer.GetAdapter().reducedShadowSampling);
        objects_.Prepare(buffer, {.hasLight = view.style == RenderStyle::Live,
                                  .limitsShadowMaps = view.options.IsTiled(),
                                  .leavesShadowMaps = isLit});
        view.SetUpView(camera);
        // Returning here passes over the Commit at the end, so the buffer has to be discarded.
        if (renderer.isAbandoned()) { // The targets alone take a while.
            objects_.GetLights().DrawShadowCasters();
            buffer->Discard();
            return;
        }
        if (isLit) {
            PrepareLitFrame(*buffer, view);
            buffer = &RenderMirrors(*buffer, view, camera);
            buffer = &RenderLitFrame(*buffer, target, view, camera, drawOverlay);
        } else {
            governor_.LimitScale();
            // Without multisampling, the basic frame binds NativeDepth, the same depth texture as
            // the pick passes, so these targets must exist before it is drawn.
            targets_.EnsurePickTargets(*buffer, view);
            RenderBasicFrame(*buffer, target, view, camera, drawOverlay);
        }
    }
    // The document is unlocked by now. For a lit frame this is the last buffer; those of the
    // mirrors have been committed already.
    buffer->Commit();
    if (isLit)
        timing_.End(Core::Windows::ModalEndCount);
}

namespace {

void SetView(RenderCommandEncoder& encoder, const ViewState& view) {
    const RenderCommandEncoder::View eye{view.view, view.projection};
    encoder.SetViews({&eye, 1});
}

/// The view reaches from -1 to 1.
void SetFlatView(RenderCommandEncoder& encoder) {
    // Both matrices keep their defaults, so positions go through unchanged.
    const RenderCommandEncoder::View flat;
    encoder.SetViews({&flat, 1});
}

} // namespace

// Picks a number of lines and derives the width from the shape of the full frame. If GetLines gave
// 720 for a frame of 1920 x 1080, the width would be 720 * 1920 / 1080 = 1280, before both sides
// are rounded up.
RenderTargets::Size ViewportRenderer::ChooseSize(ViewState& view) {
    const RenderTargets::Size full = targets_.GetFrameSize();
    const auto width = static_cast<float>(full.width);
    const auto height = static_cast<float>(full.height);
    // The product is formed in 64 bits, as two 32-bit sides could overflow. It is reported for
    // every lit frame, adaptive or not.
    const double share = objects_.ShareDevice(uint64_t{full.width} * full.height);
    // The caller owns the view, so a scale from an earlier frame has to be replaced even when
    // nothing is adaptive.
    view.resolutionScale = 1;
    if (view.options.adaptive) {
        // What goes in describes frames already drawn: size_ still has the last frame's size,
        // since PrepareLitFrame assigns it only after this method returns.
        const bool hasJumped = governor_.Update({.quality = view.options.quality,
                                                 .width = size_.width,
                                                 .lightingLoad = lightingLoad_,
                                                 .time = timing_.GetLongestTime(),
                                                 .nativeScale = height / MostLines,
                                                 .share = share});
        // The load is measured anew only after a jump, so until the next one the governor keeps
        // getting the load that belonged to the last.
        if (hasJumped)
            lightingLoad_ = objects_.GetLights().ComputeLoad();
        view.resolutionScale = governor_.GetScale();
    }
    const float lines = GetLines(view.resolutionScale);
    // Rounding up may go past the full frame, so the limit is applied after it.
    const auto limit = [](float length, uint32_t most) {
        return std::min(RoundUpSide(static_cast<uint32_t>(length)), most);
    };
    return {limit(lines * width / height, full.width), limit(lines, full.height)};
}

// The first condition that holds wins, so the order of the checks is the order of importance: one
// warning is shown at a time.
OverlayTexts::Warning ViewportRenderer::GetWarning(const ViewState& view) const {
    using Warning = OverlayTexts::Warning;
    if (litFrame_.GetHazeFrame().HasTooMany())
        return Warning::TooManySmokeObjects;
    if (objects_.GetEnvironment().CountReady(view) > 1)
        return Warning::TooManyHDRIs;
    if (objects_.GetReflectionPlanes().size() > Mirror::Maximum)
        return Warning::TooManyReflectionPlanes;
    const Model::Base::FilterSet* const layerSet = objects_.GetActiveLayerSet();
    // Without an active layer set, an empty identity stands in, so that a view without filters
    // matches and gives no warning.
    if (view.filterSet != (layerSet ? layerSet->GetIdentity() : Core::Types::Uuid()))
        return Warning::TooManyLiveFilters;
    return Warning::None;
}

void ViewportRenderer::PrepareLitFrame(CommandBuffer& buffer, ViewState& view) {
    // The first timestamp of the frame. RenderLitFrame adds the last one to the final buffer, so
    // the mirrors lie between them.
    buffer.Add(InsertTimestampCommand{1});
    view.hasPanes = objects_.GetBodies().HasSeeThroughBodies();
    targets_.EnsureFixedTargets(buffer);
    targets_.EnsureFrameTargets(buffer, view,
                                !objects_.GetReflectionPlanes().empty() ||
                                    view.focusPlanes == FocusPlaneDisplay::Heatmap);
    // Lasers are always drawn in full size.
    targets_.EnsureTransparencyTargets(buffer, view,
                                       view.options.IsStill() || objects_.GetLights().HasLasers());
    // ChooseSize reads the frame size from the targets, so they must have been made for this view
    // before.
    size_ = ChooseSize(view);
}

// Every mirror gets a command buffer to itself. With two mirrors, the first buffer takes one, a
// second the other, and a third is returned for the main picture; without mirrors, the first
// buffer comes back untouched.
CommandBuffer& ViewportRenderer::RenderMirrors(CommandBuffer& first, ViewState& view,
                                               const CameraViewParameters& camera) {
    CommandBuffer* buffer = &first;
    mirrors_ = GetMirrors(objects_.GetReflectionPlanes(), view);
    if (!mirrors_.empty())
        litFrame_.GetReflections().Begin(*buffer);
    for (const Mirror& mirror : mirrors_) {
        // A view of its own, so that drawing it leaves the main view alone. It is drawn in the
        // size of the main picture, but with no target, no movement time and no overlay.
        ViewState mirrored = GetMirroredView(view, mirror);
        // The lists of lights are for one view at a time.
        litFrame_.Render(*buffer, {}, mirrored, camera, size_, 0, {}).Commit();
        buffer = &resources_.GetRenderer().AcquireCommandBuffer();
    }
    // Assigned even when there are none, so that mirrors of an earlier frame don't stay in the
    // view.
    view.mirrors = mirrors_;
    return *buffer;
}

CommandBuffer& ViewportRenderer::RenderLitFrame(CommandBuffer& first, const Ref<TextureHandle>& target,
                                                ViewState& view, const CameraViewParameters& camera,
                                                const DrawOverlay& drawOverlay) {
    // Set after the mirrors are done. The openings of lamps, for example, choose their programs
    // and count their first frames by this flag.
    view.mainLit = true;
    view.phase = DrawPhase::GBuffer;
    CommandBuffer& buffer = litFrame_.Render(first, target, view, camera, size_, frameRate_.GetMovementTime(),
                                             [&](RenderCommandEncoder& encoder) {
                                                 DrawCameraFrame(encoder, view, camera);
                                                 // DrawCameraFrame sets the flat view only if it has
                                                 // bars to draw. The overlay relies on that view, so
                                                 // it is set in either case.
                                                 SetFlatView(encoder);
                                                 if (drawOverlay)
                                                     drawOverlay(encoder);
                                             });

    const uint32_t now = Core::GetMilliseconds();
    const Model::RealTime::RealTimeManager* const manager = Model::Base::GetServices().realTimeManager;
    // Counted once the frame is recorded: the movement time handed to litFrame_ above comes from
    // the frames before, while the rate shown below includes this one. Without a real-time
    // manager, the clock serves for both times.
    frameRate_.CountFrame(now, manager ? manager->GetCurrentTime() : now);
    if (view.pass == PassKind::Normal)
        texts_.Draw(buffer, target, view,
                    {.size = size_,
                     .framesPerSecond = frameRate_.GetFramesPerSecond(),
                     .scale = view.resolutionScale,
                     .nativeScale = static_cast<float>(targets_.GetFrameSize().height) / MostLines,
                     .warning = GetWarning(view)});
    buffer.Add(InsertTimestampCommand{6});
    return buffer;
}

// Takes two passes over the same attachments: the first draws the scene in the view's part of the
// target, the second adds the overlay and, with multisampling, resolves the picture into the
// target.
void ViewportRenderer::RenderBasicFrame(CommandBuffer& buffer, const Ref<TextureHandle>& target,
                                        ViewState& view, const CameraViewParameters& camera,
                                        const DrawOverlay& drawOverlay) {
    const bool isPlot = view.style == RenderStyle::Plot;
    const bool isMultisampled = targets_.IsMultisampled();
    RenderPassDescriptor pass;
    ColorAttachment& color = pass.colors[0];
    color.texture = isMultisampled ? targets_[Target::MsaaColor] : target;
    // Plots lie on white paper, which is 3 instead of 1 on a high range display. Everything else
    // starts from black.
    const float paper = !isPlot ? 0.0f : view.output == ViewState::HighRangeDisplay ? 3.0f : 1.0f;
    color.clearColor = {paper, paper, paper, 0};
    // Colour and depth in one pass need the same number of samples, so both change together.
    pass.depth.texture = targets_[isMultisampled ? Target::MsaaDepth : Target::NativeDepth];
    {
        RenderCommandEncoder encoder(buffer, pass);
        encoder.SetViewport(static_cast<float>(view.pixels.x), static_cast<float>(view.pixels.y),
                            static_cast<float>(view.pixels.width), static_cast<float>(view.pixels.height));
        // In views of the scene the grid comes first and objects are drawn after it; plots get it
        // last, once all their phases are done.
        if (!isPlot)
            objects_.DrawGrid(encoder, view);
        SetView(encoder, view);
        const auto draw = [&](DrawPhase phase) {
            // Draw learns the phase from the view, so it has to be set before each call. The view
            // keeps the last one afterwards.
            view.phase = phase;
            objects_.Draw(encoder, view);
        };
        if (isPlot && view.GetPlotView() != Model::Base::PlotView::None)
            draw(DrawPhase::PlotShadow);
        draw(DrawPhase::Opaque);
        // With an alpha of 0.25, a quarter of the new colour is added to three quarters of what is
        // there.
        if (view.live)
            encoder.SetBlendFunction(BlendFactor::SourceAlpha, BlendFactor::SourceAlpha,
                                     BlendFactor::InverseSourceAlpha, BlendFactor::InverseSourceAlpha);
        draw(DrawPhase::Transparent);
        // Otherwise the blending would carry over to the wireframe and the billboards.
        encoder.state.blend = {};
        if (view.isWireframe)
            draw(DrawPhase::Overlay);
        draw(DrawPhase::Billboards);
        if (isPlot)
            objects_.DrawGrid(encoder, view);
        if (view.direction == ViewDirection::Perspective)
            DrawCameraFrame(encoder, view, camera);
    }

    // The first encoder has ended with its block, so changing the attachment affects the second
    // pass alone. It must load the colour, or the scene would be lost.
    color.loadAction = LoadAction::Load;
    if (isMultisampled) {
        // Resolving waits for the second pass, so the overlay is multisampled, too. That pass is
        // needed even without an overlay, as nothing else brings the picture into the target.
        color.storeAction = StoreAction::Resolve;
        color.resolveTexture = target;
    }
    RenderCommandEncoder encoder(buffer, pass);
    SetFlatView(encoder);
    if (drawOverlay)
        drawOverlay(encoder);
}

// Bars go to the sides if the view is wider than the camera's picture, else above and below. For
// 1600 x 900 pixels and an aspect of 4/3, the picture is 1200 wide, which leaves 200 pixels or
// 0.125 of the width on either side.
void ViewportRenderer::DrawCameraFrame(RenderCommandEncoder& encoder, const ViewState& view,
                                       const CameraViewParameters& camera) {
    const auto width = static_cast<float>(view.pixels.width);
    const auto height = static_cast<float>(view.pixels.height);
    // Written as a negated comparison, so that an aspect that is not a number ends here as well.
    if (!camera.hasAspect || !(camera.aspect > 0) || width <= 0 || height <= 0)
        return;
    // Whole pixels, as a part of the view.
    const float atSides = std::max(std::trunc((width - camera.aspect * height) / 2), 0.0f) / width;
    // At most one of the two shares is above zero: in the example, 900 - 1200 is negative and
    // becomes 0.
    const float atTop = std::max(std::trunc((height - width / camera.aspect) / 2), 0.0f) / height;

    SetFlatView(encoder);
    encoder.ResetDrawState();
    if (camera.frameColor.GetAlpha() != 255)
        encoder.SetBlendFunction(BlendFactor::SourceAlpha, BlendFactor::SourceAlpha,
                                 BlendFactor::InverseSourceAlpha, BlendFactor::InverseSourceAlpha);
    encoder.SetColorParameters(camera.frameColor, view.output, 0);
    // The bars cover the scene whatever its depth.
    encoder.state.depthTest = DepthTest::Always;
    encoder.state.vertexProgram = resources_.programs.uiColorVS;
    encoder.state.fragmentProgram = resources_.programs.uiColorFS;
    encoder.state.vertexLayout = resources_.quadLayout;
    encoder.state.vertexBuffers[0] = resources_.xyQuad;
    // Takes shares of the view, counted from its lower left corner, and turns them into the range
    // from -1 to 1. A left bar 0.125 wide starts at -1 and is 0.25 wide there.
    const auto drawBar = [&encoder](float x, float y, float barWidth, float barHeight) {
        // A reference into the encoder's state: writing to it is what places the bar.
        Matrix4f& place = encoder.state.modelMatrix;
        place = Matrix4f::CreateTranslation(2 * x - 1, 2 * y - 1, 0);
        place.m[0] = 2 * barWidth;
        place.m[5] = 2 * barHeight;
        encoder.Draw(Primitive::TriangleStrip, 4, 0);
    };
    if (atSides > 0) {
        drawBar(0, 0, atSides, 1);
        drawBar(1 - atSides, 0, atSides, 1);
    } else if (atTop > 0) {
        drawBar(0, 0, 1, atTop);
        drawBar(0, 1 - atTop, 1, atTop);
    }
    // Leaves no program, quad or blending behind for the overlay that follows.
    encoder.ResetDrawState();
}

// Picking

namespace {

// The pixel itself and two on either side.
constexpr int32_t BlockSide = 5; ///< of what is looked at around a place

/// Smaller views show nothing that could be picked.
bool CanPick(const ViewState& view) {
    // PickNearest clamps its block between 0 and the size less BlockSide, which needs a size that
    // isn't smaller.
    return view.pixels.width >= BlockSide && view.pixels.height >= BlockSide;
}

/// In scaled pixels.
int32_t Scale(int32_t coordinate, const ViewState& view) {
    // Clamped as a double, so that the conversion back can't overflow. Fractions are cut off: 101
    // at a scale of 1.5 gives 151.
    return static_cast<int32_t>(std::clamp(static_cast<double>(coordinate) * view.pixelScale, -1e6, 1e6));
}

// In a view 800 wide, 900 becomes 799. The inner max keeps the range valid when a side is 0.
Vector2i GetPixel(const ViewState& view, Vector2i place) {
    return {std::clamp(Scale(place.x, view), 0, std::max(view.pixels.width - 1, 0)),
            std::clamp(Scale(place.y, view), 0, std::max(view.pixels.height - 1, 0))};
}

/// From one side of a rectangle to the other: at least one pixel, and inside the view.
std::pair<float, float> GetRange(int32_t a, int32_t b, int32_t size) {
    // Stopping at size - 1 leaves room for one pixel, so the size must be at least 1. Equal sides
    // at 10 give 10 to 11; 850 and 900 in a view of 800 give 799 to 800.
    const int32_t first = std::clamp(std::min(a, b), 0, size - 1);
    const int32_t end = std::clamp(std::max(a, b), first + 1, size);
    return {static_cast<float>(first), static_cast<float>(end)};
}

/// So that the rectangle is all that the frustum sees.
Matrix4f CreatePickProjection(const ViewState& view, float left, float top, float right, float bottom) {
    const auto width = static_cast<float>(view.pixels.width);
    const auto height = static_cast<float>(view.pixels.height);
    Matrix4f matrix;
    // Stretches the rectangle to the range from -1 to 1. With a width of 800 and a rectangle from
    // 200 to 400, the factor is 4 and the shift 4 * (1 - 600 / 800) = 1, so its left side, at
    // -0.5, lands on -1 and its right side, at 0, on 1.
    matrix.m[0] = width / (right - left);
    matrix.m[5] = height / (bottom - top);
    matrix.m[12] = matrix.m[0] * (1 - (left + right) / width);
    // The sign is the other way round than for x, since pixels count downwards while clip space
    // points up.
    matrix.m[13] = matrix.m[5] * ((top + bottom) / height - 1);
    return matrix;
}

} // namespace

ViewportRenderer::Rectangle ViewportRenderer::GetSurroundings(Vector2i pixel) {
    // At the view's edge the block moves until its farthest pixel is 4 away, whose far side is 5
    // away. One more is for outlines.
    constexpr float Reach = BlockSide + 1;
    const auto x = static_cast<float>(pixel.x);
    const auto y = static_cast<float>(pixel.y);
    return {x - Reach, y - Reach, x + Reach, y + Reach};
}

// Only records and commits; the callers read the targets afterwards. Those that want objects must
// have set view.picks before, as drawing fills it.
void ViewportRenderer::RenderPickPass(ViewState& view, const CameraViewParameters& camera, DrawPhase phase,
                                      const Rectangle& rectangle) {
    CommandBuffer& buffer = resources_.GetRenderer().AcquireCommandBuffer();
    {
        const DocumentReadLock lock(project_.GetDocument());
        objects_.BeginRealTimeFrame(false); // The document may have changed since the last frame.
        objects_.Prepare(nullptr, {});
        view.SetUpView(camera);
        view.phase = phase;
        targets_.EnsurePickTargets(buffer, view);
        RenderPassDescriptor pass;
        pass.colors[0].texture = targets_[Target::Ids];
        pass.depth.texture = targets_[Target::NativeDepth];
        const auto& [left, top, right, bottom] = rectangle;
        // Must follow SetUpView. Just the frustum is narrowed, to skip objects elsewhere; the
        // projection stays, so texels keep their places in the view and can be read at the same
        // coordinates.
        view.frustum = Core::Types::Composite::Frustum::FromMatrix(
            view.view * view.projection * CreatePickProjection(view, left, top, right, bottom));
        // Objects behind others count here, which one id per pixel couldn't tell. Hits go to a
        // table indexed by id instead, for which the view carries the row width.
        if (phase == DrawPhase::RectanglePick) {
            view.pickRowWidth = RenderTargets::ActiveIdsWidth;
            targets_.EnsureFixedTargets(buffer);
            pass.unorderedAccess[0].texture = targets_[Target::ActiveIds];
        }
        RenderCommandEncoder encoder(buffer, pass);
        SetView(encoder, view);
        if (phase == DrawPhase::RectanglePick)
            encoder.fragmentGlobalParameters = encoder.AddParameters(&rectangle, sizeof(rectangle));
        objects_.Draw(encoder, view);
    }
    buffer.Commit();
    // It points to a local result of the caller, which is gone soon.
    view.picks = nullptr;
}

PickResult ViewportRenderer::PickObjectIds(ViewState& view, const CameraViewParameters& camera,
                                           Vector2i place) {
    if (!CanPick(view))
        return {};
    const Vector2i pixel = GetPixel(view, place);
    view.picksOnlySeen = view.isWireframe;
    PickResult result = PickNearest(view, camera, pixel);
    // The exchange clears the flag in any case and tells whether it was set. So a second pass is
    // drawn only for a wireframe where nothing visible was hit, this time with the hidden faces.
    if (std::exchange(view.picksOnlySeen, false) && result.items.empty())
        result = PickNearest(view, camera, pixel);
    return result;
}

PickResult ViewportRenderer::PickNearest(ViewState& view, const CameraViewParameters& camera,
                                         Vector2i pixel) {
    PickResult result;
    view.picks = &result;
    RenderPickPass(view, camera, DrawPhase::PointPick, GetSurroundings(pixel));

    // The block stays inside the view.
    const Vector2i first{std::clamp(pixel.x - BlockSide / 2, 0, view.pixels.width - BlockSide),
                         std::clamp(pixel.y - BlockSide / 2, 0, view.pixels.height - BlockSide)};
    // An id of 0 means that nothing was drawn there.
    std::array<uint32_t, BlockSide * BlockSide> ids{};
    if (!Read<uint32_t>(Target::Ids, first, BlockSide, ids))
        return result;
    uint32_t nearest = 0;
    int32_t nearestDistance = INT32_MAX; // squared
    for (int32_t i = 0; i < BlockSide * BlockSide; ++i) {
        // Index 7 is column 2 of row 1. With the pixel in the middle of the block, that is
        // straight above it, at a distance of 1; index 12 is the pixel itself.
        const int32_t x = first.x + i % BlockSide - pixel.x;
        const int32_t y = first.y + i / BlockSide - pixel.y;
        // Of equally near pixels, the first in reading order wins.
        if (ids[i] != 0 && x * x + y * y < nearestDistance) {
            nearest = ids[i];
            nearestDistance = x * x + y * y;
        }
    }
    // Still 0 if the block is empty. PickObjectIds tells by the missing items that nothing was
    // hit.
    result.AddPickedItems({&nearest, 1});
    return result;
}

PickResult ViewportRenderer::PickObjectIdsInRectangle(ViewState& view, const CameraViewParameters& camera,
                                                      Vector2i from, Vector2i to) {
    PickResult result;
    if (!CanPick(view))
        return result;
    const auto [left, right] = GetRange(Scale(from.x, view), Scale(to.x, view), view.pixels.width);
    const auto [top, bottom] = GetRange(Scale(from.y, view), Scale(to.y, view), view.pixels.height);
    const Rectangle rectangle{left, top, right, bottom};
    view.picks = &result;
    RenderPickPass(view, camera, DrawPhase::RectanglePick, rectangle);

    constexpr uint32_t Width = RenderTargets::ActiveIdsWidth;
    // Two tables of Width * Width bytes in a row: the first marks the ids that were met inside the
    // rectangle, the second those met outside.
    std::vector<uint8_t> hits(2 * Width * Width);
    if (!Read<uint8_t>(Target::ActiveIds, {}, Width, hits))
        return result;
    // Judged by the places as they were given, before clamping. A drag straight up or down counts
    // as touching.
    const bool wholly = from.x < to.x;
    std::vector<uint32_t> ids;
    // Ids count from 1 in the order of the drawn objects. One marked in both tables is left out
    // when dragging to the right and kept when dragging to the left.
    for (uint32_t id = 1; id <= result.drawnObjects.size(); ++id)
        if (hits[id] != 0 && !(wholly && hits[id + Width * Width] != 0))
            ids.push_back(id);
    result.AddPickedItems(ids);
    return result;
}

std::optional<Vector3f>
ViewportRenderer::PickWorldPosition(ViewState& view, const CameraViewParameters& camera, Vector2i place) {
    // A single texel is read, so one pixel is enough, unlike for the block that CanPick asks for.
    if (view.pixels.width <= 0 || view.pixels.height <= 0)
        return std::nullopt;
    const Vector2i pixel = GetPixel(view, place);
    RenderPickPass(view, camera, DrawPhase::DepthPick, GetSurroundings(pixel));
    float depth = 1;
    // A depth of 1 is the far end, where nothing was drawn.
    if (!Read<float>(Target::NativeDepth, pixel, 1, {&depth, 1}) || depth == 1)
        return std::nullopt;

    // Back through the projection step by step: the inverse of the whole way loses too many digits.
    const float(&m)[16] = view.projection.m;
    // Solves depth = (z * m[10] + m[14]) / (z * m[11] + m[15]) for z. With m[10] and m[11] 1,
    // m[14] -1 and m[15] 0, a depth of 0.5 gives z = 2, and w is 2 as well.
    const float z = (m[14] - depth * m[15]) / (depth * m[11] - m[10]);
    const float w = m[11] * z + m[15];
    const auto toClip = [](int32_t coordinate, int32_t size) {
        // The half leads to the middle of the pixel: the first of 800 lies at -0.99875.
        return (static_cast<float>(coordinate) + 0.5f) / static_cast<float>(size) * 2 - 1;
    };
    Matrix4f toWorld = view.view;
    toWorld.Invert();
    // Undoes the division by w and then the scale of each axis, which holds for projections that
    // aren't shifted sideways. y is negated, as pixels count downwards.
    return toWorld.TransformPoint(
        {toClip(pixel.x, view.pixels.width) * w / m[0], -toClip(pixel.y, view.pixels.height) * w / m[5], z});
}

// Returns false if the target doesn't exist or can't be read. Texel must fit the target's format,
// the place mustn't be negative, and the number of texels must be a multiple of the width, since
// the rows are derived from it.
template <typename Texel>
bool ViewportRenderer::Read(Target target, Vector2i first, uint32_t width, std::span<Texel> texels) {
    const Ref<TextureHandle>& texture = targets_[target];
    return texture && resources_.GetRenderer().ReadTexture(
                          *texture, {reinterpret_cast<uint8_t*>(texels.data()), texels.size_bytes()},
                          static_cast<uint32_t>(first.x), static_cast<uint32_t>(first.y), width,
                          static_cast<uint32_t>(texels.size()) / width);
}

} // namespace UI::Gx
