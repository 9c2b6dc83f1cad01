#pragma once

#include <array>
#include <cstdint>

namespace UI::Gx {

/// What one texel gives to a blurred one, as the shaders read it.
struct alignas(16) GaussianTap {
    float offset = 0; ///< texels
    float weight = 0;
};

struct GaussianWeights {
    static constexpr uint32_t MaximumRadius = 31;

    /// A larger radius counts as the largest one.
    explicit GaussianWeights(uint32_t radius);

    std::array<GaussianTap, 2 * MaximumRadius + 1> taps; ///< by their offset; the weights add up to 1
    uint32_t count = 0;
};

} // namespace UI::Gx
