/*
 * Computes rectangles for two layouts without drawing anything. The grid breaks 512 channels into
 * rows and puts strips for the spans below the cells, stacking those that overlap; the cards go
 * into rows that are as high as their tallest card. Both constructors leave their results in
 * public members, with a height that includes the spacing at the bottom, or 0 if nothing was
 * placed.
 */
#include "UI/Windows/UniverseViewLayout.h"

#include <algorithm>
#include <optional>

namespace UI::Windows {

using Core::Types::Composite::Rectangle;

UniverseGrid::UniverseGrid(const UniverseViewMetrics& metrics, int32_t width, std::span<const Span> spans) {
    const int32_t cellWidth = metrics.cellWidth;
    const int32_t spacing = metrics.spacing;
    const int32_t padding = metrics.cellPadding;
    // One cell needs spacing on both sides: at 96 DPI that is 54 + 2 * 4 = 62 pixels. Below that,
    // columns would be 0 and the row loop would never advance.
    if (width < cellWidth + 2 * spacing)
        return;
    const int32_t pitch = cellWidth + spacing;
    const int32_t columns = (width - spacing) / pitch;
    // Strips that go on in the next row end here, past the last cell. For 300 pixels there are 5
    // columns, and this is 4 + 5 * 58 + 2 = 296.
    const int32_t rowEnd = spacing + columns * pitch + padding;
    const int32_t textHeight = metrics.numberHeight + padding + metrics.levelHeight;

    const auto getEnd = [&](size_t span) { return spans[span].first + std::max(spans[span].count, 1u); };
    /// Which span stands in each line of strips. It keeps its line from row to row, until gaps are closed.
    std::vector<std::optional<size_t>> lanes;
    constexpr std::optional<size_t> Free;
    size_t next = 0;
    height = spacing;
    for (uint32_t first = 0; first < ChannelCount; first += static_cast<uint32_t>(columns)) {
        const uint32_t end = std::min(first + static_cast<uint32_t>(columns), ChannelCount);
        const auto addStrip = [&](size_t lane, int32_t left, int32_t right, int32_t offset) {
            const int32_t top = height + textHeight + static_cast<int32_t>(lane) * metrics.stripHeight;
            strips.push_back({*lanes[lane], offset,
                              Rectangle::FromSize({left, top}, {right - left, metrics.stripHeight})});
        };
        const auto getRight = [&](size_t span) {
            // Counted in 64 bits, so that a span with a very large count is cut off at rowEnd and
            // doesn't overflow before that.
            const auto last = static_cast<int64_t>(getEnd(span)) - 1 - first;
            return static_cast<int32_t>(
                std::min<int64_t>(spacing + last * pitch + cellWidth - padding, rowEnd));
        };
        // Spans from the row above go on at the left edge. With 5 columns, a span from channel 3
        // on has shown 2 channels, so its offset is (5 - 3) * 58 = 116.
        for (size_t lane = 0; lane < lanes.size(); ++lane) {
            const size_t span = *lanes[lane];
            addStrip(lane, 0, getRight(span), static_cast<int32_t>(first - spans[span].first) * pitch);
        }
        for (uint32_t channel = first; channel < end; ++channel) {
            const int32_t left = spacing + static_cast<int32_t>(channel - first) * pitch;
            // Several spans may begin at one channel, and each takes the first free lane. This
            // relies on the ascending order: a span that begins before the current channel would
            // hold up all after it.
            for (; next < spans.size() && spans[next].first == channel; ++next) {
                const auto lane = static_cast<size_t>(std::ranges::find(lanes, Free) - lanes.begin());
                if (lane == lanes.size())
                    lanes.emplace_back();
                lanes[lane] = next;
                addStrip(lane, left + padding, getRight(next), 0);
            }
            // Lanes are freed after the spans of this channel have been placed, so a strip that
            // begins at the next channel can take the line.
            for (std::optional<size_t>& lane : lanes)
                if (lane && getEnd(*lane) <= channel + 1)
                    lane.reset();
        }
        // Freed lanes still count here, because their strips stand in this row. Hence the height
        // is known only after all channels, and gaps are closed after that.
        const int32_t rowHeight =
            textHeight + static_cast<int32_t>(lanes.size()) * metrics.stripHeight + padding;
        for (uint32_t channel = first; channel < end; ++channel)
            cells.push_back(Rectangle::FromSize(
                {spacing + static_cast<int32_t>(channel - first) * pitch, height}, {cellWidth, rowHeight}));
        std::erase(lanes, Free);
        height += rowHeight + spacing;
    }
}

/// At least one stands in each row, also where it doesn't fit.
UniverseCards::UniverseCards(const UniverseViewMetrics& metrics, int32_t width,
                             std::span<const int32_t> heights) {
    const int32_t spacing = metrics.spacing;
    const int32_t pitch = metrics.cardWidth + spacing;
    const auto columns = static_cast<size_t>(std::max((width - spacing) / pitch, 1));
    for (size_t first = 0; first < heights.size(); first += columns) {
        const auto row = heights.subspan(first, std::min(columns, heights.size() - first));
        // From the second row on, height already includes the spacing below the row above.
        const int32_t top = first == 0 ? spacing : height;
        int32_t left = spacing;
        for (const int32_t cardHeight : row) {
            places.push_back(Rectangle::FromSize({left, top}, {metrics.cardWidth, cardHeight}));
            left += pitch;
        }
        height = top + std::ranges::max(row) + spacing;
    }
}

} // namespace UI::Windows
