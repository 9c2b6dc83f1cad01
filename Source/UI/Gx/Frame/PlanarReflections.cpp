/*
 * Collects what several mirrors show in one target and adds it to the lighting. Begin clears that
 * target once. Then, for each mirrored view, Open prepares the depth before the scene is drawn,
 * and Keep takes over the lit result before the next mirror reuses the depth. DrawLighting finally
 * reads the collected pictures for the view itself.
 */
#include "UI/Gx/Frame/PlanarReflections.h"

#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/Mirror.h"
#include "UI/Gx/Lighting/EnvironmentLighting.h"
#include "UI/Gx/View/ViewState.h"

#include <array>

namespace UI::Gx {

void PlanarReflections::Begin(CommandBuffer& buffer) const {
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets_[Target::Reflections];
    pass.colors[0].clearColor = {}; // no mirror has the number 0
    pass.depth.texture = targets_[Target::MirrorDepth];
    // Nothing is drawn: the pass of this temporary encoder only clears both targets.
    RenderCommandEncoder(buffer, pass);
}

void PlanarReflections::Open(CommandBuffer& buffer, const ViewState& view,
                             const RenderTargets::Size& size) const {
    RenderPassDescriptor pass;
    pass.depth.texture = targets_[Target::Depth];
    pass.depth.clearDepth = 0;
    RenderCommandEncoder encoder(buffer, pass);
    // A test for nearer depths would fail against the cleared 0, so the quad is written without
    // one.
    encoder.state.depthTest = DepthTest::Always;
    // Copying the column of w to that of z makes z / w equal 1 on the whole quad: w = 5 gives 5 /
    // 5. Inside its outline the scene can then be drawn, while 0 stays around it.
    ViewState farthest = view;
    for (int row = 0; row < 4; ++row) // The mirror itself gets the depth 1.
        farthest.projection.m[4 * row + 2] = farthest.projection.m[4 * row + 3];
    DrawMirror(encoder, farthest, size);
}

void PlanarReflections::Keep(CommandBuffer& buffer, const ViewState& view,
                             const RenderTargets::Size& size) const {
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets_[Target::Reflections];
    pass.colors[0].loadAction = LoadAction::Load;
    pass.depth.texture = targets_[Target::MirrorDepth];
    pass.depth.loadAction = LoadAction::Load;
    RenderCommandEncoder encoder(buffer, pass);
    // Here the quad has its true depth, so of overlapping mirrors the nearest one wins, in
    // whatever order they come.
    encoder.state.depthTest = DepthTest::Less;
    encoder.state.fragmentProgram = resources_.programs.mirrorPictureFS;
    encoder.state.textures = {targets_[Target::Main], targets_[Target::Depth]};
    encoder.SetIntParameter(static_cast<int32_t>(view.mirror->number));
    DrawMirror(encoder, view, size);
}

/// Seen through itself, a mirror is where it is.
void PlanarReflections::DrawMirror(RenderCommandEncoder& encoder, const ViewState& view,
                                   const RenderTargets::Size& size) const {
    const RenderCommandEncoder::View eye{view.view, view.projection};
    encoder.SetViewport(0, 0, static_cast<float>(size.width), static_cast<float>(size.height));
    encoder.SetViews({&eye, 1});
    encoder.state.depthWrite = true;
    encoder.state.vertexProgram = resources_.programs.basicVS;
    encoder.state.vertexLayout = resources_.quadLayout;
    encoder.state.vertexBuffers[0] = resources_.xzQuad;
    encoder.state.modelMatrix = view.mirror->place;
    encoder.Draw(Primitive::TriangleStrip, 4, 0);
}

void PlanarReflections::DrawLighting(RenderCommandEncoder& encoder, const ViewState& view,
                                     const EnvironmentLighting& environment) const {
    if (view.mirrors.empty())
        return;
    // Slots follow the number, not the place in the list: mirrors 2 and 5 fill slots 1 and 4, and
    // the others stay zero. A number outside 1 to 16 would write beyond the array.
    std::array<Mirror::Plane, Mirror::Maximum> planes{};
    for (const Mirror& mirror : view.mirrors)
        planes[mirror.number - 1] = mirror.plane;
    encoder.state.fragmentParametersA = encoder.AddParameters(planes.data(), sizeof(planes));
    const std::vector<const char*> defines{environment.SetUpMirroring(encoder, view) ? "USE_PANORAMA"
                                                                                     : "DONT_USE_PANORAMA"};
    encoder.state.fragmentProgram = resources_.programCache.GetProgram(
        {.kind = ProgramKind::Fragment, .name = "DeferredReflectionsFS", .defines = &defines});
    encoder.state.textures[4] = targets_[Target::Reflections];
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::Zero, BlendFactor::One,
                             BlendFactor::InverseSourceAlpha);
    encoder.Draw(Primitive::TriangleList, 3, 0);
}

} // namespace UI::Gx
