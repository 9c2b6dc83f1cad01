/*
 * Shows one list of a menu in a popup window of its own. The constructor measures the items,
 * chooses a place on the monitor and creates the window, whose program paints from the menu. A
 * list too tall for its place scrolls: offset_ tells how far the rows are moved up, and a strip
 * with an arrow is kept free at each end. Places, Select, ScrollAt and painting all work from
 * Visible, the area left for the rows, and from that offset.
 */
#include "Platform/Windows/MenuPopup.h"

#include "Platform/Drawing/Theme.h"

#include <algorithm>

namespace Platform::Windows {

namespace {

namespace Theme = Drawing::Theme;
using Drawing::Canvas;
using Drawing::Mark;

// For 96 DPI
constexpr int RowPadding = 3;
constexpr int SeparatorHeight = 7;
constexpr int TickColumn = 26;
constexpr int ArrowColumn = 24;
constexpr int ColumnGap = 28;
constexpr int Padding = 2; ///< between border and rows
constexpr int MarkSide = 13;
constexpr int StripHeight = 14;
constexpr int LeastText = 60;

Rect CentreIn(const Rect& rect, int side) {
    // An odd remainder goes to the right and bottom: a side of 13 in a column of 26 leaves 6
    // before it and 7 after it.
    const Point corner{rect.left + (rect.Width() - side) / 2, rect.top + (rect.Height() - side) / 2};
    return Rect::At(corner, {side, side});
}

} // namespace

MenuPopup::MenuPopup(Handle owner, std::shared_ptr<const Menu> menu, const Rect& beside, bool isSubmenu)
    : MenuView(std::move(menu)) {
    const Rect place = ChoosePlace(beside, isSubmenu);
    // For example, rows of 500 with a border of 3 need 506; in a room of 400 the list scrolls.
    isScrolling_ = place.Height() < ContentHeight() + 2 * Border();
    WindowRequest request;
    request.kind = WindowRequest::Kind::Popup;
    request.parent = owner;
    request.position = place.Corner();
    request.size = place.Size();
    // Keeps a pointer to this object, so the popup must stay at its address while the window
    // lives. The destructor destroys the window.
    request.program = [this](Handle window, const Message& message) -> intptr_t {
        switch (message.code) {
        case Code::Erase:
            // Nothing to erase, since Paint fills the whole area itself.
            return 0;
        case Code::Paint:
            Paint(*message.canvas);
            return 0;
        default:
            return CallDefault(window, message);
        }
    };
    window_ = Create(std::move(request));
    Show(window_, true);
}

MenuPopup::~MenuPopup() {
    Destroy(window_);
}

int MenuPopup::Scale(int length) const {
    return Theme::Scale(length, GetDpi(window_));
}

int MenuPopup::RowHeight() const {
    return Canvas(GetDpi(window_)).LineHeight() + 2 * Scale(RowPadding);
}

int MenuPopup::Border() const {
    return Theme::LineWidth(GetDpi(window_)) + Scale(Padding);
}

int MenuPopup::ContentHeight() const {
    int height = 0;
    const int row = RowHeight();
    for (const Menu::Item& item : GetMenu().items)
        height += item.isSeparator ? Scale(SeparatorHeight) : row;
    return height;
}

MenuPopup::Columns MenuPopup::MeasureColumns() const {
    Canvas canvas(GetDpi(window_));
    // The text column has a least width, so short items don't make a narrow list. The keys column
    // stays 0 without keys, and ChoosePlace then leaves out its gap too.
    Columns columns{Scale(LeastText), 0};
    for (const Menu::Item& item : GetMenu().items) {
        columns.text = std::max(columns.text, canvas.Measure(item.text).width);
        columns.keys = std::max(columns.keys, canvas.Measure(item.keys).width);
    }
    return columns;
}

/// Below what it was opened from, or above it. Never over it: a click there would choose an item at once.
Rect MenuPopup::ChoosePlace(const Rect& beside, bool isSubmenu) const {
    const Columns columns = MeasureColumns();
    const int border = Border();
    const Rect screen = GetMonitorAt(beside.Corner()).work;
    // With a border of 3, text of 100 and keys of 40 at 96 DPI this is 6 + 26 + 100 + 28 + 40 + 24
    // = 224; without keys it is 156.
    const int width = 2 * border + Scale(TickColumn) + columns.text +
                      (columns.keys ? Scale(ColumnGap) + columns.keys : 0) + Scale(ArrowColumn);
    const int above = beside.top - screen.top;
    const int below = screen.bottom - beside.bottom;
    // A list from the bar gets only the larger space above or below its item, so that it needn't
    // cover it. Submenus open beside their item and may use the full height.
    const int room = isSubmenu || beside.IsEmpty() ? screen.Height() : std::max(above, below);
    const int height = std::min(ContentHeight() + 2 * border, room);
    Point corner{beside.left, beside.bottom};
    if (isSubmenu) {
        const bool fits = beside.right + width <= screen.right;
        // Goes to the left side when the right has no room. Raising it by the border puts its
        // first row level with the item it belongs to.
        corner = {fits ? beside.right : beside.left - width, beside.top - border};
    } else if (height > below && height <= above) {
        // An item from 900 to 922 on a work area from 0 to 1040 leaves 118 below, so a list of 300
        // opens at 600.
        corner.y = beside.top - height;
    }
    // The left and top edges win when the list is larger than the screen, so its beginning stays
    // in view.
    corner.x = std::max(std::min(corner.x, screen.right - width), screen.left);
    corner.y = std::max(std::min(corner.y, screen.bottom - height), screen.top);
    return Rect::At(corner, {width, height});
}

Rect MenuPopup::Visible() const {
    const Rect inner = MenuView::Visible().Shrunk(Border());
    const int strip = isScrolling_ ? Scale(StripHeight) : 0;
    return {inner.left, inner.top + strip, inner.right, inner.bottom - strip};
}

std::vector<Rect> MenuPopup::Places() const {
    std::vector<Rect> places;
    const Rect visible = Visible();
    const int row = RowHeight();
    // Rows scrolled away get places outside Visible. With rows of 22 and an offset of 44, the
    // third one stands at the top.
    int top = visible.top - offset_;
    for (const Menu::Item& item : GetMenu().items) {
        const int bottom = top + (item.isSeparator ? Scale(SeparatorHeight) : row);
        places.push_back({visible.left, top, visible.right, bottom});
        top = bottom;
    }
    return places;
}

void MenuPopup::Select(int index) {
    MenuView::Select(index);
    if (!GetItem(index) || !isScrolling_)
        return;
    const Rect place = Places()[static_cast<size_t>(index)];
    const Rect visible = Visible();
    // Scrolls just as far as the row needs to be seen whole. If the area ends at 217, a row from
    // 210 to 232 adds 15; if it begins at 17, a row from 5 to 27 takes away 12.
    offset_ += std::max(place.bottom - visible.bottom, 0) - std::max(visible.top - place.top, 0);
}

int MenuPopup::ScrollAt(Point screen) const {
    const Point point = ToClient(window_, screen);
    if (!isScrolling_ || !MenuView::Visible().Contains(point))
        return 0;
    // The strip and the border beside it count as the end of the list. The answer is 0 once
    // nothing more lies that way, which lets TakeTimer stop scrolling.
    if (point.y < Visible().top)
        return offset_ > 0 ? -1 : 0;
    return point.y >= Visible().bottom && offset_ < MostOffset() ? 1 : 0;
}

void MenuPopup::Scroll(int rows) {
    // Clamped, so the wheel's three rows may move the list by less near an end, and a repaint
    // follows only a real change.
    const int offset = std::clamp(offset_ + rows * RowHeight(), 0, MostOffset());
    if (std::exchange(offset_, offset) != offset)
        Invalidate(window_);
}

void MenuPopup::Paint(Canvas& canvas) const {
    canvas.Fill(MenuView::Visible(), Theme::Window);
    canvas.Frame(MenuView::Visible(), Theme::Border);
    canvas.Save();
    // Keeps half visible rows off the strips and the border. The strips lie outside this clip, so
    // they are painted after Restore.
    canvas.Clip(Visible());
    const std::vector<Rect> places = Places();
    for (size_t i = 0; i < places.size(); ++i)
        PaintItem(canvas, GetMenu().items[i], places[i], static_cast<int>(i) == Selected());
    canvas.Restore();
    if (isScrolling_)
        PaintStrips(canvas);
}

void MenuPopup::PaintItem(Canvas& canvas, const Menu::Item& item, const Rect& row, bool isSelected) const {
    const int text = row.left + Scale(TickColumn);
    const int end = row.right - Scale(ArrowColumn);
    if (item.isSeparator) {
        const int y = row.top + row.Height() / 2;
        canvas.Line({text, y}, {row.right - Scale(Padding), y}, Theme::Line);
        return;
    }
    if (isSelected)
        canvas.Fill(row, item.isEnabled ? Theme::Highlight : Theme::DisabledFace);
    const Drawing::Color strong = isSelected ? Theme::HighlightText : Theme::Text;
    const Drawing::Color color = item.isEnabled ? strong : Theme::DisabledText;
    // The keys are paler than the text only in an enabled row that isn't selected; elsewhere both
    // share one colour.
    const Drawing::Color weak = item.isEnabled && !isSelected ? Theme::GreyText : color;
    constexpr uint32_t Style = Drawing::TextOneLine | Drawing::TextMiddle;
    canvas.SetTextColor(color);
    canvas.Text(item.text, {text, row.top, end, row.bottom}, Style);
    canvas.SetTextColor(weak);
    // Drawn in the same rectangle as the text but from the right; the column widths and the gap in
    // ChoosePlace keep the two apart.
    canvas.Text(item.keys, {text, row.top, end, row.bottom}, Style | Drawing::TextRight);
    if (item.isChecked)
        canvas.Draw(Mark::Tick, CentreIn({row.left, row.top, text, row.bottom}, Scale(MarkSide)), color);
    if (item.submenu) {
        canvas.Draw(Mark::ArrowRight, CentreIn({end, row.top, row.right, row.bottom}, Scale(MarkSide)),
                    color);
    }
}

void MenuPopup::PaintStrips(Canvas& canvas) const {
    const Rect inner = MenuView::Visible().Shrunk(Border());
    const Rect visible = Visible();
    const int side = Scale(MarkSide);
    // Each arrow is greyed at the same limit at which ScrollAt stops answering for its strip.
    canvas.Draw(Mark::ArrowUp, CentreIn({inner.left, inner.top, inner.right, visible.top}, side),
                offset_ > 0 ? Theme::Text : Theme::DisabledText);
    canvas.Draw(Mark::ArrowDown, CentreIn({inner.left, visible.bottom, inner.right, inner.bottom}, side),
                offset_ < MostOffset() ? Theme::Text : Theme::DisabledText);
}

} // namespace Platform::Windows
