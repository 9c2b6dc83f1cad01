/*
 * Checks the pixels of images that hold the brightness across a beam, made from an aperture type
 * or from measured data, and the cache that shares them. The images are square, and the tests read
 * single pixels on lines through the middle or compare whole images. The cache tells images apart
 * by their keys, so two with equal pixels can still be separate objects.
 */
#include "Model/Base/Optics/LuminosityImageCache.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

namespace Model::Base {
namespace {

using BuiltIn = LuminosityImage::BuiltIn;
using Core::Types::Uuid;
using Photometric = LuminosityImage::Photometric;

constexpr uint32_t Size = LuminosityImage::Size;
constexpr uint32_t Middle = Size / 2;

uint8_t GetPixel(const LuminosityImage& image, uint32_t x, uint32_t y) {
    return image.GetPixels()[y * Size + x];
}

TEST(LuminosityImage, EachBuiltInOneFallsOffEvenly) {
    // Types 1, 6 and 13 don't fall off like this and have their own checks below.
    for (const uint32_t type : {0, 2, 3, 4, 7, 8, 9, 10, 11, 12}) {
        for (const uint8_t variant : {0, 1}) {
            // Type and variant in one number: 121 is type 12, variant 1.
            SCOPED_TRACE(type * 10 + variant);
            const LuminosityImage image(BuiltIn{type, 1, variant});
            EXPECT_GE(GetPixel(image, Middle, Middle), 245);
            EXPECT_EQ(GetPixel(image, 0, Middle), 0);
            EXPECT_EQ(GetPixel(image, 0, 0), 0);
            for (uint32_t x = Middle; x + 1 < Size; ++x) {
                // Pixels widen to int before the subtraction, so a level that rises outwards gives
                // a negative step instead of wrapping round.
                const int step = GetPixel(image, x, Middle) - GetPixel(image, x + 1, Middle);
                EXPECT_GE(step, 0) << x;
                EXPECT_LE(step, type == 0 || type == 2 ? 95 : 25) << x; // Sharp edges take two pixels.
            }
        }
    }
}

TEST(LuminosityImage, SomeBuiltInOnesAreSpecial) {
    const LuminosityImage even(BuiltIn{.apertureType = 1});
    EXPECT_EQ(std::ranges::count(even.GetPixels(), 255), Size * Size);
    EXPECT_EQ(even.GetMeanLevel(), 1);
    const LuminosityImage unknown(BuiltIn{.apertureType = 13});
    EXPECT_EQ(std::ranges::count(unknown.GetPixels(), 0), Size * Size);
    EXPECT_EQ(unknown.GetMeanLevel(), 0);

    // Twice as wide as high.
    const LuminosityImage oval(BuiltIn{.apertureType = 4, .aspect = 2});
    // 40 pixels to the side are as bright as 20 down. Type 9 ignores the aspect.
    EXPECT_NEAR(GetPixel(oval, Middle + 40, Middle), GetPixel(oval, Middle, Middle + 20), 4);
    EXPECT_EQ(LuminosityImage(BuiltIn{.apertureType = 9, .aspect = 2}).GetPixels(),
              LuminosityImage(BuiltIn{.apertureType = 9}).GetPixels());
    // From files with angles of 0.
    EXPECT_GT(LuminosityImage(BuiltIn{.apertureType = 4, .aspect = 0}).GetMeanLevel(), -1);

    // Flood lights for backdrops shine lower down.
    const LuminosityImage flood(BuiltIn{.apertureType = 6});
    EXPECT_GT(GetPixel(flood, Middle, Middle + 20), GetPixel(flood, Middle, Middle) + 30);
}

TEST(LuminosityImage, MirrorsWhatWasMeasuredInPart) {
    // Bright towards 0 degrees, dark towards 90.
    const auto quarter = IesData::Create(1, {0, 90}, {0, 90}, {1000, 1000, 10, 10});
    // Samples come plane by plane, two for each. All three sets describe the same lamp, with 1000
    // at 0 and 180 degrees and 10 at 90 and 270.
    const auto half = IesData::Create(1, {0, 90}, {0, 90, 180}, {1000, 1000, 10, 10, 1000, 1000});
    const auto whole = IesData::Create(1, {0, 90}, {0, 90, 180, 270, 360},
                                       {1000, 1000, 10, 10, 1000, 1000, 10, 10, 1000, 1000});
    const auto make = [](const IesData::Handle& data) {
        return LuminosityImage(Photometric{.data = data, .extentAngle = 40, .edgeAngle = 40});
    };
    const LuminosityImage image = make(quarter);
    // Plane 0 runs along the column and plane 90 along the row. 10 and 117 lie opposite each
    // other, so both sides of the mirror are read.
    EXPECT_GT(GetPixel(image, Middle, 10), 240);
    EXPECT_GT(GetPixel(image, Middle, 117), 240);
    EXPECT_LT(GetPixel(image, 10, Middle), 40);
    EXPECT_LT(GetPixel(image, 117, Middle), 40);
    EXPECT_EQ(make(half).GetPixels(), image.GetPixels());
    EXPECT_EQ(make(whole).GetPixels(), image.GetPixels());
}

TEST(LuminosityImageCache, MakesEachImageOnce) {
    LuminosityImageCache cache;
    const auto spot = cache.GetBuiltInImage({.apertureType = 0});
    // Pins the key, so a change to how it is derived gets noticed.
    EXPECT_EQ(spot->GetKey(), Uuid::FromString(U"78abac1c-102c-5a20-af40-d9ba7868be30"));
    EXPECT_EQ(cache.GetBuiltInImage({.apertureType = 0}), spot);
    const auto variant = cache.GetBuiltInImage({.apertureType = 0, .variant = 1});
    EXPECT_NE(variant, spot);
    // For type 0 the variant changes the key but not the pixels.
    EXPECT_EQ(variant->GetPixels(), spot->GetPixels());

    const auto lamp = IesData::Create(1, {0, 45}, {0}, {1000, 10});
    const Photometric source{.data = lamp, .extentAngle = 40, .edgeAngle = 40};
    EXPECT_EQ(cache.GetPhotometricImage(source), cache.GetPhotometricImage(source));
    // Data without light give an empty handle, so callers have to check for one.
    EXPECT_FALSE(cache.GetPhotometricImage({.data = IesData::Create(1, {0, 45}, {0}, {0, 0})}));
}

} // namespace
} // namespace Model::Base
