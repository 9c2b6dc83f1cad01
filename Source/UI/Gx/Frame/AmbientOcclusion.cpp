#include "UI/Gx/Frame/AmbientOcclusion.h"

#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/FullScreenDraw.h"

namespace UI::Gx {

void RenderAmbientOcclusion(CommandBuffer& buffer, const RenderResources& resources,
                            const RenderTargets& targets, const RenderCommandEncoder::View& view,
                            const RenderTargets::Size& used) {
    const RenderPrograms& programs = resources.programs;
    const RenderTargets::Size half{used.width / 2, used.height / 2};
    DrawFullScreen(buffer, resources,
                   {.target = targets[Target::HalfDepth],
                    .program = programs.depthBufferDownsamplingPointFS,
                    .textures = {targets[Target::Depth]},
                    .size = half});
    DrawFullScreen(buffer, resources,
                   {.target = targets[Target::HalfNormals],
                    .program = programs.pointInterpolationFS,
                    .textures = {targets[Target::Normals]},
                    .size = half});

    const Ref<TextureHandle>& depth = targets[Target::HalfDepth];
    const Ref<TextureHandle>& normals = targets[Target::HalfNormals];
    const auto width = static_cast<float>(targets.GetFrameSize().width / 2);
    const auto height = static_cast<float>(targets.GetFrameSize().height / 2);
    const float scale[4] = {static_cast<float>(half.width) / width, static_cast<float>(half.height) / height};
    DrawFullScreen(buffer, resources,
                   {.target = targets[Target::Ssao],
                    .program = programs.ssaoFS,
                    .textures = {depth, normals, depth},
                    .size = half,
                    .view = &view},
                   scale);
    const auto blur = [&](Target target, Target source, float x, float y) {
        const float step[4] = {x, y};
        DrawFullScreen(buffer, resources,
                       {.target = targets[target],
                        .program = programs.ssaoProcessingFS,
                        .textures = {depth, normals, targets[source]},
                        .size = half,
                        .view = &view},
                       step);
    };
    blur(Target::SsaoProcessing, Target::Ssao, 1 / width, 0);
    blur(Target::Ssao, Target::SsaoProcessing, 0, 1 / height);
}

} // namespace UI::Gx
