#pragma once

#include "UI/Gx/Device/Handles.h"
#include "UI/Gx/Lighting/LightBeamInstance.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace UI::Gx {

class Renderer;

/// The pictures of a group: what stands in the gates of its lamps. Gates that look alike share a layer.
class GatePictures {
public:
    /// `edge` is that of each picture, in texels.
    explicit GatePictures(uint32_t edge) : edge_(edge) {}

    /// The layer that shows the gate of this lamp, or is going to. `mostLayers` suffice for all lamps.
    uint32_t Take(Renderer& renderer, const LightBeamInstance& light, uint32_t mostLayers);
    /// One lamp less shows it. The picture stays until somebody needs the place, and one that may be wanted
    /// again stays longer.
    void GiveBack(uint32_t layer, bool mayReturn);
    /// True once for each picture: whoever asks has to draw it.
    bool BeginDrawing(uint32_t layer);

    /// None before the first lamp shines. Another one when there are more layers.
    const Ref<TextureHandle>& GetTexture() const { return texture_; }

private:
    struct Layer {
        uint32_t users = 0;
        bool isDrawn = false;
        uint32_t hash = 0;
        std::unique_ptr<LightBeamInstance::Gate> gate; ///< None before its first use.
    };

    void Grow(Renderer& renderer, uint32_t mostLayers);

    const uint32_t edge_;
    Ref<TextureHandle> texture_;
    std::vector<Layer> layers_;
    std::vector<uint32_t> free_; ///< Those that nobody shows, the next one last.
};

} // namespace UI::Gx
