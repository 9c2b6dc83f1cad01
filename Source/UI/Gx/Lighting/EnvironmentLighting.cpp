/*
 * Lights and backs a view with a panorama. Node changes only set flags on an instance; Update
 * later acts on them, and UpdateImage renders the panorama into a cube map, from which it filters
 * a diffuse map and a specular one. The drawing methods pick an instance through Find, which gives
 * none until its maps are complete, so Update has to run before them. The table for reflections
 * belongs to the whole class and is shared by the instances.
 */
#include "UI/Gx/Lighting/EnvironmentLighting.h"

#include "Core/Types/Composite/Angles.h"
#include "Core/Windows/Direct3D11/Adapter.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/FullScreenDraw.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace UI::Gx {

using Model::Base::EnvironmentImage;

namespace {

constexpr uint32_t MapSide = 256; ///< of the diffuse and specular maps, and of the table
// bit_width(256) is 9, so there are 5 levels, with sides from 256 down to 16.
constexpr uint32_t SpecularLevels = std::bit_width(MapSide) - 4;
constexpr float Brightness = 500; ///< cd/m2 of a panorama's 1

} // namespace

// Instances

void EnvironmentLightInstance::OnNodeReleased(Model::Base::DocumentNode&) {
    // This destroys the instance itself, so nothing may touch its members afterwards.
    owner_.RemoveInstance(*this);
}

void EnvironmentLightInstance::OnNodeChanged(Model::Base::DocumentNode&, uint32_t propertyId, bool) {
    // The flag is only ever added to here, so a later change of another property doesn't lose a
    // new image before Update has seen it.
    hasNewImage_ |= propertyId == EnvironmentImage::ImageId;
    hasNewParameters_ = true;
}

EnvironmentLighting::~EnvironmentLighting() {
    // The loop relies on the release coming back through OnNodeReleased, which takes the instance
    // out of the list. Without that it would not end.
    while (!instances_.empty())
        instances_.back()->node_.ReleaseExtensions();
}

void EnvironmentLighting::AddInstance(EnvironmentImage& node) {
    // The list owns the instance and the node gets a plain pointer. Since the instance lives on
    // the heap, that pointer stays valid when the list grows.
    instances_.push_back(std::make_unique<EnvironmentLightInstance>(*this, node));
    node.AddExtension(instances_.back().get());
}

void EnvironmentLighting::RemoveInstance(const EnvironmentLightInstance& instance) {
    std::erase_if(instances_, [&](const auto& other) { return other.get() == &instance; });
}

// Maps

void EnvironmentLighting::Update(CommandBuffer& buffer) {
    for (const std::unique_ptr<EnvironmentLightInstance>& instance : instances_) {
        // Reading and clearing the flag in one step renders the maps once for each batch of
        // changes, however many there were. Other parameters don't need new maps.
        if (std::exchange(instance->hasNewImage_, false))
            UpdateImage(buffer, *instance);
        if (!std::exchange(instance->hasNewParameters_, false))
            continue;
        const EnvironmentImage& node = instance->node_;
        const float angle = node.rotation.Get() * Core::Types::Composite::StoredDegree;
        const float sine = std::sin(angle);
        const float cosine = std::cos(angle);
        // A turn about the y axis; at an angle of 0 it is the identity.
        instance->rotation_ = {{{cosine, 0, -sine}, {0, 1, 0}, {sine, 0, cosine}}};
        instance->intensity_ = node.intensity.Get();
        instance->lightingIntensity_ = node.lightingIntensity.Get();
        instance->blur_ = std::clamp(node.blur.Get(), 0.0f, 1.0f);
    }
}

void EnvironmentLighting::UpdateImage(CommandBuffer& buffer, EnvironmentLightInstance& instance) {
    // Cleared first, so that each early return below leaves the instance out of drawing rather
    // than with maps of the old image.
    instance.isReady_ = false;
    instance.cube_ = instance.diffuse_ = instance.specular_ = nullptr;
    const Model::Base::ImageStoredImageData::Handle& data = instance.node_.image.Get();
    const Ref<Core::Imaging::Image> image = data ? data->GetImage() : nullptr;
    // The bytes go into an Rgba16F texture as they are, so other formats can't be taken.
    if (!image || image->GetFormat() != Core::Imaging::PixelFormat::RgbaHalf)
        return;
    Renderer& renderer = resources_.GetRenderer();
    const Ref<TextureHandle> panorama = renderer.CreateTexture(
        {.flags = TextureFlags::ShaderReadable | TextureFlags::Target | TextureFlags::GeneratedMipmaps,
         .format = TextureFormat::Rgba16F,
         .width = image->GetWidth(),
         .height = image->GetHeight(),
         .levels = 0,
         .name = "HDRI Panorama"},
        image->GetBytes());
    // Half the height of the panorama, but not less than 1024: a height of 4096 gives 2048, one of
    // 1000 gives 1024.
    const uint32_t side =
        std::max(1024u, std::min(image->GetHeight() / 2, renderer.GetAdapter().maxTextureSize));
    instance.cube_ = MakeCube("Environment Cube Map", side, 0);
    instance.diffuse_ = MakeCube("Diffuse Environment Map", MapSide, 0);
    instance.specular_ = MakeCube("Specular Environment Map", MapSide, SpecularLevels);
    if (!panorama || !instance.cube_ || !instance.diffuse_ || !instance.specular_)
        return;

    // The order matters, as each step reads what the one before has made: the panorama's mipmaps
    // feed the cube, and the cube's mipmaps are there before both filters read it. Each temporary
    // encoder is gone at the end of its statement, before DrawFaces opens passes on the same
    // buffer.
    RenderCommandEncoder(buffer, {}).GenerateMipmaps(panorama, 0);
    DrawFaces(buffer, instance.cube_, 0, "IBLPanoramaToCubeFaceFS", panorama);
    RenderCommandEncoder(buffer, {}).GenerateMipmaps(instance.cube_, 0);
    DrawFaces(buffer, instance.diffuse_, 0, "IBLPrefilterDiffuseEnvFS", instance.cube_);
    RenderCommandEncoder(buffer, {}).GenerateMipmaps(instance.diffuse_, 0);
    // Roughness rises evenly over the levels: 0, 0.25, 0.5, 0.75 and 1. DrawBackground relies on
    // the same count when it turns blur into a level.
    for (uint32_t level = 0; level < SpecularLevels; ++level)
        DrawFaces(buffer, instance.specular_, level, "IBLPrefilterSpecularEnvFS", instance.cube_,
                  static_cast<float>(level) / (SpecularLevels - 1));
    // It doesn't depend on any image, so the first one to get this far makes it for all.
    if (!table_)
        MakeTable(buffer);
    instance.isReady_ = true;
}

Ref<TextureHandle> EnvironmentLighting::MakeCube(const char* name, uint32_t side, uint32_t levels) const {
    return resources_.GetRenderer().CreateTexture(
        {.kind = TextureKind::Cube,
         .flags = TextureFlags::ShaderReadable | TextureFlags::Target | TextureFlags::GeneratedMipmaps,
         .format = TextureFormat::Rgba16F,
         .width = side,
         .height = side,
         .levels = levels,
         .name = name},
        {});
}

void EnvironmentLighting::DrawFaces(CommandBuffer& buffer, const Ref<TextureHandle>& cube, uint32_t level,
                                    const char* program, const Ref<TextureHandle>& source,
                                    float roughness) const {
    // The shader gets the width of the source, not of the face that it draws.
    const auto size = static_cast<int32_t>(source->GetDescriptor().width);
    for (uint32_t face = 0; face < 6; ++face) {
        RenderPassDescriptor pass;
        pass.colors[0].texture = cube;
        pass.colors[0].slice = face;
        pass.colors[0].level = level;
        // The triangle covers the whole face, so its old content needn't be loaded.
        pass.colors[0].loadAction = LoadAction::DontCare;
        RenderCommandEncoder encoder(buffer, pass);
        const struct {
            uint32_t face;
            int32_t size;
            float roughness, unused;
        } block{face, size, roughness, 0};
        encoder.state.vertexProgram = resources_.programs.screenspaceVS;
        encoder.state.fragmentProgram = GetProgram(ProgramKind::Fragment, program);
        encoder.state.fragmentParametersA = encoder.AddParameters(&block, sizeof(block));
        encoder.state.textures[0] = source;
        encoder.Draw(Primitive::TriangleList, 3, 0);
    }
}

void EnvironmentLighting::MakeTable(CommandBuffer& buffer) {
    table_ =
        resources_.GetRenderer().CreateTexture({.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                                .format = TextureFormat::Rgba16F,
                                                .width = MapSide,
                                                .height = MapSide,
                                                .name = "IBL BRDF"},
                                               {});
    DrawFullScreen(
        buffer, resources_,
        {.target = table_, .program = GetProgram(ProgramKind::Fragment, "IBLPrecalculateBRDFLUT")});
}

Ref<ProgramHandle> EnvironmentLighting::GetProgram(ProgramKind kind, const char* name) const {
    return resources_.programCache.GetProgram({.kind = kind, .name = name});
}

float EnvironmentLightInstance::GetStrength() const {
    // With an intensity of 2 and a lighting intensity of 0.5 this is 500. DrawBackground leaves
    // the lighting intensity out, so the light can be changed without changing the visible
    // picture.
    return lightingIntensity_ * intensity_ * Brightness;
}

// Views

uint32_t EnvironmentLighting::CountReady(const ViewState& view) const {
    // Unlike Find, this looks at all instances, so it can be above 0 while Find gives null.
    return static_cast<uint32_t>(std::ranges::count_if(instances_, [&](const auto& instance) {
        return instance->isReady_ && view.IsObjectVisible(instance->node_, false);
    }));
}

const EnvironmentLightInstance* EnvironmentLighting::Find(const ViewState& view) const {
    const auto found = std::ranges::find_if(
        instances_, [&](const auto& instance) { return view.IsObjectVisible(instance->node_, false); });
    // Only the first visible instance counts. While it isn't ready there is no environment, even
    // if a later one could be shown.
    return found != instances_.end() && (*found)->isReady_ ? found->get() : nullptr;
}

void EnvironmentLighting::DrawBackground(RenderCommandEncoder& encoder, const ViewState& view) const {
    const EnvironmentLightInstance* const instance = Find(view);
    if (!instance)
        return;
    // Up to 0.01 the cube map is shown at level 0, in its full detail. Beyond that the specular
    // map stands in for blur: 0.5 picks level 2 of 0 to 4.
    const bool isSharp = instance->blur_ <= 0.01f;
    const float looks[4] = {isSharp ? 0 : (SpecularLevels - 1) * instance->blur_,
                            instance->intensity_ * Brightness};
    encoder.state.vertexLayout = resources_.positionLayout;
    encoder.state.vertexBuffers[0] = resources_.standardBox;
    encoder.state.vertexProgram = GetProgram(ProgramKind::Vertex, "IBLEnvironmentMapBoxVS");
    encoder.state.fragmentProgram = GetProgram(ProgramKind::Fragment, "IBLEnvironmentMapBoxFS");
    encoder.state.vertexParametersA =
        encoder.AddParameters(&instance->rotation_, sizeof(instance->rotation_));
    encoder.state.fragmentParametersA = encoder.AddParameters(looks, sizeof(looks));
    encoder.state.textures[0] = isSharp ? instance->cube_ : instance->specular_;
    encoder.Draw(Primitive::TriangleList, 36, 0);
    // Keeps the box's layout, buffer and programs from reaching later draws of this encoder.
    encoder.ResetDrawState();
}

bool EnvironmentLighting::SetUpMirroring(RenderCommandEncoder& encoder, const ViewState& view) const {
    const EnvironmentLightInstance* const instance = Find(view);
    if (!instance)
        return false;
    // Four floats come before the rotation, which takes 48 bytes. The assertion below guards the
    // layout that the shader reads.
    const struct {
        float strength, levels, unused[2];
        EnvironmentLightInstance::Rotation rotation;
    } block{instance->GetStrength(), SpecularLevels, {}, instance->rotation_};
    static_assert(sizeof(block) == 64);
    // Uses only the second parameter block and textures 5 to 7, so a caller can set the rest for
    // its own draw, as DrawLighting does with texture 4. When it returns false, the encoder is
    // unchanged.
    encoder.state.fragmentParametersB = encoder.AddParameters(&block, sizeof(block));
    encoder.state.textures[5] = instance->cube_;
    encoder.state.textures[6] = instance->specular_;
    encoder.state.textures[7] = table_;
    return true;
}

void EnvironmentLighting::DrawLighting(RenderCommandEncoder& encoder, const ViewState& view) const {
    if (!SetUpMirroring(encoder, view))
        return;
    encoder.state.vertexProgram = resources_.programs.screenspaceVS;
    encoder.state.fragmentProgram = GetProgram(ProgramKind::Fragment, "IBLEnvironmentLightingFS");
    // Find can't give null here, because SetUpMirroring has just succeeded with the same view.
    encoder.state.textures[4] = Find(view)->diffuse_;
    encoder.Draw(Primitive::TriangleList, 3, 0);
}

void EnvironmentLighting::DrawMeanLight(RenderCommandEncoder& encoder, const ViewState& view) const {
    const EnvironmentLightInstance* const instance = Find(view);
    if (!instance)
        return;
    encoder.state.vertexProgram = resources_.programs.screenspaceVS;
    encoder.state.fragmentProgram = GetProgram(ProgramKind::Fragment, "IBLMeanLightFS");
    // The other three numbers are 0 and fill up the block.
    const float strength[4] = {instance->GetStrength()};
    encoder.state.fragmentParametersA = encoder.AddParameters(strength, sizeof(strength));
    encoder.state.textures[0] = instance->diffuse_;
    encoder.Draw(Primitive::TriangleList, 3, 0);
}

} // namespace UI::Gx
