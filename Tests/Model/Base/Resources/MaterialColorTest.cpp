/*
 * Checks a table of material colors against their 8-bit RGB and ACEScg values.
 */
#include "Model/Base/Resources/MaterialColor.h"

#include "ExpectNear.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::Color;
using Core::Types::Composite::Vector3f;
using Kind = MaterialColor::Kind;

TEST(MaterialColorTest, ConvertsForTheRendererAndForPlots) {
    // Components are in thousandths: Lab {53240, 80090, 67200} is L 53.24, a 80.09, b 67.2, a pure
    // red. In RGB, 127500 rounds up to 0x80, 127499 down to 0x7F, and 1000000 is held at 0xFF.
    const struct {
        MaterialColor color;
        Vector3f acesCg;
        Color rgb;
    } cases[] = {
        {Color(0xFFFF8000), {0.674f, 0.269f, 0.047f}, 0xFFFF8000},
        {Color(0xFFFFFFFF), {0.978f, 1.003f, 1.079f}, 0xFFFFFFFF},
        {{Kind::Lab, {100000, 0, 0}}, {0.978f, 1.003f, 1.079f}, 0xFFFFFFFF},
        {{Kind::Lab, {53240, 80090, 67200}}, {0.603f, 0.070f, 0.022f}, 0xFFFF0000},
        {{Kind::MeasuredLab, {53240, 80090, 67200}}, {0.603f, 0.070f, 0.022f}, 0xFFFF0000},
        {{Kind::Rgb, {127500, 127499, 1000000}}, {0, 0, 0}, 0xFF807FFF},
        {{Kind(3), {255000, 255000, 255000}}, {0, 0, 0}, 0xFF000000},
    };
    for (const auto& [color, acesCg, rgb] : cases) {
        SCOPED_TRACE(color.ToRgb8().value);
        EXPECT_EQ(color.ToRgb8(), rgb);
        // The row with 1000000 is there for rounding and clamping; its ACEScg zeros are no
        // expectation.
        if (color.components[2] != 1000000)
            ExpectNear(color.ToAcesCg(), acesCg, 0.0006f);
    }
}

} // namespace
} // namespace Model::Base
