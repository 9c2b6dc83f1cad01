#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Frame/DealtPicture.h"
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
/// quarter size at once, blur it into one picture and enlarge that without smearing it over edges; stills
/// draw each pixel.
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
        DealtPicture picture = {};
        std::array<float, 2> depthTexels = {}; ///< for each pixel,
        std::array<float, 2> paneTexels = {};  ///< and of the nearest panes
        AtmosphericLight::Volumes haze;
    };
    static_assert(sizeof(Constants) == 704);

    void MoveHaze(const ViewState& view, float seconds);
    void SetConstants(const ViewState& view);

    // Haze

    void RenderLive(CommandBuffer& buffer, const ViewState& view);
    void RenderFull(CommandBuffer& buffer, const ViewState& view);
    void DrawLights(RenderCommandEncoder& encoder, const ViewState& view, Resolution resolution,
                    const DealtPicture& picture);
    Resolution GetResolution(const LightSourceGroup& group) const;
    /// The lamp shines in the haze, or may do so later.
    bool IsDrawn(const LightSourceGroup& group) const;
    bool HasFillLight(Resolution resolution) const;
    /// Whether there is any such light.
    bool IsLit(Resolution resolution) const;

    /// Puts the live picture on the full one.
    void Enlarge(CommandBuffer& buffer, Target source);

    // Glass

    void RenderPaneDepth(CommandBuffer& buffer, ViewState& view, Target target, const Size& size);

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
    Size full_;
    Size half_;
    Size live_; ///< of haze that isn't drawn in full size
    int quality_ = 0;
    bool isStill_ = false;
    float fillStrength_ = 0;
    bool hasPanes_ = false;
    bool isMirrored_ = false;
    Constants constants_;
};

} // namespace UI::Gx
