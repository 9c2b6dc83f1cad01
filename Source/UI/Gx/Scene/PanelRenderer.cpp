#include "UI/Gx/Scene/PanelRenderer.h"

#include "Model/Base/Resources/MaterialColor.h"
#include "Model/Wizards/Panel.h"
#include "UI/Gx/Device/ShaderProgramCache.h"
#include "UI/Gx/Scene/MaterialCache.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// As the shaders read it.
struct PanelBlock {
    Matrix4f toPicture;
    float pitchWidth;
    float pitchHeight;
    float unused[2];
    Vector3f light;
    float end;
};

/// Pictures that are placed on the object don't follow the texture coordinates, which begin in a corner.
Matrix4f GetPictureMatrix(const Model::Wizards::Panel& panel, const CachedMaterial& material) {
    const Matrix4f& matrix = material.descriptor.matrix;
    return material.isPlaced ? panel.GetDefaultMappingTransformation() * matrix : matrix;
}

} // namespace

void PanelRenderer::SetUp(RenderCommandEncoder& encoder, const Panel& panel, const char* program,
                          const Matrix4f& toPicture) {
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

const TextureCache::Entry& PanelRenderer::GetPicture(const CachedMaterial& material) {
    const TextureCache::Entry& light = material.textures[MaterialDescriptor::Luminance];
    return light ? light : material.textures[MaterialDescriptor::BaseColor];
}

bool PanelRenderer::SetUpLight(RenderCommandEncoder& encoder, const Panel& panel,
                               const CachedMaterial& material) {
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

std::optional<Matrix4f> PanelRenderer::PlaceOnSides(const Panel& panel, const Matrix4f& place,
                                                    const ViewState& view) {
    Matrix4f toPanel = place;
    if (!view.hasFinerSilhouettes || !toPanel.Invert())
        return std::nullopt;
    const Vector3f eye = toPanel.TransformPoint(view.eye);
    const float depth = panel.depth.Get();
    const float setBack = std::max(0.001f, eye.Dot(eye) * 2e-6f); // as far as the depth buffer can tell
    const float distance = eye.z - (depth / 2 - setBack);
    if (distance <= setBack)
        return std::nullopt;

    // How far the side beyond an edge reaches in this plane, as seen from the eye.
    const auto getReach = [&](float beyond) {
        if (beyond <= 0)
            return 0.0f;
        const float rest = depth - setBack;
        const float reach = beyond * rest / (distance + rest);
        const float lines = static_cast<float>(view.lines) * view.projection.m[5] / 2 * reach * distance /
                            (distance * distance + beyond * beyond);
        return reach * std::clamp(2.5f - 2 * lines, 0.0f, 1.0f);
    };
    Matrix4f larger = Matrix4f::CreateTranslation(0, 0, -setBack);
    const auto enlarge = [&](int axis, float size, float across) {
        const float after = getReach(across - size / 2);
        const float before = getReach(-across - size / 2);
        larger.m[5 * axis] = (size + after + before) / size;
        larger.m[12 + axis] = (after - before) / 2;
        return after + before > 0;
    };
    const bool isWider = enlarge(0, panel.width.Get(), eye.x);
    const bool isHigher = enlarge(1, panel.height.Get(), eye.y);
    return isWider || isHigher ? std::optional(larger * place) : std::nullopt;
}

void PanelRenderer::SetUpStrips(RenderCommandEncoder& encoder, const Panel& panel) {
    SetUp(encoder, panel, "TransparentPanelObscuringFS", {});
    encoder.SetBlendFunction(BlendFactor::Zero, BlendFactor::Zero, BlendFactor::SourceColor,
                             BlendFactor::One);
    encoder.state.textures = {
        textures_.CreateTextureFromImageData(encoder, *panel.GetStripGapMask(), true, "Panel Strip Mask")};
}

} // namespace UI::Gx
