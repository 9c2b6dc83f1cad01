#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Lighting/LightBeamInstance.h"

#include <map>
#include <vector>

namespace UI::Gx {

class RenderResources;
class TextureCache;

/// Draws the two pictures that a beam projects: what stands in its gate, and how it falls off towards its
/// edge. Pictures reach from -1 to 1, seen from the lamp.
class LightBeamTextureRenderer {
public:
    LightBeamTextureRenderer(RenderResources& resources, TextureCache& textures);

    // Into the beam's layer of an array, with all levels

    void RenderIntensityProfile(CommandBuffer& buffer, const LightBeamInstance& beam,
                                const Ref<TextureHandle>& profiles);
    /// The profile of the beam must be there. `profiles` is none for beams without.
    void RenderAperture(CommandBuffer& buffer, const LightBeamInstance& beam,
                        const Ref<TextureHandle>& pictures, const Ref<TextureHandle>& profiles);

private:
    using Parameters = LightBeamInstance::Parameters;
    using Slot = Parameters::Slot;

    struct Target {
        Ref<TextureHandle> texture;
        uint32_t layer = 0;
        uint32_t level = 0;
    };
    /// For pictures of one size that take several steps.
    using ProcessingTextures = std::array<Ref<TextureHandle>, 2>;

    /// Beyond the edges of the picture, so that nothing shines past a frame.
    static constexpr float Outside = 2;

    /// Where a frame stands in the gate.
    struct Place {
        float left = -Outside; ///< What it covers,
        float right = Outside;
        float top = Outside;
        float middle = 0; ///< and what its picture fills
        float size = 1;   ///< to each side.
        float angle = 0;  ///< Of its picture, in degrees.
        float orientation = 0;
    };
    struct Frame {
        const Slot* slot = nullptr;
        Place place;

        bool IsGobo() const;
        /// One that fills the whole gate.
        bool IsWholeGobo() const;
        /// From the gate to the texture coordinates of its gobo.
        Matrix4f ToTexture() const;
    };
    struct Prism {
        const Slot* slot = nullptr;
        float rotation = 0; ///< in degrees
    };

    static RenderPassDescriptor MakePass(const Target& target);
    const ProcessingTextures& GetProcessingTextures(uint32_t size);

    /// All that stands in the gate, sharp, and drawn smaller.
    void DrawGate(CommandBuffer& buffer, const LightBeamInstance& beam, const Target& target, float scale);
    /// With a gobo that fills the whole gate, or none.
    void DrawOpening(RenderCommandEncoder& encoder, const LightBeamInstance& beam, const Frame* gobo,
                     float scale);
    void DrawVideo(RenderCommandEncoder& encoder, const LightBeamInstance& beam, float scale);
    void DrawLaser(RenderCommandEncoder& encoder, const LightBeamInstance& beam, float scale);
    /// What stands in slots and on wheels.
    static std::vector<Frame> GetFrames(const LightBeamInstance& beam);
    void DrawFrame(RenderCommandEncoder& encoder, const Frame& frame, float scale);
    Ref<TextureHandle> GetGoboTexture(RenderCommandEncoder& encoder, const Frame& frame);
    static bool IsAnimation(const Slot& slot);
    static Place PlaceAnimation(const Parameters::Wheel& wheel);

    void DrawProfile(CommandBuffer& buffer, const LightBeamInstance& beam, const Ref<TextureHandle>& profiles,
                     const Target& target, float scale);
    static Prism FindPrism(const Parameters& parameters);
    /// The first texture, by a part of its size to each side. Gives the level on which the result lies.
    uint32_t Blur(CommandBuffer& buffer, const ProcessingTextures& steps, float reach);
    void Multiply(CommandBuffer& buffer, const LightBeamInstance& beam, const Prism& prism,
                  const Target& source, const Target& target);
    void DrawEffect(CommandBuffer& buffer, const Target& source, const Target& target, const void* block);

    RenderResources& resources_;
    TextureCache& textures_;
    struct Programs {
        explicit Programs(RenderResources& resources);

        Ref<ProgramHandle> quadVS, openingVS, textureQuadVS, videoVS, colorVS, intensityVS;
        Ref<ProgramHandle> shapeFS, shapeTextureFS, colorFS, textureFS, videoFS, vertexColorFS, profileFS,
            effectFS, intensityFS;
    };
    const Programs programs_;
    const Ref<VertexLayoutHandle> videoLayout_;
    const Ref<VertexLayoutHandle> laserLayout_;
    std::map<uint32_t, ProcessingTextures> processing_; ///< by the size of the picture
};

} // namespace UI::Gx
