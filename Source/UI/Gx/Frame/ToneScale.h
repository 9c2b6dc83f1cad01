#pragma once

#include <array>

namespace UI::Gx {

/// The film curve of the Academy Color Encoding System: from the light of a scene to that of a display.
struct ToneScale {
    struct Point {
        float x = 0; ///< light of the scene; 0.18 is middle grey
        float y = 0; ///< light of the display, in candelas for a square metre
        float slope = 0;
    };

    /// Each step of `exposureShift` makes the picture twice as bright.
    ToneScale(float maximumLuminance, float exposureShift);

    Point minimum;
    Point middle;
    Point maximum;
    std::array<float, 6>
        lowCoefficients; ///< of the quadratic splines on both sides of the middle, as logarithms
    std::array<float, 6> highCoefficients;
};

/// The light of the scene that a display shows as this luminance.
float InverseToneScale(float luminance, const ToneScale& scale);

} // namespace UI::Gx
