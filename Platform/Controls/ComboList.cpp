/*
 * Builds the popup window of an open combo box, sized to its items and placed at the field, and
 * paints the rows in it. The constructor measures, places, creates and shows; the destructor
 * destroys the window. Scrolling is kept as a pixel position in the window's scroll range, and
 * painting, hit testing and bringing a row into view all derive from it through RowPlace(). The
 * items stay with the owner, which must keep them unchanged while the list exists.
 */
#include "Platform/Controls/ComboList.h"

#include "Platform/Controls/ScrollBar.h"
#include "Platform/Drawing/Theme.h"

#include <algorithm>

namespace Platform::Controls {

namespace {

namespace Theme = Drawing::Theme;

// For 96 DPI
constexpr int MostHeight = 160;
constexpr int RowPadding = 4;
constexpr int Margin = 5; ///< as in the field, so that the texts stand in one column

} // namespace

ComboList::ComboList(Handle owner, const std::vector<std::string>& items, const Rect& field, int leastWidth)
    : owner_(owner), items_(items) {
    const int dpi = Windows::GetDpi(owner);
    const int border = Theme::LineWidth(dpi);
    Canvas canvas(dpi);
    canvas.SetFont(Windows::GetFont(owner));
    rowHeight_ = canvas.LineHeight() + Theme::Scale(RowPadding, dpi);
    int width = 0;
    for (const std::string& item : items)
        width = std::max(width, canvas.Measure(item).width);

    // An empty list still gets the height of one row.
    const int count = std::max(static_cast<int>(items.size()), 1);
    // With rows of 20 and a border of 1 at 96 DPI, (160 - 2) / 20 = 7 rows fit. Ten items then
    // need a bar, and the window is 7 * 20 + 2 = 142 high.
    const int fitting = std::max((Theme::Scale(MostHeight, dpi) - 2 * border) / rowHeight_, 1);
    const int bar = count > fitting ? Theme::Scale(ScrollBarWidth, dpi) : 0;
    width += 2 * Theme::Scale(Margin, dpi) + bar + 2 * border;
    const Rect screen = Windows::GetMonitorAt(field.Centre()).work;
    const Size size{std::min(std::max({width, leastWidth, field.Width()}), screen.Width()),
                    std::min(count, fitting) * rowHeight_ + 2 * border};
    // Opens above the field when there is too little room below: with the field from 900 to 925, a
    // height of 142 and a monitor that ends at 1000, the top is 900 - 142 = 758.
    const bool fitsBelow = field.bottom + size.height <= screen.bottom;
    // The width was limited to the monitor above, so the lower bound of the clamp can't exceed the
    // upper one.
    const Point corner{std::clamp(field.left, screen.left, screen.right - size.width),
                       fitsBelow ? field.bottom : std::max(field.top - size.height, screen.top)};

    Windows::WindowRequest request;
    request.kind = Windows::WindowRequest::Kind::Popup;
    request.parent = owner;
    request.position = corner;
    request.size = size;
    request.border = true;
    request.program = [this](Handle window, const Message& message) -> intptr_t {
        switch (message.code) {
        case Code::Paint:
            Paint(*message.canvas);
            return 0;
        case Code::Scrolled:
            Windows::Invalidate(window);
            return 0;
        default:
            return Windows::CallDefault(window, message);
        }
    };
    window_ = Windows::Create(std::move(request));
    if (bar)
        AddBar();
    Windows::Show(window_, true);
}

ComboList::~ComboList() {
    Windows::Destroy(window_);
}

void ComboList::AddBar() {
    const Size size = Windows::GetClientSize(window_);
    bar_ = CreateScrollBar(window_, true);
    Windows::SetPlace(bar_, {size.width - Theme::Scale(ScrollBarWidth, Windows::GetDpi(window_)), 0,
                             size.width, size.height});
    Windows::SetProgram(bar_, [this](Handle, const Message& message) { return OnBarMessage(message); });
    // The range counts pixels, not rows: ten rows of 20 go from 0 to 199, with the client height
    // as the page.
    Windows::SetScroll(window_, true, {0, static_cast<int>(items_.size()) * rowHeight_ - 1, size.height, 0});
}

/// Afterwards the combo box has the pointer again.
intptr_t ComboList::OnBarMessage(const Message& message) const {
    // Copied first, so that nothing of this object is needed after the default handling, even if
    // the list is gone by then.
    const Handle owner = owner_;
    const intptr_t answer = Windows::CallDefault(message.window, message);
    if (message.code == Code::LeftUp)
        Windows::SetCapture(owner);
    return answer;
}

bool ComboList::PressBar(const Message& message) {
    if (!Windows::GetPlaceOnScreen(bar_).Contains(message.screen))
        return false;
    // The message carries a point relative to the combo box; the bar needs one in its own client
    // area.
    Message moved = message;
    moved.point = Windows::ToClient(bar_, message.screen);
    Windows::Send(bar_, std::move(moved));
    return true;
}

bool ComboList::Contains(Point screen) const {
    return Windows::GetPlace(window_).Contains(screen);
}

Rect ComboList::RowPlace(int index) const {
    // At a scroll position of 50, row 3 of height 20 begins at 60 - 50 = 10; rows above the window
    // have a negative top.
    const int top = index * rowHeight_ - Windows::GetScroll(window_, true).position;
    return {0, top, Windows::GetClientSize(window_).width, top + rowHeight_};
}

int ComboList::ItemAt(Point screen) const {
    if (!Contains(screen) || Windows::GetPlaceOnScreen(bar_).Contains(screen))
        return -1;
    // Row 0 begins at minus the scroll position, so y = 30 at position 50 gives (30 + 50) / 20 =
    // 4.
    const int index = (Windows::ToClient(window_, screen).y - RowPlace(0).top) / rowHeight_;
    // Space below the last row counts as that row; without items both bounds are -1.
    return std::clamp(index, -1, static_cast<int>(items_.size()) - 1);
}

int ComboList::PageItems() const {
    return std::max(Windows::GetClientSize(window_).height / rowHeight_, 1);
}

void ComboList::Mark(int index, bool bringIntoView) {
    marked_ = index;
    Windows::Invalidate(window_);
    if (!bringIntoView || index < 0)
        return;
    const Rect place = RowPlace(index);
    const int height = Windows::GetClientSize(window_).height;
    // The least distance that shows the whole row: in a height of 140, a row from 150 to 170 gives
    // 30, one that begins at -20 gives -20, and one in full view gives 0.
    const int by = std::max(place.bottom - height, 0) + std::min(place.top, 0);
    ScrollTo(Windows::GetScroll(window_, true).position + by);
}

void ComboList::Scroll(int items) {
    ScrollTo(Windows::GetScroll(window_, true).position + items * rowHeight_);
}

void ComboList::ScrollTo(int position) {
    // Read first, so that only the position changes and the limits stay as AddBar() set them.
    Windows::ScrollRange range = Windows::GetScroll(window_, true);
    range.position = position;
    Windows::SetScroll(window_, true, range);
    Windows::Invalidate(window_);
}

void ComboList::Paint(Canvas& canvas) const {
    const Size size = Windows::GetClientSize(window_);
    canvas.Fill(Rect::At({}, size), Theme::Window);
    canvas.SetFont(Windows::GetFont(owner_));
    // The field measures its margin from the outer edge, but here the border lies outside the
    // client area, so its width is taken off.
    const int margin = Theme::Scale(Margin, canvas.Dpi()) - Theme::LineWidth(canvas.Dpi());
    for (int index = 0; index < static_cast<int>(items_.size()); ++index) {
        const Rect row = RowPlace(index);
        if (row.bottom <= 0 || row.top >= size.height)
            continue;
        canvas.SetTextColor(index == marked_ ? Theme::HighlightText : Theme::Text);
        if (index == marked_)
            canvas.Fill(row, Theme::Highlight);
        canvas.Text(items_[static_cast<size_t>(index)], {row.left + margin, row.top, row.right, row.bottom},
                    Drawing::TextOneLine | Drawing::TextMiddle);
    }
}

} // namespace Platform::Controls
