/*
 * Builds the mip chain of a picture by averaging 2 by 2 texels in linear light. Make decodes the
 * sRGB pixels only for the first level; each later one averages the 14-bit light that Halve left
 * in light_, so rounding to 8 bits doesn't pile up. Halve fills next_ and the level's pixels, then
 * swaps the two buffers, so levels must be made in order, from large to small.
 */
#include "UI/Gx/Device/PictureLevels.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/Types/Color.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace UI::Gx {

namespace {

// Four such values and the rounding 2 add up to 4 * 16383 + 2 = 65534, which still fits 16 bits,
// so no channel carries into its neighbour.
constexpr uint32_t Largest = 0x3FFF;
// Alpha is only scaled, without a curve: 255 becomes 16320, which stays below Largest.
constexpr uint32_t AlphaStep = 64;

/// For each code of a channel, the light where it belongs.
struct DecodingTables {
    std::array<uint64_t, 256> blue, green, red, alpha;

    DecodingTables() {
        const std::array<float, 256>& linear = Core::Types::GetSrgbToLinearTable();
        for (size_t i = 0; i < linear.size(); ++i) {
            blue[i] = static_cast<uint64_t>(std::lround(linear[i] * Largest));
            green[i] = blue[i] << 16;
            red[i] = blue[i] << 32;
            alpha[i] = uint64_t{i} * AlphaStep << 48;
        }
    }
};

/// The code of a channel for each light.
using Codes = std::array<uint8_t, Largest + 1>;

Codes MakeCodes() {
    Codes codes;
    for (size_t i = 0; i < codes.size(); ++i) {
        const float value = static_cast<float>(i) / Largest;
        // Light 5 gives 12.92 * 5 / 16383 * 255 = 1.006, hence code 1.
        const float code = value < 0.0031308f ? 12.92f * value : 1.055f * std::pow(value, 1 / 2.4f) - 0.055f;
        codes[i] = static_cast<uint8_t>(std::lround(code * 255));
    }
    return codes;
}

uint32_t Encode(const Codes& codes, uint64_t light) {
    const uint32_t alpha = (static_cast<uint32_t>(light >> 48) + AlphaStep / 2) / AlphaStep;
    return codes[light & Largest] | codes[light >> 16 & Largest] << 8 | codes[light >> 32 & Largest] << 16 |
           alpha << 24;
}

} // namespace

template <typename GetLight>
void PictureLevels::Halve(const GetLight& getLight, uint32_t width, uint32_t height, Level& level) {
    static const Codes codes = MakeCodes();
    constexpr uint32_t RowsAtOnce = 16;
    constexpr size_t Many = 1 << 18;
    const size_t size = size_t{level.width} * level.height;
    next_.resize(std::max(next_.size(), size));
    const auto makeRows = [&](uint32_t block) {
        for (uint32_t y = block * RowsAtOnce; y < std::min((block + 1) * RowsAtOnce, level.height); ++y) {
            const size_t upper = size_t{2} * y * width;
            const size_t lower = size_t{std::min(2 * y + 1, height - 1)} * width;
            for (uint32_t x = 0; x < level.width; ++x) {
                const uint32_t left = 2 * x;
                // The clamp acts only where the source is one texel wide: that texel then counts
                // twice and the mean stays right.
                const uint32_t right = std::min(left + 1, width - 1);
                const Light sum = getLight(upper + left) + getLight(upper + right) + getLight(lower + left) +
                                  getLight(lower + right);
                // The shift pushes the two lowest bits of each channel into the top of the one
                // below; the mask clears them.
                const Light mean = (sum + 0x0002000200020002) >> 2 & 0x3FFF3FFF3FFF3FFF;
                const size_t index = size_t{y} * level.width + x;
                next_[index] = mean;
                level.pixels[index] = Encode(codes, mean);
            }
        }
    };
    // It takes a while until other threads have woken up.
    Core::Concurrency::ParallelFor((level.height + RowsAtOnce - 1) / RowsAtOnce, makeRows,
                                   size < Many ? 1 : 0);
    std::swap(light_, next_);
}

const std::vector<PictureLevels::Level>& PictureLevels::Make(std::span<const uint32_t> pixels, uint32_t width,
                                                             uint32_t height) {
    static const DecodingTables tables;
    const auto decode = [&](size_t index) -> Light {
        const uint32_t pixel = pixels[index];
        return tables.blue[pixel & 255] + tables.green[pixel >> 8 & 255] + tables.red[pixel >> 16 & 255] +
               tables.alpha[pixel >> 24];
    };
    size_t count = 0;
    while (width > 1 || height > 1) {
        if (count == levels_.size())
            levels_.emplace_back();
        Level& level = levels_[count++];
        level.width = std::max(width / 2, 1u);
        level.height = std::max(height / 2, 1u);
        level.pixels.resize(size_t{level.width} * level.height);
        if (count == 1)
            Halve(decode, width, height, level);
        else
            Halve([this](size_t index) { return light_[index]; }, width, height, level);
        width = level.width;
        height = level.height;
    }
    // Drops levels left over from a larger picture. 8 by 2 gives 4 by 1, 2 by 1 and 1 by 1; a
    // single pixel gives none.
    levels_.resize(count);
    return levels_;
}

} // namespace UI::Gx
