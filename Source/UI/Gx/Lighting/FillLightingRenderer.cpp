/*
 * Gathers the light of lamps and LED panels into a few soft sources, then draws these on surfaces
 * and in haze. Update prepares everything the draw methods read: the constants, and a small
 * texture with the colours of pictures. Clusters are made anew only when the arrangement changes,
 * while movable centres and brightness follow in each update. Items are numbered with the lamps
 * first and the panels after them, and every step relies on that order.
 */
#include "UI/Gx/Lighting/FillLightingRenderer.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Resources/MaterialColor.h"
#include "Model/Wizards/Panel.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Lighting/LightSources.h"
#include "UI/Gx/Lighting/LightingPrograms.h"
#include "UI/Gx/Scene/BodyRenderer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// The light comes from a place before the lamp, where it may have met something.
constexpr float Way = 5;
constexpr float FromFlux = 0.0006138833f;

// The type is checked before the cast, since only a LightingFixture has parts to count.
bool IsMovable(const Model::Base::Fixture& fixture) {
    return fixture.FindMotionFixture() ||
           (fixture.GetTypeValue() == Model::Base::TypeValue::LightingFixture &&
            static_cast<const Model::Base::LightingFixture&>(fixture).parts.GetCount() > 1);
}

// A fixed lamp is placed 5 units along its own -Y axis, and normalizing keeps that distance if the
// transformation scales. A movable one gives just its origin, which only serves to find
// neighbours: FollowMovables later puts the centre before the beams.
FillLightClusters::Place GetPlace(const Model::Base::Fixture& fixture) {
    const Matrix4f place = fixture.GetTransformation() * fixture.GetRelativeTransformation();
    if (IsMovable(fixture))
        return {place.GetTranslation(), FillLightClusters::Movable};
    return {place.GetTranslation() + place.TransformDirection({0, -1, 0}).GetNormalized() * Way};
}

/// Closely in front of its face: people before an LED wall stand in its light.
constexpr float WayOfPanels = 0.2f;

} // namespace

float EstimateFillStrength(const LightBeamInstance& light) {
    const auto& parameters = light.GetState().parameters;
    const auto& [narrow, wide] = parameters.profiles;
    const float flux = std::lerp(wide.flux, narrow.flux, parameters.zoom) * parameters.intensityScale;
    const bool onlyGlows = light.beam.GetDefinition().kind == Model::Base::LightBeam::Kind::Glow;
    const float zoomed = std::min(wide.extentAngle - narrow.extentAngle, 40.0f) / 40 * parameters.zoom;
    return flux * (onlyGlows ? 5.0f : 1.0f) * FromFlux * (1 - zoomed / 2);
}

// The order matters. Panels come first because a change among them forces new clusters, and
// centres have to be final before AddUpLights copies them into the constants.
void FillLightingRenderer::Update(CommandBuffer& buffer) {
    FindPanels();
    if (arrangement_ != lights_.GetArrangement())
        FindClusters();
    FollowMovables();
    AddUpLights();
    if (!pictures_.empty())
        DrawPictures(buffer);
}

void FillLightingRenderer::FindPanels() {
    std::vector<Panel> panels;
    for (const BodyRenderInstance* const face : bodies_.GetPanels()) {
        const Matrix4f& place = face->GetLitTransformation();
        const Vector3f direction = place.TransformDirection({0, 0, 1}).GetNormalized();
        const Vector3f point =
            place.GetTranslation() + direction * (face->GetPanel()->GetFront() + WayOfPanels);
        const bool isMovable = face->GetObject().FindMotionFixture() != nullptr;
        panels.push_back(
            {face, {point, isMovable ? FillLightClusters::Movable : FillLightClusters::Panel}, direction});
    }
    // The comparison ignores where movable panels are, so their motion alone makes no new
    // clusters. An invalid arrangement number makes Update call FindClusters.
    if (panels != panels_)
        arrangement_ = ~0u;
    // Stored even when equal, because the points of movable panels and the directions may be new.
    panels_ = std::move(panels);
}

// Lamps go in before panels. FollowMovables, FindFronts and AddUpLights find panel i at the number
// of lamps plus i.
void FillLightingRenderer::FindClusters() {
    arrangement_ = lights_.GetArrangement();
    std::vector<FillLightClusters::Place> places;
    for (const auto& lamp : lights_.GetInstances())
        places.push_back(GetPlace(lamp->fixture));
    for (const Panel& panel : panels_)
        places.push_back(panel.place);
    clusters_ = FillLightClusters(places);
    clusterOfItem_.resize(places.size());
    std::ranges::transform(places, clusterOfItem_.begin(), &FillLightClusters::Place::cluster);
}

// Moves the centres of movable clusters to the mean of their beams and panels, without changing
// who belongs to them. Each beam counts once, so a lamp with four beams weighs four times as much
// as one with a single beam.
void FillLightingRenderer::FollowMovables() {
    std::array<Vector3f, MostClusters> sums;
    std::array<float, MostClusters> counts{};
    const auto lamps = lights_.GetInstances();
    const auto add = [&](uint32_t cluster, const Vector3f& point) {
        sums[cluster] += point;
        ++counts[cluster];
    };
    for (size_t i = 0; i < clusterOfItem_.size(); ++i) {
        const uint32_t cluster = clusterOfItem_[i];
        // Movable clusters have the highest numbers, so one comparison skips all that stand still.
        if (cluster < clusters_.GetFirst(FillLightClusters::Movable))
            continue;
        if (i >= lamps.size()) {
            add(cluster, panels_[i - lamps.size()].place.point);
            continue;
        }
        for (const auto& light : lamps[i]->beams)
            add(cluster, light->optics.lensCentre + light->optics.direction * Way);
    }
    for (size_t i = clusters_.GetFirst(FillLightClusters::Movable); i < clusters_.centres.size(); ++i) {
        // A cluster without beams or panels keeps its centre, and nothing is divided by zero.
        if (counts[i] > 0)
            clusters_.centres[i] = sums[i] / counts[i];
    }
}

// Adds up the unit directions of the panels in each cluster. The closer the length of the sum is
// to the number of items, the more they agree.
FillLightingRenderer::Fronts FillLightingRenderer::FindFronts() const {
    std::array<Vector3f, MostClusters> directions;
    std::array<float, MostClusters> counts{};
    const size_t lamps = lights_.GetInstances().size();
    for (size_t i = 0; i < clusterOfItem_.size(); ++i) {
        // Lamps count here but add no direction, so they weaken the agreement: three parallel
        // panels and two lamps have length 3, less than 0.75 * 5, and get no front.
        ++counts[clusterOfItem_[i]];
        if (i >= lamps)
            directions[clusterOfItem_[i]] += panels_[i - lamps].direction;
    }
    constexpr float LeastAgreement = 0.75f; ///< A wall may be bent to nearly a half circle.
    constexpr float Steepness = 4;          ///< Its light fades at less than 14 degrees to it.
    constexpr float Everywhere = 1e6f;
    Fronts fronts;
    // Without a slope, the product with any point is just this large offset.
    fronts.fill({0, 0, 0, Everywhere});
    for (size_t i = 0; i < panels_.size(); ++i) {
        const uint32_t cluster = clusterOfItem_[lamps + i];
        if (directions[cluster].GetLength() < LeastAgreement * counts[cluster])
            continue;
        const Vector3f slope = directions[cluster].GetNormalized() * Steepness;
        // The panel that is farthest back counts, or people before the ends of a bent wall would be dark.
        const float offset = WayOfPanels * Steepness - slope.Dot(panels_[i].place.point);
        std::array<float, 4>& front = fronts[cluster];
        // The large offset marks a front that has no panel yet. After that the greatest offset
        // wins, which belongs to the panel farthest back.
        front = {slope.x, slope.y, slope.z, front[3] == Everywhere ? offset : std::max(front[3], offset)};
    }
    return fronts;
}

// Collects the light of this frame by cluster. Plain lamps are summed in the constants right here;
// panels and lamps with pictures are listed for DrawPictures.
void FillLightingRenderer::AddUpLights() {
    const Fronts fronts = FindFronts();
    constants_ = {};
    pictures_.clear();
    hasLivePicture_ = false;
    std::array<int32_t, MostClusters> places;
    places.fill(-1);
    // Dark clusters get no place: every pixel asks each of them for its light.
    const auto getPlace = [&](uint32_t cluster) {
        // Places are given in the order in which clusters first shine: if cluster 5 comes before
        // cluster 2, they get places 0 and 1. The same place is the index in the constants and the
        // texel in the colours.
        int32_t& place = places[cluster];
        if (place < 0) {
            place = constants_.count++;
            const auto& [x, y, z] = clusters_.centres[cluster];
            constants_.centres[place] = {x, y, z, 1};
            constants_.fronts[place] = fronts[cluster];
        }
        return place;
    };
    const auto lamps = lights_.GetInstances();
    for (size_t i = 0; i < panels_.size(); ++i) {
        // A panel without a picture adds no light, so it must not claim a place either.
        if (PanelRenderer::GetPicture(*panels_[i].face->GetMaterial()))
            AddPanel(*panels_[i].face, getPlace(clusterOfItem_[lamps.size() + i]));
    }
    for (size_t i = 0; i < lamps.size(); ++i) {
        for (const auto& light : lamps[i]->beams) {
            if (!light->IsEmitting() ||
                light->beam.GetDefinition().kind == Model::Base::LightBeam::Kind::Laser)
                continue;
            const int32_t place = getPlace(clusterOfItem_[i]);
            const Vector3f color = light->color * EstimateFillStrength(*light);
            // Such a lamp has claimed its place, though its entry in the constants may stay black:
            // its light comes from the texture.
            if (light->lightKind == LightKind::Picture) {
                pictures_.push_back({color / light->GetOpenLevel(), static_cast<int32_t>(light->picture),
                                     place, light->group->pictures.GetTexture()});
                continue;
            }
            std::array<float, 4>& sum = constants_.lights[place];
            sum = {sum[0] + color.x, sum[1] + color.y, sum[2] + color.z};
        }
    }
}

void FillLightingRenderer::AddPanel(const BodyRenderInstance& face, int32_t place) {
    const Model::Wizards::Panel& panel = *face.GetPanel();
    const CachedMaterial& material = *face.GetMaterial();
    // A matt emitter gives off pi times its area times its luminance: 1 by 0.5 with luminance 1000
    // at intensity 1 makes about 1571.
    const float flux = std::numbers::pi_v<float> * panel.width.Get() * panel.height.Get() *
                       panel.luminance.Get() * panel.intensity.Get();
    // Nothing else brings the light of panels onto surfaces: it counts more than that of lamps.
    constexpr float Emphasis = 4;
    const Matrix4f toPicture = PanelRenderer::GetPictureMatrix(panel, material);
    // The panel's rectangle in picture coordinates. Across and up are transformed as directions,
    // so they are offsets from the corner and not points.
    const Vector3f corner = toPicture.GetTranslation();
    const Vector3f across = toPicture.TransformDirection({panel.width.Get(), 0, 0});
    const Vector3f up = toPicture.TransformDirection({0, panel.height.Get(), 0});
    pictures_.push_back({Model::Base::MaterialColor(0xFFFFFFFF).ToAcesCg() * (flux * FromFlux * Emphasis),
                         NoSlot,
                         place,
                         PanelRenderer::GetPicture(material)->texture,
                         {{corner.x, corner.y}, {across.x, across.y}, {up.x, up.y}}});
    // One live panel is enough to have the colours drawn in every update.
    hasLivePicture_ |= !material.liveSource.IsNil();
}

/// Nothing while all lamps shine as before.
void FillLightingRenderer::DrawPictures(CommandBuffer& buffer) {
    // A lamp's picture may be drawn anew while its slot and texture stay the same. The list would
    // not show that, but the count of drawn pictures does.
    const uint32_t state = lights_.GetStatistics().pictures;
    if (pictures_ == drawnPictures_ && state == drawnState_ && !hasLivePicture_)
        return;
    drawnPictures_ = pictures_;
    drawnState_ = state;
    // Made once, wide enough for the most clusters, so it never has to grow.
    if (!colors_)
        colors_ = resources_.GetRenderer().CreateTexture(
            {.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
             .format = TextureFormat::Rgba16F,
             .width = MostClusters,
             .height = 1,
             .name = "Fill Light Colors"},
            {});

    RenderPassDescriptor pass;
    pass.colors[0].texture = colors_;
    RenderCommandEncoder encoder(buffer, pass);
    // Several pictures can share a place, so their light has to add up in its texel.
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
    encoder.state.vertexProgram = resources_.programs.screenspaceVS;
    const auto getProgram = [this](const char* name) {
        return resources_.programCache.GetProgram({.kind = ProgramKind::Fragment, .name = name});
    };
    for (const Picture& picture : pictures_) {
        // The light and the slot fill 16 bytes together, so the part begins at a multiple of 16.
        struct {
            Vector3f light;
            int32_t slot;
            Picture::Part part;
        } const block{picture.light, picture.slot, picture.part};
        encoder.state.fragmentProgram =
            getProgram(picture.slot == NoSlot ? "FillLightClusterBodyFS" : "FillLightClusterLightSourceFS");
        // The triangle would cover the whole target; the scissor leaves only the texel of this
        // place.
        encoder.state.scissor = {true, picture.place, 0, 1, 1};
        encoder.state.textures[0] = picture.pictures;
        encoder.state.fragmentParametersA = encoder.AddParameters(&block, sizeof(block));
        encoder.Draw(Primitive::TriangleList, 3, 0);
    }
}

void FillLightingRenderer::DrawLighting(RenderCommandEncoder& encoder, const Ref<TextureHandle>& occlusion,
                                        float strength, const Vector3f& ambient) const {
    // The caller gets its encoder state back, as textures, programs and parameters change below.
    const DrawRecord state = encoder.state;
    encoder.state.textures[4] = occlusion;
    encoder.state.vertexTexture = GetColors();
    encoder.state.vertexProgram = resources_.programCache.GetProgram({.name = "FillLightVS"});
    Draw(encoder,
         resources_.programCache.GetProgram(
             {.kind = ProgramKind::Fragment, .name = "DeferredFillLightShadingFS"}),
         strength, ambient);
    encoder.state = state;
}

// Unlike DrawLighting, this leaves its blending, programs and texture 5 set on the encoder.
void FillLightingRenderer::DrawHaze(RenderCommandEncoder& encoder, const HazePass& pass,
                                    float strength) const {
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::Zero);
    encoder.state.vertexProgram = resources_.programCache.GetProgram({.name = "VolumetricLightingVS"});
    encoder.state.textures[5] = GetColors();
    Draw(encoder, GetFillHazeProgram(resources_.programCache, pass), strength, {});
}

void FillLightingRenderer::Draw(RenderCommandEncoder& encoder, const Ref<ProgramHandle>& program,
                                float strength, const Vector3f& ambient) const {
    // A copy, because strength and ambient light belong to the camera: several views can draw from
    // the same update.
    Constants block = constants_;
    block.strength = strength;
    block.ambient = ambient * std::numbers::pi_v<float>;
    encoder.state.fragmentProgram = program;
    encoder.state.fragmentParametersA = encoder.AddParameters(&block, sizeof(block));
    encoder.Draw(Primitive::TriangleList, 3, 0);
}

} // namespace UI::Gx
