/*
 * Records a separable blur as two full passes, rows first and columns second. The texture between
 * is the target of the first pass and the input of the second, so it must differ from both others.
 */
#include "UI/Gx/Device/GaussianBlur.h"

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"

namespace UI::Gx {

void GaussianBlurPass(CommandBuffer& buffer, const RenderResources& resources, const GaussianBlur& blur) {
    // Both sizes must be set; if either is 0, the whole texture is drawn.
    const bool isPart = blur.usedWidth != 0 && blur.usedHeight != 0;
    for (const bool vertical : {false, true}) {
        RenderPassDescriptor pass;
        pass.colors[0].texture = vertical ? blur.destination : blur.between;
        // A partial draw leaves texels untouched, so they need the clear; a full draw overwrites
        // them all.
        pass.colors[0].loadAction = isPart ? LoadAction::Clear : LoadAction::DontCare;
        if (isPart)
            pass.ClearOnly(blur.usedWidth, blur.usedHeight);
        RenderCommandEncoder encoder(buffer, pass);
        encoder.SetGaussianBlurParameters(isPart ? blur.usedWidth : blur.width,
                                          isPart ? blur.usedHeight : blur.height, vertical, blur.radius);
        encoder.state.vertexProgram = resources.programs.screenspaceVS;
        encoder.state.fragmentProgram = resources.programs.gaussianBlurFP16ClampFS;
        encoder.state.textures = {vertical ? blur.between : blur.source};
        if (isPart)
            encoder.state.scissor = {true, 0, 0, static_cast<int32_t>(blur.usedWidth),
                                     static_cast<int32_t>(blur.usedHeight)};
        encoder.Draw(Primitive::TriangleList, 3, 0);
    }
}

} // namespace UI::Gx
