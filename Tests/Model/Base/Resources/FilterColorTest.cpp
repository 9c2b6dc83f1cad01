/*
 * Checks a filter colour that is kept as chromaticity and luminance together with the colour
 * temperature it refers to. The same filter is looked at under lamps of various temperatures and
 * compared with a separate calculation that leaves out any adaptation. Other tests cover colours
 * that can't exist, reading from a stream, and the way from sRGB bytes and back.
 */
#include "Model/Base/Resources/FilterColor.h"

#include "Core/IO/MemoryStreamReader.h"
#include "ExpectNear.h"

#include <gtest/gtest.h>

#include <limits>

namespace Model::Base {
namespace {

using Core::Types::Color;
using Core::Types::XyColor;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector3f;

/// What a colour without any adaptation looks like: to AP1, and then a little less saturated.
Vector3f GetColor(const XyyColor& color) {
    // From xyY to XYZ, which needs a y other than zero. For (0.40, 0.42, 0.6), X is 0.40 * 0.6 /
    // 0.42 = 0.571 and Z is 0.18 * 0.6 / 0.42 = 0.257.
    const double x = color.x * color.luminance / color.y;
    const double y = color.luminance;
    const double z = (1 - color.x - color.y) * color.luminance / color.y;
    const double red = 1.6410234 * x - 0.3248033 * y - 0.2364247 * z;
    const double green = -0.6636629 * x + 1.6153316 * y + 0.0167563 * z;
    const double blue = 0.0117219 * x - 0.0082844 * y + 0.9883949 * z;
    // The three weights add up to 0.04. With the factor of 0.96 below that makes 1, so a colour
    // with three equal channels stays as it is.
    const double gray = 0.0108892 * red + 0.0269633 * green + 0.0021476 * blue;
    return {static_cast<float>(0.96 * red + gray), static_cast<float>(0.96 * green + gray),
            static_cast<float>(0.96 * blue + gray)};
}

TEST(FilterColor, KeepsItsColorUnderItsOwnWhite) {
    // Lamp and reference have the same temperature, so the result must match the calculation
    // without adaptation.
    for (const float temperature : {3200.0f, 5600.0f, 6504.0f}) {
        for (const XyyColor& color : {XyyColor(0.40f, 0.42f, 0.6f), XyyColor(0.25f, 0.28f, 0.3f)})
            ExpectNear(FilterColor(color, temperature).GetColorForTemperature(temperature), GetColor(color),
                       1e-4f);
    }
}

TEST(FilterColor, ANeutralFilterShowsTheColorOfTheLamp) {
    const FilterColor neutral(XyColor::FromColorTemperature(6504), 6504);
    ExpectNear(neutral.GetColorForTemperature(3200), GetColor(XyColor::FromColorTemperature(3200)), 1e-4f);
    EXPECT_EQ(neutral.GetDisplayColor(), Color(0xFFFFFFFF));
}

TEST(FilterColor, IsBlackWhereThereIsNoSuchColor) {
    const float none = std::numeric_limits<float>::quiet_NaN();
    // A y of zero would be a division by zero, and NaN would spread through the whole calculation.
    // Both have to end as plain black, and opaque in the display colour.
    for (const FilterColor& color : {FilterColor({0.3f, 0, 1}, 6504), FilterColor({none, none, 1}, 6504)}) {
        const Vector3f seen = color.GetColorForTemperature(3200);
        EXPECT_EQ(seen, Vector3f());
        EXPECT_EQ(color.GetDisplayColor(), Color(0xFF000000));
    }

    // In the order x, y, luminance, temperature. One bad coordinate replaces the whole
    // chromaticity and sets the luminance to 0, but the temperature is kept.
    const float stored[] = {none, 0.3f, 1, 3200};
    Core::IO::MemoryStreamReader reader(stored, sizeof(stored));
    FilterColor read;
    read.Deserialize(reader);
    EXPECT_EQ(read.x, 0.3127159f);
    EXPECT_EQ(read.y, 0.3290015f);
    EXPECT_EQ(read.luminance, 0);
    EXPECT_EQ(read.referenceTemperature, 3200);
}

TEST(FilterColor, KeepsTheBytesOfOlderProjects) {
    // The way back must hit the very same bytes, with no tolerance for rounding.
    for (const uint32_t argb : {0xFF000000u, 0xFFFFFFFFu, 0xFFFF0000u, 0xFF00FF01u, 0xFF1234FEu, 0xFFC86432u})
        EXPECT_EQ(FilterColor::FromSrgb(argb).ToSrgb(), Color(argb)) << std::hex << argb;
    // Pure red has the chromaticity of the primary.
    const FilterColor red = FilterColor::FromSrgb(0xFFFF0000);
    EXPECT_NEAR(red.x, 0.64f, 1e-3f);
    EXPECT_NEAR(red.y, 0.33f, 1e-3f);
    // The red channel alone gives red's share in the luminance of white.
    EXPECT_NEAR(red.luminance, 0.2126f, 1e-3f);
}

} // namespace
} // namespace Model::Base
