/*
 * Lays out one cell for each channel and draws its number, a rule and its level. Arrange stores
 * the cells in page coordinates, and Draw goes through them by index, so a cell's index is its
 * channel from 0 on. Levels are read from the universe at each drawing, so a new level needs a
 * redraw but no new layout.
 */
#include "UI/Windows/UniverseViewChannels.h"

#include "Core/Types/StringFormatter.h"

namespace UI::Windows {

using Core::Types::Color;
using Core::Types::Format;
using Core::Types::String;
using Support::DrawingState;
using Support::GxUiRenderContext;
using Support::Rectangle;

int32_t UniverseView::ChannelsWindow::Arrange(int32_t width) {
    // Cleared first, so that without a universe no cells of the last one stay behind.
    cells_.clear();
    if (!state_.GetUniverse())
        return 0;
    UniverseGrid grid(state_.metrics, width, {});
    cells_ = std::move(grid.cells);
    return grid.height;
}

void UniverseView::ChannelsWindow::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const DmxUniverse* const universe = state_.GetUniverse();
    if (!universe)
        return;
    const UniverseViewMetrics& metrics = state_.metrics;
    DrawingState text = state;
    text.layer += 2;
    text.color = UniverseViewMetrics::TextColor;
    // Brings the font from its own pixel size to the wanted one: 16-pixel text from a 32-pixel
    // font gives 0.5.
    const float scale =
        static_cast<float>(metrics.textSize) / static_cast<float>(context.font.GetPixelSize());
    for (size_t channel = 0; channel < cells_.size(); ++channel) {
        const Rectangle& cell = cells_[channel];
        if (!IsInSight(cell))
            continue;
        DrawingState ground = state;
        DrawRectangle(context, ground, cell, UniverseViewMetrics::CellColor);
        const int32_t width = cell.GetWidth();
        // At 96 DPI a cell is 54 wide, so the rule gets 43 pixels and starts (54 - 43) / 2 = 5
        // from the left.
        const auto rule = static_cast<int32_t>(static_cast<float>(width) * UniverseViewMetrics::RuleFraction);
        const int32_t levelTop = cell.top + metrics.cellPadding + metrics.numberHeight;
        DrawRectangle(context, ground,
                      Rectangle::FromSize({cell.left + (width - rule) / 2, levelTop}, {rule, metrics.line}),
                      UniverseViewMetrics::TextColor);
        const auto draw = [&](const String& line, int32_t top) {
            context.font.DrawCenteredText(
                context.buffer, text, line,
                {static_cast<float>(cell.left + width / 2), static_cast<float>(top)}, scale);
        };
        draw(Format(U"{0}", channel + 1), cell.top + metrics.cellPadding);
        // A level of 0 leaves the place below the rule empty, so channels in use stand out.
        if (const uint8_t level = universe->GetOutput()[channel])
            draw(state_.FormatLevel(level, 255), levelTop);
    }
}

} // namespace UI::Windows
