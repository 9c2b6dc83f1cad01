/*
 * Breaks the channels of a universe into rows of cells and puts strips for the spans below them.
 * The constructor works out the number of columns and feeds a builder row by row, from the first
 * channel to the last. The builder carries two things from row to row: the next span to begin and
 * the lanes of those still going on. Rows therefore have to be added in order and without gaps.
 */
#include "UI/Windows/Universes/UniverseGrid.h"

#include <algorithm>
#include <optional>

namespace UI::Windows {

using Core::Types::Composite::Rectangle;

namespace {

/// Adds one row after the other.
class GridBuilder {
public:
    GridBuilder(UniverseGrid& grid, const UniverseViewMetrics& metrics, int32_t columns,
                std::span<const UniverseGrid::Span> spans)
        : grid_(grid), metrics_(metrics), columns_(columns), spans_(spans) {
        grid_.height = metrics_.spacing;
    }

    void AddRow(uint32_t first, uint32_t end) {
        // GetLeft counts from this channel, so it has to be set before anything in the row is
        // placed.
        first_ = first;
        // Each lane holds a span here, because the gaps were closed at the end of the row above.
        for (size_t lane = 0; lane < lanes_.size(); ++lane)
            AddStrip(lane, 0, static_cast<int32_t>(first - spans_[*lanes_[lane]].first) * GetPitch());
        for (uint32_t channel = first; channel < end; ++channel) {
            // Spans are taken in ascending order, and next_ never goes back. Those that begin at
            // channel 512 or later get no strip.
            for (; next_ < spans_.size() && spans_[next_].first == channel; ++next_)
                AddStrip(TakeLane(next_), GetLeft(channel) + metrics_.cellPadding, 0);
            // Runs after the strips of this channel are placed, so two spans that share a channel
            // never share a lane. The next channel can use the lane again.
            for (std::optional<size_t>& lane : lanes_)
                if (lane && GetLast(*lane) == channel)
                    lane.reset();
        }
        // Lanes that became free in this row still count, as their strips stand in it. The cells
        // need this height and so come after the strips.
        const int32_t height = GetTextHeight() + GetStripTop(lanes_.size()) + metrics_.cellPadding;
        for (uint32_t channel = first; channel < end; ++channel)
            grid_.cells.push_back(
                Rectangle::FromSize({GetLeft(channel), grid_.height}, {metrics_.cellWidth, height}));
        std::erase(lanes_, Free);
        // Until here, height has been the top of the current row, which AddStrip and the cells
        // use.
        grid_.height += height + metrics_.spacing;
    }

private:
    static constexpr std::optional<size_t> Free{};

    int32_t GetPitch() const { return metrics_.cellWidth + metrics_.spacing; }
    int32_t GetLeft(uint32_t channel) const {
        return metrics_.spacing + static_cast<int32_t>(channel - first_) * GetPitch();
    }
    int32_t GetTextHeight() const {
        return metrics_.numberHeight + metrics_.cellPadding + metrics_.levelHeight;
    }
    int32_t GetStripTop(size_t lane) const { return static_cast<int32_t>(lane) * metrics_.stripHeight; }
    /// The channel with which a span ends.
    uint32_t GetLast(size_t span) const { return spans_[span].first + std::max(spans_[span].count, 1u) - 1; }

    size_t TakeLane(size_t span) {
        // The topmost free lane is taken, and a new one is added below if none is free.
        const auto lane = static_cast<size_t>(std::ranges::find(lanes_, Free) - lanes_.begin());
        if (lane == lanes_.size())
            lanes_.emplace_back();
        lanes_[lane] = span;
        return lane;
    }

    /// Of what goes on in the next row, the strip reaches beyond the last cell.
    void AddStrip(size_t lane, int32_t left, int32_t offset) {
        // With 4 columns, cells 54 wide, spacing 4 and padding 2, take channels 2 to 6. The first
        // strip runs from 122 to 238, as channel 4 is already in the next row. There the second
        // one runs from 0 to 172 with offset (4 - 2) * 58 = 116, just the width shown before.
        const uint32_t last = GetLast(*lanes_[lane]);
        const uint32_t next = first_ + static_cast<uint32_t>(columns_);
        const int32_t right = last < next ? GetLeft(last) + metrics_.cellWidth - metrics_.cellPadding
                                          : GetLeft(next) + metrics_.cellPadding;
        grid_.strips.push_back(
            {*lanes_[lane], offset,
             Rectangle::FromSize({left, grid_.height + GetTextHeight() + GetStripTop(lane)},
                                 {right - left, metrics_.stripHeight})});
    }

    UniverseGrid& grid_;
    const UniverseViewMetrics& metrics_;
    const int32_t columns_;
    const std::span<const UniverseGrid::Span> spans_;
    size_t next_ = 0; ///< The first span that hasn't begun yet.
    /// Which span stands in each line of strips. It keeps its line in the next row, but gaps are closed.
    std::vector<std::optional<size_t>> lanes_;
    uint32_t first_ = 0; ///< Of the row.
};

} // namespace

UniverseGrid::UniverseGrid(const UniverseViewMetrics& metrics, int32_t width, std::span<const Span> spans) {
    const int32_t columns = (width - metrics.spacing) / (metrics.cellWidth + metrics.spacing);
    // Leaves cells and strips empty and the height 0. It also keeps the step below from being 0,
    // with which the loop would never end.
    if (columns < 1)
        return;
    GridBuilder builder(*this, metrics, columns, spans);
    const auto step = static_cast<uint32_t>(columns);
    for (uint32_t first = 0; first < ChannelCount; first += step)
        builder.AddRow(first, std::min(first + step, ChannelCount));
}

} // namespace UI::Windows
