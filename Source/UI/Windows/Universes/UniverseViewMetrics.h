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

    // Cards

    int32_t cardWidth = Scale(180);
    int32_t rowHeight = Scale(18); ///< Also of the two above those of the channels.
    int32_t rowPitch = rowHeight + line;
    int32_t iconWidth = Scale(20);
    int32_t valueWidth = Scale(38);
    int32_t columnGap = Scale(3);
    int32_t valueInset = Scale(2); ///< From the edge of the card.
    int32_t barInset = Scale(3);   ///< Above and below the bar of a slider.
    int32_t labelInset = Scale(9); ///< On a slider: right of a thumb that stands at 0.

    static constexpr Color BackgroundColor = 0xFF101214;
    static constexpr Color CellColor = 0xFF1F2327;
    static constexpr Color DropColor = 0xFF1D4673;
    static constexpr Color TextColor = 0xFFE3E6EA;
    static constexpr Color SelectedColor = 0xFFAD4400;
    static constexpr Color SelectedLightColor = 0xFF8F4A00;
    static constexpr Color UnselectedColor = 0xFF434C56;
    static constexpr Color UnselectedLightColor = 0xFF46505B;
    static constexpr Color HoverColor = 0xFF2C3238;
    static constexpr Color ThumbColor = 0x60FFFFFF;
    static constexpr Color DisabledThumbColor = 0x26FFFFFF;
};

} // namespace UI::Windows
