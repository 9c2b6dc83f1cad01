#pragma once

#include "Core/Types/Composite/Vector3f.h"

#include <array>
#include <cstdint>

namespace Core::Types {

/// 0xAARRGGBB: the bytes blue, green, red, alpha in memory.
struct Color {
    uint32_t value = 0;

    constexpr Color() = default;
    constexpr Color(uint32_t argb) : value(argb) {}
    static constexpr Color FromBytes(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha = 255) {
        return static_cast<uint32_t>(alpha) << 24 | red << 16 | green << 8 | blue;
    }

    constexpr uint8_t GetRed() const { return static_cast<uint8_t>(value >> 16); }
    constexpr uint8_t GetGreen() const { return static_cast<uint8_t>(value >> 8); }
    constexpr uint8_t GetBlue() const { return static_cast<uint8_t>(value); }
    constexpr uint8_t GetAlpha() const { return static_cast<uint8_t>(value >> 24); }

    friend constexpr bool operator==(const Color&, const Color&) = default;
};

// Colours of three components are vectors: red, green and blue, or CIE X, Y and Z, each from 0 to 1.

Composite::Vector3f ConvertLinearToSrgb(const Composite::Vector3f& linear);
Composite::Vector3f ConvertSrgbToLinear(const Composite::Vector3f& srgb);
/// The linear values of the 256 bytes of an sRGB component.
const std::array<float, 256>& GetSrgbToLinearTable();

Composite::Vector3f ConvertSrgbToXyz(const Composite::Vector3f& srgb);
/// Unclipped: colours outside sRGB have components below 0 or above 1.
Composite::Vector3f ConvertXyzToLinear(const Composite::Vector3f& xyz);
/// Clips to 0 and 1. What is no number becomes 0.
Composite::Vector3f ClampToUnit(const Composite::Vector3f& color);
/// Colours outside sRGB are clipped.
Composite::Vector3f ConvertXyzToSrgb(const Composite::Vector3f& xyz);
/// At the greatest brightness that sRGB can show.
Composite::Vector3f ConvertXyzToNormalizedSrgb(const Composite::Vector3f& xyz);

/// Hue in degrees from 0 to 360, saturation, lightness.
Composite::Vector3f ConvertRgbToHsl(const Composite::Vector3f& rgb);
Composite::Vector3f ConvertHslToRgb(const Composite::Vector3f& hsl);

} // namespace Core::Types
