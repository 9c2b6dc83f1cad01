#pragma once

#include "Core/Types/Composite/Sphere.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Lighting/ShadowTechnique.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace UI::Gx {

class BodyRenderer;
class RenderResources;

/// Draws shadow maps: what stands in the light of a lamp, as seen from there. Shaders read them with
/// Shadow.glsl.
///
/// Each lamp has a layer in the texture of its group. What it takes to draw one is here, once for all lamps.
class ShadowMapRenderer {
public:
    using Sphere = Core::Types::Composite::Sphere;

    ShadowMapRenderer(RenderResources& resources, BodyRenderer& bodies);

    /// More samples make finer edges; a device that can't do as many takes others. True when it is another
    /// choice than the last one: all maps have to be drawn anew then, into textures of `GetFormat`.
    bool SetTechnique(ShadowTechnique technique, uint32_t samples);
    ShadowTechnique GetTechnique() const { return technique_; }
    TextureFormat GetFormat() const;

    /// How many texels the edge of a shadow is softened by: wide openings and frost make it soft. The angle
    /// of the beam is in degrees, the diffusion goes from 0 to 1. Lasers have no soft edges: don't ask for
    /// them.
    static uint32_t GetBlurRadius(uint32_t mapSize, float angle, uint32_t apertureType, float diffusion);
    static constexpr float LargestBlur = 31.0f / 512; ///< of the map's width

    // Of what `BodyRenderer` has found in the light

    /// Of a beam, into a layer of 128, 256 or 512 texels. The view begins in the apex. One that is to be soft
    /// gets there only with `FinishShadowMaps`.
    void RenderShadowMap2D(CommandBuffer& buffer, std::span<const uint32_t> casters,
                           const RenderCommandEncoder::View& view, uint32_t blurRadius,
                           const Ref<TextureHandle>& maps, uint32_t layer);
    /// Finishes what was drawn since the last time. Before anybody reads the maps.
    void FinishShadowMaps(CommandBuffer& buffer);
    /// Of a light that shines in all directions, as far as the sphere. Each cube is six layers of 128 texels.
    void RenderShadowCube(CommandBuffer& buffer, std::span<const uint32_t> casters, const Sphere& light,
                          const Ref<TextureHandle>& maps, uint32_t cube);

    /// Whether shaders can choose the layer that they draw into. So all faces of a cube are drawn in one
    /// pass, and many maps are finished in one.
    bool canChooseLayers;

private:
    /// Its casters have left their depths. The moments that shaders read are still to be made of them.
    struct DrawnMap {
        RenderCommandEncoder::View view;
        uint32_t index; ///< of its textures in the set
        uint32_t blurRadius;
        Ref<TextureHandle> maps; ///< where it goes to
        uint32_t layer;
    };

    /// What maps of one size are drawn with. Several of them get drawn before they are finished together: a
    /// software renderer waits whenever something is read that it has just been told to draw.
    ///
    /// It is empty where the device has no room for all of it, and so is the other one. Then no shadows are
    /// drawn.
    struct Set {
        std::vector<Ref<TextureHandle>> depths; ///< for each map,
        Ref<TextureHandle> sharp;               ///< with a layer for each,
        Ref<TextureHandle> processing;          ///< and for each that is blurred in one direction
        std::vector<DrawnMap> drawn;
    };

    struct CubeSet {
        Ref<TextureHandle> render; ///< only with several samples
        Ref<TextureHandle> depth;
    };

    void ChooseSampleCount();
    Set CreateSet(uint32_t size) const;
    CubeSet CreateCubeSet() const;
    Set& GetSet(const TextureHandle& maps);
    void Finish(CommandBuffer& buffer, Set& set);

    RenderResources& resources_;
    BodyRenderer& bodies_;
    ShadowTechnique technique_ = ShadowTechnique::None;
    uint32_t requestedSamples_ = 1;
    uint32_t samples_ = 1;
    Ref<ProgramHandle> layerProgram_; ///< for a triangle over the layer that the draw names
    Ref<ProgramHandle> momentsProgram_;
    std::array<Set, 3> sets_; ///< for 128, 256 and 512 texels
    Ref<ProgramHandle> cubeProgram_;
    CubeSet cubeSet_;
};

} // namespace UI::Gx
