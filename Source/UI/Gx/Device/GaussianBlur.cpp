#include "UI/Gx/Device/GaussianBlur.h"

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"

namespace UI::Gx {

namespace {

const Ref<ProgramHandle>& GetProgram(const RenderPrograms& programs, GaussianBlur::Kind kind, bool isSecond) {
    if (kind == GaussianBlur::Kind::ClampedColor)
        return programs.gaussianBlurFP16ClampFS;
    return isSecond ? programs.gaussianBlurAgainFS : programs.gaussianBlurFS;
}

} // namespace

void GaussianBlurPass(CommandBuffer& buffer, const RenderResources& resources, const GaussianBlur& blur) {
    const bool isPart = blur.usedWidth != 0 && blur.usedHeight != 0;
    for (const bool vertical : {false, true}) {
        RenderPassDescriptor pass;
        pass.colors[0].texture = vertical ? blur.destination : blur.between;
        const bool looksBeyond = isPart && !blur.depth;
        pass.colors[0].loadAction = looksBeyond ? LoadAction::Clear : LoadAction::DontCare;
        if (looksBeyond)
            pass.ClearOnly(blur.usedWidth, blur.usedHeight);
        RenderCommandEncoder encoder(buffer, pass);
        encoder.SetGaussianBlurParameters(blur.width, blur.height, vertical, blur.radius);
        encoder.state.vertexProgram = resources.programs.screenspaceVS;
        encoder.state.fragmentProgram = GetProgram(resources.programs, blur.kind, vertical);
        encoder.state.textures = {vertical ? blur.between : blur.source, blur.depth};
        if (blur.view) {
            encoder.SetViewport(0, 0, static_cast<float>(blur.usedWidth),
                                static_cast<float>(blur.usedHeight));
            encoder.SetViews({blur.view, 1});
        } else if (isPart)
            encoder.state.scissor = {true, 0, 0, static_cast<int32_t>(blur.usedWidth),
                                     static_cast<int32_t>(blur.usedHeight)};
        encoder.Draw(Primitive::TriangleList, 3, 0);
    }
}

} // namespace UI::Gx
