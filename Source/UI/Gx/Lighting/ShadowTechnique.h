#pragma once

#include <cstdint>

namespace UI::Gx {

/// What a texel of a shadow map holds about what the lamp sees there. The shadow programs of the same name
/// say how it is read. Only `Variance` and `Moments32` are built.
enum class ShadowTechnique : uint32_t {
    None = 0,
    Variance = 1, ///< two numbers: quick, and shadows of distant things shine through those of near ones
    ExponentialVariance2 = 2,
    ExponentialVariance4 = 3,
    Moments16 = 4,
    Moments32 = 5, ///< four numbers
};

} // namespace UI::Gx
