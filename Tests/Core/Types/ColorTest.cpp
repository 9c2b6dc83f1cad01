/*
 * Tests the conversions between sRGB, linear light, XYZ, HSL, chromaticities and colour
 * temperatures, and the matrices behind them. Known values pin single results, and round trips
 * check that two directions undo each other. Black, colours out of range and degenerate primaries
 * must still give finite, defined results.
 */
#include "Core/Types/Color.h"

#include "Core/Types/ColorMatrix.h"
#include "Core/Types/XyColor.h"
#include "ExpectNear.h"

#include <gtest/gtest.h>

using namespace Core::Types;
using Composite::Vector3f;

namespace {

// A white in XYZ, scaled so that its Y is 1.
const Vector3f D65{0.9505f, 1, 1.089f};

} // namespace

TEST(Color, LiesInMemoryAsBlueGreenRedAlpha) {
    const Color color = Color::FromBytes(0x11, 0x22, 0x33, 0x44);
    EXPECT_EQ(color, 0x44112233);
    // The lowest byte of the number comes first in memory, which holds on little-endian machines.
    EXPECT_EQ(std::memcmp(&color, "\x33\x22\x11\x44", 4), 0);
    EXPECT_EQ(Color::FromBytes(color.GetRed(), color.GetGreen(), color.GetBlue(), color.GetAlpha()), color);
}

TEST(Color, ConvertsBetweenSrgbLinearAndXyz) {
    // The first value is where the curve changes from a straight line to a power: 0.0031308 *
    // 12.92 = 0.04045. A wrong limit or factor on either side shows here.
    ExpectNear(ConvertLinearToSrgb({0.0031308f, 0.5f, 1}), {0.0404499f, 0.735357f, 1}, 1e-6f);
    ExpectNear(ConvertSrgbToLinear({0.0404499f, 0.735357f, 1}), {0.0031308f, 0.5f, 1}, 1e-6f);

    const auto& table = GetSrgbToLinearTable();
    EXPECT_EQ(table[0], 0);
    // 10 / 255 is 0.039 and below 0.04045, so this entry lies on the straight part.
    EXPECT_EQ(table[10], static_cast<float>(10 / 255.0 / 12.92));
    EXPECT_EQ(table[255], 1);
    for (size_t i = 0; i < table.size(); ++i)
        EXPECT_NEAR(table[i], ConvertSrgbToLinear({static_cast<float>(i) / 255, 0, 0}).x, 1e-6f);

    ExpectNear(ConvertSrgbToXyz({1, 1, 1}), D65, 1e-4f);
    ExpectNear(ConvertXyzToSrgb(ConvertSrgbToXyz({0.2f, 0.5f, 0.8f})), {0.2f, 0.5f, 0.8f}, 1e-3f);
    // The plain result would be about 3.9, 1.8 and -1.3 before the curve, and each component is
    // clamped to 0 to 1.
    ExpectNear(ConvertXyzToSrgb({2, 2, -1}), {1, 1, 0}, 1e-6f);
    // Scales the largest component to 1, so half a green becomes a full one. Black has nothing to
    // scale by and must stay black instead of dividing by zero.
    ExpectNear(ConvertXyzToNormalizedSrgb(ConvertSrgbToXyz({0, 0.5f, 0})), {0, 1, 0}, 0.02f);
    ExpectNear(ConvertXyzToNormalizedSrgb({}), {}, 0);
}

TEST(Color, ConvertsBetweenRgbAndHsl) {
    // Hue is in degrees. For 1, 0, 0.5 it comes out as 60 * (0 - 0.5) = -30 and wraps to 330. For
    // 0.1, 0.3, 0.2 green leads: 60 * (2 + 0.1 / 0.2) = 150, the lightness is 0.4 / 2 = 0.2 and
    // the saturation 0.2 / 0.4 = 0.5. Grey has no hue and gets 0.
    const struct {
        Vector3f rgb;
        Vector3f hsl;
    } cases[] = {
        {{1, 0, 0}, {0, 1, 0.5f}},
        {{0, 1, 0}, {120, 1, 0.5f}},
        {{0, 0, 1}, {240, 1, 0.5f}},
        {{1, 0, 0.5f}, {330, 1, 0.5f}},
        {{0.5f, 0.5f, 0.5f}, {0, 0, 0.5f}},
        {{1, 0.8f, 0.8f}, {0, 1, 0.9f}},
        {{0.1f, 0.3f, 0.2f}, {150, 0.5f, 0.2f}},
    };
    for (const auto& [rgb, hsl] : cases) {
        ExpectNear(ConvertRgbToHsl(rgb), hsl, 1e-4f);
        ExpectNear(ConvertHslToRgb(hsl), rgb, 1e-6f);
    }
}

TEST(Color, KnowsTheColorOfATemperature) {
    const XyyColor color = XyColor::FromColorTemperature(6500);
    EXPECT_NEAR(color.x, 0.31349f, 1e-5f);
    EXPECT_NEAR(color.y, 0.32366f, 1e-5f);
    EXPECT_EQ(color.luminance, 1);
    // Temperatures outside 1667 to 25000 K are clamped to these limits.
    EXPECT_EQ(XyColor::FromColorTemperature(1000).x, XyColor::FromColorTemperature(1667).x);
    EXPECT_EQ(XyColor::FromColorTemperature(30000).y, XyColor::FromColorTemperature(25000).y);

    float kelvin = 0;
    EXPECT_TRUE(ComputeCorrelatedColorTemperature(D65, kelvin));
    EXPECT_NEAR(kelvin, 6502.8f, 0.1f);
    EXPECT_TRUE(ComputeCorrelatedColorTemperature({0.96422f, 1, 0.82521f}, kelvin));
    EXPECT_NEAR(kelvin, 5001.8f, 0.1f);
    // Black has no chromaticity, since its components add up to zero.
    EXPECT_FALSE(ComputeCorrelatedColorTemperature({}, kelvin));

    // The two published approximations agree along the whole black-body curve.
    for (const float temperature : {1700.0f, 2000.0f, 2500.0f, 3200.0f, 5600.0f, 10000.0f, 20000.0f}) {
        // The cast picks the base class, whose two members can be bound to two names without the
        // luminance.
        const auto [x, y] = static_cast<const XyColor&>(XyColor::FromColorTemperature(temperature));
        // Turns x and y into XYZ with Y = 1. For 0.3127 and 0.329 that is 0.9505, 1, 1.089.
        EXPECT_TRUE(ComputeCorrelatedColorTemperature({x / y, 1, (1 - x - y) / y}, kelvin));
        EXPECT_NEAR(kelvin, temperature, temperature * 0.01f);
    }
}

TEST(Color, ScalesChromaticitiesToTheLargestComponent) {
    ExpectNear(XyColor(0.64f, 0.33f).ToRgb(), {1, 0, 0}, 1e-3f);
    ExpectNear(XyColor(0.3127f, 0.329f).ToRgb(), {1, 1, 1}, 2e-3f);
    // A chromaticity that nobody can see must not leave the range.
    const auto [red, green, blue] = XyColor(0.3f, 0).ToRgb();
    // With y = 0 a division by y would give infinity or NaN. NaN fails these comparisons too.
    EXPECT_TRUE(red >= 0 && red <= 1 && green >= 0 && green <= 1 && blue >= 0 && blue <= 1);

    // The white of AP0 has equal components.
    const AcesColor white = XyColor(0.32168f, 0.33767f).ToAces();
    ExpectNear({white.red, white.green, white.blue}, {1, 1, 1}, 1e-4f);
}

TEST(ColorMatrix, FollowsFromPrimariesAndWhite) {
    ColorMatrix toXyz, toRgb;
    ColorMatrix::FromPrimaries({0.64f, 0.33f}, {0.3f, 0.6f}, {0.15f, 0.06f}, D65, toXyz, toRgb);
    // IEC 61966-2-1, one row for each primary.
    const float expected[9] = {0.4124f, 0.2126f, 0.0193f, 0.3576f, 0.7152f,
                               0.1192f, 0.1805f, 0.0722f, 0.9505f};
    for (int i = 0; i < 9; ++i)
        EXPECT_NEAR(toXyz.m[i], expected[i], 1e-3f);
    // The second matrix must undo the first.
    ExpectNear(toRgb.Transform(toXyz.Transform({0.2f, 0.5f, 0.8f})), {0.2f, 0.5f, 0.8f}, 1e-5f);

    // Primaries on one line span no colours.
    ColorMatrix::FromPrimaries({0.2f, 0.1f}, {0.4f, 0.3f}, {0.7f, 0.6f}, D65, toXyz, toRgb);
    // Both matrices become the identity, so nothing is left of the results from the first call.
    ExpectNear(toXyz.Transform({1, 2, 3}), {1, 2, 3}, 0);
    ExpectNear(toRgb.Transform({1, 2, 3}), {1, 2, 3}, 0);
}

TEST(ColorMatrix, MultipliesInvertsAndAdapts) {
    // For row vectors the second factor acts first.
    const ColorMatrix swap{{0, 1, 0, 1, 0, 0, 0, 0, 1}};
    const ColorMatrix scale{{2, 0, 0, 0, 3, 0, 0, 0, 4}};
    // The swap gives 10, 1, 100, and the scale makes it 20, 3, 400. The other order would give 30,
    // 2, 400.
    ExpectNear(ColorMatrix::Multiply(scale, swap).Transform({1, 10, 100}), {20, 3, 400}, 0);

    // The second row is twice the first, so there is no inverse, and the matrix must keep its
    // values.
    ColorMatrix singular{{1, 2, 3, 2, 4, 6, 0, 0, 1}};
    EXPECT_FALSE(singular.Invert());
    EXPECT_EQ(singular.m[4], 4);

    const Vector3f d50{0.96422f, 1, 0.82521f};
    // An adaptation maps the first white onto the second. With two equal whites it changes
    // nothing.
    ExpectNear(CreateBradfordAdaptation(D65, d50).Transform(D65), d50, 1e-5f);
    ExpectNear(CreateBradfordAdaptation(d50, d50).Transform({0.2f, 0.5f, 0.8f}), {0.2f, 0.5f, 0.8f}, 1e-5f);
    // The published matrix from D65 to D50, its first column.
    const ColorMatrix adaptation = CreateBradfordAdaptation({0.95047f, 1, 1.08883f}, d50);
    // Elements 0, 3 and 6 are what the X, Y and Z of the input add to the X of the result.
    EXPECT_NEAR(adaptation.m[0], 1.0478f, 2e-4f);
    EXPECT_NEAR(adaptation.m[3], 0.0229f, 2e-4f);
    EXPECT_NEAR(adaptation.m[6], -0.0501f, 2e-4f);
}
