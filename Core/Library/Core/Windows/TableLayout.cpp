/*
 * Arranges items in a grid, where a cell may be empty and an item may span several columns from
 * its own cell on. GetPreferredSize tells what room the table would like. Place measures columns
 * and rows as tracks, widens the columns for spanning items, shares out the room, and then places
 * each item by the final lengths. The order matters, since each of these steps works on what the
 * one before left in the tracks.
 */
#include "Core/Windows/TableLayout.h"

#include "Core/Windows/PaintContext.h"

#include <algorithm>

namespace Core::Windows {

TableLayout::TableLayout(uint32_t columns, uint32_t rows)
    : columns_(columns), rows_(rows), cells_(size_t{columns} * rows) {}

template <typename T>
T* TableLayout::SetCell(uint32_t column, uint32_t row, std::unique_ptr<T> item) {
    T* const added = item.get();
    // Cells lie row by row: with 3 columns, column 1 of row 2 is cell 2 * 3 + 1 = 7. Nothing
    // checks the range, so column and row must lie within the table. An item that was in the cell
    // is replaced.
    cells_[row * columns_ + column] = std::move(item);
    return added;
}

LayoutWindowItem* TableLayout::SetWindow(const WindowHandle& child, Vector2i preferredSize, Stretch stretch,
                                         uint32_t column, uint32_t row, uint32_t alignment) {
    auto* const item = SetCell(column, row, std::make_unique<LayoutWindowItem>(child, alignment));
    item->preferredSize = preferredSize;
    item->stretch = stretch;
    return item;
}

LayoutWindowItem* TableLayout::SetWindowWithSizeFunction(const WindowHandle& child,
                                                         std::function<Vector2i()> preferredSize,
                                                         Stretch stretch) {
    // Takes the cell in the first column and row. The size stays empty here, because the function
    // is asked in its place.
    auto* const item = SetWindow(child, {}, stretch, 0, 0, LayoutLimitHeight);
    item->SetSizeFunction(std::move(preferredSize));
    return item;
}

// The box goes into the second column, so the table must have at least two. Without a margin of
// its own it lines up with the other cells.
BoxLayout* TableLayout::SetBoxLayout(uint32_t row) {
    auto* const box = SetCell(1, row, std::make_unique<BoxLayout>(Orientation::Horizontal));
    box->margin = 0;
    return box;
}

void TableLayout::SetHidden(bool hidden) {
    // Passed on to every item, so showing the table again also shows items that had been hidden
    // one by one.
    LayoutItem::SetHidden(hidden);
    for (const auto& cell : cells_)
        if (cell)
            cell->SetHidden(hidden);
}

/// A wide cell counts in each of its columns with an equal part.
Vector2i TableLayout::GetPreferredSize(const WindowHandle& window) const {
    if (IsHidden())
        return {};
    std::vector<int32_t> widths(columns_);
    int32_t height = 0;
    for (uint32_t row = 0; row < rows_; ++row) {
        int32_t rowHeight = 0;
        for (uint32_t column = 0; column < columns_; ++column) {
            const LayoutItem* const cell = GetCell(column, row);
            if (!cell)
                continue;
            const Vector2i size = cell->GetPreferredSize(window);
            // An item 90 wide over 3 columns counts 30 in each.
            const int32_t width = size.x / static_cast<int32_t>(cell->columnSpan);
            rowHeight = std::max(rowHeight, size.y);
            widths[column] = std::max(widths[column], width);
            // A spanned column gets its part here unless it has an item of its own in this row.
            for (uint32_t next = column + 1; next < column + cell->columnSpan; ++next)
                if (!GetCell(next, row))
                    widths[next] = std::max(widths[next], width);
        }
        height += rowHeight;
    }
    int32_t width = 0;
    for (const int32_t part : widths)
        width += part;
    // Made for the scaled margin and gap alone, which hold for rows as well.
    const Tracks columns = MakeTracks(columns_, window);
    const auto edges = [&](uint32_t count) {
        // With 3 columns, a margin of 8 and a gap of 4, this is 2 * 8 + 2 * 4 = 24.
        return 2 * columns.margin + (static_cast<int32_t>(count) - 1) * columns.gap;
    };
    return {width + edges(columns_), height + edges(rows_)};
}

void TableLayout::Place(const WindowHandle& window, Vector2i position, Vector2i size) {
    Tracks columns = MeasureColumns(window);
    Tracks rows = MeasureRows(window);
    // Has to run before the room is shared out, because it raises the least widths and the content
    // that Distribute starts from.
    WidenForSpans(columns, window);
    columns.Distribute(size.x);
    rows.Distribute(size.y);

    int32_t y = position.y + rows.margin;
    for (uint32_t row = 0; row < rows_; ++row) {
        int32_t x = position.x + columns.margin;
        for (uint32_t column = 0; column < columns_; ++column) {
            if (LayoutItem* const cell = GetCell(column, row)) {
                // An item over 3 columns also covers the 2 gaps between them. The gap is the one
                // that Distribute may have shrunk.
                int32_t width = (static_cast<int32_t>(cell->columnSpan) - 1) * columns.gap;
                for (uint32_t i = column; i < column + cell->columnSpan; ++i)
                    width += columns.tracks[i].length;
                cell->Place(window, {x, y}, {width, rows.tracks[row].length});
            }
            // Moves on past empty cells, too, so that the items after them stay in their columns.
            x += columns.gap + columns.tracks[column].length;
        }
        y += rows.gap + rows.tracks[row].length;
    }
}

TableLayout::Tracks TableLayout::MakeTracks(uint32_t count, const WindowHandle& window) const {
    // At 144 DPI a margin of 8 becomes 12 pixels.
    return {std::vector<Tracks::Track>(count), static_cast<int32_t>(ScaleValue(margin, window)),
            static_cast<int32_t>(ScaleValue(spacing, window))};
}

TableLayout::Tracks TableLayout::MeasureRows(const WindowHandle& window) const {
    Tracks rows = MakeTracks(rows_, window);
    for (uint32_t row = 0; row < rows_; ++row) {
        Tracks::Track& track = rows.tracks[row];
        for (uint32_t column = 0; column < columns_; ++column) {
            const LayoutItem* const cell = GetCell(column, row);
            if (!cell)
                continue;
            track.least = std::max(track.least, cell->GetPreferredSize(window).y);
            // A hidden item measures as nothing but keeps its stretch value, so that has to be
            // left out here, or its row would still draw spare room.
            track.stretch = std::max(track.stretch, cell->IsHidden() ? 0 : cell->stretch.vertical);
        }
        rows.content += track.least;
    }
    return rows;
}

TableLayout::Tracks TableLayout::MeasureColumns(const WindowHandle& window) const {
    Tracks columns = MakeTracks(columns_, window);
    for (uint32_t column = 0; column < columns_; ++column) {
        Tracks::Track& track = columns.tracks[column];
        for (uint32_t row = 0; row < rows_; ++row) {
            const LayoutItem* const cell = GetCell(column, row);
            // Spanning items are left to WidenForSpans; counted here, their whole width would fall
            // to their first column.
            if (!cell || cell->columnSpan != 1)
                continue;
            track.least = std::max(track.least, cell->GetPreferredSize(window).x);
            track.stretch = std::max(track.stretch, cell->IsHidden() ? 0 : cell->stretch.horizontal);
        }
        columns.content += track.least;
    }
    return columns;
}

/// A row with wide cells may need more than the columns have by themselves.
void TableLayout::WidenForSpans(Tracks& columns, const WindowHandle& window) const {
    int32_t widest = 0;
    for (uint32_t row = 0; row < rows_; ++row) {
        int32_t width = 0;
        for (uint32_t column = 0; column < columns_; ++column)
            if (const LayoutItem* const cell = GetCell(column, row))
                width += cell->GetPreferredSize(window).x;
        widest = std::max(widest, width);
    }
    // Content is the sum of the least widths, and the widest row is compared with it. Neither side
    // includes gaps or margins.
    const int32_t missing = widest - columns.content;
    if (missing <= 0)
        return;
    int32_t stretch = 0;
    for (const Tracks::Track& track : columns.tracks)
        stretch += track.stretch;
    // With 60 missing, columns of stretch 1 and 2 grow by 20 and 40. If no column stretches, two
    // of them grow by 30 each.
    for (Tracks::Track& track : columns.tracks)
        track.least +=
            stretch == 0 ? missing / static_cast<int32_t>(columns_) : track.stretch * missing / stretch;
    columns.content = widest;
}

/// Where room is short, the tracks and their gaps shrink alike; the margins stay.
void TableLayout::Tracks::Distribute(int32_t room) {
    room = std::max(room, 0);
    const int32_t needed = 2 * margin + (static_cast<int32_t>(tracks.size()) - 1) * gap + content;
    // A room of 150 where 200 are needed gives 0.75, and a track of at least 40 gets 30. The
    // division happens just when more than 0 is needed, as the room is not negative.
    const float shrink = room < needed ? static_cast<float>(room) / static_cast<float>(needed) : 1;
    const auto scale = [&](int32_t length) {
        return static_cast<int32_t>(static_cast<float>(length) * shrink);
    };
    int32_t stretch = 0;
    for (const Track& track : tracks)
        stretch += track.stretch;
    // In a room of 300 where 200 are needed, 100 are left, and tracks of stretch 1 and 3 get 25
    // and 75 of them. Without any stretch the tracks keep their least length and the rest stays
    // free.
    const int32_t left = room - scale(needed);
    for (Track& track : tracks)
        track.length = scale(track.least) + (stretch == 0 ? 0 : track.stretch * left / stretch);
    // Comes last, because the length needed is computed from the full gap; Place then steps by the
    // shrunk one.
    gap = scale(gap);
}

} // namespace Core::Windows
