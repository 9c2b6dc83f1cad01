#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Frame/FirstDraws.h"
#include "UI/Gx/Frame/RenderTargets.h"
#include "UI/Gx/Lighting/AtmosphericLight.h"
#include "UI/Gx/Lighting/LaserRenderer.h"

#include <array>

namespace UI::Gx {

class LightSourceGroup;
class ProjectRenderer;
class RenderResources;
struct CameraViewParameters;
struct ViewState;

/// What lies between the eye and the surfaces: light in haze, and glass. Live views draw haze in half and in
/// quarter size, and enlarge it without smearing it over edges; stills draw each pixel.
class HazeFrame {
public:
    using Size = RenderTargets::Size;

    HazeFrame(RenderResources& resources, ProjectRenderer& objects, const RenderTargets& targets)
        : resources_(resources), objects_(objects), targets_(targets), lasers_(resources) {}

    /// Over the lit surfaces. `used` is the part of the frame's targets that is drawn; `seconds` have passed
    /// since the last frame.
    void Render(CommandBuffer& buffer, ViewState& view, const CameraViewParameters& camera, const Size& used,
                float seconds);

    /// Where the machine is too slow for a sharp picture, its haze is coarser still.
    static Size ChooseSize(const Size& used, float resolutionScale);

    /// The project has more volumes of haze than can be shown.
    bool HasTooMany() const { return haze_.HasTooMany(); }

private:
    enum class Resolution { Full, Half, Quarter };

    /// What haze is drawn with in one size.
    struct Layer {
        Resolution resolution;
        Size size;
        Target color;      ///< light behind the nearest pane,
        Target frontColor; ///< and before it
        Target processing;
        Target depth;
        Target paneDepth;
    };

    /// As Haze.glsl reads it.
    struct Constants {
        float time = 0;
        float farDistance = 0; ///< from the eye to the end of all haze
        int32_t volumes = 0;   ///< that are dense
        int32_t fillSamples = 0;
        int32_t beamSamples = 0;
        int32_t omniSamples = 0;
        int32_t leastSamples = 0;
        int32_t unused = 0;
        AtmosphericLight::Volumes haze;
    };
    static_assert(sizeof(Constants) == 672);

    void MoveHaze(const ViewState& view, float seconds);
    void SetConstants(const ViewState& view);

    // Haze

    void RenderLive(CommandBuffer& buffer, const ViewState& view);
    void RenderFull(CommandBuffer& buffer, const ViewState& view);
    void RenderLayer(CommandBuffer& buffer, const ViewState& view, const Layer& layer);
    void DrawLights(RenderCommandEncoder& encoder, const ViewState& view, const Layer& layer);
    Resolution GetResolution(const LightSourceGroup& group) const;
    /// The lamp shines in the haze, or may do so later.
    bool IsDrawn(const LightSourceGroup& group) const;
    bool HasFillLight(Resolution resolution) const;
    /// Whether there is any such light.
    bool IsLit(Resolution resolution) const;

    // Between the sizes

    void ShrinkDepth(CommandBuffer& buffer, Target source, const Size& from, Target target, const Size& to);
    /// Adds the picture to a larger one.
    void Enlarge(CommandBuffer& buffer, Target source, const Layer& from, Target target, const Layer& to);

    // Glass

    void RenderPaneDepth(CommandBuffer& buffer, ViewState& view);

    RenderResources& resources_;
    ProjectRenderer& objects_;
    const RenderTargets& targets_;
    AtmosphericLight haze_;
    std::array<FirstDraws, 2> firstDraws_; ///< of the view itself, and of what mirrors show
    bool isFillDrawn_ = false;             ///< The same of the soft light of the room.
    LaserRenderer lasers_;
    float time_ = 0; ///< of the swirls; they repeat themselves

    // Of the present frame

    RenderCommandEncoder::View eye_;
    Layer full_;
    Layer half_;
    Layer quarter_;
    int quality_ = 0;
    float fillStrength_ = 0;
    bool hasPanes_ = false;
    bool isMirrored_ = false;
    Constants constants_;
};

} // namespace UI::Gx
