/*
 * Turns the depths of shadow casters into moments for shaders to read, and blurs those of soft
 * beams. SetTechnique comes first: it settles format and samples and makes the programs and
 * textures that the rest shares. Beams take two steps: RenderShadowMap2D leaves depths in the set
 * for its map size and notes where the result belongs, then Finish makes the moments, once the set
 * is full or FinishShadowMaps asks for them. Cubes skip this queue, as RenderShadowCube writes
 * moments while it draws the casters.
 */
#include "UI/Gx/Lighting/ShadowMapRenderer.h"

#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Direct3D11/Adapter.h"
#include "Model/Base/Optics/ApertureType.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Scene/BodyRenderer.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <tuple>

namespace UI::Gx {

using Core::LogLevel;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// Also the width of the smallest beam map: SetTechnique shifts it to get 128, 256 and 512, the
// widths that GetSet tells apart. The two have to change together.
constexpr uint32_t CubeSize = 128;
constexpr uint32_t DrawnTogether = 2048; ///< texels, side by side
constexpr float CubeNear = 0.1f;

void Log(LogLevel level, const Core::Types::String& message) {
    Core::Log(level, U"UI::Gx::ShadowMapRenderer", message);
}

} // namespace

ShadowMapRenderer::ShadowMapRenderer(RenderResources& resources, BodyRenderer& bodies)
    : canChooseLayers(resources.GetRenderer().GetAdapter().renderTargetArrayIndexFromAnyShader),
      resources_(resources), bodies_(bodies) {}

// Set-up

TextureFormat ShadowMapRenderer::GetFormat() const {
    return technique_ == ShadowTechnique::Variance ? TextureFormat::Rg32F : TextureFormat::Rgba32F;
}

bool ShadowMapRenderer::SetTechnique(ShadowTechnique technique, uint32_t samples) {
    // Compares with the samples asked for, not with those in use. Otherwise a device that fell
    // back from 8 to 4 would rebuild everything whenever 8 is asked for again.
    if (technique == technique_ && samples == requestedSamples_)
        return false;
    technique_ = technique;
    requestedSamples_ = samples;
    // Needs the new technique_, because GetFormat depends on it, and has to come before the
    // programs and textures below, which depend on samples_.
    ChooseSampleCount();

    const bool isVariance = technique == ShadowTechnique::Variance;
    const std::vector<const char*> defines{isVariance ? "USE_VSM" : "USE_MSM32",
                                           samples_ > 1 ? "MULTISAMPLED" : "SINGLE_SAMPLE"};
    momentsProgram_ = resources_.programCache.GetProgram(
        {.kind = ProgramKind::Fragment, .name = "ShadowMomentsFS", .defines = &defines});
    if (canChooseLayers)
        layerProgram_ = resources_.programCache.GetProgram({.name = "ScreenspaceLayerVS"});
    for (uint32_t i = 0; i < sets_.size(); ++i)
        sets_[i] = CreateSet(CubeSize << i);
    cubeProgram_ = resources_.programCache.GetProgram(
        {.kind = ProgramKind::Fragment, .name = isVariance ? "RenderVSMFS" : "RenderMSM32FS"});
    cubeSet_ = CreateCubeSet();
    Log(LogLevel::Information,
        Core::Types::Format(U"Using {0} shadow maps with {1} samples",
                            isVariance ? Core::Types::String(U"VSM") : Core::Types::String(U"32-bit MSM"),
                            samples_));
    return true;
}

// Tries the requested count, then 4, then 1. isSupported reads samples_, so each candidate is
// stored before it is tested. Colour and depth both have to support the count, as the pass for a
// cube binds them together.
void ShadowMapRenderer::ChooseSampleCount() {
    const auto isSupported = [this] {
        Renderer& renderer = resources_.GetRenderer();
        return renderer.SupportsMultisampling(GetFormat(), samples_) &&
               renderer.SupportsMultisampling(TextureFormat::Depth32F, samples_);
    };
    samples_ = requestedSamples_;
    if (samples_ == 1 || isSupported())
        return;
    Log(LogLevel::Warning, U"Device does not support multisample format, using fallback");
    samples_ = 4;
    if (isSupported())
        return;
    Log(LogLevel::Warning, U"Device does not support multisample format, disabling");
    samples_ = 1;
}

// All or nothing: a single texture that can't be made gives an empty set, and RenderShadowMap2D
// returns early when it finds no depths.
ShadowMapRenderer::Set ShadowMapRenderer::CreateSet(uint32_t size) const {
    const auto create = [&](const char* name, TextureDescriptor descriptor) {
        descriptor.flags = TextureFlags::ShaderReadable | TextureFlags::Target;
        descriptor.width = descriptor.height = size;
        descriptor.name = name;
        return resources_.GetRenderer().CreateTexture(descriptor, {});
    };
    const uint32_t count = DrawnTogether / size;
    const TextureDescriptor layers{.kind = TextureKind::FlatArray, .format = GetFormat(), .arraySize = count};
    Set set;
    for (uint32_t i = 0; i < count; ++i)
        set.depths.push_back(
            create("Shadow Map Depth Buffer", {.format = TextureFormat::Depth32F, .samples = samples_}));
    set.sharp = create("VSM Resolve", layers);
    set.processing = create("VSM Processing", layers);
    const bool isComplete = set.sharp && set.processing && std::ranges::count(set.depths, nullptr) == 0;
    return isComplete ? set : Set();
}

// These textures are shared by all cubes. With one sample there is no render texture, as faces are
// drawn straight into the lamp's own. Whichever texture fails, the result has no depth, so that is
// all RenderShadowCube has to check.
ShadowMapRenderer::CubeSet ShadowMapRenderer::CreateCubeSet() const {
    const auto create = [this](const char* name, TextureFormat format) {
        return resources_.GetRenderer().CreateTexture({.kind = TextureKind::FlatArray,
                                                       .flags = TextureFlags::Target,
                                                       .format = format,
                                                       .width = CubeSize,
                                                       .height = CubeSize,
                                                       .arraySize = 6,
                                                       .samples = samples_,
                                                       .name = name},
                                                      {});
    };
    CubeSet set;
    if (samples_ > 1)
        set.render = create("VSM Render", GetFormat());
    set.depth = create("Shadow Map Depth Buffer", TextureFormat::Depth32F);
    return set.render || samples_ == 1 ? set : CubeSet();
}

// Softness

uint32_t ShadowMapRenderer::GetBlurRadius(uint32_t mapSize, float angle, uint32_t apertureType,
                                          float diffusion) {
    constexpr uint32_t sharp = 10; // of 512 texels
    constexpr auto softest = static_cast<uint32_t>(512 * LargestBlur);
    constexpr float widest = 174; // A texel covers too much for a blur from here on,
    constexpr float wide = 100;   // and less and less of it is left after this.
    if (angle >= widest)
        return 0;
    const auto& shadows = Model::Base::ApertureType::Get(apertureType).shadows;
    const float softness = shadows.softness + shadows.softnessByFrost * diffusion;
    // Adding 0.5 rounds. A softness of 0.5 gives 10 + 11 = 21 texels, which the next line scales
    // to 10 for a map of 256 and to 5 for one of 128.
    const uint32_t full = sharp + static_cast<uint32_t>((softest - sharp) * softness + 0.5f);
    const uint32_t radius = full * mapSize / 512;
    if (angle <= wide)
        return radius;
    // t runs from 0 at 100 degrees to 1 at 174, while the radius shrinks towards 1. At 137 degrees
    // t is 0.5, and a radius of 10 becomes 5. Finish takes a radius of 0 as no blur.
    const float t = (angle - wide) / (widest - wide);
    const auto reduced = static_cast<uint32_t>((1 - t) * static_cast<float>(radius) + t);
    return reduced <= 2 ? 0 : reduced;
}

// Drawing

ShadowMapRenderer::Set& ShadowMapRenderer::GetSet(const TextureHandle& maps) {
    switch (maps.GetDescriptor().width) {
    case 128:
        return sets_[0];
    case 256:
        return sets_[1];
    default:
        return sets_[2];
    }
}

void ShadowMapRenderer::RenderShadowMap2D(CommandBuffer& buffer, std::span<const uint32_t> casters,
                                          const RenderCommandEncoder::View& view, uint32_t blurRadius,
                                          const Ref<TextureHandle>& maps, uint32_t layer) {
    Set& set = GetSet(*maps);
    if (set.depths.empty())
        return;
    // A full set has no free depth texture left. Finish empties the list, so that the index below
    // starts from 0 again and doesn't run past the end of depths.
    if (set.drawn.size() == set.depths.size())
        Finish(buffer, set);
    RenderPassDescriptor pass;
    const auto index = static_cast<uint32_t>(set.drawn.size());
    pass.depth.texture = set.depths[index];
    set.drawn.push_back({view, index, blurRadius, maps, layer});
    RenderCommandEncoder encoder(buffer, pass);
    bodies_.DrawShadowCasters(encoder, casters, {&view, 1}, maps->GetDescriptor().width);
}

void ShadowMapRenderer::FinishShadowMaps(CommandBuffer& buffer) {
    for (Set& set : sets_) {
        if (!set.drawn.empty())
            Finish(buffer, set);
    }
}

namespace {

/// Draws triangles over layers of textures. One pass does for neighbours in the same texture, if the device
/// can do that.
class LayerPainter {
public:
    LayerPainter(CommandBuffer& buffer, const Ref<ProgramHandle>& program, bool canChooseLayers)
        : buffer_(buffer), program_(program), canChooseLayers_(canChooseLayers) {}

    template <typename SetUp>
    void Draw(const Ref<TextureHandle>& target, uint32_t layer, SetUp setUp) {
        // If the shader chooses the layer, a pass goes on while the target stays the same: draws
        // to A, A and B take two passes. Otherwise each draw begins its own, which makes three.
        if (!encoder_ || target != target_ || !canChooseLayers_)
            Begin(target, layer);
        setUp(*encoder_);
        std::memcpy(encoder_->perDrawData.data(), &layer, sizeof(layer));
        encoder_->Draw(Primitive::TriangleList, 3, 0);
    }

private:
    void Begin(const Ref<TextureHandle>& target, uint32_t layer) {
        RenderPassDescriptor pass;
        pass.colors[0].texture = target_ = target;
        pass.colors[0].loadAction = LoadAction::DontCare;
        if (canChooseLayers_)
            pass.layerCount = target->GetDescriptor().arraySize;
        else
            pass.colors[0].slice = layer;
        encoder_.emplace(buffer_, pass);
        encoder_->SetListOptions(false, false, sizeof(layer));
        encoder_->state.vertexProgram = program_;
    }

    CommandBuffer& buffer_;
    const Ref<ProgramHandle>& program_;
    const bool canChooseLayers_;
    std::optional<RenderCommandEncoder> encoder_;
    Ref<TextureHandle> target_;
};

} // namespace

/// Maps of one texture follow each other.
void ShadowMapRenderer::Finish(CommandBuffer& buffer, Set& set) {
    const uint32_t size = set.sharp->GetDescriptor().width;
    // Brings maps with the same target together, so that LayerPainter can share passes; the order
    // among textures doesn't matter. Each map carries its index, because its position in the list
    // changes here.
    std::ranges::stable_sort(set.drawn, {}, [](const DrawnMap& map) { return &*map.maps; });
    const auto isSharp = [](const DrawnMap& map) { return map.blurRadius == 0; };
    // Sharp maps move to the front, and soft is the rest of the list. Being stable, this keeps the
    // maps of one texture together in both parts.
    const auto soft = std::ranges::stable_partition(set.drawn, isSharp);
    const Ref<ProgramHandle>& program = canChooseLayers ? layerProgram_ : resources_.programs.screenspaceVS;
    {
        // Makes moments of the depths: sharp maps go straight to their final layer, soft ones to
        // set.sharp at their index. The block destroys the painter and its encoder before the blur
        // reads set.sharp.
        LayerPainter painter(buffer, program, canChooseLayers);
        for (const DrawnMap& map : set.drawn) {
            const auto& [target, layer] =
                isSharp(map) ? std::tie(map.maps, map.layer) : std::tie(set.sharp, map.index);
            painter.Draw(target, layer, [&](RenderCommandEncoder& encoder) {
                encoder.SetViews({&map.view, 1});
                encoder.SetIntParameter(static_cast<int32_t>(samples_));
                encoder.state.fragmentProgram = momentsProgram_;
                encoder.state.textures = {set.depths[map.index]};
            });
        }
    }
    // Blurs all soft maps along one axis into processing, then along the other into the lamps'
    // textures. The first direction has one target for all, so they can share its pass. Each
    // direction has its own painter, so that the encoder that wrote processing is gone before it
    // is read.
    for (const bool vertical : {false, true}) {
        LayerPainter painter(buffer, program, canChooseLayers);
        for (const DrawnMap& map : soft) {
            const auto& [target, layer] =
                vertical ? std::tie(map.maps, map.layer) : std::tie(set.processing, map.index);
            painter.Draw(target, layer, [&](RenderCommandEncoder& encoder) {
                // Both sources hold the map at layer map.index, even where the result goes to
                // map.layer.
                encoder.SetGaussianBlurParameters(size, size, vertical, map.blurRadius, map.index);
                encoder.state.fragmentProgram = resources_.programs.gaussianBlurRGBAFS;
                encoder.state.textures = {vertical ? set.processing : set.sharp};
            });
        }
    }
    set.drawn.clear();
}

namespace {

/// The six faces of a cube in the order of their layers. Each has its own direction as z, and y up.
std::array<RenderCommandEncoder::View, 6> CreateCubeViews(const Vector3f& eye, float range) {
    // The faces look along +x, -x, +y, -y, +z and -z. Vectors are rows: a point 5 along x from the
    // eye becomes (0, 0, 5) for the first face. Where the view itself follows y, up is -z for +y
    // and z for -y.
    constexpr std::array<Matrix4f, 6> turns{{
        {{0, 0, 1, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 0, 1}},
        {{0, 0, -1, 0, 0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 0, 1}},
        {{1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1}},
        {{1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1}},
        {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}},
        {{-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1}},
    }};
    // Keeps far - CubeNear above 0 for the divisions below: a range of 0 gives a far of 0.2.
    const float far = std::max(range, 2 * CubeNear);
    Matrix4f projection; // w is the distance along z, and depth goes from 0 to 1.
    // After the division by w, depth is m[10] + m[14] / z. With far at 10, that is 0 at z = 0.1
    // and 1 at z = 10.
    projection.m[10] = far / (far - CubeNear);
    projection.m[11] = 1;
    projection.m[14] = -CubeNear * far / (far - CubeNear);
    projection.m[15] = 0;
    std::array<RenderCommandEncoder::View, 6> views;
    for (size_t i = 0; i < views.size(); ++i)
        views[i] = {Matrix4f::CreateTranslation(eye * -1) * turns[i], projection, CubeNear, far};
    return views;
}

} // namespace

void ShadowMapRenderer::RenderShadowCube(CommandBuffer& buffer, std::span<const uint32_t> casters,
                                         const Sphere& light, const Ref<TextureHandle>& maps, uint32_t cube) {
    if (!cubeSet_.depth)
        return;
    const std::array<RenderCommandEncoder::View, 6> views = CreateCubeViews(light.centre, light.radius);
    const bool hasSamples = samples_ > 1;
    const uint32_t layersAtOnce = canChooseLayers ? 6 : 1;
    for (uint32_t face = 0; face < 6; face += layersAtOnce) {
        const uint32_t layer = 6 * cube + face;
        RenderPassDescriptor pass;
        // The moments of a single distance are its powers: 1e4 gives 1e8, 1e12 and 1e16 for the
        // other three numbers. With Variance the distance is 1, and so is its square.
        ColorAttachment& color = pass.colors[0];
        // Texels without a caster look into the distance.
        color.clearColor = technique_ == ShadowTechnique::Variance
                               ? std::array<float, 4>{1, 1, 1, 1}
                               : std::array<float, 4>{1e4f, 1e8f, 1e12f, 1e16f};
        // With several samples, each pass draws into the shared texture from its first layer on,
        // and the resolve carries the result to the lamp's layer. Cube 2 has layers 12 to 17
        // there.
        color.texture = hasSamples ? cubeSet_.render : maps;
        color.slice = hasSamples ? 0 : layer;
        if (hasSamples) {
            color.storeAction = StoreAction::Resolve;
            color.resolveTexture = maps;
            color.resolveSlice = layer;
        }
        // Depths only matter within the pass, and the next one uses the same texture again, so
        // they aren't stored.
        pass.depth.texture = cubeSet_.depth;
        pass.depth.storeAction = StoreAction::DontCare;
        pass.layerCount = layersAtOnce;
        RenderCommandEncoder encoder(buffer, pass);
        encoder.state.fragmentProgram = cubeProgram_;
        bodies_.DrawShadowCasters(encoder, casters, std::span(views).subspan(face, layersAtOnce), CubeSize);
    }
}

} // namespace UI::Gx
