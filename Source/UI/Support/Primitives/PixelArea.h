#pragma once

#include <cstdint>

namespace UI::Support {

/// A block of pixels.
struct PixelArea {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;

    friend constexpr bool operator==(const PixelArea&, const PixelArea&) = default;
};

} // namespace UI::Support
