#include "UI/Gx/Device/PictureLevels.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/Types/Color.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

namespace {

/// Two neighbours of which one texel is made, and the part of the second one.
struct Tap {
    uint32_t first;
    uint32_t second;
    float part;
};

Tap GetTap(uint32_t index, uint32_t from, uint32_t to) {
    const float place =
        (static_cast<float>(index) + 0.5f) * static_cast<float>(from) / static_cast<float>(to) - 0.5f;
    const auto first = static_cast<uint32_t>(place);
    return {first, std::min(first + 1, from - 1), place - static_cast<float>(first)};
}

uint32_t Encode(const std::array<float, 4>& light) {
    constexpr float Steps = 8192;
    static const auto codes = [] {
        std::array<uint8_t, static_cast<size_t>(Steps) + 1> table;
        for (size_t i = 0; i < table.size(); ++i) {
            const float value = static_cast<float>(i) / Steps;
            const float code =
                value < 0.0031308f ? 12.92f * value : 1.055f * std::pow(value, 1 / 2.4f) - 0.055f;
            table[i] = static_cast<uint8_t>(std::lround(code * 255));
        }
        return table;
    }();
    const auto encode = [&](float value) -> uint32_t {
        return codes[static_cast<size_t>(value * Steps + 0.5f)];
    };
    return encode(light[0]) | encode(light[1]) << 8 | encode(light[2]) << 16 |
           static_cast<uint32_t>(light[3] * 255 + 0.5f) << 24;
}

} // namespace

template <typename GetLight>
void PictureLevels::Halve(const GetLight& getLight, uint32_t width, uint32_t height, Level& level) {
    constexpr uint32_t RowsAtOnce = 8;
    std::vector<Tap> columns(level.width);
    for (uint32_t x = 0; x < level.width; ++x)
        columns[x] = GetTap(x, width, level.width);
    const size_t size = size_t{level.width} * level.height;
    next_.resize(std::max(next_.size(), size));
    const auto makeRows = [&](uint32_t block) {
        for (uint32_t y = block * RowsAtOnce; y < std::min((block + 1) * RowsAtOnce, level.height); ++y) {
            const Tap row = GetTap(y, height, level.height);
            const size_t upper = size_t{row.first} * width;
            const size_t lower = size_t{row.second} * width;
            for (uint32_t x = 0; x < level.width; ++x) {
                const auto& [left, right, part] = columns[x];
                const Light a = getLight(upper + left);
                const Light b = getLight(upper + right);
                const Light c = getLight(lower + left);
                const Light d = getLight(lower + right);
                const size_t index = size_t{y} * level.width + x;
                Light& light = next_[index];
                for (size_t i = 0; i < light.size(); ++i) {
                    const float above = a[i] + (b[i] - a[i]) * part;
                    const float below = c[i] + (d[i] - c[i]) * part;
                    light[i] = above + (below - above) * row.part;
                }
                level.pixels[index] = Encode(light);
            }
        }
    };
    // Small ones are made sooner than the others could wake up.
    const bool isSmall = size < 32768;
    Core::Concurrency::ParallelFor((level.height + RowsAtOnce - 1) / RowsAtOnce, makeRows, isSmall ? 1 : 0);
    std::swap(light_, next_);
}

const std::vector<PictureLevels::Level>& PictureLevels::Make(std::span<const uint32_t> pixels, uint32_t width,
                                                             uint32_t height) {
    const std::array<float, 256>& linear = Core::Types::GetSrgbToLinearTable();
    const auto decode = [&](size_t index) -> Light {
        const uint32_t pixel = pixels[index];
        return {linear[pixel & 255], linear[pixel >> 8 & 255], linear[pixel >> 16 & 255],
                static_cast<float>(pixel >> 24) * (1 / 255.0f)};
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
    levels_.resize(count);
    return levels_;
}

} // namespace UI::Gx
