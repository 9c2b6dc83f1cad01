#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types {

struct XyyColor;

/// Linear, in the primaries AP0.
struct AcesColor {
    float red = 0;
    float green = 0;
    float blue = 0;
};

/// A chromaticity of CIE 1931.
struct XyColor {
    float x = 0;
    float y = 0;

    constexpr XyColor() = default;
    constexpr XyColor(float x, float y) : x(x), y(y) {}

    /// Of a black body. Temperatures outside 1667 K to 25000 K are taken as the nearer end.
    static XyyColor FromColorTemperature(float kelvin);

    /// Linear sRGB, the largest component being 1.
    Composite::Vector3f ToRgb() const;
    /// The largest component is 1.
    AcesColor ToAces() const;
};

struct XyyColor : XyColor {
    float luminance = 0;

    constexpr XyyColor() = default;
    constexpr XyyColor(float x, float y, float luminance) : XyColor(x, y), luminance(luminance) {}

    /// Black has no chromaticity of its own; it gets that of the white D65.
    static XyyColor FromXyz(const Composite::Vector3f& xyz);
    /// Where y is 0 there is no such colour: it counts as black.
    Composite::Vector3f ToXyz() const;
};

/// The white D65 of sRGB as XYZ.
constexpr Composite::Vector3f WhiteD65{0.95047f, 1.0f, 1.08883f};

/// False when the colour has no temperature.
bool ComputeCorrelatedColorTemperature(const Composite::Vector3f& xyz, float& kelvin);

} // namespace Core::Types
