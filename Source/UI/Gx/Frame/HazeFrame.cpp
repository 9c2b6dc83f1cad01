/*
 * Adds the light that shows in haze to the main picture, and has the glass drawn in between.
 * Render first notes the state of the frame in members, which the other methods read, so nothing
 * else here works before it. Live frames draw the lights into small dealt pictures, which are
 * joined, smoothed and enlarged; lasers and stills are drawn in full size straight into the main
 * picture. With panes, each way also fills a second picture, which is added once the glass is
 * drawn, so that the glass doesn't cover it.
 */
#include "UI/Gx/Frame/HazeFrame.h"

#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Project/Project.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/FullScreenDraw.h"
#include "UI/Gx/Frame/Glass.h"
#include "UI/Gx/Frame/Mirror.h"
#include "UI/Gx/Lighting/HazeLighting.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/PictureSize.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

namespace {

constexpr float LeastSamples = 5; ///< With fewer, the rays of a gobo look mottled.

/// Small views get fewer samples.
int32_t ScaleSamples(int most, float scale) {
    // From a scale of 0.1 on, it is all of them. At 0.05, 25 samples become 12.5 + 2.5 = 15.
    const float part = std::min(10 * scale, 1.0f);
    return static_cast<int32_t>(static_cast<float>(most) * part + LeastSamples * (1 - part));
}

uint32_t ScaleSide(uint32_t length, float scale) {
    return RoundUpSide(static_cast<uint32_t>(static_cast<float>(length) * scale));
}

HazeFrame::Size Halve(const HazeFrame::Size& size) {
    return {size.width / 2, size.height / 2};
}

std::array<float, 2> GetRatio(const HazeFrame::Size& a, const HazeFrame::Size& b) {
    return {static_cast<float>(a.width) / static_cast<float>(b.width),
            static_cast<float>(a.height) / static_cast<float>(b.height)};
}

void SetViewport(RenderCommandEncoder& encoder, const HazeFrame::Size& size,
                 const RenderCommandEncoder::View& view) {
    encoder.SetViewport(0, 0, static_cast<float>(size.width), static_cast<float>(size.height));
    encoder.SetViews({&view, 1});
}

} // namespace

HazeFrame::Size HazeFrame::ChooseSize(const Size& used, float resolutionScale) {
    // The limit of 1 keeps the lower bound of the clamp from passing the upper one when the view
    // has fewer lines than LeastLines.
    const float least = std::min(LeastLines / static_cast<float>(used.height), 1.0f);
    // Full size is reached at 0.15625. A scale of 0.078125 gives half the sides, unless that is
    // less than LeastLines allows, and ScaleSide then rounds them up.
    const float scale = std::clamp(resolutionScale / 0.15625f, least, 1.0f);
    return {ScaleSide(used.width, scale), ScaleSide(used.height, scale)};
}

void HazeFrame::Render(CommandBuffer& buffer, ViewState& view, const CameraViewParameters& camera,
                       const Size& used, float seconds) {
    full_ = used;
    half_ = Halve(ChooseSize(used, view.resolutionScale));
    eye_ = {view.view, view.projection};
    quality_ = view.options.quality;
    isStill_ = view.options.IsStill();
    fillStrength_ = camera.fillStrength;
    hasPanes_ = view.hasPanes;
    isMirrored_ = view.mirror != nullptr;
    // SetConstants reads the distance and the count of the volumes and the time, so the volumes
    // and the clock come before it.
    haze_.Synchronize(objects_.GetHazeVolumes(), view.scene);
    MoveHaze(view, seconds);
    SetConstants(view);

    // In a still, every light is drawn in full size, so nobody reads the half one.
    if (hasPanes_ && !isStill_)
        RenderPaneDepth(buffer, view, Target::HalfTransparentDepth, half_);
    if (hasPanes_ && targets_[Target::TransparentDepth])
        RenderPaneDepth(buffer, view, Target::TransparentDepth, full_);
    const bool isHazy = !objects_.GetHazeVolumes().empty();
    // Both questions are asked before anything is drawn: DrawLights notes first draws, after which
    // IsLit may answer otherwise.
    const bool isLive = isHazy && (IsLit(Resolution::Half) || IsLit(Resolution::Quarter));
    const bool isFull = isHazy && IsLit(Resolution::Full);
    if (isLive)
        RenderLive(buffer, view);
    if (isFull)
        RenderFull(buffer, view);
    if (!hasPanes_)
        return;

    // The first pictures of the haze are in Main by now, so the glass goes over them. The second
    // ones follow below.
    RenderGlass(buffer, resources_, objects_, targets_, view, camera, used);
    if (isFull)
        DrawFullScreen(buffer, resources_,
                       {.target = targets_[Target::Main],
                        .program = resources_.programs.pointInterpolationFS,
                        .textures = {targets_[Target::VolumetricFull]},
                        .size = used,
                        .adds = true});
    if (isLive)
        Enlarge(buffer, Target::HalfColor2);
}

/// A still shows the haze as it is at its time, however often it is drawn.
void HazeFrame::MoveHaze(const ViewState& view, float seconds) {
    // The time starts again here, so that a float still resolves the small steps of a frame after
    // hours.
    constexpr float Repetition = 30000;
    const float speed = objects_.GetProject().renderingSettings->animationSpeed.Get() * 3;
    if (isStill_)
        time_ =
            static_cast<float>(std::fmod(view.startTime * 0.001 * static_cast<double>(speed), Repetition));
    else
        time_ = std::fmod(time_ + speed * seconds, Repetition);
}

void HazeFrame::SetConstants(const ViewState& view) {
    struct Samples {
        int beam, omni;
    };
    static constexpr Samples samples[] = {{11, 13}, {13, 16}, {15, 20}, {25, 33}, {29, 43}};
    const int32_t still = view.options.stillSamples;
    // The quality picks a row, and is clamped so that no setting reads beyond the table.
    const auto [beam, omni] = samples[std::clamp(quality_, 0, 4)];
    const float scale = view.resolutionScale;
    const float fill = std::clamp(scale - 0.2f, 0.0f, 1.0f);
    // This replaces the whole struct. The picture and the texel ratios are filled in by
    // DrawLights, as they differ from picture to picture.
    constants_ = {.time = time_,
                  .farDistance = haze_.GetFarthestDistance(view.eye, view.forward),
                  .volumes = static_cast<int32_t>(haze_.GetCount()),
                  .fillSamples = isStill_ ? still : static_cast<int32_t>((1 - fill) * 7 + fill * 32),
                  .beamSamples = ((isStill_ ? still : ScaleSamples(beam, scale)) + 1) / 2, // looks by two
                  .omniSamples = isStill_ ? still : ScaleSamples(omni, scale),
                  .leastSamples = isStill_ ? -1 : static_cast<int32_t>(LeastSamples),
                  .haze = haze_.GetVolumes()};
}

// Haze

HazeFrame::Resolution HazeFrame::GetResolution(const LightSourceGroup& group) const {
    const bool isLaser = group.category.sourceKind == LightSourceCategory::SourceKind::Laser;
    if (isStill_ || isLaser)
        return Resolution::Full; // Half a laser's sheet would be none.
    // Groups with larger cell limits than this go to the smaller picture. A limit of 7 means
    // Quarter at quality 0, and Half from quality 1 on.
    const uint32_t mostCells = quality_ == 0 ? 1 : quality_ == 4 ? 63 : 7;
    return group.category.cellLimit <= mostCells ? Resolution::Half : Resolution::Quarter;
}

// Light that shows, or a first draw that is still due. Views in a mirror keep a list of their own,
// so a group comes up once for each kind.
bool HazeFrame::IsDrawn(const LightSourceGroup& group) const {
    return (haze_.GetCount() != 0 && ShinesInHaze(group)) ||
           (firstDraws_[isMirrored_].IsDue(group) && CanShineInHaze(group.category));
}

bool HazeFrame::HasFillLight(Resolution resolution) const {
    const bool isLit = haze_.GetCount() != 0 && objects_.GetFillLighting().IsLit();
    // Fill light has just one place, Full in stills and Quarter otherwise, and is never in Half.
    // Like a group of lamps, it is drawn once even if dark.
    return resolution == (isStill_ ? Resolution::Full : Resolution::Quarter) && fillStrength_ > 0.001f &&
           (isLit || !isFillDrawn_);
}

bool HazeFrame::IsLit(Resolution resolution) const {
    // The same conditions by which DrawLights chooses, so a picture is only made when something
    // will be drawn into it.
    return HasFillLight(resolution) ||
           std::ranges::any_of(objects_.GetLights().GetGroups(), [&](const auto& group) {
               return GetResolution(*group) == resolution && IsDrawn(*group);
           });
}

/// Both sizes in one pass, and in another one the picture that they make together.
void HazeFrame::RenderLive(CommandBuffer& buffer, const ViewState& view) {
    // As VolumetricBlur.glsl reads them.
    struct {
        std::array<DealtPicture, 2> pictures;
        int32_t count = 0;
        // Fills the count up to 16 bytes.
        int32_t unused[3] = {};
    } samples;
    {
        RenderPassDescriptor pass;
        pass.colors[0].texture = targets_[Target::HazeSamples];
        if (hasPanes_)
            pass.colors[1].texture = targets_[Target::HazeSamples2];
        const Size drawn = DealtPicture::GetTextureSize(half_);
        pass.cleared = {drawn.width, drawn.height};
        RenderCommandEncoder encoder(buffer, pass);
        // The pictures lie below each other in one texture. If half_ is 480 by 270, the first has
        // 61 * 34 = 2074 pieces, 128 in a row of the texture, and ends at 17 * 8 = 136. The
        // second, 240 by 135, goes from there to 176.
        uint32_t top = 0;
        for (const Resolution resolution : {Resolution::Half, Resolution::Quarter}) {
            // Drawing Half can't change the answer for Quarter, because a group belongs to one
            // resolution only.
            if (!IsLit(resolution))
                continue;
            const auto picture =
                DealtPicture::Make(resolution == Resolution::Half ? half_ : Halve(half_), top);
            const uint32_t bottom = picture.GetBottom();
            encoder.SetViewport(0, static_cast<float>(top), DealtPicture::TextureWidth,
                                static_cast<float>(bottom - top));
            DrawLights(encoder, view, resolution, picture);
            samples.pictures[static_cast<size_t>(samples.count++)] = picture;
            top = bottom;
        }
    }
    // The size of the joined picture is that of the larger one drawn, so Quarter if no light was
    // in Half. Render calls this only when one of them is lit, so the first entry is filled.
    // Enlarge needs the size again after the glass.
    live_ = samples.pictures[0].GetSize();
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets_[Target::HalfColor];
    pass.colors[0].loadAction = LoadAction::DontCare;
    if (hasPanes_) {
        pass.colors[1].texture = targets_[Target::HalfColor2];
        pass.colors[1].loadAction = LoadAction::DontCare;
    }
    {
        RenderCommandEncoder encoder(buffer, pass);
        SetViewport(encoder, live_, eye_);
        encoder.state.vertexProgram = resources_.programs.screenspaceVS;
        encoder.state.fragmentProgram =
            hasPanes_ ? resources_.programs.volumetricBlurWithPanesFS : resources_.programs.volumetricBlurFS;
        encoder.state.textures = {targets_[Target::HazeSamples], targets_[Target::HazeSamples2]};
        encoder.state.fragmentParametersA = encoder.AddParameters(&samples, sizeof(samples));
        encoder.Draw(Primitive::TriangleList, 3, 0);
    }
    Enlarge(buffer, Target::HalfColor);
}

void HazeFrame::RenderFull(CommandBuffer& buffer, const ViewState& view) {
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets_[Target::Main];
    // The lights are drawn over the lit picture, so that has to be kept.
    pass.colors[0].loadAction = LoadAction::Load;
    if (hasPanes_)
        pass.colors[1].texture = targets_[Target::VolumetricFull];
    pass.ClearOnly(full_.width, full_.height);
    RenderCommandEncoder encoder(buffer, pass);
    SetViewport(encoder, full_, eye_);
    DrawLights(encoder, view, Resolution::Full, DealtPicture::MakeWhole(full_));
}

void HazeFrame::DrawLights(RenderCommandEncoder& encoder, const ViewState& view, Resolution resolution,
                           const DealtPicture& picture) {
    const bool isFull = resolution == Resolution::Full;
    const Size size = picture.GetSize();
    constants_.picture = picture;
    // How many texels of the depths lie along one pixel of this picture. With 1920 by 1080 in
    // full, a half_ of 960 by 540 and a picture of 480 by 270, it is 4 for the depth and 2 for the
    // panes.
    constants_.depthTexels = GetRatio(full_, size);
    constants_.paneTexels = GetRatio(isFull ? full_ : half_, size);
    encoder.SetViews({&eye_, 1});
    encoder.state.textures = {targets_[Target::Depth], resources_.volumetricNoise,
                              targets_[isFull ? Target::TransparentDepth : Target::HalfTransparentDepth],
                              resources_.blueNoise};
    encoder.state.fragmentParametersB = encoder.AddParameters(&constants_, sizeof(constants_));
    SetClipPlane(encoder, view);
    const HazePass pass{.options = view.options,
                        .width = size.width,
                        .height = size.height,
                        .technique = objects_.GetLights().GetShadowMaps().GetTechnique(),
                        .volumes = static_cast<uint32_t>(objects_.GetHazeVolumes().size()),
                        .hasPanes = hasPanes_,
                        .isReflection = isMirrored_,
                        .laserTime = view.laserFlicker ? std::optional(view.startTime) : std::nullopt,
                        .beamSamples = constants_.beamSamples,
                        .omniSamples = constants_.omniSamples};
    for (const std::unique_ptr<LightSourceGroup>& group : objects_.GetLights().GetGroups()) {
        if (GetResolution(*group) != resolution || !IsDrawn(*group))
            continue;
        if (group->category.sourceKind == LightSourceCategory::SourceKind::Laser)
            lasers_.Draw(encoder, *group, pass);
        else
            DrawLightInHaze(encoder, resources_.programCache, *group, pass);
        // Only noted once it is drawn, since IsDrawn would leave out a dark group from then on.
        firstDraws_[isMirrored_].Note(*group);
    }
    if (HasFillLight(resolution)) {
        objects_.GetFillLighting().DrawHaze(encoder, pass, fillStrength_);
        isFillDrawn_ = true;
    }
}

void HazeFrame::Enlarge(CommandBuffer& buffer, Target source) {
    // Texels of the small picture for each pixel of the full one, such as 480 / 1920 = 0.25. Its
    // size goes along, because the texture may be larger than the part that was drawn.
    const auto [x, y] = GetRatio(live_, full_);
    const float block[4] = {x, y, static_cast<float>(live_.width), static_cast<float>(live_.height)};
    DrawFullScreen(buffer, resources_,
                   {.target = targets_[Target::Main],
                    .program = resources_.programs.bilateralUpsamplingFS,
                    .textures = {targets_[source], targets_[Target::Depth]},
                    .size = full_,
                    .adds = true,
                    .view = &eye_},
                   block);
}

// Glass

void HazeFrame::RenderPaneDepth(CommandBuffer& buffer, ViewState& view, Target target, const Size& size) {
    RenderPassDescriptor pass;
    pass.depth.texture = targets_[target];
    pass.ClearOnly(size.width, size.height);
    RenderCommandEncoder encoder(buffer, pass);
    SetViewport(encoder, size, eye_);
    SetClipPlane(encoder, view);
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::InverseSourceAlpha,
                             BlendFactor::InverseSourceAlpha);
    // This tells the objects what to draw, and it stays in the view. RenderGlass sets its own
    // phase later.
    view.phase = DrawPhase::TransparentDepth;
    objects_.Draw(encoder, view);
}

} // namespace UI::Gx
