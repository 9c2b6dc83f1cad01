/*
 * Converts colours between gamma-encoded sRGB, linear light, XYZ and HSL. Ways to and from XYZ
 * pass through linear light, because the matrices hold only there. Results of the XYZ matrix can
 * leave the range 0 to 1, so they are clamped or scaled before they are encoded. HSL works on the
 * channels as given, without decoding them.
 */
#include "Core/Types/Color.h"

#include <algorithm>
#include <cmath>

namespace Core::Types {

using Composite::Vector3f;

namespace {

// Negative input takes the straight part, so the power never sees a negative base. 0.5 gives about
// 0.735.
float Encode(float linear) {
    return linear > 0.0031308f ? 1.055f * std::pow(linear, 0.41666666f) - 0.055f : 12.92f * linear;
}

// The factors are 1 / 1.055, 0.055 / 1.055 and 1 / 12.92, multiplied instead of divided.
float Decode(float srgb) {
    return srgb > 0.04045f ? std::pow(srgb * 0.94786733f + 0.052132703f, 2.4f) : srgb * 0.07739938f;
}

} // namespace

Vector3f ConvertLinearToSrgb(const Vector3f& linear) {
    return {Encode(linear.x), Encode(linear.y), Encode(linear.z)};
}

Vector3f ConvertSrgbToLinear(const Vector3f& srgb) {
    return {Decode(srgb.x), Decode(srgb.y), Decode(srgb.z)};
}

// Indexed by an 8-bit channel and built at the first call; entry 128 is about 0.216.
const std::array<float, 256>& GetSrgbToLinearTable() {
    static const std::array<float, 256> table = [] {
        std::array<float, 256> values{};
        for (size_t i = 0; i < values.size(); ++i) {
            const double c = static_cast<double>(i) / 255;
            values[i] = static_cast<float>(c <= 0.04045 ? c / 12.92 : std::pow((c + 0.055) / 1.055, 2.4));
        }
        return values;
    }();
    return table;
}

Vector3f ConvertSrgbToXyz(const Vector3f& srgb) {
    const auto [r, g, b] = ConvertSrgbToLinear(srgb);
    return {0.4124f * r + 0.3576f * g + 0.1805f * b, 0.2126f * r + 0.7152f * g + 0.0722f * b,
            0.0193f * r + 0.1192f * g + 0.9505f * b};
}

// The inverse of the matrix above, up to rounding. Colours outside the sRGB gamut give channels
// below 0 or above 1.
Vector3f ConvertXyzToLinear(const Vector3f& xyz) {
    const auto [x, y, z] = xyz;
    return {3.2406f * x - 1.5372f * y - 0.4986f * z, -0.9689f * x + 1.8758f * y + 0.0415f * z,
            0.0557f * x - 0.204f * y + 1.057f * z};
}

Vector3f ClampToUnit(const Vector3f& color) {
    // NaN fails the comparison and becomes 0.
    const auto clamp = [](float value) { return value > 0 ? std::min(value, 1.0f) : 0; };
    return {clamp(color.x), clamp(color.y), clamp(color.z)};
}

Vector3f ConvertXyzToSrgb(const Vector3f& xyz) {
    return ConvertLinearToSrgb(ClampToUnit(ConvertXyzToLinear(xyz)));
}

// Gives up the brightness and keeps the ratio of the channels: linear (0.2, 0.1, 0) becomes (1,
// 0.5, 0) before encoding. Black stays black.
Vector3f ConvertXyzToNormalizedSrgb(const Vector3f& xyz) {
    const auto [r, g, b] = ConvertXyzToLinear(xyz);
    Vector3f linear{std::max(r, 0.0f), std::max(g, 0.0f), std::max(b, 0.0f)};
    const float largest = std::max({linear.x, linear.y, linear.z});
    if (largest > 0)
        linear = {linear.x / largest, linear.y / largest, linear.z / largest};
    return ConvertLinearToSrgb(linear);
}

Vector3f ConvertRgbToHsl(const Vector3f& rgb) {
    const auto [r, g, b] = rgb;
    const float largest = std::max({r, g, b});
    const float smallest = std::min({r, g, b});
    const float lightness = (largest + smallest) / 2;
    // Greys have no hue. Leaving here also keeps the divisions by the range, and by the lightness
    // of black or white, from dividing by zero.
    if (largest == smallest)
        return {0, 0, lightness};

    const float range = largest - smallest;
    float hue = 0;
    if (largest == r)
        hue = std::fmod(60 * (g - b) / range + 360, 360.0f);
    else if (largest == g)
        hue = 60 * (b - r) / range + 120;
    else
        hue = 60 * (r - g) / range + 240;
    return {hue, range / (lightness > 0.5f ? 2 - 2 * lightness : 2 * lightness), lightness};
}

Vector3f ConvertHslToRgb(const Vector3f& hsl) {
    const auto [degrees, saturation, lightness] = hsl;
    // For input in range, q is the largest channel and p the smallest. Hue 30, saturation 1 and
    // lightness 0.5 give q = 1, p = 0 and the colour (1, 0.5, 0).
    const float q =
        lightness < 0.5f ? lightness * (1 + saturation) : lightness + saturation - lightness * saturation;
    const float p = 2 * lightness - q;
    const float hue = degrees * 0.0027777778f;
    const auto getChannel = [p, q](float t) {
        // One turn is enough for hues from 0 to 360 degrees, as the channels lie only a third of a
        // turn to either side.
        if (t < 0)
            t += 1;
        else if (t > 1)
            t -= 1;
        if (t < 0.16666667f)
            return p + 6 * (q - p) * t;
        if (t < 0.5f)
            return q;
        if (t < 0.6666667f)
            return p + 6 * (q - p) * (0.6666667f - t);
        return p;
    };
    return {getChannel(hue + 0.33333334f), getChannel(hue), getChannel(hue - 0.33333334f)};
}

} // namespace Core::Types
