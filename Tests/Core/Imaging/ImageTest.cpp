/*
 * Tests images in memory: creation, copying and stretching into an image, resampling, and the
 * cached sizes of ScaledImageSet. Small pictures are built from lists of numbers and compared
 * whole, so one wrong pixel shows. The change counter is checked too, as it tells whether a call
 * was counted as a change.
 */
#include "Core/Imaging/Image.h"

#include "Core/Imaging/HalfPixel.h"
#include "Core/Imaging/Resample.h"
#include "Core/Imaging/ScaledImageSet.h"
#include "Pictures.h"

using namespace Core;
using namespace Core::Imaging;
using Types::Ref;
using Types::Uuid;

namespace {

Pixels Resample(uint32_t width, uint32_t height, const Pixels& pixels, uint32_t newWidth,
                uint32_t newHeight) {
    Pixels result(size_t{newWidth} * newHeight);
    ResampleBgra(pixels.data(), width, height, result.data(), newWidth, newHeight);
    return result;
}

} // namespace

TEST(Image, TakesOnlyPixelsOfItsOwnSize) {
    const auto create = [](uint32_t width, uint32_t height, PixelFormat format, PixelBuffer pixels) {
        return Image::Create(Uuid(), width, height, Alpha::Opaque, format, std::move(pixels));
    };
    EXPECT_TRUE(create(3, 2, PixelFormat::Bgra8, PixelBuffer(3, 2, 4)));
    EXPECT_TRUE(create(3, 2, PixelFormat::RgbaHalf, PixelBuffer(3, 2, 8)));
    EXPECT_FALSE(create(3, 2, PixelFormat::RgbaHalf, PixelBuffer(3, 2, 4)));
    EXPECT_FALSE(create(3, 2, PixelFormat::Bgra8, PixelBuffer()));
    // This buffer would need 2^31 + 4 bytes, and none is made.
    EXPECT_FALSE(PixelBuffer((1 << 29) + 1, 1, 4));
    // As 32-bit numbers, these products would be 0 and 1.
    EXPECT_FALSE(Image::Create(Uuid(), 1 << 16, 1 << 16, Alpha::Opaque, PixelFormat::Bgra8));
    EXPECT_FALSE(Image::Create(Uuid(), 0xFFFFFFFF, 0xFFFFFFFF, Alpha::Opaque, PixelFormat::Bgra8));
}

TEST(Image, CopiesABlockAsFarAsItFits) {
    const Ref<Image> image = MakeImage(3, 2, {0, 0, 0, 0, 0, 0});
    const Pixels source = {1, 2, 3, 4, 5, 6, 7, 8, 9};
    // Three columns from x = 1 and three rows don't fit into 3 by 2: two columns and two rows are
    // taken, while the source still advances by its stride of 3.
    image->CopyPixels(1, 3, 3, source.data(), 3);
    EXPECT_EQ(GetPixels(image), (Pixels{0, 1, 2, 0, 4, 5}));
    image->CopyPixels(0, 1, 1, source.data() + 8, 3);
    // x = 4 lies beyond the row and copies nothing, rather than going on in the next row. The call
    // still counts as a change.
    image->CopyPixels(4, 1, 1, source.data(), 3);
    // 2 + 0xFFFFFFFF would wrap to 1 in 32 bits. The width is expected to be clipped to the one
    // pixel left in the row.
    image->CopyPixels(2, 0xFFFFFFFF, 1, source.data(), 3);
    EXPECT_EQ(GetPixels(image), (Pixels{9, 1, 1, 0, 4, 5}));
    EXPECT_EQ(image->GetChangeCounter(), 4u);
}

TEST(Image, StretchesAPictureOfPaddedRows) {
    const Pixels source = {0x10, 0x20, 0xBAD, 0x30, 0x40, 0xBAD};
    const Ref<Image> image = MakeImage(4, 2, {});
    // The stride is in bytes: 12 for two pixels and one of padding, which must not appear in the
    // result. The alpha of the source is 0 and comes out as 0xFF.
    image->SetPixelsScaled(reinterpret_cast<const uint8_t*>(source.data()), 2, 2, 12);
    EXPECT_EQ(GetPixels(image), (Pixels{0xFF000010, 0xFF000010, 0xFF000020, 0xFF000020, 0xFF000030,
                                        0xFF000030, 0xFF000040, 0xFF000040}));
    EXPECT_EQ(image->GetChangeCounter(), 1u);

    // The steps of 480 / 8,250 add up to more than 480. A read behind the source is for the sanitizer to
    // find.
    const Pixels column(480, 7);
    const Ref<Image> tall = MakeImage(1, 8250, {});
    tall->SetPixelsScaled(reinterpret_cast<const uint8_t*>(column.data()), 1, 480, 4);
    EXPECT_EQ(tall->GetPixels().back(), 0xFF000007);
}

TEST(Image, HalfFloatPixelsAreLeftAlone) {
    const Ref<Image> image = Image::Create(Uuid(), 2, 2, Alpha::Opaque, PixelFormat::RgbaHalf);
    image->GetHalfPixels()[3].red = 1.5f;
    const Pixels source(4, 7);
    // Both calls must return without writing 32-bit pixels into the 8-byte ones, and without
    // counting a change.
    image->CopyPixels(0, 2, 2, source.data(), 2);
    image->SetPixelsScaled(reinterpret_cast<const uint8_t*>(source.data()), 2, 2, 8);
    EXPECT_TRUE(image->GetPixels().empty());
    EXPECT_EQ(image->GetHalfPixels()[0].red, 0);
    EXPECT_EQ(image->GetHalfPixels()[3].red, 1.5f);
    EXPECT_EQ(image->GetChangeCounter(), 0u);
    EXPECT_FALSE(ScaledImageSet::Create(image)->GetImage(1, 1, false));
}

TEST(Resample, ShrinksInLinearLight) {
    // The fractional weights of 7 to 3 and 5 to 2 must add up to one, or an even colour would
    // shift.
    for (const uint32_t color : {0xFF000000u, 0xFFFFFFFFu, 0x80808080u, 0x12345678u})
        EXPECT_EQ(Resample(7, 5, Pixels(35, color), 3, 2), Pixels(6, color));

    // Half the light of white is sRGB 188, but half of the alpha is 128.
    EXPECT_EQ(Resample(2, 1, {0xFFFFFFFF, 0x00000000}, 1, 1), Pixels{0x80BCBCBC});

    // The middle pixel belongs to both: alpha (90 + 0 / 2) / 1.5 and (0 / 2 + 30) / 1.5.
    EXPECT_EQ(Resample(3, 1, {90u << 24, 0, 30u << 24}, 2, 1), (Pixels{60u << 24, 20u << 24}));
    EXPECT_EQ(Resample(1, 3, {90u << 24, 0, 30u << 24}, 1, 2), (Pixels{60u << 24, 20u << 24}));
}

TEST(Resample, TakesTheNearestPixelsWhenOneSideGrows) {
    const Pixels source = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15};
    // As the width grows, nothing is averaged, though the height shrinks: rows 0 and 2 are taken
    // and each pixel is doubled.
    EXPECT_EQ(Resample(4, 4, source, 8, 2), (Pixels{0, 0, 1, 1, 2, 2, 3, 3, 8, 8, 9, 9, 10, 10, 11, 11}));
}

TEST(Resample, AveragesPlainChannels) {
    const uint8_t source[] = {0, 10, 200, 255, 20, 100};
    for (const uint32_t channels : {1, 2, 3}) {
        std::vector<uint8_t> result(channels);
        ResampleChannels(source, 6 / channels, 1, result.data(), 1, 1, channels);
        for (uint32_t channel = 0; channel < channels; ++channel) {
            uint32_t sum = 0;
            for (uint32_t i = channel; i < 6; i += channels)
                sum += source[i];
            // The mean is over 6 / channels pixels. With one channel it is 585 / 6 = 97.5, so a
            // tolerance just above a half admits rounding either way.
            EXPECT_NEAR(result[channel], sum * channels / 6.0, 0.51) << channels << " " << channel;
        }
    }
    uint8_t doubled[12];
    ResampleChannels(source, 2, 1, doubled, 4, 1, 3);
    EXPECT_EQ(std::vector<uint8_t>(doubled + 3, doubled + 9),
              (std::vector<uint8_t>{0, 10, 200, 255, 20, 100}));
    EXPECT_DEATH(ResampleChannels(source, 1, 1, doubled, 1, 1, 5), "channels");
}

TEST(ScaledImageSet, KeepsEachSizeThatWasAskedFor) {
    const Ref<Image> image = MakeImage(2, 1, {0x40FFFFFF, 0x40FFFFFF});
    const Ref<ScaledImageSet> set = ScaledImageSet::Create(image);
    // The source itself serves its own size, unless it is to be inverted.
    EXPECT_EQ(set->GetImage(2, 1, false), image);
    const Ref<Image> small = set->GetImage(1, 1, false);
    EXPECT_EQ(GetPixels(small), Pixels{0x40FFFFFF});
    EXPECT_EQ(set->GetImage(1, 1, false), small);
    EXPECT_EQ(GetPixels(set->GetImage(1, 1, true)), Pixels{0x40000000});
    EXPECT_EQ(GetPixels(set->GetImage(2, 1, true)), (Pixels{0x40000000, 0x40000000}));
    EXPECT_FALSE(set->GetImage(1 << 16, 1 << 16, false));
}

TEST(ScaledImageSet, InvertsLightnessOrComponents) {
    const Ref<Image> image = MakeImage(3, 1, {0x11FF0000, 0x22FFFFFF, 0x33000080});
    const auto invert = [&](ScaledImageSet::Inversion inversion) {
        return GetPixels(ScaledImageSet::Create(image, inversion)->GetImage(3, 1, true));
    };
    EXPECT_EQ(invert(ScaledImageSet::Inversion::Components), (Pixels{0x1100FFFF, 0x22000000, 0x33FFFF7F}));
    // These values equal adding 255 - max - min to each component. For 0x000080 that is 127,
    // giving 0x7F7FFF; for pure red it is 0. Alpha stays.
    EXPECT_EQ(invert(ScaledImageSet::Inversion::Lightness), (Pixels{0x11FF0000, 0x22000000, 0x337F7FFF}));
}
