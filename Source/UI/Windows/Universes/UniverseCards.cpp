/*
 * Places cards of equal width in rows, from left to right, and each row begins below the tallest
 * card of the one before.
 */
#include "UI/Windows/Universes/UniverseCards.h"

#include <algorithm>

namespace UI::Windows {

using Core::Types::Composite::Rectangle;

/// At least one stands in each row, also where it doesn't fit.
UniverseCards::UniverseCards(const UniverseViewMetrics& metrics, int32_t width,
                             std::span<const int32_t> heights) {
    const int32_t spacing = metrics.spacing;
    const int32_t pitch = metrics.cardWidth + spacing;
    // With spacing 4 and cards 200 wide, 500 pixels give 496 / 204 = 2 columns. The lower limit of
    // 1 also keeps the loop below advancing.
    const auto columns = static_cast<size_t>(std::max((width - spacing) / pitch, 1));
    for (size_t first = 0; first < heights.size(); first += columns) {
        const auto row = heights.subspan(first, std::min(columns, heights.size() - first));
        const int32_t top = first == 0 ? spacing : height;
        int32_t left = spacing;
        for (const int32_t cardHeight : row) {
            places.push_back(Rectangle::FromSize({left, top}, {metrics.cardWidth, cardHeight}));
            left += pitch;
        }
        // For heights 50 and 80 in the first row and spacing 4, this becomes 4 + 80 + 4 = 88,
        // which is the top of the next row.
        height = top + std::ranges::max(row) + spacing;
    }
}

} // namespace UI::Windows
