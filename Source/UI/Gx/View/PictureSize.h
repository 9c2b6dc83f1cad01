#pragma once

#include <cstdint>

/// How large pictures are drawn, whatever the size of their view.
namespace UI::Gx {

constexpr uint32_t LeastLines = 240;
constexpr uint32_t MostLines = 2160;

/// Of a live picture, whose scale goes from 0 to 1.
constexpr float GetLines(float scale) {
    return LeastLines + scale * (MostLines - LeastLines);
}

/// Of the logo and the texts over a picture, which grow with it.
constexpr float GetOverlayScale(int32_t height) {
    return static_cast<float>(height) / 1080;
}

/// Sides of a picture are whole blocks of 8 pixels.
constexpr uint32_t RoundUpSide(uint32_t length) {
    return (length + 7) / 8 * 8;
}

} // namespace UI::Gx
