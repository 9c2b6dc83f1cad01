/*
 * Checks the grid of the 512 channels of a universe: how many columns fit into a width, how high
 * the rows become, and where the strips of patched devices lie. Describe turns the strips' pixels
 * back into cell numbers, so that the expectations can be read as channels.
 */
#include "UI/Windows/Universes/UniverseGrid.h"

#include <gtest/gtest.h>

using UI::Windows::UniverseGrid;
using UI::Windows::UniverseViewMetrics;

namespace {

// Counts the cells that share the top of the first one. The grid must not be empty, as front needs
// a cell.
int32_t CountColumns(const UniverseGrid& grid) {
    return static_cast<int32_t>(
        std::ranges::count(grid.cells, grid.cells.front().top, &UniverseGrid::Rectangle::top));
}

TEST(UniverseGridTest, FillsTheWidthAtAnyDpi) {
    // At 96 dpi a column takes 58 pixels and the margin 4. Ten columns need 584, so 583 leaves
    // nine, and 512 cells then fill 57 rows.
    const struct {
        uint32_t dpi;
        int32_t width, columns, height;
    } cases[] = {{96, 600, 10, 2084},
                 {144, 900, 10, 3126},
                 {192, 1200, 10, 4168},
                 {96, 583, 9, 57 * 40 + 4},
                 {96, 62, 1, 512 * 40 + 4}};
    for (const auto& [dpi, width, columns, height] : cases) {
        const UniverseGrid grid(UniverseViewMetrics(dpi), width, {});
        ASSERT_EQ(grid.cells.size(), 512);
        EXPECT_EQ(CountColumns(grid), columns) << width;
        EXPECT_EQ(grid.height, height) << width;
    }
    // One column needs 4 + 58 = 62 pixels; with 61 there is no grid.
    EXPECT_EQ(UniverseGrid(UniverseViewMetrics(96), 61, {}).height, 0);
}

/// Strips as "device: first cell-last cell, line of the row". Ten cells stand in a row.
std::string Describe(std::span<const UniverseGrid::Span> spans) {
    const UniverseGrid grid(UniverseViewMetrics(96), 600, spans);
    std::string text;
    for (const UniverseGrid::Strip& strip : grid.strips) {
        const auto row = std::ranges::find_if(grid.cells, [&](const UniverseGrid::Rectangle& cell) {
            return cell.top < strip.bounds.top && cell.bottom >= strip.bounds.bottom;
        });
        std::string cells;
        for (auto cell = row; cell != grid.cells.end() && cell->top == row->top; ++cell)
            if (strip.bounds.left <= cell->left + 2 && strip.bounds.right >= cell->right - 2)
                cells += std::to_string(cell - grid.cells.begin() + 1) + " ";
        const size_t first = cells.find(' ');
        // Finds the blank before the last number: "9 10 " gives 1, and "10" is cut out behind it.
        // With a single number there is none, and the unsigned length below wraps to size - 1.
        const size_t last = cells.rfind(' ', cells.size() - 2);
        text += std::to_string(strip.span) + ": " + cells.substr(0, first) + "-" +
                cells.substr(last == std::string::npos ? 0 : last + 1, cells.size() - last - 2) + "/" +
                std::to_string((strip.bounds.top - row->top - 34) / 16) + " +" +
                std::to_string(strip.offset / 58) + "; ";
    }
    return text;
}

// A device without channels still gets one cell, one that runs past 512 is cut there, and one that
// begins beyond gets no strip.
TEST(UniverseGridTest, MarksWhatIsPatched) {
    using Spans = std::vector<UniverseGrid::Span>;
    // Channels 9 to 24 take three rows; the offset tells how many of the device's cells came
    // before, 2 and then 12.
    EXPECT_EQ(Describe(Spans{{8, 16}}), "0: 9-10/0 +0; 0: 11-20/0 +2; 0: 21-24/0 +12; ");
    // What overlaps stands in the first free line, and moves up with the next row.
    EXPECT_EQ(Describe(Spans{{0, 8}, {0, 3}, {4, 2}, {7, 5}, {12, 2}}),
              "0: 1-8/0 +0; 1: 1-3/1 +0; 2: 5-6/1 +0; 3: 8-10/1 +0; 3: 11-12/0 +3; 4: 13-14/0 +0; ");
    // Devices without channels, with too many, and with a damaged address.
    EXPECT_EQ(Describe(Spans{{3, 0}, {510, 12}, {65535, 4}}), "0: 4-4/0 +0; 1: 511-512/0 +0; ");
}

} // namespace
