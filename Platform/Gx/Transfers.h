#pragma once

#include "Platform/Gx/Buffer.h"
#include "Platform/Gx/Texture.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>

namespace Platform::Gx {

class LevelMaker;

struct Region {
    uint32_t x = 0;
    uint32_t y = 0;
    uint32_t width = 0;
    uint32_t height = 0;
};

/// Moves bytes and texels: in, out, and from one texture to another. Everything happens in order with the
/// draws.
class Transfers {
public:
    /// `prepareBlit` opens scissor and masks, which bind blits as they bind draws.
    explicit Transfers(std::function<void()> prepareBlit);
    ~Transfers();
    Transfers(const Transfers&) = delete;
    Transfers& operator=(const Transfers&) = delete;

    /// Replaces the bytes from `offset` on. Earlier draws still see the old ones. False when they don't fit.
    bool Write(Buffer& buffer, uint32_t offset, std::span<const uint8_t> bytes);
    /// A level, without gaps, of as many layers as the texels suffice for. False when they don't for one.
    bool Write(Texture& texture, std::span<const uint8_t> texels, uint32_t level = 0);
    /// Whether the region lies in the texture, and the bytes of its texels in `size`.
    static bool CanRead(const Texture& texture, const Region& region, size_t size);
    /// Level 0 of the first layer, rows without gaps. Waits for the device.
    bool Read(Texture& texture, const Region& region, std::span<uint8_t> texels);

    /// All levels and layers.
    void Copy(Texture& source, Texture& destination);
    /// Level 0 of the first layer. Depth may go into 32-bit floats.
    void CopyRegion(Texture& source, const Region& region, Texture& destination, uint32_t x, uint32_t y);
    /// Averages the samples of one layer.
    void Resolve(Texture& source, uint32_t layer, Texture& destination, uint32_t destinationLayer);
    /// Of the whole texture, or of one layer of an array.
    void GenerateMipmaps(Texture& texture, uint32_t layer);

private:
    struct Image {
        Texture& texture;
        uint32_t level = 0;
        uint32_t layer = 0;
    };

    void Blit(const Image& source, const Image& destination, uint32_t filter);
    void CopyThroughBuffer(Texture& source, const Region& region, Texture& destination, uint32_t x,
                           uint32_t y);

    std::function<void()> prepareBlit_;
    std::unique_ptr<LevelMaker> levelMaker_;
    uint32_t source_ = 0; ///< framebuffers for blits
    uint32_t destination_ = 0;
};

} // namespace Platform::Gx
