/*
 * Derives the matrices between linear RGB and XYZ from primaries and a white, adapts colours from
 * one white to another, and converts XYZ to fixed colour spaces with constants. All of it works on
 * row vectors, so the three rows of a matrix are the images of the three components. FromPrimaries
 * relies on Transform and Invert, and the Bradford adaptation chains three matrices with Multiply.
 * ConvertXyzToLight builds on the AP1 conversion.
 */
#include "Core/Types/ColorMatrix.h"

#include "Core/Types/PackedColor.h"

#include <algorithm>
#include <cmath>

namespace Core::Types {

using Composite::Vector3f;

namespace {

/// The response of the eye's three kinds of cones to XYZ, and the way back.
constexpr ColorMatrix BradfordMatrix{
    {0.8951f, -0.7502f, 0.0389f, 0.2664f, 1.7135f, -0.0685f, -0.1614f, 0.0367f, 1.0296f}};
// It has to stay the inverse of BradfordMatrix: if one changes, the other must follow, or adapting
// to the same white would shift colours.
constexpr ColorMatrix InverseBradfordMatrix{{0.9869929f, 0.4323053f, -0.0085287f, -0.1470543f, 0.5183603f,
                                             0.0400428f, 0.1599627f, 0.0492912f, 0.9684867f}};

// Takes the brightness Y as 1, so y must not be 0. For x = 0.64 and y = 0.33 it gives about
// (1.939, 1, 0.091).
Vector3f ConvertToXyz(const XyColor& color) {
    return {color.x / color.y, 1, (1 - color.x - color.y) / color.y};
}

/// Twice the area of the triangle in the chromaticity diagram.
float GetGamutSize(const XyColor& red, const XyColor& green, const XyColor& blue) {
    return std::abs((green.x - red.x) * (blue.y - red.y) - (green.y - red.y) * (blue.x - red.x));
}

} // namespace

void ColorMatrix::FromPrimaries(const XyColor& red, const XyColor& green, const XyColor& blue,
                                const Vector3f& white, ColorMatrix& toXyz, ColorMatrix& toRgb) {
    // Set first, so that each early return leaves two identities.
    toXyz = toRgb = {};
    const Vector3f r = ConvertToXyz(red);
    const Vector3f g = ConvertToXyz(green);
    const Vector3f b = ConvertToXyz(blue);
    ColorMatrix inverse{{r.x, r.y, r.z, g.x, g.y, g.z, b.x, b.y, b.z}};
    // Rounding hides that primaries lie on one line, so the determinant alone can't tell.
    if (!(GetGamutSize(red, green, blue) > 1e-6f) || !inverse.Invert())
        return;
    // How much of each primary adds up to the white. Scaling the rows by these amounts makes the
    // colour (1, 1, 1) become exactly this white.
    const Vector3f scale = inverse.Transform(white);
    const ColorMatrix scaled{{r.x * scale.x, r.y * scale.x, r.z * scale.x, g.x * scale.y, g.y * scale.y,
                              g.z * scale.y, b.x * scale.z, b.y * scale.z, b.z * scale.z}};
    inverse = scaled;
    // The outputs are written only after this second inversion, so they are a matching pair or
    // both identities.
    if (!inverse.Invert())
        return;
    toXyz = scaled;
    toRgb = inverse;
}

ColorMatrix ColorMatrix::Multiply(const ColorMatrix& first, const ColorMatrix& second) {
    ColorMatrix result;
    // Rows come from the second matrix and columns from the first, so the result applies the
    // second one before the first.
    for (int row = 0; row < 9; row += 3)
        for (int column = 0; column < 3; ++column)
            result.m[row + column] = second.m[row] * first.m[column] +
                                     second.m[row + 1] * first.m[3 + column] +
                                     second.m[row + 2] * first.m[6 + column];
    return result;
}

Vector3f ColorMatrix::Transform(const Vector3f& color) const {
    const auto [x, y, z] = color;
    return {x * m[0] + y * m[3] + z * m[6], x * m[1] + y * m[4] + z * m[7], x * m[2] + y * m[5] + z * m[8]};
}

bool ColorMatrix::Invert() {
    const auto [a, b, c, d, e, f, g, h, i] = m;
    const float determinant = a * e * i + b * f * g + c * d * h - c * e * g - b * d * i - a * f * h;
    // NaN equals nothing, not even 0, and so needs a test of its own.
    if (determinant == 0 || std::isnan(determinant))
        return false;
    const float adjugate[9] = {e * i - f * h, c * h - b * i, b * f - c * e, f * g - d * i, a * i - c * g,
                               c * d - a * f, d * h - e * g, b * g - a * h, a * e - b * d};
    std::transform(adjugate, adjugate + 9, m, [determinant](float value) { return value / determinant; });
    return true;
}

ColorMatrix CreateBradfordAdaptation(const Vector3f& source, const Vector3f& destination) {
    const Vector3f from = BradfordMatrix.Transform(source);
    const Vector3f to = BradfordMatrix.Transform(destination);
    const ColorMatrix ratios{{to.x / from.x, 0, 0, 0, to.y / from.y, 0, 0, 0, to.z / from.z}};
    // Read from the right: to cone responses, scaled by the ratios of the two whites, and back to
    // XYZ.
    return ColorMatrix::Multiply(InverseBradfordMatrix, ColorMatrix::Multiply(ratios, BradfordMatrix));
}

Vector3f ConvertXyzToAp0(const Vector3f& xyz) {
    return {1.049811f * xyz.x - 9.7485e-5f * xyz.z,
            -0.49590302f * xyz.x + 1.3733131f * xyz.y + 0.09824003f * xyz.z, 0.991252f * xyz.z};
}

Vector3f ConvertXyzToAp1(const Vector3f& xyz) {
    return {1.6410234f * xyz.x - 0.3248033f * xyz.y - 0.2364247f * xyz.z,
            -0.66366285f * xyz.x + 1.6153316f * xyz.y + 0.016756348f * xyz.z,
            0.011721894f * xyz.x - 0.008284442f * xyz.y + 0.98839486f * xyz.z};
}

// The inverse of ConvertXyzToAp1, with rounded constants. Change both together.
Vector3f ConvertAp1ToXyz(const Vector3f& color) {
    return {0.6624542f * color.x + 0.1340042f * color.y + 0.1561877f * color.z,
            0.2722287f * color.x + 0.6740818f * color.y + 0.0536895f * color.z,
            -0.0055746f * color.x + 0.0040607f * color.y + 1.0103391f * color.z};
}

Vector3f ConvertXyzToLight(const Vector3f& xyz) {
    const Vector3f color = ConvertXyzToAp1(xyz);
    // AP1 is too small for some colours. What is no number becomes 0, too.
    const float red = std::max(0.0f, color.x);
    // The 0 has to come first: std::max gives its first argument when the comparison fails, as it
    // does for NaN.
    const float green = std::max(0.0f, color.y);
    const float blue = std::max(0.0f, color.z);
    // The weights of each line add up to 1, so equal components stay as they are. Pure red (1, 0,
    // 0) becomes about (0.971, 0.011, 0.011).
    return {0.97088915f * red + 0.026963284f * green + 0.002147582f * blue,
            0.010889155f * red + 0.9869633f * green + 0.002147582f * blue,
            0.010889155f * red + 0.026963284f * green + 0.96214753f * blue};
}

Color ConvertXyzToColor(const Vector3f& xyz) {
    return PackColor(ConvertXyzToSrgb(xyz));
}

} // namespace Core::Types
