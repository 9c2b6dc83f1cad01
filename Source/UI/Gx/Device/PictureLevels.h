#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace UI::Gx {

/// Smaller and smaller copies of a picture, down to a single pixel, as textures have them. They are made in
/// linear light. A software renderer would draw each of them in a pass of its own.
class PictureLevels {
public:
    struct Level {
        uint32_t width;
        uint32_t height;
        std::vector<uint32_t> pixels;
    };

    /// Of sRGB pixels with alpha in the highest byte. The first level is half as large as the picture.
    const std::vector<Level>& Make(std::span<const uint32_t> pixels, uint32_t width, uint32_t height);

private:
    /// Four channels of 14 bits, each in 16, so that four texels can be added up at once.
    using Light = uint64_t;

    template <typename GetLight>
    void Halve(const GetLight& getLight, uint32_t width, uint32_t height, Level& level);

    std::vector<Level> levels_;
    std::vector<Light> light_; ///< of the level that was made last,
    std::vector<Light> next_;  ///< and of the one that is being made
};

} // namespace UI::Gx
