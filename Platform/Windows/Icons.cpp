/*
 * Scales one picture to square icons by averaging, for each icon pixel, the area of the picture
 * that it covers. Of a picture that isn't square, the top left square is used.
 */
#include "Platform/Windows/Icons.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Platform::Windows {

namespace {

/// The mean of a square of the picture, whose sides may lie between pixels. Colours count by their alpha.
uint32_t Average(const Pixels& picture, double left, double top, double side) {
    std::array<double, 4> sums{};
    const int lastX = std::min(static_cast<int>(std::ceil(left + side)), picture.width);
    const int lastY = std::min(static_cast<int>(std::ceil(top + side)), picture.height);
    for (int y = static_cast<int>(top); y < lastY; ++y) {
        // The part of the row inside the square. From 48 to 32 pixels a side is 1.5, so icon
        // column 1 covers 1.5 to 3: half of pixel 1 and all of pixel 2.
        const double height = std::min(y + 1.0, top + side) - std::max<double>(y, top);
        for (int x = static_cast<int>(left); x < lastX; ++x) {
            const double width = std::min(x + 1.0, left + side) - std::max<double>(x, left);
            const uint32_t pixel = picture.data[static_cast<ptrdiff_t>(y) * picture.stride + x];
            const double weight = width * height * (pixel >> 24);
            for (int i = 0; i < 3; ++i)
                sums[i] += weight * (pixel >> (8 * i) & 0xFF);
            sums[3] += weight;
        }
    }
    // Without any alpha there is no colour to average, and the divisions below would be by 0.
    if (sums[3] <= 0)
        return 0;
    const auto round = [](double value) {
        return static_cast<uint32_t>(std::clamp(value + 0.5, 0.0, 255.0));
    };
    // Alpha is averaged over the area, colours over the alpha. Half opaque red and half
    // transparent gives alpha 128 and red 255, not a darkened red.
    return round(sums[3] / (side * side)) << 24 | round(sums[2] / sums[3]) << 16 |
           round(sums[1] / sums[3]) << 8 | round(sums[0] / sums[3]);
}

} // namespace

std::vector<Icon> MakeIcons(const Pixels& picture) {
    std::vector<Icon> icons;
    const int whole = std::min(picture.width, picture.height);
    for (int size : {16, 32, 48, 64, 128, 256}) {
        Icon icon;
        icon.size = {size, size};
        const double side = static_cast<double>(whole) / size;
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x)
                icon.pixels.push_back(Average(picture, x * side, y * side, side));
        icons.push_back(std::move(icon));
    }
    return icons;
}

} // namespace Platform::Windows
