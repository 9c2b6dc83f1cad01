#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"

namespace UI::Gx {

class LightBeamInstance;
class RenderResources;
class TextureCache;

/// Draws the two pictures that a beam projects: what stands in its gate, and how it falls off towards its
/// edge.
class LightBeamTextureRenderer {
public:
    LightBeamTextureRenderer(RenderResources& resources, TextureCache& textures);

    // Into the beam's layer of an array, with all levels.

    void RenderIntensityProfile(CommandBuffer& buffer, const LightBeamInstance& beam,
                                const Ref<TextureHandle>& profiles);
    void RenderAperture(CommandBuffer& buffer, const LightBeamInstance& beam,
                        const Ref<TextureHandle>& pictures);

private:
    TextureCache& textures_;
    const Ref<ProgramHandle> intensityVS_;
    const Ref<ProgramHandle> intensityFS_;
};

} // namespace UI::Gx
