/*
 * Checks that the theme's colours differ enough in brightness to be told apart. GetLuminance turns
 * a colour into its relative luminance, GetContrast makes a ratio of two of them, and the test
 * compares the pairs with 4.5 for text and 3 for shapes.
 */
#include "Platform/Drawing/Theme.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace Platform::Drawing {
namespace {

/// By the formula of WCAG 2.
double GetLuminance(Color color) {
    // The shift picks a channel: 16 for red, 8 for green, 0 for blue. A byte of 255 gives 1, a
    // byte of 0 gives 0.
    const auto toLinear = [color](int shift) {
        const double value = (color >> shift & 0xFF) / 255.0;
        return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * toLinear(16) + 0.7152 * toLinear(8) + 0.0722 * toLinear(0);
}

double GetContrast(Color first, Color second) {
    // With a braced list minmax returns values, not references, so nothing dangles. White on black
    // gives 1.05 / 0.05 = 21, equal colours give 1.
    const auto [dark, light] = std::minmax({GetLuminance(first), GetLuminance(second)});
    return (light + 0.05) / (dark + 0.05);
}

TEST(ThemeTest, EverythingCanBeReadOnItsGround) {
    using namespace Theme;
    for (const Color text : {Text, GreyText, AccentText})
        for (const Color ground : {Window, Face, DisabledFace, Hover, Pressed, SelectionWithoutFocus})
            EXPECT_GE(GetContrast(text, ground), 4.5) << std::hex << text << " on " << ground;
    EXPECT_GE(GetContrast(InvalidText, Window), 4.5);
    EXPECT_GE(GetContrast(HighlightText, Highlight), 4.5);
    for (const auto& [shape, ground] : {std::pair(DisabledText, DisabledFace), // thumbs
                                        {Border, Window},
                                        {Border, Face},
                                        {Highlight, Face},
                                        {HighlightText, Amber},
                                        {HighlightText, Red}})
        EXPECT_GE(GetContrast(shape, ground), 3) << std::hex << shape << " on " << ground;
}

} // namespace
} // namespace Platform::Drawing
