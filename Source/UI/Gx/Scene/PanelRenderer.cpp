/*
 * Fills the encoder's state for the face of a panel and leaves the draw call to whoever has the
 * mesh. Light and strips both go through SetUp for parameters and programs, then put their own
 * blending and textures on top.
 */
#include "UI/Gx/Scene/PanelRenderer.h"

#include "Model/Base/Resources/MaterialColor.h"
#include "Model/Wizards/Panel.h"
#include "UI/Gx/Device/ShaderProgramCache.h"
#include "UI/Gx/Scene/MaterialCache.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// As the shaders read it.
struct PanelBlock {
    Matrix4f toPicture;
    float pitchWidth;
    float pitchHeight;
    // Fills up the row of the two pitches, so that `light` begins at byte 80, a multiple of 16,
    // where the shaders expect a new row.
    float unused[2];
    Vector3f light;
    float end;
};

} // namespace

void PanelRenderer::SetUp(RenderCommandEncoder& encoder, const Panel& panel, const char* program,
                          const Matrix4f& toPicture) {
    // Luminance and intensity are multiplied into the colour here: 1000 at an intensity of 0.5
    // gives 500 times white.
    const Vector3f white = Model::Base::MaterialColor(0xFFFFFFFF).ToAcesCg();
    const PanelBlock block{.toPicture = toPicture,
                           .pitchWidth = panel.pixelPitchWidth.Get(),
                           .pitchHeight = panel.pixelPitchHeight.Get(),
                           .unused = {},
                           .light = white * (panel.luminance.Get() * panel.intensity.Get()),
                           .end = 0};
    encoder.state.fragmentParametersA = encoder.AddParameters(&block, sizeof(block));
    encoder.state.vertexProgram = programs_.GetProgram({.name = "PanelVS"});
    encoder.state.fragmentProgram = programs_.GetProgram({.kind = ProgramKind::Fragment, .name = program});
}

// A luminance texture wins over the base colour. The reference points into the material, so it
// must not outlive it.
const TextureCache::Entry& PanelRenderer::GetPicture(const CachedMaterial& material) {
    const TextureCache::Entry& light = material.textures[MaterialDescriptor::Luminance];
    return light ? light : material.textures[MaterialDescriptor::BaseColor];
}

/// Pictures that are placed on the object don't follow the texture coordinates, which begin in a corner.
Matrix4f PanelRenderer::GetPictureMatrix(const Panel& panel, const CachedMaterial& material) {
    const Matrix4f& matrix = material.descriptor.matrix;
    return material.isPlaced ? panel.GetDefaultMappingTransformation() * matrix : matrix;
}

bool PanelRenderer::SetUpLight(RenderCommandEncoder& encoder, const Panel& panel,
                               const CachedMaterial& material) {
    // Both are checked before the state is touched, so after false the encoder is as it was.
    const TextureCache::Entry& picture = GetPicture(material);
    if (!picture || !panel.GetPixelMask())
        return false;
    SetUp(encoder, panel, "EmissivePanelFS", GetPictureMatrix(panel, material));
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
    encoder.state.textures = {
        picture->texture,
        textures_.CreateTextureFromImageData(encoder, *panel.GetPixelMask(), true, "Panel Pixel Mask"),
        picture->texture};
    return true;
}

// Only for panels that have a strip gap mask, which is dereferenced without a check.
void PanelRenderer::SetUpStrips(RenderCommandEncoder& encoder, const Panel& panel) {
    SetUp(encoder, panel, "TransparentPanelObscuringFS", {});
    // Adds nothing of its own but scales the colour that is there: an output of 0.25 leaves a
    // quarter of it. Alpha stays.
    encoder.SetBlendFunction(BlendFactor::Zero, BlendFactor::Zero, BlendFactor::SourceColor,
                             BlendFactor::One);
    encoder.state.textures = {
        textures_.CreateTextureFromImageData(encoder, *panel.GetStripGapMask(), true, "Panel Strip Mask")};
}

} // namespace UI::Gx
