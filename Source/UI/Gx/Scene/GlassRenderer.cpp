/*
 * Draws the faces of one body several times over, each time with another fragment program and
 * blending. Draw first multiplies the picture by what the body lets through, then adds its base
 * pass, then one pass for each group of lamps except glows. The order matters: dimming after
 * adding would also darken the body's own light. The caller's drawFaces is called once for each
 * pass and must use the state as it was set just before; that state is not put back at the end.
 */
#include "UI/Gx/Scene/GlassRenderer.h"

#include "UI/Gx/Device/ShaderProgramCache.h"
#include "UI/Gx/Lighting/LightSources.h"
#include "UI/Gx/Lighting/LightingPrograms.h"
#include "UI/Gx/Scene/BodyRenderInstance.h"

namespace UI::Gx {

namespace {

using Defines = std::vector<const char*>;

/// What the body's vertices have, as the programs are asked for.
Defines GetSurfaceDefines(const BodyRenderInstance& body) {
    // A placed material turns off both tangents and texture coordinates, even if the body has
    // them. Vertex and fragment programs are asked for with this same list, so that what one hands
    // over is what the other expects.
    const bool isPlaced = body.GetMaterial()->isPlaced;
    return {body.GetBody()->hasTangents && !isPlaced ? "USE_TANGENT_SPACE" : "DONT_USE_TANGENT_SPACE",
            body.GetBody()->hasTextureCoordinates && !isPlaced ? "USE_TEX_COORD_0" : "DONT_USE_TEX_COORD_0"};
}

Ref<ProgramHandle> GetVertexProgram(ShaderProgramCache& programs, const BodyRenderInstance& body) {
    Defines defines = GetSurfaceDefines(body);
    defines.push_back(body.HasJoints() ? "USE_JOINTS_0" : "DONT_USE_JOINTS_0");
    return programs.GetProgram({.name = "TransparentShadingVS", .defines = &defines});
}

Ref<ProgramHandle> GetProgram(ShaderProgramCache& programs, const char* name, const Defines& defines) {
    return programs.GetProgram({.kind = ProgramKind::Fragment, .name = name, .defines = &defines});
}

/// For all lamps of a group at once.
Ref<ProgramHandle> GetLightProgram(ShaderProgramCache& programs, const BodyRenderInstance& body,
                                   const LightSourceCategory& lights, ShadowTechnique technique) {
    Defines defines = GetSurfaceDefines(body);
    for (const char* const define : GetLightDefines(lights, technique))
        defines.push_back(define);
    // Whatever isn't omni gets the beam program. Glows have no program here, which is why Draw
    // leaves them out.
    const bool isOmni = lights.kind == LightListKind::Omni;
    return GetProgram(programs, isOmni ? "TransparentOmniShadingFS" : "TransparentBeamShadingFS", defines);
}

} // namespace

// Sets neither blending nor depth writing; the caller has to choose them first, as Draw does.
void GlassRenderer::DrawDepth(RenderCommandEncoder& encoder, const BodyRenderInstance& body,
                              const DrawFaces& drawFaces) const {
    encoder.state.material = body.GetMaterial()->material;
    encoder.state.vertexProgram = GetVertexProgram(programs_, body);
    encoder.state.fragmentProgram = GetProgram(programs_, "TransparentDepthFS", GetSurfaceDefines(body));
    drawFaces();
}

void GlassRenderer::Draw(RenderCommandEncoder& encoder, const BodyRenderInstance& body,
                         const GlassSurroundings& surroundings, const DrawFaces& drawFaces) const {
    const Defines surface = GetSurfaceDefines(body);
    encoder.state.material = body.GetMaterial()->material;
    encoder.state.vertexProgram = GetVertexProgram(programs_, body);

    if (body.GetMaterial()->descriptor.transparency == 0) { // A logo, say. One sees its front alone.
        // Nothing of the source and all of the target: the colour stays as it is, and only depth
        // is written. With its front in the depth buffer, the body's own farther faces can be
        // rejected by the depth test in the passes below.
        encoder.SetBlendFunction(BlendFactor::Zero, BlendFactor::Zero, BlendFactor::One, BlendFactor::One);
        encoder.state.depthWrite = true;
        DrawDepth(encoder, body, drawFaces);
        encoder.state.depthWrite = false;
    }
    // The picture is multiplied by the program's colour, while its alpha is kept: 0.8 behind glass
    // that gives 0.25 becomes 0.2.
    encoder.SetBlendFunction(BlendFactor::Zero, BlendFactor::Zero, BlendFactor::SourceColor,
                             BlendFactor::One);
    encoder.state.fragmentProgram = GetProgram(programs_, "TransparentObscuringFS", surface);
    drawFaces();

    // From here on each pass adds to the dimmed picture, so the groups of lamps may come in any
    // order.
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
    const auto [x, y, z] = surroundings.ambient;
    const float block[4] = {x, y, z};
    encoder.state.fragmentParametersA = encoder.AddParameters(block, sizeof(block));
    encoder.state.fragmentProgram = GetProgram(programs_, "TransparentShadingBasePassFS", surface);
    encoder.state.textures = {surroundings.blurred};
    drawFaces();

    for (const std::unique_ptr<LightSourceGroup>& group : surroundings.lights.GetGroups()) {
        // Dark ones are drawn, too: the first draw of a program takes long, and must not be in the show.
        if (group->category.kind == LightListKind::Glows)
            continue;
        encoder.SetLights(group->lightList);
        encoder.state.fragmentProgram = GetLightProgram(programs_, body, group->category,
                                                        surroundings.lights.GetShadowMaps().GetTechnique());
        drawFaces();
    }
    // Otherwise the lamps of the last group would stay set for whatever the encoder draws next.
    encoder.SetLights(nullptr);
}

} // namespace UI::Gx
