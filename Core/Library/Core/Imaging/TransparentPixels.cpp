/*
 * Gives each wholly transparent pixel the colour of a visible one close by, keeping its alpha at
 * zero. `FillTransparentPixels` first looks for reasons to hand back the image it got; only then
 * does `NearestPixels` work out, in its constructor, the index of a visible pixel for each
 * position, and a last loop writes the colours into a new image. The source is only read.
 */
#include "Core/Imaging/TransparentPixels.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

namespace Core::Imaging {

namespace {

constexpr uint32_t ColorMask = 0xFFFFFF;
constexpr int32_t Unknown = -1;

bool IsVisible(uint32_t pixel) {
    return pixel >> 24 != 0;
}

/// Finds the nearest visible pixel of each pixel: every pixel learns from its neighbours, down the picture
/// and up again.
class NearestPixels {
public:
    NearestPixels(std::span<const uint32_t> pixels, int32_t width, int32_t height)
        : width_(width), height_(height), nearest_(pixels.size()) {
        for (size_t i = 0; i < pixels.size(); ++i)
            nearest_[i] = IsVisible(pixels[i]) ? static_cast<int32_t>(i) : Unknown;
        // The pass down carries visible pixels to the rows below, the pass up to those above. One
        // visible pixel is enough for both together to leave no entry `Unknown`.
        for (int32_t y = 0; y < height; ++y)
            SweepRow(y, -1);
        for (int32_t y = height - 1; y >= 0; --y)
            SweepRow(y, 1);
    }

    int32_t operator[](size_t index) const { return nearest_[index]; }

private:
    /// Learns from the row on that side, and from both neighbours.
    void SweepRow(int32_t y, int32_t side) {
        for (int32_t x = 0; x < width_; ++x) {
            Learn(x, y, x - 1, y);
            for (int32_t other = x - 1; other <= x + 1; ++other)
                Learn(x, y, other, y + side);
        }
        for (int32_t x = width_ - 1; x >= 0; --x)
            Learn(x, y, x + 1, y);
    }

    void Learn(int32_t x, int32_t y, int32_t otherX, int32_t otherY) {
        if (otherX < 0 || otherX >= width_ || otherY < 0 || otherY >= height_)
            return;
        const int32_t candidate = nearest_[static_cast<size_t>(otherY) * width_ + otherX];
        int32_t& nearest = nearest_[static_cast<size_t>(y) * width_ + x];
        if (candidate != Unknown &&
            (nearest == Unknown || GetDistance(x, y, candidate) < GetDistance(x, y, nearest)))
            nearest = candidate;
    }

    /// Squared.
    int64_t GetDistance(int32_t x, int32_t y, int32_t index) const {
        // The index is taken apart into column and row: with a width of 10, index 23 is column 3
        // of row 2.
        const int64_t across = x - index % width_;
        const int64_t down = y - index / width_;
        return across * across + down * down;
    }

    int32_t width_;
    int32_t height_;
    std::vector<int32_t> nearest_;
};

} // namespace

Types::Ref<const Image> FillTransparentPixels(Types::Ref<const Image> image) {
    const std::span<const uint32_t> source = image->GetPixels();
    const auto visible = std::ranges::find_if(source, IsVisible);
    // The end test has to come before the comparison, which reads `*visible`. Colours are compared
    // without alpha: 0xFFFFFFFF ^ 0x00FFFFFF leaves 0xFF000000, masked to 0, so white on
    // transparent white needs no change.
    if (image->GetAlpha() == Alpha::Opaque || visible == source.end() ||
        std::ranges::all_of(source,
                            [visible](uint32_t pixel) { return ((pixel ^ *visible) & ColorMask) == 0; }))
        return image;
    const Types::Ref<Image> filled = Image::Create(image->GetId(), image->GetWidth(), image->GetHeight(),
                                                   image->GetAlpha(), image->GetFormat());
    if (!filled)
        return image;
    const NearestPixels nearest(source, static_cast<int32_t>(image->GetWidth()),
                                static_cast<int32_t>(image->GetHeight()));
    const std::span<uint32_t> pixels = filled->GetPixels();
    // The mask drops the alpha of the neighbour: 0xFFFF8000 gives 0x00FF8000.
    for (size_t i = 0; i < pixels.size(); ++i)
        pixels[i] = IsVisible(source[i]) ? source[i] : source[static_cast<size_t>(nearest[i])] & ColorMask;
    return filled;
}

} // namespace Core::Imaging
