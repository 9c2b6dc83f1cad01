/*
 * Renders one view in stages that feed each other through the frame's targets: depth and surface
 * properties first, then light added up in `Main`, then emitters and haze over it, and at last the
 * way out that the kind of pass asks for. `Render` sets `used_`, `eye_` and `silhouettes_` at its
 * start and the other methods read them, so they make sense only within it. Two command buffers
 * are committed on the way; the third goes back to the caller, still open.
 */
#include "UI/Gx/Frame/LitFrame.h"

#include "Core/Windows/Direct3D11/Adapter.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/AmbientOcclusion.h"
#include "UI/Gx/Frame/FullScreenDraw.h"
#include "UI/Gx/Frame/Heatmap.h"
#include "UI/Gx/Frame/Mirror.h"
#include "UI/Gx/Lighting/LightingPrograms.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/PictureSize.h"
#include "UI/Gx/View/ViewState.h"

namespace UI::Gx {

namespace {

bool HasAmbientLight(const CameraViewParameters& camera) {
    return camera.ambientStrength > 0.001f;
}

} // namespace

// Stays true until the fill light has been drawn once, even when it is unlit.
// `ShadeDeferredLights` sets the flag only after asking, so the flag can't make its answer differ
// from the one by which `Render` decided on ambient occlusion.
bool LitFrame::HasFillLight(const CameraViewParameters& camera) const {
    return camera.fillStrength > 0.001f && (objects_.GetFillLighting().IsLit() || !isFillDrawn_);
}

// `Render` and `RenderOverlays` both ask this and must get the same answer: the first picks the
// target that the picture goes to, the second goes on drawing there and resolves it.
bool LitFrame::HasSmoothOverlays(const ViewState& view) const {
    return targets_.IsMultisampled() && !(view.options.adaptive && IsSoftware());
}

bool LitFrame::IsSoftware() const {
    return resources_.GetRenderer().GetAdapter().GetDevice().GetInfo().software;
}

CommandBuffer& LitFrame::Render(CommandBuffer& first, const Ref<TextureHandle>& target, ViewState& view,
                                const CameraViewParameters& camera, const Size& used, float seconds,
                                const DrawOverlay& drawOverlay) {
    used_ = used;
    view.lines = view.options.IsStill() ? 0 : used.height;
    eye_ = {view.view, view.projection};
    // Reads `used_`, so it has to come after that is set.
    silhouettes_ = ChooseSilhouetteSize(view);

    for (const std::unique_ptr<LightSourceGroup>& group : objects_.GetLights().GetGroups())
        group->lightList->CullLights(view.view, view.projection);

    // What is there
    if (view.mirror)
        reflections_.Open(first, view, used);
    RenderGBuffer(first, view);
    first.Commit();
    objects_.GetLights().DrawShadowCasters();

    // The light on it
    Renderer& renderer = resources_.GetRenderer();
    CommandBuffer& light = renderer.AcquireCommandBuffer();
    // `ShadeDeferredLights` reads `Ssao` for fill and for ambient light. The conditions here and
    // there must stay alike, or it would read what an earlier frame left.
    if (HasAmbientLight(camera) || HasFillLight(camera))
        RenderAmbientOcclusion(light, resources_, targets_, eye_, used, IsSoftware());
    // The lamps are shaded with these maps, so they must be finished first.
    objects_.GetLights().FinishShadowMaps(light);
    RenderDeferredLighting(light, view, camera);

    // A software renderer paints that for a while. Meanwhile it can be told of the silhouettes, which are
    // wanted only at the end, and can read the last picture.
    if (silhouettes_.width != 0)
        RenderSilhouettes(light, view);
    light.Commit();
    renderer.ShowWaitingPictures();
    CommandBuffer& buffer = renderer.AcquireCommandBuffer();
    // The same factor of 100 as in `ShadeDeferredLights`, so that jets and surfaces stand in equal
    // ambient light.
    objects_.PrepareJets(buffer, view, camera.ambientColor * (camera.ambientStrength * 100));
    // Before the haze, which then lies over the emitters as well as over the surfaces.
    RenderEmitters(buffer, view);
    if (view.mainLit)
        buffer.Add(InsertTimestampCommand{3});

    // What stands before it
    hazeFrame_.Render(buffer, view, camera, used, seconds);
    if (view.mainLit)
        buffer.Add(InsertTimestampCommand{5});

    // The picture
    switch (view.pass) {
    // Nothing is written to `target` here; a mirrored view ends in what `reflections_` keeps.
    case PassKind::Reflection:
        reflections_.Keep(buffer, view, used);
        break;
    case PassKind::Linear:
        DrawFullScreen(buffer, resources_,
                       {.target = target,
                        .program = resources_.programs.hdrOutputFS,
                        .textures = {targets_[Target::Main]}});
        break;
    case PassKind::Normal: {
        // With smooth overlays the picture goes to the multisampled target first, and `target`
        // gets it only when the last pass of `RenderOverlays` resolves.
        const Ref<TextureHandle>& output = HasSmoothOverlays(view) ? targets_[Target::MsaaColor] : target;
        postProcessing_.Render(buffer, view, camera, used, seconds, output, silhouettes_);
        if (view.focusPlanes == FocusPlaneDisplay::Heatmap)
            RenderHeatmap(buffer, resources_, objects_, targets_, view, used, output);
        RenderOverlays(buffer, target, view, drawOverlay);
        break;
    }
    }
    return buffer;
}

void LitFrame::SetViewport(RenderCommandEncoder& encoder) const {
    encoder.SetViewport(0, 0, static_cast<float>(used_.width), static_cast<float>(used_.height));
    encoder.SetViews({&eye_, 1});
}

void LitFrame::RenderGBuffer(CommandBuffer& buffer, ViewState& view) {
    const bool shines = objects_.GetBodies().HasShiningBodies();
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets_[Target::BaseColor];
    pass.colors[1].texture = targets_[Target::Normals];
    pass.colors[1].clearColor = {0.5f, 0.5f, 0.5f, 1}; // nothing is there
    pass.colors[2].texture = targets_[Target::Surface];
    // `ShadeDeferredLights` reads this target under the same condition. Without shining bodies it
    // isn't bound here, and may still hold an older frame.
    if (shines)
        pass.colors[3].texture = targets_[Target::Emissive];
    pass.depth.texture = targets_[Target::Depth];
    // `reflections_.Open` has run on this buffer before, and what depth holds by then must not be
    // cleared.
    if (view.mirror)
        pass.depth.loadAction = LoadAction::Load;
    pass.ClearOnly(used_.width, used_.height);

    RenderCommandEncoder encoder(buffer, pass);
    SetViewport(encoder);
    SetClipPlane(encoder, view);
    for (const DrawPhase phase : {DrawPhase::GBuffer, DrawPhase::ShiningGBuffer}) {
        view.phase = phase;
        if (phase == DrawPhase::GBuffer || shines)
            objects_.Draw(encoder, view);
    }
}

LitFrame::Size LitFrame::ChooseSilhouetteSize(const ViewState& view) const {
    constexpr uint32_t MostLines = 720;
    const Size full = targets_.GetFrameSize();
    // In a frame of 1920 by 1080, 360 drawn lines make 540, and a width of 960 before rounding.
    // 600 lines would make 900 and are held to 720. 720 lines would gain nothing, so the size is
    // empty, which the other methods take as no silhouettes.
    const uint32_t lines = std::min({used_.height * 3 / 2, MostLines, full.height});
    const bool isForDisplay = view.pass == PassKind::Normal && view.output == ViewState::Display && !view.hdr;
    if (!targets_[Target::SilhouetteDepth] || !isForDisplay || used_.height >= lines)
        return {};
    // Rounding up could pass the edge of the target, hence the limit.
    return {std::min(RoundUpSide(full.width * lines / full.height), full.width), lines};
}

void LitFrame::RenderSilhouettes(CommandBuffer& buffer, ViewState& view) {
    RenderPassDescriptor pass;
    pass.depth.texture = targets_[Target::SilhouetteDepth];
    pass.ClearOnly(silhouettes_.width, silhouettes_.height);
    RenderCommandEncoder encoder(buffer, pass);
    encoder.SetViewport(0, 0, static_cast<float>(silhouettes_.width),
                        static_cast<float>(silhouettes_.height));
    // No clip plane is needed: a size is chosen only for `PassKind::Normal`, and mirrored views
    // have `PassKind::Reflection`.
    encoder.SetViews({&eye_, 1});
    view.phase = DrawPhase::Silhouettes;
    objects_.Draw(encoder, view);
    postProcessing_.GetScreenFaces().Place(objects_.GetBodies().GetScreenFaces(), view, silhouettes_);
}

void LitFrame::RenderDeferredLighting(CommandBuffer& buffer, const ViewState& view,
                                      const CameraViewParameters& camera) {
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets_[Target::Main];
    pass.colors[0].clearColor = {0, 0, 0, 1}; // all soft light is seen
    pass.ClearOnly(used_.width, used_.height);
    RenderCommandEncoder encoder(buffer, pass);
    SetViewport(encoder);
    // The background goes in first, because the lights are added to what is there.
    if (view.mainLit)
        objects_.GetEnvironment().DrawBackground(encoder, view);
    ShadeDeferredLights(encoder, view, camera);
}

void LitFrame::ShadeDeferredLights(RenderCommandEncoder& encoder, const ViewState& view,
                                   const CameraViewParameters& camera) {
    encoder.state.vertexProgram = resources_.programs.screenspaceVS;
    encoder.state.textures = {targets_[Target::Depth], targets_[Target::BaseColor], targets_[Target::Normals],
                              targets_[Target::Surface]};
    objects_.GetEnvironment().DrawLighting(encoder, view);
    // Has to come before the soft light, whose blending reads the alpha that this leaves behind.
    reflections_.DrawLighting(encoder, view, objects_.GetEnvironment());
    // Soft light, of which mirrors leave in alpha what is seen.
    encoder.SetBlendFunction(BlendFactor::DestinationAlpha, BlendFactor::Zero, BlendFactor::One,
                             BlendFactor::One);
    // The blending above scales soft light by alpha: where a mirror left 0.25, a value of 8 adds
    // 2, and alpha itself stays.
    const Core::Types::Composite::Vector3f ambient = camera.ambientColor * (camera.ambientStrength * 100);
    // Fill light takes the ambient light along in one draw. The plain ambient draw is only for
    // when there is none; both together would count it twice.
    if (HasFillLight(camera)) {
        objects_.GetFillLighting().DrawLighting(encoder, targets_[Target::Ssao], camera.fillStrength,
                                                ambient);
        isFillDrawn_ = true;
    } else if (HasAmbientLight(camera)) {
        const float block[4] = {ambient.x, ambient.y, ambient.z};
        encoder.state.fragmentParametersA = encoder.AddParameters(block, sizeof(block));
        encoder.state.fragmentProgram = resources_.programs.deferredAmbientShadingSSAOFS;
        encoder.state.textures[4] = targets_[Target::Ssao];
        encoder.Draw(Primitive::TriangleList, 3, 0);
    }
    // Back to plain adding: shining bodies and lamps aren't weakened by what a mirror left in
    // alpha.
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
    if (objects_.GetBodies().HasShiningBodies()) {
        // The emissive draw replaces the whole list of textures. `ShadeLamps` needs depth and
        // G-buffer in the first four slots again, so the state is put back afterwards.
        const DrawRecord state = encoder.state;
        encoder.state.fragmentProgram = resources_.programs.pointInterpolationFS;
        encoder.state.textures = {targets_[Target::Emissive]};
        encoder.Draw(Primitive::TriangleList, 3, 0);
        encoder.state = state;
    }
    // Last: a software renderer finishes all that it has to draw before it reads another target of the frame.
    ShadeLamps(encoder);
}

/// What shines by itself, on top of the lit picture.
void LitFrame::RenderEmitters(CommandBuffer& buffer, ViewState& view) {
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets_[Target::Main];
    pass.colors[0].loadAction = LoadAction::Load;
    pass.depth.texture = targets_[Target::Depth];
    // Depth is kept from the G-buffer, so that surfaces can hide the emitters behind them.
    pass.depth.loadAction = LoadAction::Load;
    RenderCommandEncoder encoder(buffer, pass);
    SetViewport(encoder);
    SetClipPlane(encoder, view);
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
    view.phase = DrawPhase::Emissive;
    objects_.Draw(encoder, view);
}

/// Each group at once: a pixel asks only for the lamps that reach it.
void LitFrame::ShadeLamps(RenderCommandEncoder& encoder) {
    // The other three numbers are zero and fill the block up to 16 bytes, the unit in which
    // Direct3D 11 sizes constant buffers.
    const int32_t mostLooks[4] = {IsSoftware() ? 2 : 4};
    encoder.state.fragmentParametersA = encoder.AddParameters(mostLooks, sizeof(mostLooks));
    const ShadowTechnique technique = objects_.GetLights().GetShadowMaps().GetTechnique();
    for (const std::unique_ptr<LightSourceGroup>& group : objects_.GetLights().GetGroups()) {
        // A group without active lamps is still drawn when its first draw is due. Glows are passed
        // over before `Note`, so they don't count as drawn.
        const bool isDrawn = group->IsAnyActive() || firstDraws_.IsDue(*group);
        if (!isDrawn || group->category.kind == LightListKind::Glows)
            continue;
        firstDraws_.Note(*group);
        const auto getProgram =
            group->category.kind == LightListKind::Beams ? GetBeamLightingProgram : GetOmniLightingProgram;
        encoder.SetLights(group->lightList);
        encoder.state.fragmentProgram = getProgram(resources_.programCache, group->category, technique);
        encoder.Draw(Primitive::TriangleList, 3, 0);
    }
    // Takes the last group's list off the encoder, so that later draws don't get it.
    encoder.SetLights(nullptr);
}

// Works in two passes over the same colours. Objects of the scene meet the frame's depth, enlarged
// to the size of the view; then `drawOverlay` gets a cleared depth, so that the scene can't hide
// it.
void LitFrame::RenderOverlays(CommandBuffer& buffer, const Ref<TextureHandle>& target, ViewState& view,
                              const DrawOverlay& drawOverlay) {
    const bool isSmooth = HasSmoothOverlays(view);
    const Size full = targets_.GetFrameSize();
    const bool isFiner = silhouettes_.width != 0;
    const Size drawn = isFiner ? silhouettes_ : used_;
    // 540 drawn lines of 1080 give a share of 0.5. The share must belong to the depth that is read
    // below: that of the silhouettes where there are any, otherwise the frame's own.
    const float part[4] = {static_cast<float>(drawn.width) / static_cast<float>(full.width),
                           static_cast<float>(drawn.height) / static_cast<float>(full.height),
                           isFiner ? 0.5f : 0.0f};
    RenderPassDescriptor pass;
    pass.colors[0].texture = isSmooth ? targets_[Target::MsaaColor] : target;
    pass.colors[0].loadAction = LoadAction::Load;
    pass.depth.texture = targets_[isSmooth ? Target::MsaaDepth : Target::NativeDepth];
    pass.depth.loadAction = LoadAction::Load;
    // This position and `selection` mark where the enlarging of depth begins and where the
    // overlays begin, as the enlarging is of use only to them.
    const size_t depth = buffer.GetCommands().size();
    DrawFullScreen(buffer, resources_,
                   {.target = pass.depth.texture,
                    .program = resources_.programs.bilinearDepthInterpolationFS,
                    .textures = {targets_[isFiner ? Target::SilhouetteDepth : Target::Depth]}},
                   part);
    const size_t selection = buffer.GetCommands().size();
    {
        RenderCommandEncoder encoder(buffer, pass);
        encoder.SetViews({&eye_, 1});
        for (const DrawPhase phase : {DrawPhase::Overlay, DrawPhase::Billboards}) {
            view.phase = phase;
            objects_.Draw(encoder, view);
        }
    }
    buffer.DropUndrawn(depth, selection);

    pass.depth.loadAction = LoadAction::Clear;
    if (isSmooth) {
        pass.colors[0].storeAction = StoreAction::Resolve;
        pass.colors[0].resolveTexture = target;
    }
    const size_t rest = buffer.GetCommands().size();
    RenderCommandEncoder encoder(buffer, pass);
    // Calling an empty `std::function` throws, so it is tested first.
    if (drawOverlay && view.mainLit)
        drawOverlay(encoder);
    // A smooth pass also resolves the picture into `target`, so it has to stay even if nothing is
    // drawn in it.
    if (!isSmooth)
        buffer.DropUndrawn(rest, rest);
}

} // namespace UI::Gx
