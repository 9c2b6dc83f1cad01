#pragma once

#include "Core/Types/Composite/Vector2f.h"
#include "UI/Gx/Device/Handles.h"
#include "UI/Gx/Lighting/FillLightClusters.h"

#include <array>
#include <cstdint>
#include <vector>

namespace UI::Gx {

class BodyRenderer;
class BodyRenderInstance;
class CommandBuffer;
class LightBeamInstance;
class LightSources;
class RenderCommandEncoder;
class RenderResources;
struct HazePass;

/// The soft light that a lit room throws back. It comes from a few places, each of which stands for several
/// lamps and LED panels.
class FillLightingRenderer {
public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    FillLightingRenderer(RenderResources& resources, const LightSources& lights, const BodyRenderer& bodies)
        : resources_(resources), lights_(lights), bodies_(bodies) {}

    /// Once a frame, when the lights are up to date. The buffer is that in which panels get their pictures.
    void Update(CommandBuffer& buffer);
    /// Without light there is nothing to draw.
    bool IsLit() const { return constants_.count > 0; }

    // The strength is that of the camera.

    /// Adds the light on surfaces, and ambient light with it. The encoder has the view, and depth and
    /// G-buffer as its first four textures.
    void DrawLighting(RenderCommandEncoder& encoder, const Ref<TextureHandle>& occlusion, float strength,
                      const Vector3f& ambient) const;
    /// Adds the light in haze. The encoder has the view and what Haze.glsl reads.
    void DrawHaze(RenderCommandEncoder& encoder, const HazePass& pass, float strength) const;

private:
    static constexpr uint32_t MostClusters = FillLightClusters::MostClusters;

    /// Of each cluster: an LED wall lights nothing behind it. The product with a point (x, y, z, 1) is 0 on
    /// the wall, and grows in front of it. Where moving lamps share the place, or panels that face elsewhere,
    /// it is large everywhere.
    using Fronts = std::array<std::array<float, 4>, MostClusters>;

    /// As FillLight.glsl reads it.
    struct Constants {
        int32_t count = 0; ///< Of clusters with light.
        float strength = 0;
        float unused[2]{};
        Vector3f ambient; ///< what a matt white surface makes of it, times pi
        float unusedToo{};
        std::array<std::array<float, 4>, MostClusters> centres{};
        std::array<std::array<float, 4>, MostClusters> lights{}; ///< Of lamps without a picture.
        Fronts fronts{};
    };
    static_assert(sizeof(Constants) == 800);

    /// A panel, or a lamp with a picture, which only the device knows: its mean colour counts.
    struct Picture {
        Vector3f light;
        int32_t slot = 0;            ///< NoSlot for panels.
        int32_t place = 0;           ///< Of its cluster, in the constants and in the colours.
        Ref<TextureHandle> pictures; ///< Of the lamp's group, or the panel's own.

        /// What a panel shows of its picture.
        struct Part {
            Vector2f corner;
            Vector2f across;
            Vector2f up;

            friend bool operator==(const Part&, const Part&) = default;
        };
        Part part{};

        friend bool operator==(const Picture&, const Picture&) = default;
    };

    static constexpr int32_t NoSlot = -1;

    /// As the clusters know it. Those that move have no place of their own.
    struct Panel {
        const BodyRenderInstance* face = nullptr;
        FillLightClusters::Place place;
        Vector3f direction; ///< in which it shines

        friend bool operator==(const Panel& a, const Panel& b) {
            return a.face == b.face && a.place.kind == b.place.kind &&
                   (a.place.kind == FillLightClusters::Movable || a.place.point == b.place.point);
        }
    };

    void FindPanels();
    void FindClusters();
    void FollowMovables();
    Fronts FindFronts() const;
    void AddUpLights();
    void AddPanel(const BodyRenderInstance& face, int32_t place);
    void DrawPictures(CommandBuffer& buffer);
    /// The program shades the whole viewport.
    /// The light of lamps with pictures, by place.
    Ref<TextureHandle> GetColors() const { return pictures_.empty() ? nullptr : colors_; }
    void Draw(RenderCommandEncoder& encoder, const Ref<ProgramHandle>& program, float strength,
              const Vector3f& ambient) const;

    RenderResources& resources_;
    const LightSources& lights_;
    const BodyRenderer& bodies_;
    std::vector<Panel> panels_;
    uint32_t arrangement_ = ~0u; ///< Of the lamps that the clusters are made for.
    FillLightClusters clusters_;
    std::vector<uint32_t> clusterOfItem_; ///< Of the lamps in their order, then of the panels.

    Constants constants_;

    Ref<TextureHandle> colors_; ///< A texel for each place: lamps with a picture.
    std::vector<Picture> pictures_;
    bool hasLivePicture_ = false;        ///< It changes by itself.
    std::vector<Picture> drawnPictures_; ///< What the colours show,
    uint32_t drawnState_ = 0;            ///< and how many pictures had been drawn by then.
};

/// How much a lamp adds, from its flux. Narrow beams of a zoom count less.
float EstimateFillStrength(const LightBeamInstance& light);

} // namespace UI::Gx
