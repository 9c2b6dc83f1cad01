/*
 * Draws one triangle in a render pass that it opens for it, with the programs, textures and
 * parameters of the description. The format of the target decides whether it is bound as colour or
 * as depth.
 */
#include "UI/Gx/Frame/FullScreenDraw.h"

#include "UI/Gx/Device/RenderResources.h"

namespace UI::Gx {

void DrawFullScreen(CommandBuffer& buffer, const RenderResources& resources, const FullScreenDraw& draw,
                    const void* parameters, uint32_t parametersSize) {
    // Callers may pass a target that doesn't exist; the pass is then left out.
    if (!draw.target)
        return;
    RenderPassDescriptor pass;
    const bool isDepth = Platform::Gx::IsDepthFormat(draw.target->GetDescriptor().format);
    if (isDepth)
        pass.depth.texture = draw.target;
    else
        pass.colors[0].texture = draw.target;
    pass.depth.loadAction = LoadAction::DontCare;
    pass.colors[0].loadAction = LoadAction::DontCare;
    pass.writesCodes = draw.writesCodes;

    RenderCommandEncoder encoder(buffer, pass);
    if (draw.size.width != 0)
        encoder.SetViewport(static_cast<float>(draw.left), static_cast<float>(draw.top),
                            static_cast<float>(draw.size.width), static_cast<float>(draw.size.height));
    if (draw.view)
        encoder.SetViews({draw.view, 1});
    if (draw.adds)
        encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
    if (isDepth) {
        // What was in the depth target must not reject pixels, so the test passes whatever is
        // there.
        encoder.state.depthTest = DepthTest::Always;
        encoder.state.depthWrite = true;
    }
    encoder.state.vertexProgram = draw.vertexProgram ? draw.vertexProgram : resources.programs.screenspaceVS;
    encoder.state.fragmentProgram = draw.program;
    encoder.state.textures = draw.textures;
    if (parametersSize != 0)
        encoder.state.fragmentParametersA = encoder.AddParameters(parameters, parametersSize);
    // No vertex buffer is set here, so a vertex program of the caller's must place the three
    // corners without one.
    encoder.Draw(Primitive::TriangleList, 3, 0);
}

} // namespace UI::Gx
