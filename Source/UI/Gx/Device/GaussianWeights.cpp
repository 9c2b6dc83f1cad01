/*
 * Computes the weights of a Gaussian curve for whole texel offsets from -radius to radius, 63 at
 * most, and scales them to a sum of 1.
 */
#include "UI/Gx/Device/GaussianWeights.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace UI::Gx {

GaussianWeights::GaussianWeights(uint32_t radius) {
    constexpr float variancePerRadius = 0.044213742F;
    const auto last = static_cast<int32_t>(std::min(radius, MaximumRadius));
    // One more than the radius, so that radius 0 has no zero variance to divide by.
    const auto side = static_cast<float>(last + 1);
    const float variance = side * side * variancePerRadius;
    const float norm = std::sqrt(2 * std::numbers::pi_v<float> * variance);
    float sum = 0;
    for (int32_t offset = -last; offset <= last; ++offset) {
        const auto distance = static_cast<float>(offset);
        GaussianTap& tap = taps[count++];
        tap = {distance, std::exp(-distance * distance * 0.5F / variance) / norm};
        sum += tap.weight;
    }
    for (GaussianTap& tap : taps)
        tap.weight /= sum;
}

} // namespace UI::Gx
