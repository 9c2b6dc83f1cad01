#include "UI/Gx/Lighting/FillLightingRenderer.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Lighting/LightSources.h"
#include "UI/Gx/Lighting/LightingPrograms.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// The light comes from a place before the lamp, where it may have met something.
constexpr float Way = 5;

bool IsMovable(const Model::Base::Fixture& fixture) {
    return fixture.FindMotionFixture() ||
           (fixture.GetTypeValue() == Model::Base::TypeValue::LightingFixture &&
            static_cast<const Model::Base::LightingFixture&>(fixture).parts.GetCount() > 1);
}

FillLightClusters::Place GetPlace(const Model::Base::Fixture& fixture) {
    const Matrix4f place = fixture.GetTransformation() * fixture.GetRelativeTransformation();
    if (IsMovable(fixture))
        return {place.GetTranslation(), true};
    return {place.GetTranslation() + place.TransformDirection({0, -1, 0}).GetNormalized() * Way};
}

} // namespace

float EstimateFillStrength(const LightBeamInstance& light) {
    constexpr float FromFlux = 0.0006138833f;
    const auto& parameters = light.GetState().parameters;
    const auto& [narrow, wide] = parameters.profiles;
    const float flux = std::lerp(wide.flux, narrow.flux, parameters.zoom) * parameters.intensityScale;
    const bool onlyGlows = light.beam.GetDefinition().kind == Model::Base::LightBeam::Kind::Glow;
    const float zoomed = std::min(wide.extentAngle - narrow.extentAngle, 40.0f) / 40 * parameters.zoom;
    return flux * (onlyGlows ? 5.0f : 1.0f) * FromFlux * (1 - zoomed / 2);
}

void FillLightingRenderer::Update() {
    if (arrangement_ != lights_.GetArrangement())
        FindClusters();
    FollowMovables();
    AddUpLights();
    if (!pictures_.empty())
        DrawPictures();
}

void FillLightingRenderer::FindClusters() {
    arrangement_ = lights_.GetArrangement();
    std::vector<FillLightClusters::Place> places;
    for (const auto& lamp : lights_.GetInstances())
        places.push_back(GetPlace(lamp->fixture));
    clusters_ = FillLightClusters(places);
    clusterOfLamp_.resize(places.size());
    std::ranges::transform(places, clusterOfLamp_.begin(), &FillLightClusters::Place::cluster);
}

void FillLightingRenderer::FollowMovables() {
    std::array<Vector3f, MostClusters> sums;
    std::array<float, MostClusters> counts{};
    for (size_t i = 0; i < clusterOfLamp_.size(); ++i) {
        const uint32_t cluster = clusterOfLamp_[i];
        if (cluster < clusters_.fixedCount)
            continue;
        for (const auto& light : lights_.GetInstances()[i]->beams) {
            sums[cluster] += light->optics.lensCentre + light->optics.direction * Way;
            ++counts[cluster];
        }
    }
    for (size_t i = clusters_.fixedCount; i < clusters_.centres.size(); ++i) {
        if (counts[i] > 0)
            clusters_.centres[i] = sums[i] / counts[i];
    }
}

void FillLightingRenderer::AddUpLights() {
    constants_ = {};
    pictures_.clear();
    std::array<int32_t, MostClusters> places;
    places.fill(-1);
    // Dark clusters get no place: every pixel asks each of them for its light.
    const auto getPlace = [&](uint32_t cluster) {
        int32_t& place = places[cluster];
        if (place < 0) {
            place = constants_.count++;
            const auto& [x, y, z] = clusters_.centres[cluster];
            constants_.centres[place] = {x, y, z, 1};
        }
        return place;
    };
    for (size_t i = 0; i < clusterOfLamp_.size(); ++i) {
        for (const auto& light : lights_.GetInstances()[i]->beams) {
            if (!light->IsEmitting() ||
                light->beam.GetDefinition().kind == Model::Base::LightBeam::Kind::Laser)
                continue;
            const int32_t place = getPlace(clusterOfLamp_[i]);
            const Vector3f color = light->color * EstimateFillStrength(*light);
            if (light->lightKind == LightKind::Picture) {
                pictures_.push_back({color / light->GetOpenLevel(), static_cast<int32_t>(light->slot), place,
                                     light->group->pictures});
                continue;
            }
            std::array<float, 4>& sum = constants_.lights[place];
            sum = {sum[0] + color.x, sum[1] + color.y, sum[2] + color.z};
        }
    }
}

/// Nothing while all lamps shine as before.
void FillLightingRenderer::DrawPictures() {
    const uint32_t state = lights_.GetStatistics().pictures;
    if (pictures_ == drawnPictures_ && state == drawnState_)
        return;
    drawnPictures_ = pictures_;
    drawnState_ = state;
    if (!colors_)
        colors_ = resources_.GetRenderer().CreateTexture(
            {.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
             .format = TextureFormat::Rg11B10F,
             .width = MostClusters,
             .height = 1,
             .name = "Fill Light Colors"},
            {});

    CommandBuffer& buffer = resources_.GetRenderer().AcquireCommandBuffer();
    {
        RenderPassDescriptor pass;
        pass.colors[0].texture = colors_;
        RenderCommandEncoder encoder(buffer, pass);
        encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
        encoder.state.vertexProgram = resources_.programs.screenspaceVS;
        encoder.state.fragmentProgram = resources_.programCache.GetProgram(
            {.kind = ProgramKind::Fragment, .name = "FillLightClusterLightSourceFS"});
        for (const Picture& picture : pictures_) {
            struct {
                Vector3f light;
                int32_t slot;
            } const block{picture.light, picture.slot};
            encoder.state.scissor = {true, picture.place, 0, 1, 1};
            encoder.state.textures[0] = picture.pictures;
            encoder.state.fragmentParametersA = encoder.AddParameters(&block, sizeof(block));
            encoder.Draw(Primitive::TriangleList, 3, 0);
        }
    }
    buffer.Commit();
}

void FillLightingRenderer::DrawLighting(RenderCommandEncoder& encoder, const Ref<TextureHandle>& occlusion,
                                        float strength) const {
    encoder.state.textures[4] = occlusion;
    Draw(encoder,
         resources_.programCache.GetProgram(
             {.kind = ProgramKind::Fragment, .name = "DeferredFillLightShadingFS"}),
         strength);
}

void FillLightingRenderer::DrawHaze(RenderCommandEncoder& encoder, const HazePass& pass,
                                    float strength) const {
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
    encoder.state.vertexProgram = resources_.programCache.GetProgram({.name = "VolumetricLightingVS"});
    Draw(encoder, GetFillHazeProgram(resources_.programCache, pass), strength);
}

void FillLightingRenderer::Draw(RenderCommandEncoder& encoder, const Ref<ProgramHandle>& program,
                                float strength) const {
    Constants block = constants_;
    block.strength = strength;
    encoder.state.fragmentProgram = program;
    encoder.state.textures[5] = pictures_.empty() ? nullptr : colors_;
    encoder.state.fragmentParametersA = encoder.AddParameters(&block, sizeof(block));
    encoder.Draw(Primitive::TriangleList, 3, 0);
}

} // namespace UI::Gx
