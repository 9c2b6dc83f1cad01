/*
 * Works out the layout, scrolling and painting of a list whose rows share one height. The scroll
 * positions are kept in the window's scroll ranges, in pixels, not in fields, so whatever needs a
 * row's place reads them afresh. Arrange rebuilds both ranges from the content and the room, and
 * has to run after rows, widths or the size change. A new position reaches the list as
 * Code::Scrolled, on which it repaints. Painting picks the rows in view and has the parent draw
 * each of them.
 */
#include "Platform/Controls/RowList.h"

#include "Platform/Controls/ScrollBar.h"
#include "Platform/Drawing/Theme.h"

#include <algorithm>

namespace Platform::Controls {

namespace {

namespace Theme = Drawing::Theme;

constexpr int WheelRows = 3;

} // namespace

// The result stays within the ends, but only Down, PageDown and End look at count. For an empty
// list these three give -1, while Up, PageUp and Home give 0. From -1, no row, Down leads to row
// 0.
int FindRow(Key key, int from, int count, int pageRows) {
    const int last = count - 1;
    switch (key) {
    case Key::Up:
        return std::max(from - 1, 0);
    case Key::Down:
        return std::min(from + 1, last);
    case Key::PageUp:
        return std::max(from - pageRows, 0);
    case Key::PageDown:
        return std::min(from + pageRows, last);
    case Key::Home:
        return 0;
    case Key::End:
        return last;
    default:
        return -1;
    }
}

// Unless a height was set, it is measured at each call, so a new font or DPI counts at once. The
// scroll ranges follow only at the next Arrange.
int RowList::RowHeight() const {
    if (rowHeight_ > 0)
        return rowHeight_;
    Canvas canvas(Windows::GetDpi(Window()));
    canvas.SetFont(Windows::GetFont(Window()));
    return canvas.LineHeight() + 4;
}

void RowList::SetRowHeight(int height) {
    rowHeight_ = height;
    Arrange();
}

Point RowList::Scrolled() const {
    return {Windows::GetScroll(Window(), false).position, Windows::GetScroll(Window(), true).position};
}

// A row cut off at the bottom does not count: 85 pixels under the header with rows of 20 give 4.
// The minimum of 1 keeps PageUp and PageDown moving in a very low window.
int RowList::PageRows() const {
    return std::max((Client().Height() - HeaderHeight()) / RowHeight(), 1);
}

// In client coordinates, and the index is not checked: RowAt asks for row 0 even of an empty list.
// With a header of 20, rows of 18 and a scroll of 30, row 3 begins at 20 + 54 - 30 = 44.
Rect RowList::RowPlace(int index) const {
    const Point scrolled = Scrolled();
    const int height = RowHeight();
    return Rect::At({-scrolled.x, HeaderHeight() + index * height - scrolled.y}, {RowWidth(), height});
}

int RowList::RowAt(Point point) const {
    const Rect first = RowPlace(0);
    // Rows that are scrolled up lie behind the header, so a point on the header must not find
    // them.
    if (point.y < HeaderHeight() || point.x < first.left || point.x >= first.right)
        return -1;
    const int index = (point.y - first.top) / first.Height();
    return Has(index) ? index : -1;
}

void RowList::RedrawRow(int index) const {
    if (painting_ && Has(index))
        Windows::Invalidate(Window(), RowPlace(index));
}

// Switching off makes Arrange and RedrawRow do nothing, so many changes cost no redraw. Switching
// on again runs Arrange, which catches up with the ranges and the whole picture.
void RowList::SetPainting(bool painting) {
    painting_ = painting;
    Arrange();
}

/// The room is that of the whole window: the bars may be there only for each other's sake.
void RowList::Arrange() {
    if (!painting_)
        return;
    const int bar = Scale(ScrollBarWidth);
    const int edge = 2 * Theme::LineWidth(Windows::GetDpi(Window()));
    const Size whole = Windows::GetPlace(Window()).Size();
    Size room{whole.width - edge, whole.height - edge - HeaderHeight()};
    const Size content{ContentWidth(), CountRows() * RowHeight()};
    const bool isUpright = content.height > room.height;
    // Each bar takes room from the other direction. In a room of 200 by 100 with bars of 14,
    // content of 195 by 120 needs the upright bar; that leaves a width of 186, so the other bar
    // comes too. The last condition finds the reverse case and keeps the upright bar from being
    // subtracted twice.
    room.width -= isUpright ? bar : 0;
    if (content.width > room.width) {
        room.height -= bar;
        room.width -= !isUpright && content.height > room.height ? bar : 0;
    }
    // The maximum is inclusive, hence the -1: content of 500 gives 0 to 499. Empty content still
    // gives a valid range, 0 to 0 with a page of 1. The old position is handed on.
    const auto set = [&](bool upright, int length, int page) {
        Windows::SetScroll(
            Window(), upright,
            {0, std::max(length, 1) - 1, std::max(page, 1), Windows::GetScroll(Window(), upright).position});
    };
    set(true, content.height, room.height);
    set(false, content.width, room.width);
    Repaint();
}

/// Whoever scrolled: the list and its wrapper learn it the same way.
void RowList::ScrollTo(bool upright, int position) {
    Windows::ScrollRange range = Windows::GetScroll(Window(), upright);
    const int before = range.position;
    range.position = position;
    Windows::SetScroll(Window(), upright, range);
    Message message;
    message.code = Code::Scrolled;
    // Read back instead of using the argument, because the stored position is the one that counts.
    // If it did not change, no message goes out.
    message.value = Windows::GetScroll(Window(), upright).position;
    message.notification = upright;
    if (message.value != before)
        Windows::Send(Window(), std::move(message));
}

void RowList::Scroll(Point by) {
    const Point scrolled = Scrolled();
    ScrollTo(false, scrolled.x + by.x);
    ScrollTo(true, scrolled.y + by.y);
}

void RowList::ShowRow(int index) {
    if (!Has(index))
        return;
    const Rect place = RowPlace(index);
    const int bottom = Client().bottom;
    const int below = std::max(place.bottom - bottom, 0);
    Scroll({0, std::min(below, place.top - HeaderHeight())});
    if (place.top < HeaderHeight())
        Scroll({0, place.top - HeaderHeight()});
}

intptr_t RowList::OnMessage(const Message& message) {
    switch (message.code) {
    case Code::KeysWanted:
        return Windows::NeedsArrows;
    case Code::SizeChanged:
        Arrange();
        return 0;
    case Code::Scrolled:
        Repaint();
        return 0;
    case Code::Wheel: {
        const int before = Scrolled().y;
        // Multiplying before dividing lets part of a notch count: a wheel value of 40 with rows of
        // 20 scrolls by 20 pixels. Turning forward is positive and lowers the position.
        Scroll({0, -WheelRows * RowHeight() * message.wheel / 120});
        if (Scrolled().y != before)
            return 0;
        // Nothing moved, for instance at the end of the list, so the message is left to Control.
        break;
    }
    default:
        break;
    }
    return Control::OnMessage(message);
}

void RowList::Paint(Canvas& canvas) {
    const Rect client = Client();
    const int header = HeaderHeight();
    canvas.Fill(client, Theme::Window);
    canvas.Save();
    canvas.Clip({0, header, client.right, client.bottom});
    const int height = RowHeight();
    const int first = Scrolled().y / height;
    // One past the last row in view, a partly visible one included. Scrolled by 50 with rows of 20
    // and 100 pixels under the header, rows 2 to 7 are painted.
    const int end = (Scrolled().y + client.Height() - header) / height + 1;
    for (int index = first; index < end && Has(index); ++index)
        PaintRow(canvas, index);
    if (HasFocus() && !HasFocusedRow())
        canvas.FocusRectangle({0, header, client.right, client.bottom});
    canvas.Restore();
}

// The message carries the address of the canvas, which is only lent for this call. Clip and
// Restore keep the parent's drawing inside the row and its clipping away from the next one.
void RowList::PaintRow(Canvas& canvas, int index) const {
    Message message;
    message.code = ControlCode::DrawRow;
    message.sender = Window();
    message.canvas = &canvas;
    message.rect = RowPlace(index);
    message.value = index;
    message.pointer = GetRow(index);
    message.notification = StateOf(index);
    canvas.Save();
    canvas.Clip(message.rect);
    Windows::Send(Windows::GetParent(Window()), std::move(message));
    canvas.Restore();
}

} // namespace Platform::Controls
