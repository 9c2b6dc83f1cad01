#pragma once

#include "Platform/Controls/Control.h"

namespace Platform::Controls {

/// The row to which the key leads from this one. -1: nowhere.
int FindRow(Key key, int from, int count, int pageRows);

/// What list box and list view share: rows of one height that carry a pointer each, are drawn by the parent
/// and scroll in both directions.
class RowList : public Control {
public:
    int CountRows() const { return static_cast<int>(rows_.size()); }
    void* GetRow(int index) const { return Has(index) ? rows_[static_cast<size_t>(index)].pointer : nullptr; }
    void SetRowHeight(int height);
    void RedrawRow(int index) const;
    void SetPainting(bool painting);

    Rect RowPlace(int index) const;
    int RowAt(Point point) const; ///< -1: beside them
    void ShowRow(int index);
    void Scroll(Point by);

protected:
    struct Row {
        void* pointer = nullptr;
        uint32_t state = 0; ///< what the class likes
    };

    intptr_t OnMessage(const Message& message) override;
    void Paint(Canvas& canvas) override;

    virtual int ContentWidth() const = 0;
    virtual int RowWidth() const { return ContentWidth(); }
    virtual int HeaderHeight() const { return 0; }
    virtual uint32_t StateOf(int index) const = 0; ///< RowState
    virtual bool HasFocusedRow() const = 0;        ///< else the list itself shows where the keyboard is

    bool Has(int index) const { return index >= 0 && index < CountRows(); }
    Point Scrolled() const;
    int PageRows() const; ///< how many whole rows can be seen, at least 1
    int FindTarget(Key key, int from) const { return FindRow(key, from, CountRows(), PageRows()); }
    /// Scroll bars and picture, after rows or widths changed.
    void Arrange();

    std::vector<Row> rows_;

private:
    void ScrollTo(bool upright, int position);
    void PaintRow(Canvas& canvas, int index) const;

    int RowHeight() const;

    int rowHeight_ = 0; ///< 0: as the font wants it
    bool painting_ = true;
};

} // namespace Platform::Controls
