/*
 * Tests that fully transparent pixels take on the colour of the nearest visible pixel and keep
 * their alpha of 0. Where there is nothing to fill, the same image object has to come back.
 */
#include "Core/Imaging/TransparentPixels.h"

#include <gtest/gtest.h>

using namespace Core::Imaging;
using Core::Types::Ref;
using Core::Types::Uuid;

namespace {

Ref<Image> MakeImage(uint32_t width, const std::vector<uint32_t>& pixels, Alpha alpha = Alpha::Present) {
    // The list must hold whole rows, since the height is derived from it.
    const auto height = static_cast<uint32_t>(pixels.size()) / width;
    const auto image = Image::Create(Uuid::Create(), width, height, alpha, PixelFormat::Bgra8);
    std::ranges::copy(pixels, image->GetPixels().begin());
    return image;
}

} // namespace

TEST(TransparentPixels, TakeTheColourOfTheNearestVisibleOne) {
    // An alpha of 1 is enough to count as visible.
    constexpr uint32_t r = 0x01FF0000;
    constexpr uint32_t g = 0xFF00FF00;
    constexpr uint32_t toRed = 0x00FF0000;
    constexpr uint32_t toGreen = 0x0000FF00;
    const auto filled = FillTransparentPixels(MakeImage(6, {0, 0, 0, 0, 0, 0, //
                                                            0, r, 0, 0, 0, 0, //
                                                            0, 0, 0, 0, 0, g, //
                                                            0, 0, 0, 0, 0, 0}));
    // In the third row, the fourth pixel is two columns from green but two columns and a row from
    // red, so it turns green; one row higher, it is the other way round.
    const std::vector<uint32_t> expected{toRed, toRed, toRed, toRed,   toGreen, toGreen, //
                                         toRed, r,     toRed, toRed,   toGreen, toGreen, //
                                         toRed, toRed, toRed, toGreen, toGreen, g,       //
                                         toRed, toRed, toRed, toGreen, toGreen, toGreen};
    EXPECT_EQ(std::vector<uint32_t>(filled->GetPixels().begin(), filled->GetPixels().end()), expected);
}

TEST(TransparentPixels, LeaveAloneWhatNeedsNothing) {
    // In turn: an image flagged opaque, one without a visible pixel, and one whose transparent
    // pixel already has its neighbour's colour.
    for (const auto& image : {MakeImage(2, {0, 0xFF123456}, Alpha::Opaque), MakeImage(2, {0, 0}),
                              MakeImage(2, {0x00FFFFFF, 0x80FFFFFF})})
        EXPECT_EQ(FillTransparentPixels(image).Get(), image.Get());
}
