/*
 * Draws the occlusion in half the size and smooths it along x, then along y. Each pass reads what
 * the one before has drawn: surfaces, then SsaoProcessing, then Ssao. Only where the depth comes
 * from differs between graphics cards and the software renderer.
 */
#include "UI/Gx/Frame/AmbientOcclusion.h"

#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/FullScreenDraw.h"

namespace UI::Gx {

void RenderAmbientOcclusion(CommandBuffer& buffer, const RenderResources& resources,
                            const RenderTargets& targets, const RenderCommandEncoder::View& view,
                            const RenderTargets::Size& used, bool isSoftware) {
    const RenderPrograms& programs = resources.programs;
    const RenderTargets::Size half{used.width / 2, used.height / 2};
    // Graphics cards find texels sooner in a small texture. On processors, a pass takes longer than that.
    if (!isSoftware)
        DrawFullScreen(buffer, resources,
                       {.target = targets[Target::HalfDepth],
                        .program = programs.depthBufferDownsamplingPointFS,
                        .textures = {targets[Target::Depth]},
                        .size = half});
    // Steps in the depth texture for one pixel of the half picture: 2 in the full depth, 1 in
    // HalfDepth. The choice of the texture below must agree with it.
    const int32_t texelsPerPixel[4] = {isSoftware ? 2 : 1};
    DrawFullScreen(
        buffer, resources,
        {.target = targets[Target::SsaoSurfaces],
         .program = programs.ssaoFS,
         .textures = {targets[isSoftware ? Target::Depth : Target::HalfDepth], targets[Target::Normals]},
         .size = half,
         .view = &view},
        texelsPerPixel);
    const auto blur = [&](Target target, Target source, int32_t x, int32_t y,
                          const RenderTargets::Size& size) {
        // The direction, and the last texel that was drawn. For a used size of 1920 by 1080 these
        // are 959 and 539, also in the second pass, which draws 961 by 541 pixels.
        const int32_t block[4] = {x, y, static_cast<int32_t>(half.width) - 1,
                                  static_cast<int32_t>(half.height) - 1};
        DrawFullScreen(buffer, resources,
                       {.target = targets[target],
                        .program = programs.ssaoProcessingFS,
                        .textures = {targets[source]},
                        .size = size},
                       block);
    };
    blur(Target::SsaoProcessing, Target::SsaoSurfaces, 1, 0, half);
    // Who enlarges it reads a little beyond its end.
    blur(Target::Ssao, Target::SsaoProcessing, 0, 1, {half.width + 1, half.height + 1});
}

} // namespace UI::Gx
