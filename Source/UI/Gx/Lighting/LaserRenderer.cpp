/*
 * Draws, for the lasers of a group, the rays and sheets that their present figures leave in haze,
 * and adds them to the target. Nothing of a figure is kept between calls: Draw rebuilds the
 * geometry of each shining beam from its laser frame, uploads it as one vertex buffer and issues
 * up to two draws from it, lines first and then triangles. Only the vertex layout is made in
 * advance, with the renderer. All lamps share programs, blending and layout, so inside the loop
 * just the apex, the slot and the vertices change.
 */
#include "UI/Gx/Lighting/LaserRenderer.h"

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Lighting/HazeLighting.h"
#include "UI/Gx/Lighting/LaserSheets.h"
#include "UI/Gx/Lighting/LightSourceGroup.h"
#include "UI/Gx/Lighting/LightingPrograms.h"

#include <cstring>

namespace UI::Gx {

namespace {

// Has to mirror `LaserSheets::Vertex` byte for byte: position at 0, partner at 12, colour with its
// kind at 24, 40 in all. A change to that struct needs one here.
Ref<VertexLayoutHandle> CreateLayout(Renderer& renderer) {
    VertexLayoutDescriptor layout;
    layout.streams[0] = {
        .elements = {{{.components = 3},
                      {.components = 3, .semanticIndex = 1, .offset = 12},
                      {.components = 4, .semantic = VertexLayoutDescriptor::Semantic::Color, .offset = 24}}},
        .elementCount = 3,
        .stride = sizeof(LaserSheets::Vertex)};
    layout.ComputeHash();
    return renderer.CreateVertexLayout(layout);
}

} // namespace

LaserRenderer::LaserRenderer(RenderResources& resources)
    : resources_(resources), layout_(CreateLayout(resources.GetRenderer())) {}

void LaserRenderer::Draw(RenderCommandEncoder& encoder, const LightSourceGroup& group,
                         const HazePass& pass) const {
    encoder.SetLights(group.lightList);
    struct PerDraw {
        Core::Types::Composite::Vector3f apex;
        int32_t slot;
    };
    encoder.SetListOptions(false, false, sizeof(PerDraw));
    // Light only adds up, so lamps, rays and sheets may come in any order and need no sorting.
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
    encoder.state.vertexProgram = resources_.programCache.GetProgram({.name = "VolumetricLaserLightingVS"});
    encoder.state.fragmentProgram = GetLaserHazeProgram(resources_.programCache, pass);
    encoder.state.vertexLayout = layout_;
    for (const LightBeamInstance* const light : group.beams) {
        const LightBeamInstance::State& state = light->GetState();
        // `Build` takes the frame by reference, so a lamp without one has to be left out here.
        if (!light->IsEmitting() || !state.laserFrame)
            continue;
        // One texel at each edge of a picture stays dark.
        const auto size = static_cast<float>(light->pictureSize);
        // With 1024 texels this is 1022 / 1024, about 0.998.
        const float inner = (size - 2) / size;
        const Core::Types::Composite::Vector2f& scale = state.parameters.pictureScale;
        const LaserSheets sheets = LaserSheets::Build(*state.laserFrame, light->GetLight().record,
                                                      {scale.x * inner, scale.y * inner}, pass.laserTime);
        const PerDraw perDraw{light->GetLight().record.apex, static_cast<int32_t>(light->slot)};
        std::memcpy(encoder.perDrawData.data(), &perDraw, sizeof(perDraw));
        encoder.state.vertexData = sheets.vertices;
        // Rays stand first in the buffer, so the sheets start at vertex `rayVertices`. For a dark
        // figure both counts are zero and `vertices` is null: then neither draw is issued.
        if (sheets.rayVertices != 0)
            encoder.Draw(Primitive::LineList, sheets.rayVertices, 0);
        if (sheets.sheetVertices != 0)
            encoder.Draw(Primitive::TriangleList, sheets.sheetVertices, sheets.rayVertices);
    }
    // The encoder's state outlasts this call, and what is drawn next mustn't inherit this layout
    // or the last lamp's vertices.
    encoder.state.vertexLayout = nullptr;
    encoder.state.vertexData = nullptr;
}

} // namespace UI::Gx
