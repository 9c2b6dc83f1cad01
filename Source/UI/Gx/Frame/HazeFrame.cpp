#include "UI/Gx/Frame/HazeFrame.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/RenderingSettings.h"
#include "UI/Gx/Device/GaussianBlur.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/CameraViewParameters.h"
#include "UI/Gx/Frame/FullScreenDraw.h"
#include "UI/Gx/Frame/Glass.h"
#include "UI/Gx/Frame/Mirror.h"
#include "UI/Gx/Frame/ViewState.h"
#include "UI/Gx/Lighting/HazeLighting.h"
#include "UI/Gx/Scene/ProjectRenderer.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

namespace {

constexpr int StillQuality = 5;
constexpr float LeastSamples = 5; ///< With fewer, the rays of a gobo look mottled.

/// Small views get fewer samples.
int32_t ScaleSamples(int most, float scale) {
    const float part = std::min(10 * scale, 1.0f);
    return static_cast<int32_t>(static_cast<float>(most) * part + LeastSamples * (1 - part));
}

uint32_t RoundUp(float length) {
    return (static_cast<uint32_t>(length) + 7) / 8 * 8;
}

HazeFrame::Size Halve(const HazeFrame::Size& size) {
    return {size.width / 2, size.height / 2};
}

void SetViewport(RenderCommandEncoder& encoder, const HazeFrame::Size& size,
                 const RenderCommandEncoder::View& view) {
    encoder.SetViewport(0, 0, static_cast<float>(size.width), static_cast<float>(size.height));
    encoder.SetViews({&view, 1});
}

} // namespace

HazeFrame::Size HazeFrame::ChooseSize(const Size& used, float resolutionScale) {
    constexpr float LeastLines = 240;
    const float least = std::min(LeastLines / static_cast<float>(used.height), 1.0f);
    const float scale = std::clamp(resolutionScale / 0.15625f, least, 1.0f);
    return {RoundUp(static_cast<float>(used.width) * scale),
            RoundUp(static_cast<float>(used.height) * scale)};
}

void HazeFrame::Render(CommandBuffer& buffer, ViewState& view, const CameraViewParameters& camera,
                       const Size& used, float seconds) {
    const Size half = Halve(ChooseSize(used, view.resolutionScale));
    full_ = {Resolution::Full,        used, Target::Main, Target::VolumetricFull, Target::Main, Target::Depth,
             Target::TransparentDepth};
    half_ = {Resolution::Half,
             half,
             Target::HalfColor,
             Target::HalfColor2,
             Target::HalfProcessing,
             Target::HalfDepth,
             Target::HalfTransparentDepth};
    quarter_ = {Resolution::Quarter,
                Halve(half),
                Target::QuarterColor,
                Target::QuarterColor2,
                Target::QuarterProcessing,
                Target::QuarterDepth,
                Target::QuarterTransparentDepth};
    eye_ = {view.view, view.projection};
    quality_ = view.options.quality;
    fillStrength_ = camera.fillStrength;
    hasPanes_ = view.hasPanes;
    isMirrored_ = view.mirror != nullptr;
    haze_.Synchronize(objects_.GetHazeVolumes(), view.scene);
    MoveHaze(view, seconds);
    SetConstants(view);

    if (hasPanes_)
        RenderPaneDepth(buffer, view);
    const bool isStill = quality_ == StillQuality;
    const bool isHazy = !objects_.GetHazeVolumes().empty() &&
                        (IsLit(Resolution::Full) || IsLit(Resolution::Half) || IsLit(Resolution::Quarter));
    if (isHazy && !isStill)
        RenderLive(buffer, view);
    if (isHazy && IsLit(Resolution::Full))
        RenderFull(buffer, view);

    if (hasPanes_)
        RenderGlass(buffer, resources_, objects_, targets_, view, camera, used);
    if (!isHazy || !hasPanes_)
        return;
    if (IsLit(Resolution::Full))
        DrawFullScreen(buffer, resources_,
                       {.target = targets_[full_.color],
                        .program = resources_.programs.pointInterpolationFS,
                        .textures = {targets_[full_.frontColor]},
                        .size = used,
                        .adds = true});
    if (!isStill)
        Enlarge(buffer, half_.frontColor, half_, full_.color, full_);
}

/// A still shows the haze as it is at its time, however often it is drawn.
void HazeFrame::MoveHaze(const ViewState& view, float seconds) {
    constexpr float Repetition = 30000;
    const float speed = objects_.GetProject().renderingSettings->animationSpeed.Get() * 3;
    if (quality_ == StillQuality)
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
    const bool isStill = quality_ == StillQuality;
    const int32_t still = view.options.stillSamples;
    const auto [beam, omni] = samples[std::clamp(quality_, 0, 4)];
    const float scale = view.resolutionScale;
    const float fill = std::clamp(scale - 0.2f, 0.0f, 1.0f);
    constants_ = {.time = time_,
                  .farDistance = haze_.GetFarthestDistance(view.eye, view.forward),
                  .volumes = static_cast<int32_t>(haze_.GetCount()),
                  .fillSamples = isStill ? still : static_cast<int32_t>((1 - fill) * 7 + fill * 32),
                  .beamSamples = isStill ? still : ScaleSamples(beam, scale),
                  .omniSamples = isStill ? still : ScaleSamples(omni, scale),
                  .leastSamples = isStill ? -1 : static_cast<int32_t>(LeastSamples),
                  .haze = haze_.GetVolumes()};
}

// Haze

HazeFrame::Resolution HazeFrame::GetResolution(const LightSourceGroup& group) const {
    const bool isLaser = group.category.sourceKind == LightSourceCategory::SourceKind::Laser;
    if (quality_ == StillQuality || isLaser)
        return Resolution::Full; // Half a laser's sheet would be none.
    const uint32_t mostCells = quality_ == 0 ? 1 : quality_ == 4 ? 63 : 7;
    return group.category.cellLimit <= mostCells ? Resolution::Half : Resolution::Quarter;
}

bool HazeFrame::IsDrawn(const LightSourceGroup& group) const {
    return (haze_.GetCount() != 0 && ShinesInHaze(group)) ||
           (firstDraws_[isMirrored_].IsDue(group) && CanShineInHaze(group.category));
}

bool HazeFrame::HasFillLight(Resolution resolution) const {
    const bool isLit = haze_.GetCount() != 0 && objects_.GetFillLighting().IsLit();
    return resolution == (quality_ == StillQuality ? Resolution::Full : Resolution::Quarter) &&
           fillStrength_ > 0.001f && (isLit || !isFillDrawn_);
}

bool HazeFrame::IsLit(Resolution resolution) const {
    return HasFillLight(resolution) ||
           std::ranges::any_of(objects_.GetLights().GetGroups(), [&](const auto& group) {
               return GetResolution(*group) == resolution && IsDrawn(*group);
           });
}

void HazeFrame::RenderLive(CommandBuffer& buffer, const ViewState& view) {
    ShrinkDepth(buffer, full_.depth, full_.size, half_.depth, half_.size);
    RenderLayer(buffer, view, half_);
    if (IsLit(Resolution::Quarter)) {
        ShrinkDepth(buffer, half_.depth, half_.size, quarter_.depth, quarter_.size);
        if (hasPanes_)
            ShrinkDepth(buffer, half_.paneDepth, half_.size, quarter_.paneDepth, quarter_.size);
        RenderLayer(buffer, view, quarter_);
        Enlarge(buffer, quarter_.color, quarter_, half_.color, half_);
        if (hasPanes_)
            Enlarge(buffer, quarter_.frontColor, quarter_, half_.frontColor, half_);
    }
    Enlarge(buffer, half_.color, half_, full_.color, full_);
}

void HazeFrame::RenderFull(CommandBuffer& buffer, const ViewState& view) {
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets_[full_.color];
    pass.colors[0].loadAction = LoadAction::Load;
    if (hasPanes_)
        pass.colors[1].texture = targets_[full_.frontColor];
    pass.ClearOnly(full_.size.width, full_.size.height);
    RenderCommandEncoder encoder(buffer, pass);
    DrawLights(encoder, view, full_);
}

void HazeFrame::RenderLayer(CommandBuffer& buffer, const ViewState& view, const Layer& layer) {
    {
        RenderPassDescriptor pass;
        pass.colors[0].texture = targets_[layer.color];
        if (hasPanes_)
            pass.colors[1].texture = targets_[layer.frontColor];
        pass.ClearOnly(layer.size.width, layer.size.height);
        RenderCommandEncoder encoder(buffer, pass);
        DrawLights(encoder, view, layer);
    }
    const auto blur = [&](Target color) {
        GaussianBlurPass(buffer, resources_,
                         {.source = targets_[color],
                          .between = targets_[layer.processing],
                          .destination = targets_[color],
                          .depth = targets_[layer.depth],
                          .view = &eye_,
                          .radius = 3,
                          .usedWidth = layer.size.width,
                          .usedHeight = layer.size.height});
    };
    blur(layer.color);
    if (hasPanes_)
        blur(layer.frontColor);
}

void HazeFrame::DrawLights(RenderCommandEncoder& encoder, const ViewState& view, const Layer& layer) {
    SetViewport(encoder, layer.size, eye_);
    encoder.state.textures = {targets_[layer.depth], resources_.volumetricNoise, targets_[layer.paneDepth],
                              resources_.blueNoise};
    encoder.state.fragmentParametersB = encoder.AddParameters(&constants_, sizeof(constants_));
    SetClipPlane(encoder, view);
    const HazePass pass{.options = view.options,
                        .width = layer.size.width,
                        .height = layer.size.height,
                        .technique = objects_.GetLights().GetShadowMaps().GetTechnique(),
                        .volumes = static_cast<uint32_t>(objects_.GetHazeVolumes().size()),
                        // Live views have no such target for lasers, which then lie behind the panes.
                        .hasPanes = hasPanes_ && targets_[layer.frontColor],
                        .isReflection = isMirrored_,
                        .beamSamples = constants_.beamSamples,
                        .omniSamples = constants_.omniSamples};
    for (const std::unique_ptr<LightSourceGroup>& group : objects_.GetLights().GetGroups()) {
        if (GetResolution(*group) != layer.resolution || !IsDrawn(*group))
            continue;
        if (group->category.sourceKind == LightSourceCategory::SourceKind::Laser)
            lasers_.Draw(encoder, *group, pass);
        else
            DrawLightInHaze(encoder, resources_.programCache, *group, pass);
        firstDraws_[isMirrored_].Note(*group);
    }
    if (HasFillLight(layer.resolution)) {
        objects_.GetFillLighting().DrawHaze(encoder, pass, fillStrength_);
        isFillDrawn_ = true;
    }
}

// Between the sizes

void HazeFrame::ShrinkDepth(CommandBuffer& buffer, Target source, const Size& from, Target target,
                            const Size& to) {
    const float ratio[4] = {static_cast<float>(from.width) / static_cast<float>(to.width),
                            static_cast<float>(from.height) / static_cast<float>(to.height)};
    DrawFullScreen(buffer, resources_,
                   {.target = targets_[target],
                    .program = resources_.programs.depthBufferDownsamplingFS,
                    .textures = {targets_[source]},
                    .size = to},
                   ratio);
}

void HazeFrame::Enlarge(CommandBuffer& buffer, Target source, const Layer& from, Target target,
                        const Layer& to) {
    const auto width = static_cast<float>(from.size.width);
    const auto height = static_cast<float>(from.size.height);
    const float block[4] = {width / static_cast<float>(to.size.width),
                            height / static_cast<float>(to.size.height), width, height};
    DrawFullScreen(buffer, resources_,
                   {.target = targets_[target],
                    .program = resources_.programs.bilateralUpsamplingFS,
                    .textures = {targets_[source], targets_[to.depth]},
                    .size = to.size,
                    .adds = true,
                    .view = &eye_},
                   block);
}

// Glass

void HazeFrame::RenderPaneDepth(CommandBuffer& buffer, ViewState& view) {
    const Layer& layer = quality_ == StillQuality ? full_ : half_;
    RenderPassDescriptor pass;
    pass.depth.texture = targets_[layer.paneDepth];
    pass.ClearOnly(layer.size.width, layer.size.height);
    RenderCommandEncoder encoder(buffer, pass);
    SetViewport(encoder, layer.size, eye_);
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::InverseSourceAlpha,
                             BlendFactor::InverseSourceAlpha);
    view.phase = DrawPhase::TransparentDepth;
    objects_.Draw(encoder, view);
}

} // namespace UI::Gx
