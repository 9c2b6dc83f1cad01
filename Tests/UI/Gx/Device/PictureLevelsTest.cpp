/*
 * Checks the smaller levels made from a picture: they average the light rather than its codes, and
 * leave even colours as they are.
 */
#include "UI/Gx/Device/PictureLevels.h"

#include <gtest/gtest.h>

using UI::Gx::PictureLevels;

TEST(PictureLevels, HaveTheMeanOfTheLight) {
    PictureLevels levels;
    std::vector<uint32_t> pixels(6 * 4);
    // A chequerboard, as i + i / 6 has the parity of column plus row. Each 2 * 2 block is half
    // white.
    for (uint32_t i = 0; i < pixels.size(); ++i)
        pixels[i] = (i + i / 6) % 2 == 0 ? 0xFFFFFFFF : 0xFF000000;
    const auto& made = levels.Make(pixels, 6, 4);
    ASSERT_EQ(made.size(), 2U);
    EXPECT_EQ(made[0].pixels, std::vector<uint32_t>(3 * 2, 0xFFBCBCBC))
        << "half of the light, not of the code";
    EXPECT_EQ(made[1].pixels, std::vector<uint32_t>{0xFFBCBCBC});
}

TEST(PictureLevels, KeepEvenColours) {
    PictureLevels levels;
    for (uint32_t code = 0; code < 256; ++code) {
        // Each of the four bytes takes all 256 values during the loop.
        const uint32_t pixel = code | (255 - code) << 8 | (code ^ 85) << 16 | code << 24;
        const auto& made = levels.Make(std::vector<uint32_t>(45 * 7, pixel), 45, 7);
        // 22 * 3, 11 * 1, 5 * 1, 2 * 1 and 1 * 1.
        ASSERT_EQ(made.size(), 5U);
        for (const PictureLevels::Level& level : made)
            EXPECT_EQ(level.pixels, std::vector<uint32_t>(size_t{level.width} * level.height, pixel)) << code;
    }
}
