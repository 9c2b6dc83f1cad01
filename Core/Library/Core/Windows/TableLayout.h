#pragma once

#include "Core/Windows/BoxLayout.h"

namespace Core::Windows {

/// Items in columns and rows that line up. Cells may be empty; what a cell held before is deleted.
class TableLayout : public LayoutItem {
public:
    TableLayout(uint32_t columns, uint32_t rows);

    LayoutWindowItem* SetWindow(const WindowHandle& child, Vector2i preferredSize, Stretch stretch,
                                uint32_t column, uint32_t row, uint32_t alignment = LayoutFill);
    /// In the first cell, for a child whose size changes. The function gives it for 96 DPI.
    LayoutWindowItem* SetWindowWithSizeFunction(const WindowHandle& child,
                                                std::function<Vector2i()> preferredSize, Stretch stretch);
    /// A row of items in the second column.
    BoxLayout* SetBoxLayout(uint32_t row);

    void SetHidden(bool hidden) override;
    Vector2i GetPreferredSize(const WindowHandle& window) const override;
    void Place(const WindowHandle& window, Vector2i position, Vector2i size) override;

    // Lengths for 96 DPI
    uint32_t margin = 12; ///< on all four sides
    uint32_t spacing = 7; ///< between columns and between rows

private:
    /// The columns or the rows, and what is around them.
    struct Tracks {
        struct Track {
            int32_t least = 0;
            int32_t stretch = 0;
            int32_t length = 0;
        };

        void Distribute(int32_t room);

        std::vector<Track> tracks;
        int32_t margin;
        int32_t gap;
        int32_t content = 0; ///< of all tracks together, without gaps
    };

    template <typename T>
    T* SetCell(uint32_t column, uint32_t row, std::unique_ptr<T> item);
    LayoutItem* GetCell(uint32_t column, uint32_t row) const { return cells_[row * columns_ + column].get(); }
    Tracks MakeTracks(uint32_t count, const WindowHandle& window) const;
    Tracks MeasureRows(const WindowHandle& window) const;
    Tracks MeasureColumns(const WindowHandle& window) const;
    void WidenForSpans(Tracks& columns, const WindowHandle& window) const;

    uint32_t columns_;
    uint32_t rows_;
    std::vector<std::unique_ptr<LayoutItem>> cells_; ///< row after row
};

} // namespace Core::Windows
