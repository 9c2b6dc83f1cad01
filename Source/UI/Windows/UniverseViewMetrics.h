#pragma once

#include "Core/Types/Color.h"

#include <cstdint>

namespace UI::Windows {

/// What universe views look like. Lengths are in pixels, for one DPI.
struct UniverseViewMetrics {
    using Color = Core::Types::Color;

    explicit UniverseViewMetrics(uint32_t dpi) : dpi(dpi) {}

    /// From 96 DPI to whole pixels.
    int32_t Scale(uint32_t length) const { return static_cast<int32_t>((length * dpi + 48) / 96); }

    uint32_t dpi;
    int32_t line = Scale(1);
    int32_t spacing = Scale(4); ///< Around everything, and between cells and cards.
    int32_t textSize = Scale(16);
    int32_t wheelStep = Scale(20); ///< Half a notch.

    // Channels

    int32_t cellPadding = Scale(2);
    int32_t cellWidth = Scale(50) + 2 * cellPadding;
    int32_t numberHeight = Scale(16);
    int32_t levelHeight = Scale(16);
    int32_t stripHeight = Scale(16);
    static constexpr float RuleFraction = 0.8f; ///< Of a cell's width.

    static constexpr Color BackgroundColor = 0xFFF5F5F5;
    static constexpr Color CellColor = 0xFFFFFFFF;
    static constexpr Color TextColor = 0xFF000000;
};

} // namespace UI::Windows
