#include "UI/Gx/Lighting/LightBeamTextureRenderer.h"

#include "Core/Types/Composite/Angles.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Device/TextureCache.h"
#include "UI/Gx/Lighting/LightBeamInstance.h"

namespace UI::Gx {

using Core::Types::Composite::Degree;
using Model::Base::LuminosityImage;

namespace {

void FillWithWhite(CommandBuffer& buffer, const Ref<TextureHandle>& textures, uint32_t layer) {
    for (uint32_t level = 0; level < textures->GetDescriptor().levels; ++level) {
        RenderPassDescriptor pass;
        pass.colors[0].texture = textures;
        pass.colors[0].slice = layer;
        pass.colors[0].level = level;
        pass.colors[0].clearColor = {1, 1, 1, 1};
        const RenderCommandEncoder encoder(buffer, pass);
    }
}

/// Of texture coordinates, about their middle.
Matrix4f CreateTurn(float angle) {
    return Matrix4f::CreateTranslation(-0.5f, -0.5f, 0) *
           Matrix4f::CreateRotation({0, 0, 1}, angle * Degree) * Matrix4f::CreateTranslation(0.5f, 0.5f, 0);
}

} // namespace

LightBeamTextureRenderer::LightBeamTextureRenderer(RenderResources& resources, TextureCache& textures)
    : textures_(textures), intensityVS_(resources.programCache.GetProgram({.name = "ApertureIntensityVS"})),
      intensityFS_(
          resources.programCache.GetProgram({.kind = ProgramKind::Fragment, .name = "ApertureIntensityFS"})) {
}

void LightBeamTextureRenderer::RenderIntensityProfile(CommandBuffer& buffer, const LightBeamInstance& beam,
                                                      const Ref<TextureHandle>& profiles) {
    const LightBeamInstance::State& state = beam.GetState();
    const auto& [narrow, wide] = state.parameters.profiles;
    const auto image = state.spillLighting ? &Model::Base::LightingFixtureOptics::BeamProfile::cutOffImage
                                           : &Model::Base::LightingFixtureOptics::BeamProfile::image;
    if (!(narrow.*image) || !(wide.*image))
        return FillWithWhite(buffer, profiles, beam.slot);

    RenderPassDescriptor pass;
    pass.colors[0].texture = profiles;
    pass.colors[0].slice = beam.slot;
    RenderCommandEncoder encoder(buffer, pass);
    const auto getTexture = [&](const LuminosityImage& source, const char* name) {
        return textures_.GetImageTexture(encoder,
                                         {.id = source.GetKey(),
                                          .width = LuminosityImage::Size,
                                          .height = LuminosityImage::Size,
                                          .texels = source.GetPixels(),
                                          .format = TextureFormat::R8,
                                          .mipmaps = false},
                                         name);
    };
    const float zoom = state.parameters.zoom;
    const float parts[4] = {zoom, 1 - zoom};
    const Matrix4f turn = CreateTurn(-state.parameters.filamentAngle);
    encoder.state.vertexProgram = intensityVS_;
    encoder.state.fragmentProgram = intensityFS_;
    encoder.state.textures[0] = getTexture(*(narrow.*image), "Narrow Beam");
    encoder.state.textures[1] = getTexture(*(wide.*image), "Wide Beam");
    encoder.state.vertexParametersA = encoder.AddParameters(&turn, sizeof(turn));
    encoder.state.fragmentParametersA = encoder.AddParameters(parts, sizeof(parts));
    encoder.Draw(Primitive::TriangleStrip, 4, 0);
    encoder.GenerateMipmaps(profiles, beam.slot);
}

void LightBeamTextureRenderer::RenderAperture(CommandBuffer& buffer, const LightBeamInstance& beam,
                                              const Ref<TextureHandle>& pictures) {
    FillWithWhite(buffer, pictures, beam.slot);
}

} // namespace UI::Gx
