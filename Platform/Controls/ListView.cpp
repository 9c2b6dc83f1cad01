/*
 * Keeps a table of rows under a header of columns and turns pointer and key input into selection,
 * focus, column widths and notices. OnMessage hands input to the press, move and release methods;
 * what a press begins waits in a few fields until a release, a drag or the loss of the capture
 * ends it. Selection and focus are bits in each row, with the focused index and the selected count
 * kept beside them, and all three have to stay in step. Input and SetState change the bits through
 * Apply, which notifies; inserting, removing, clearing and sorting bypass it.
 */
#include "Platform/Controls/ListView.h"

#include "Platform/Controls/RowList.h"
#include "Platform/Drawing/Theme.h"

#include <algorithm>

namespace Platform::Controls::ListView {

namespace {

namespace Theme = Drawing::Theme;

// These measures are unscaled and go through Scale wherever they are used.
constexpr int Header = 24;
constexpr int TitleMargin = 5; ///< as for the texts below
constexpr int MarkSide = 9;
constexpr int DividerReach = 4;
constexpr int NarrowestColumn = 8; ///< that the user can make

struct Column {
    std::string title;
    int width = 0;
};

class View : public RowList {
public:
    // Whoever changes the columns has to call ColumnsChanged afterwards, since the width of the
    // content follows from them.
    std::vector<Column>& Columns() { return columns_; }
    bool HasColumn(int column) const { return column >= 0 && column < static_cast<int>(columns_.size()); }
    void ColumnsChanged() { Arrange(); }
    void SetSortMark(int column);

    int InsertRow(int index, void* row);
    void RemoveRow(int index);
    void RemoveAllRows();
    void ClearRow(int index);
    void RemoveClearedRows();
    void Sort(int column, const Comparison& compare);

    void SetState(int index, uint32_t state, uint32_t mask);
    // Gives 0 for a missing row, so callers may ask with -1, as PressRight does.
    uint32_t State(int index) const { return Has(index) ? rows_[static_cast<size_t>(index)].state : 0; }
    int FindNext(int after, uint32_t state) const;
    int CountSelected() const { return selectedCount_; }

    Rect CellPlace(int index, int column) const;
    Cell FindCell(Point point) const;

protected:
    intptr_t OnMessage(const Message& message) override;
    void Paint(Canvas& canvas) override;
    int ContentWidth() const override { return ColumnLeft(static_cast<int>(columns_.size())); }
    int HeaderHeight() const override { return Scale(Header); }
    uint32_t StateOf(int index) const override;
    bool HasFocusedRow() const override { return Has(focused_); }

private:
    static bool IsCleared(const Row& row) { return !row.pointer; }

    int ColumnLeft(int column) const; ///< in the whole content
    int ColumnAt(int x) const;        ///< in the client area, as the next one
    int DividerAt(Point point) const; ///< the column left of it; -1: none
    bool IsInHeader(Point point) const { return point.y < HeaderHeight(); }

    void MeasureRows();
    void Apply(int index, uint32_t state);
    int BeginRange(int end);
    void SelectRange(int from, int to, bool keepOthers);
    void SelectOnly(int index) { SelectRange(index, index, false); }
    void MoveFocus(int index) { SetState(index, Focused, Focused); }

    bool PressKey(const Message& message);
    void Press(const Message& message);
    void PressRight(Point point);
    void PressHeader(const Message& message);
    void Move(Point point);
    void Release(Point point);
    void SetHotColumn(int column);

    void PaintHeader(Canvas& canvas) const;
    void PaintTitle(Canvas& canvas, int column, const Rect& place) const;

    std::vector<Column> columns_;
    int sortMark_ = -1;

    // Index of the row with the Focused bit, or -1. It has to move along when rows are inserted,
    // removed or sorted.
    int focused_ = -1;
    int anchor_ = -1; ///< where a range begins that Shift extends
    // Corrected wherever a Selected bit changes, so that CountSelected needs no pass over the
    // rows.
    int selectedCount_ = 0;

    // Where the left button went down. Move measures a drag from here, and DragBegun reports this
    // point, not the current one.
    Point pressPoint_;
    int pressedRow_ = -1;  ///< may become a drag
    int rowToSelect_ = -1; ///< alone on release: it was selected already, and a drag takes all selected ones
    int pressedColumn_ = -1;  ///< its title
    int draggedDivider_ = -1; ///< the column left of it
    int hotColumn_ = -1;      ///< the pointer is over its title
};

// Adds up the widths before the column, so the number of columns is a valid argument too and gives
// the right edge of the last one.
int View::ColumnLeft(int column) const {
    int left = 0;
    for (int i = 0; i < column; ++i)
        left += columns_[static_cast<size_t>(i)].width;
    return left;
}

// A column owns its left edge but not its right one. With widths 100, 0 and 50, unscrolled, x = 99
// is column 0 and x = 100 is column 2; a column without width is never hit.
int View::ColumnAt(int x) const {
    const int inContent = x + Scrolled().x;
    for (int column = 0; HasColumn(column); ++column)
        if (inContent >= ColumnLeft(column) && inContent < ColumnLeft(column + 1))
            return column;
    return -1;
}

/// The last one that fits: so a column without width can be opened again.
int View::DividerAt(Point point) const {
    const int inContent = point.x + Scrolled().x;
    // With widths 100 and 0 both dividers lie at 100, and the loop meets column 1 first. Outside
    // the header it doesn't run, which leaves -1.
    for (int column = static_cast<int>(columns_.size()) - 1; IsInHeader(point) && column >= 0; --column)
        if (std::abs(ColumnLeft(column + 1) - inContent) <= Scale(DividerReach))
            return column;
    return -1;
}

void View::SetSortMark(int column) {
    sortMark_ = column;
    Repaint();
}

int View::InsertRow(int index, void* row) {
    index = std::clamp(index, 0, CountRows());
    rows_.insert(rows_.begin() + index, {row, 0});
    // A true comparison counts as 1, so focus and anchor move down with their rows when the new
    // one comes at or before them. An index of -1 stays, because the new row's index is at least
    // 0.
    focused_ += focused_ >= index;
    anchor_ += anchor_ >= index;
    Arrange();
    return index;
}

void View::RemoveRow(int index) {
    if (!Has(index))
        return;
    // Has to come before the erase, while the index still means the row that goes.
    selectedCount_ -= State(index) & Selected ? 1 : 0;
    rows_.erase(rows_.begin() + index);
    // CountRows is already one less here. If the focused row was removed, the index stays and now
    // means the next row; if there is none, it steps back. With 5 rows and the focus on 4,
    // removing row 4 leaves the focus on 3, and removing an only row gives -1.
    focused_ -= focused_ > index || focused_ == CountRows();
    anchor_ -= anchor_ > index || anchor_ == CountRows();
    // The row that inherits the focus doesn't have the bit yet, and Sort finds the focus by it.
    if (Has(focused_))
        rows_[static_cast<size_t>(focused_)].state |= Focused;
    Arrange();
}

void View::ClearRow(int index) {
    if (!Has(index))
        return;
    selectedCount_ -= State(index) & Selected ? 1 : 0;
    Row& row = rows_[static_cast<size_t>(index)];
    // The row keeps its place, so other indexes stay valid while many rows are cleared. Its
    // Focused bit stays as well, because focused_ still points here until RemoveClearedRows.
    row = {nullptr, row.state & Focused};
}

void View::RemoveClearedRows() {
    // Takes off the cleared rows before the index. With the rows A, cleared, cleared, D and the
    // focus on 2 it gives 1, the later place of D: the focus on a cleared row goes to the next one
    // that stays. -1 remains -1.
    const auto moved = [&](int index) {
        const auto end = rows_.begin() + std::max(index, 0);
        return index - static_cast<int>(std::count_if(rows_.begin(), end, IsCleared));
    };
    // Both are worked out before the erase, while the cleared rows can still be counted.
    focused_ = moved(focused_);
    anchor_ = moved(anchor_);
    std::erase_if(rows_, IsCleared);
    // When no row stays behind a cleared one, its index is now one past the end. In an empty list
    // this gives -1.
    focused_ = std::min(focused_, CountRows() - 1);
    anchor_ = std::min(anchor_, CountRows() - 1);
    if (Has(focused_))
        rows_[static_cast<size_t>(focused_)].state |= Focused;
    Arrange();
}

void View::RemoveAllRows() {
    rows_.clear();
    focused_ = anchor_ = -1;
    selectedCount_ = 0;
    Arrange();
}

void View::Sort(int column, const Comparison& compare) {
    std::ranges::stable_sort(rows_, [&](const Row& first, const Row& second) {
        return compare(first.pointer, second.pointer, column) < 0;
    });
    // Rows were moved with their states, so the focused one is found again by its bit. The anchor
    // has no bit and joins the focus.
    focused_ = anchor_ = FindNext(-1, Focused);
    Repaint();
}

// The search starts behind `after`, so each answer can be passed back in to get the next one. A
// state of 0 matches every row.
int View::FindNext(int after, uint32_t state) const {
    for (int index = std::max(after, -1) + 1; Has(index); ++index)
        if ((State(index) & state) == state)
            return index;
    return -1;
}

/// Whoever is told may change the rows.
void View::Apply(int index, uint32_t state) {
    // An unchanged state ends here, so selecting what is selected already sends no notice.
    if (!Has(index) || State(index) == state)
        return;
    Row& row = rows_[static_cast<size_t>(index)];
    Change change{index, row.pointer, row.state, state};
    row.state = state;
    // Selected is 1, so the difference of the two bits is 1, 0 or -1.
    selectedCount_ += static_cast<int>(state & Selected) - static_cast<int>(change.before & Selected);
    if (state & Focused)
        focused_ = index;
    else if (focused_ == index)
        focused_ = -1;
    RedrawRow(index);
    Message details;
    details.pointer = &change;
    // Comes last, when row, count and focus agree. The reference to the row must not be used after
    // it.
    Notify(Notice::SelectionChanged, std::move(details));
}

// Replaces the bits in the mask and leaves the others: a row with both bits, given state 0 and
// mask Selected, keeps Focused. Passing ~State(row) with that mask flips the selection.
void View::SetState(int index, uint32_t state, uint32_t mask) {
    const bool hadFocusedRow = HasFocusedRow();
    const auto next = [&](int row) { return (State(row) & ~mask) | (state & mask); };
    // The old row gives up the focus before the new one gets it. An index without a row leaves the
    // focus where it is.
    if (state & mask & Focused && focused_ != index && Has(index))
        Apply(focused_, State(focused_) & ~Focused);
    if (index >= 0)
        Apply(index, next(index));
    // Has is asked anew in each round, because Apply notifies and the number of rows may change.
    for (int row = 0; index < 0 && Has(row); ++row)
        Apply(row, next(row));
    if (HasFocusedRow() != hadFocusedRow)
        Repaint(); // The list's own mark comes or goes.
}

/// Gives where the range begins that Shift extends to the row. The first one begins where the focus is.
int View::BeginRange(int end) {
    // Once set, the anchor stays while ranges are extended. With the focus on 3, Shift and row 7
    // select 3 to 7; Shift and row 1 then select 1 to 3.
    if (!Has(anchor_))
        anchor_ = Has(focused_) ? focused_ : end;
    return anchor_;
}

// The ends may come in either order. If both are -1 no row is inside, so SelectOnly(-1) clears the
// selection.
void View::SelectRange(int from, int to, bool keepOthers) {
    const auto [first, last] = std::minmax(from, to);
    for (int row = 0; Has(row); ++row) {
        const bool isInside = row >= first && row <= last;
        if (isInside || !keepOthers)
            Apply(row, isInside ? State(row) | Selected : State(row) & ~Selected);
    }
}

Rect View::CellPlace(int index, int column) const {
    if (!HasColumn(column))
        return {};
    const Rect row = RowPlace(index);
    return {row.left + ColumnLeft(column), row.top, row.left + ColumnLeft(column + 1), row.bottom};
}

Cell View::FindCell(Point point) const {
    const int row = RowAt(point);
    return row < 0 ? Cell{} : Cell{row, ColumnAt(point.x)};
}

uint32_t View::StateOf(int index) const {
    uint32_t state = State(index) & Selected ? RowSelected : 0u;
    // The list must have the keyboard focus too; focused_ itself stays when that is lost.
    if (index == focused_ && HasFocus())
        state |= RowFocused;
    return state;
}

// The parent's answer is the row height. It is asked for at creation and again after a change of
// font or DPI, as the height may depend on both.
void View::MeasureRows() {
    Message question;
    question.code = ControlCode::MeasureRow;
    question.sender = Window();
    SetRowHeight(static_cast<int>(Windows::Send(Windows::GetParent(Window()), std::move(question))));
}

intptr_t View::OnMessage(const Message& message) {
    switch (message.code) {
    case Code::Create:
        MeasureRows();
        return 0;
    case Code::FontChanged:
    case Code::DpiChangedBeforeParent:
        MeasureRows();
        break;
    case Code::KeyDown:
        if (PressKey(message))
            return 0;
        break;
    case Code::LeftDown:
    case Code::LeftDoubleClick:
        // Control's handler runs before the list's own, and the return keeps RowList's from seeing
        // the press.
        Control::OnMessage(message);
        IsInHeader(message.point) ? PressHeader(message) : Press(message);
        return 0;
    case Code::RightDown:
        PressRight(message.point);
        break;
    case Code::PointerMoved:
        Control::OnMessage(message);
        Move(message.point);
        return 0;
    case Code::LeftUp:
        Control::OnMessage(message);
        Release(message.point);
        return 0;
    case Code::CaptureLost:
        // Nothing of the press may remain for a later move or release to act on.
        pressedRow_ = rowToSelect_ = pressedColumn_ = draggedDivider_ = -1;
        break;
    case Code::PointerLeft:
        SetHotColumn(-1);
        break;
    case Code::CursorWanted:
        // While a divider is dragged the cursor stays, even when the pointer has left the header.
        if (draggedDivider_ >= 0 || DividerAt(Windows::ToClient(Window(), Windows::GetPointer())) >= 0) {
            Windows::SetCursor({Windows::Cursor::Kind::SizeHorizontal, nullptr});
            return 1;
        }
        break;
    default:
        break;
    }
    return RowList::OnMessage(message);
}

// True when the key is used up; otherwise OnMessage passes it on to RowList.
bool View::PressKey(const Message& message) {
    const bool ctrl = message.modifiers & Windows::ModifierCtrl;
    const bool shift = message.modifiers & Windows::ModifierShift;
    if (message.key == Key::Space) {
        if (Has(focused_)) {
            // Ctrl flips the row. Without it the row is added, and the others keep their state.
            SetState(focused_, ctrl ? ~State(focused_) : Selected, Selected);
            anchor_ = focused_;
        }
        return true;
    }
    const int target = FindTarget(message.key, focused_);
    // A negative target hands the key on. One that is past the rows uses it up without effect.
    if (!Has(target))
        return target >= 0;
    // Has to come before MoveFocus: BeginRange may take the focused row as the anchor, and that
    // must still be the old one. Ctrl alone moves only the focus.
    if (shift)
        SelectRange(BeginRange(target), target, ctrl);
    else if (!ctrl)
        SelectOnly(target);
    MoveFocus(target);
    if (!shift)
        anchor_ = target;
    ShowRow(target);
    return true;
}

void View::Press(const Message& message) {
    const bool ctrl = message.modifiers & Windows::ModifierCtrl;
    const bool shift = message.modifiers & Windows::ModifierShift;
    const int row = RowAt(message.point);
    pressPoint_ = message.point;
    pressedRow_ = row;
    rowToSelect_ = -1;
    if (row < 0) {
        // A press where there is no row clears the selection, unless Ctrl or Shift is held.
        if (!ctrl && !shift)
            SetState(-1, 0, Selected);
    } else if (shift) {
        SelectRange(BeginRange(row), row, ctrl);
    } else if (ctrl) {
        SetState(row, ~State(row), Selected);
    } else if (State(row) & Selected) {
        // Selecting it alone now would drop the others before a drag could take them, so Release
        // does it if no drag comes first.
        rowToSelect_ = row;
    } else {
        SelectOnly(row);
    }
    if (row >= 0) {
        MoveFocus(row);
        if (!shift)
            anchor_ = row;
        ShowRow(row);
    }
    if (message.code == Code::LeftDoubleClick) {
        pressedRow_ = rowToSelect_ = -1;
        Windows::ReleaseCapture(); // an editor may open now, and get the release
        Message details;
        details.point = message.point;
        Notify(Notice::DoubleClicked, std::move(details));
    }
}

/// What the menu will be about.
void View::PressRight(Point point) {
    Windows::SetFocus(Window());
    const int row = RowAt(point);
    // On a selected row the whole selection stays. Where there is no row, State gives 0 and
    // SelectOnly(-1) clears it.
    if (IsInHeader(point) || State(row) & Selected)
        return;
    SelectOnly(row);
    if (row >= 0) {
        MoveFocus(row);
        anchor_ = row;
    }
}

void View::PressHeader(const Message& message) {
    const int divider = DividerAt(message.point);
    pressPoint_ = message.point;
    // Goes to the list's own window, not through Notify. The early return keeps this second press
    // from starting a drag; on a title a double click counts as a press.
    if (divider >= 0 && message.code == Code::LeftDoubleClick) {
        Message details;
        details.code = ControlCode::DividerDoubleClicked;
        details.value = divider;
        Windows::Send(Window(), std::move(details));
        return;
    }
    draggedDivider_ = divider;
    pressedColumn_ = divider < 0 ? ColumnAt(message.point.x) : -1;
    Repaint();
}

void View::Move(Point point) {
    if (draggedDivider_ >= 0 && HasColumn(draggedDivider_)) {
        // From the column's left edge to the pointer, both in the content: with the column at 100,
        // scrolled by 30 and the pointer at 120, the width is 50. Dragging stops at the narrowest
        // width, while SetColumnWidth also allows 0.
        const int width = point.x + Scrolled().x - ColumnLeft(draggedDivider_);
        columns_[static_cast<size_t>(draggedDivider_)].width = std::max(width, Scale(NarrowestColumn));
        Arrange();
        return;
    }
    SetHotColumn(IsInHeader(point) && Client().Contains(point) ? ColumnAt(point.x) : -1);
    if (pressedRow_ >= 0 && Windows::IsDrag(pressPoint_, point)) {
        Message details;
        // Taken out of the field before the capture goes and the parent is told, so one press
        // begins at most one drag.
        details.value = std::exchange(pressedRow_, -1);
        details.point = pressPoint_;
        rowToSelect_ = -1;
        Windows::ReleaseCapture();
        Notify(Notice::DragBegun, std::move(details));
    }
}

void View::Release(Point point) {
    pressedRow_ = draggedDivider_ = -1;
    const int column = std::exchange(pressedColumn_, -1);
    if (const int row = std::exchange(rowToSelect_, -1); row >= 0)
        SelectOnly(row);
    // A click counts only if the release is over the title that was pressed; moving off it
    // cancels.
    if (column >= 0 && IsInHeader(point) && ColumnAt(point.x) == column) {
        Message details;
        details.value = column;
        Notify(Notice::ColumnClicked, std::move(details));
    }
}

void View::SetHotColumn(int column) {
    // Runs with each move of the pointer, so it redraws only on a change, and then only the
    // header.
    if (std::exchange(hotColumn_, column) != column)
        Windows::Invalidate(Window(), {0, 0, Client().right, HeaderHeight()});
}

void View::Paint(Canvas& canvas) {
    // The rows come first, so that the header covers those scrolled partly beneath it.
    RowList::Paint(canvas);
    PaintHeader(canvas);
}

void View::PaintHeader(Canvas& canvas) const {
    const int height = HeaderHeight();
    const int line = Theme::LineWidth(canvas.Dpi());
    canvas.Fill({0, 0, Client().right, height}, Theme::DisabledFace);
    for (int column = 0; HasColumn(column); ++column) {
        const int left = ColumnLeft(column) - Scrolled().x;
        PaintTitle(canvas, column,
                   {left, 0, left + columns_[static_cast<size_t>(column)].width, height - line});
    }
    canvas.Line({0, height - line}, {Client().right, height - line}, Theme::Line);
}

void View::PaintTitle(Canvas& canvas, int column, const Rect& place) const {
    if (place.IsEmpty())
        return;
    const int line = Theme::LineWidth(canvas.Dpi());
    // The pressed face shows only while the pointer is over the title that was pressed.
    if (column == hotColumn_)
        canvas.Fill(place, column == pressedColumn_ ? Theme::Pressed : Theme::Hover);
    const int margin = Scale(TitleMargin);
    Rect text{place.left + margin, place.top, place.right - margin, place.bottom};
    if (column == sortMark_) {
        const int side = Scale(MarkSide);
        // Unscaled, in a place that ends at 100, the text would end at 95. The mark takes 86 to
        // 95, and after the gap the text ends at 84.
        text.right -= side;
        canvas.Draw(Drawing::Mark::ArrowUp,
                    Rect::At({text.right, place.top + (place.Height() - side) / 2}, {side, side}),
                    Theme::GreyText);
        text.right -= margin / 2;
    }
    canvas.SetTextColor(Theme::GreyText);
    canvas.Text(columns_[static_cast<size_t>(column)].title, text,
                Drawing::TextOneLine | Drawing::TextMiddle | Drawing::TextEllipsis);
    canvas.Line({place.right - line, place.top}, {place.right - line, place.bottom}, Theme::Line);
}

} // namespace

Handle Create(Handle parent, uint32_t id) {
    Windows::WindowRequest request;
    request.border = true;
    request.scrollUpright = true;
    request.scrollLevel = true;
    return Control::Create(std::make_shared<View>(), parent, id, std::move(request));
}

int AddColumn(Handle list, std::string title, int width) {
    return With<View>(list, -1, [&](View& view) {
        // A negative width becomes 0, because ColumnAt needs edges that never run backwards.
        view.Columns().push_back({std::move(title), std::max(width, 0)});
        view.ColumnsChanged();
        return static_cast<int>(view.Columns().size()) - 1;
    });
}

void RemoveLastColumn(Handle list) {
    Do<View>(list, [](View& view) {
        if (view.Columns().size() > 1) {
            view.Columns().pop_back();
            view.ColumnsChanged();
        }
    });
}

int CountColumns(Handle list) {
    return With<View>(list, 0, [](View& view) { return static_cast<int>(view.Columns().size()); });
}

void SetColumnTitle(Handle list, int column, std::string title) {
    Do<View>(list, [&](View& view) {
        if (view.HasColumn(column)) {
            view.Columns()[static_cast<size_t>(column)].title = std::move(title);
            view.ColumnsChanged();
        }
    });
}

void SetColumnWidth(Handle list, int column, int width) {
    Do<View>(list, [&](View& view) {
        if (view.HasColumn(column)) {
            // A width of 0 hides the column, but DividerAt still finds its divider.
            view.Columns()[static_cast<size_t>(column)].width = std::max(width, 0);
            view.ColumnsChanged();
        }
    });
}

int GetColumnWidth(Handle list, int column) {
    return With<View>(list, 0, [&](View& view) {
        return view.HasColumn(column) ? view.Columns()[static_cast<size_t>(column)].width : 0;
    });
}

void SetSortMark(Handle list, int column) {
    Do<View>(list, &View::SetSortMark, column);
}

int InsertRow(Handle list, int index, void* row) {
    return With<View>(list, -1, &View::InsertRow, index, row);
}

void RemoveRow(Handle list, int index) {
    Do<View>(list, &View::RemoveRow, index);
}

void RemoveAllRows(Handle list) {
    Do<View>(list, &View::RemoveAllRows);
}

void ClearRow(Handle list, int index) {
    Do<View>(list, &View::ClearRow, index);
}

void RemoveClearedRows(Handle list) {
    Do<View>(list, &View::RemoveClearedRows);
}

int CountRows(Handle list) {
    return With<View>(list, 0, &View::CountRows);
}

void* GetRow(Handle list, int index) {
    return With<View>(list, nullptr, &View::GetRow, index);
}

void RedrawRow(Handle list, int index) {
    Do<View>(list, &View::RedrawRow, index);
}

void SetPainting(Handle list, bool painting) {
    Do<View>(list, &View::SetPainting, painting);
}

// Leaves the arrow in the header alone; SetSortMark is a separate call.
void Sort(Handle list, int column, const Comparison& compare) {
    Do<View>(list, &View::Sort, column, compare);
}

void SetState(Handle list, int index, uint32_t state, uint32_t mask) {
    Do<View>(list, &View::SetState, index, state, mask);
}

uint32_t GetState(Handle list, int index) {
    return With<View>(list, 0u, &View::State, index);
}

int FindNext(Handle list, int after, uint32_t state) {
    return With<View>(list, -1, &View::FindNext, after, state);
}

int CountSelected(Handle list) {
    return With<View>(list, 0, &View::CountSelected);
}

Rect GetRowPlace(Handle list, int index) {
    return With<View>(list, Rect{}, &View::RowPlace, index);
}

Rect GetCellPlace(Handle list, int index, int column) {
    return With<View>(list, Rect{}, &View::CellPlace, index, column);
}

Cell FindCell(Handle list, Point point) {
    return With<View>(list, Cell{}, &View::FindCell, point);
}

void ScrollToRow(Handle list, int index) {
    Do<View>(list, &View::ShowRow, index);
}

void Scroll(Handle list, Point by) {
    Do<View>(list, &View::Scroll, by);
}

} // namespace Platform::Controls::ListView
