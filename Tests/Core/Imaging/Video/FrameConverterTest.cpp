/*
 * Checks ConvertToBgra against known colours, against formulas worked out pixel by pixel, and with
 * frames that it must refuse. The tests describe raw bytes by layout, width, height and stride,
 * have them converted and read the result through GetPixel. FromYuv is the independent yardstick
 * for the two YUV layouts. The fourth byte of a converted pixel is not looked at.
 */
#include "Core/Imaging/Video/FrameConverter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <random>

namespace Core::Imaging::Video {

using Platform::Video::Frame;
using Platform::Video::PixelLayout;
using Pixel = std::array<uint8_t, 3>; ///< blue, green, red

namespace {

Pixel GetPixel(const std::vector<uint8_t>& pixels, size_t index) {
    return {pixels[index * 4], pixels[index * 4 + 1], pixels[index * 4 + 2]};
}

/// The formulas as the standard has them, in whole numbers of 1/256.
Pixel FromYuv(int y, int u, int v) {
    // Adding 128 rounds to the nearest, and clamping catches what leaves the range. Y 235, U 128
    // and V 255 make a luma of 65262: blue is 255, green (65262 - 26416 + 128) >> 8 = 152, and red
    // 458, cut to 255.
    const auto level = [](int value) { return static_cast<uint8_t>(std::clamp((value + 128) >> 8, 0, 255)); };
    const int luma = 298 * (y - 16);
    return {level(luma + 516 * (u - 128)), level(luma - 100 * (u - 128) - 208 * (v - 128)),
            level(luma + 409 * (v - 128))};
}

} // namespace

TEST(VideoFrames, HaveTheColoursOfTheirBytes) {
    const struct {
        PixelLayout layout;
        int32_t stride;
        std::vector<uint8_t> bytes;
        Pixel first;
        Pixel second;
    } cases[] = {
        {PixelLayout::Yuy2, 4, {0x10, 0x80, 0x10, 0x80}, {0, 0, 0}, {0, 0, 0}},
        {PixelLayout::Yuy2, 4, {0xEB, 0x80, 0xEB, 0x80}, {255, 255, 255}, {255, 255, 255}},
        {PixelLayout::Yuy2, 4, {0xEB, 0x80, 0x10, 0xFF}, {255, 152, 255}, {0, 0, 203}},
        {PixelLayout::Nv12, 2, {0xEB, 0x10, 0x80, 0x80}, {255, 255, 255}, {0, 0, 0}},
        {PixelLayout::Bgr24, 6, {1, 2, 3, 4, 5, 6}, {1, 2, 3}, {4, 5, 6}},
        {PixelLayout::Bgra, 8, {1, 2, 3, 0, 4, 5, 6, 0}, {1, 2, 3}, {4, 5, 6}},
    };
    for (const auto& one : cases) {
        std::vector<uint8_t> pixels;
        ASSERT_TRUE(ConvertToBgra({one.layout, 2, 1, one.stride, one.bytes}, pixels));
        EXPECT_EQ(GetPixel(pixels, 0), one.first);
        EXPECT_EQ(GetPixel(pixels, 1), one.second);
    }
}

/// Whole blocks and what is left of them, odd edges, and bytes between the rows.
TEST(VideoFrames, OfAnySizeFollowTheFormulas) {
    std::mt19937 random(1);
    for (const uint32_t width : {1, 2, 7, 8, 9, 16, 33})
        for (const uint32_t height : {1, 2, 5}) {
            const uint32_t stride = width * 2 + 6;
            // NV12 has one row of chroma for two rows of luma, rounded up, so a height of 5 needs
            // 8 rows. YUY2 uses only the first 5 of them.
            std::vector<uint8_t> bytes(stride * (height + (height + 1) / 2));
            std::ranges::generate(bytes, [&] { return static_cast<uint8_t>(random()); });
            const auto strideNumber = static_cast<int32_t>(stride);
            std::vector<uint8_t> yuy2;
            std::vector<uint8_t> nv12;
            ASSERT_TRUE(ConvertToBgra({PixelLayout::Yuy2, width, height, strideNumber, bytes}, yuy2));
            ASSERT_TRUE(ConvertToBgra({PixelLayout::Nv12, width, height, strideNumber, bytes}, nv12));
            for (uint32_t y = 0; y < height; ++y)
                for (uint32_t x = 0; x < width; ++x) {
                    const uint8_t* const row = &bytes[y * stride];
                    // Two pixels share four bytes in the order Y U Y V. For x = 3 the pair starts
                    // at byte 4, so Y is byte 6 of the row, U byte 5 and V byte 7.
                    const uint8_t* const pair = &row[x / 2 * 4];
                    ASSERT_EQ(GetPixel(yuy2, y * width + x), FromYuv(row[x * 2], pair[1], pair[3]));
                    // For x = 3 and y = 3 in a frame of 5 rows, U and V are bytes 2 and 3 of row 5
                    // + 1 = 6.
                    const uint8_t* const chroma = &bytes[(height + y / 2) * stride + x / 2 * 2];
                    ASSERT_EQ(GetPixel(nv12, y * width + x), FromYuv(row[x], chroma[0], chroma[1]));
                }
        }
}

TEST(VideoFrames, ThatStandOnTheirHeadArriveUpright) {
    // In memory the rows hold 1, 2 and 3; the negative stride makes the last of them the top one.
    const std::vector<uint8_t> bytes = {1, 1, 1, 0, 2, 2, 2, 0, 3, 3, 3, 0};
    std::vector<uint8_t> pixels;
    ASSERT_TRUE(ConvertToBgra({PixelLayout::Bgra, 1, 3, -4, bytes}, pixels));
    EXPECT_EQ(GetPixel(pixels, 0), (Pixel{3, 3, 3}));
    EXPECT_EQ(GetPixel(pixels, 2), (Pixel{1, 1, 1}));
}

TEST(VideoFrames, AreRefusedWhenBytesAreMissing) {
    const std::vector<uint8_t> bytes(48);
    // The 48 bytes hold three rows of four BGRA pixels. INT32_MIN has no positive counterpart in
    // 32 bits, and 65535 rows of 262140 bytes come to about 17 thousand million, so sums in 32
    // bits would go wrong for both.
    const Frame cases[] = {
        {PixelLayout::Bgra, 4, 4, 16, bytes},  // one row too few
        {PixelLayout::Bgra, 4, 3, 12, bytes},  // rows overlap
        {PixelLayout::Bgra, 4, 4, -16, bytes}, // upside down
        {PixelLayout::Nv12, 8, 5, 8, bytes},   // the third row of chroma
        {PixelLayout::Yuy2, 3, 1, 6, bytes},   // half a pair
        {PixelLayout::Bgra, 4, 4, INT32_MIN, bytes},
        {PixelLayout::Bgra, 0, 4, 0, bytes},
        {PixelLayout::Bgra, 65535, 65535, 262140, bytes},
    };
    std::vector<uint8_t> pixels;
    for (const Frame& frame : cases)
        EXPECT_FALSE(ConvertToBgra(frame, pixels));
}

} // namespace Core::Imaging::Video
