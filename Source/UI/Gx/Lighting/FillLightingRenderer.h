#pragma once

#include "UI/Gx/Device/Handles.h"
#include "UI/Gx/Lighting/FillLightClusters.h"

#include <array>
#include <cstdint>
#include <vector>

namespace UI::Gx {

class LightBeamInstance;
class LightSources;
class RenderCommandEncoder;
class RenderResources;
struct HazePass;

/// The soft light that a lit room throws back. It comes from a few places, each of which stands for several
/// lamps.
class FillLightingRenderer {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    FillLightingRenderer(RenderResources& resources, const LightSources& lights)
        : resources_(resources), lights_(lights) {}

    /// Once a frame, when the lights are up to date.
    void Update();
    /// Without light there is nothing to draw.
    bool IsLit() const { return constants_.count > 0; }

    // The strength is that of the camera.

    /// Adds the light on surfaces. The encoder has the view, and depth and G-buffer as its first four
    /// textures.
    void DrawLighting(RenderCommandEncoder& encoder, const Ref<TextureHandle>& occlusion,
                      float strength) const;
    /// Adds the light in haze. The encoder has the view and what Haze.glsl reads.
    void DrawHaze(RenderCommandEncoder& encoder, const HazePass& pass, float strength) const;

private:
    static constexpr uint32_t MostClusters = FillLightClusters::MostClusters;

    /// As FillLight.glsl reads it.
    struct Constants {
        int32_t count = 0; ///< Of clusters with light.
        float strength = 0;
        float unused[2]{};
        std::array<std::array<float, 4>, MostClusters> centres{};
        std::array<std::array<float, 4>, MostClusters> lights{}; ///< Of lamps without a picture.
    };
    static_assert(sizeof(Constants) == 528);

    /// A lamp with a picture, which only the device knows: its mean colour counts.
    struct Picture {
        Vector3f light;
        int32_t slot = 0;
        int32_t place = 0;           ///< Of its cluster, in the constants and in the colours.
        Ref<TextureHandle> pictures; ///< Of its group.

        friend bool operator==(const Picture&, const Picture&) = default;
    };

    void FindClusters();
    void FollowMovables();
    void AddUpLights();
    void DrawPictures();
    /// The program shades the whole viewport.
    void Draw(RenderCommandEncoder& encoder, const Ref<ProgramHandle>& program, float strength) const;

    RenderResources& resources_;
    const LightSources& lights_;
    uint32_t arrangement_ = ~0u; ///< Of the lamps that the clusters are made for.
    FillLightClusters clusters_;
    std::vector<uint32_t> clusterOfLamp_; ///< In the order of the lamps.

    Constants constants_;

    Ref<TextureHandle> colors_; ///< A texel for each place: lamps with a picture.
    std::vector<Picture> pictures_;
    std::vector<Picture> drawnPictures_; ///< What the colours show,
    uint32_t drawnState_ = 0;            ///< and how many pictures had been drawn by then.
};

/// How much a lamp adds, from its flux. Narrow beams of a zoom count less.
float EstimateFillStrength(const LightBeamInstance& light);

} // namespace UI::Gx
