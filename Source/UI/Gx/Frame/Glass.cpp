/*
 * Draws the transparent bodies into the main picture, after making a blurred copy of it if there
 * is frosted glass. The copy comes first, because it reads the picture into which the glass is
 * then drawn. Jets are drawn from within the drawing of the bodies, through a callback.
 */
#include "UI/Gx/Frame/Glass.h"

#include "UI/Gx/Device/GaussianBlur.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/FullScreenDraw.h"
#include "UI/Gx/Frame/Mirror.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

namespace UI::Gx {

namespace {

/// What frosted glass shows.
void BlurPicture(CommandBuffer& buffer, const RenderResources& resources, const RenderTargets& targets,
                 const RenderTargets::Size& used) {
    const RenderTargets::Size quarter{used.width / 4, used.height / 4};
    // Without this target nothing is blurred, and RenderGlass hands on the same empty reference.
    const Ref<TextureHandle>& blurred = targets[Target::BlurredOpaque];
    if (!blurred)
        return;
    DrawFullScreen(buffer, resources,
                   {.target = blurred,
                    .program = resources.programs.bilinearInterpolationFS,
                    .textures = {targets[Target::Main]},
                    .size = quarter});
    // Source and destination are the same texture, with GlareProcessing between them, whose
    // content is lost. The width and height are those of the whole texture, the used ones those of
    // the quarter just drawn: 480 by 270 for 1920 by 1080.
    GaussianBlurPass(buffer, resources,
                     {.source = blurred,
                      .between = targets[Target::GlareProcessing],
                      .destination = blurred,
                      .width = blurred->GetDescriptor().width,
                      .height = blurred->GetDescriptor().height,
                      .radius = 7,
                      .usedWidth = quarter.width,
                      .usedHeight = quarter.height});
}

} // namespace

void RenderGlass(CommandBuffer& buffer, const RenderResources& resources, ProjectRenderer& objects,
                 const RenderTargets& targets, ViewState& view, const CameraViewParameters& camera,
                 const RenderTargets::Size& used) {
    BodyRenderer& bodies = objects.GetBodies();
    const bool isFrosted = bodies.HasFrostedBodies();
    if (isFrosted)
        BlurPicture(buffer, resources, targets, used);
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets[Target::Main];
    // Colour and depth are loaded, since the glass goes over what is already drawn and has to be
    // hidden by what stands before it.
    pass.colors[0].loadAction = LoadAction::Load;
    pass.depth.texture = targets[Target::Depth];
    pass.depth.loadAction = LoadAction::Load;
    RenderCommandEncoder encoder(buffer, pass);
    encoder.SetViewport(0, 0, static_cast<float>(used.width), static_cast<float>(used.height));
    const RenderCommandEncoder::View eye{view.view, view.projection};
    encoder.SetViews({&eye, 1});
    SetClipPlane(encoder, view);
    // The phase stays set in the caller's view after this returns.
    view.phase = DrawPhase::Transparent;
    bodies.DrawForwardShaded(encoder, view,
                             {.lights = objects.GetLights(),
                              .ambient = camera.ambientColor * (camera.ambientStrength * 100),
                              .blurred = isFrosted ? targets[Target::BlurredOpaque] : nullptr,
                              .drawFarther = [&](float depth) { objects.DrawJets(encoder, view, depth); }});
}

} // namespace UI::Gx
