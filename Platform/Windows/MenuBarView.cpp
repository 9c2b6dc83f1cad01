/*
 * Lays out, paints and runs the menu bar of a window. A press on an item, or a key that TakeKey
 * wants, goes to Run, which keeps a MenuLoop going until the menu has closed and then sends the
 * choice to the parent window. Painting and the answer to BarHeight both rest on PlacesIn, so they
 * agree on where the lines break. Outside the loop hovered_ marks the item under the pointer; the
 * loop marks its item through Select.
 */
#include "Platform/Windows/MenuBarView.h"

#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/MenuLoop.h"

namespace Platform::Windows {

namespace {

namespace Theme = Drawing::Theme;

// For 96 DPI
constexpr int RowPadding = 3;
constexpr int ItemPadding = 9;

} // namespace

Handle CreateMenuBar(Handle window, std::shared_ptr<const Menu> menu) {
    WindowRequest request;
    request.parent = window;
    return Controls::Control::Create(std::make_shared<MenuBarView>(std::move(menu)), std::move(request));
}

int MenuBarView::RowHeight() const {
    return Drawing::Canvas(GetDpi(Window())).LineHeight() + 2 * Scale(RowPadding);
}

std::vector<Rect> MenuBarView::PlacesIn(int width) const {
    std::vector<Rect> places;
    Drawing::Canvas canvas(GetDpi(Window()));
    const int height = RowHeight();
    Point corner;
    for (const Menu::Item& item : GetMenu().items) {
        const int needed = canvas.Measure(item.text).width + 2 * Scale(ItemPadding);
        // The test of x keeps an item wider than the bar at the start of its line instead of
        // leaving an empty line above it. With a width of 200 and three items of 80, the third
        // would end at 240, so it starts the second line.
        if (corner.x > 0 && corner.x + needed > width)
            corner = {0, corner.y + height};
        places.push_back(Rect::At(corner, {needed, height}));
        corner.x += needed;
    }
    return places;
}

void MenuBarView::Select(int index) {
    // The loop takes the pointer's moves while it runs, so an earlier hover mark would otherwise
    // stay beside the selection.
    Hover(-1);
    MenuView::Select(index);
}

void MenuBarView::Hover(int index) {
    if (std::exchange(hovered_, index) != index)
        Repaint();
}

intptr_t MenuBarView::OnMessage(const Message& message) {
    switch (message.code) {
    case BarHeight: {
        // Measured for the width in the message, not for the present client area. Two lines of 22
        // and a border line of 1 give 45; without items the answer is 0.
        const std::vector<Rect> places = PlacesIn(message.size.width);
        return places.empty() ? 0 : places.back().bottom + Theme::LineWidth(GetDpi(Window()));
    }
    case Code::LeftDown:
    case Code::LeftDoubleClick:
    case Code::RightDown:
        if (const int item = ItemAt(message.screen); item >= 0)
            Run(item);
        return 0;
    case Code::LeftUp:
    case Code::RightUp:
        return 0;
    case Code::PointerMoved:
        Hover(ItemAt(message.screen));
        return 0;
    case Code::PointerLeft:
        Hover(-1);
        return 0;
    case Code::MenuKey:
        return TakeKey(message.key);
    default:
        return Control::OnMessage(message);
    }
}

/// False: the key means nothing here, or something is being dragged.
bool MenuBarView::TakeKey(Key key) {
    bool isOnly = false;
    const bool isWanted =
        IsLetter(key) ? FindLetter(static_cast<char32_t>(key), isOnly) >= 0 : !GetMenu().items.empty();
    if (!isWanted || isRunning_ || GetCapture())
        return false;
    // Returns only when the menu has closed, so the key's sender waits that long for its answer.
    Run(-1, key);
    return true;
}

void MenuBarView::Run(int opened, Key key) {
    if (std::exchange(isRunning_, true))
        return;
    const Handle bar = Window();
    const Handle window = GetParent(bar);
    MenuLoop loop(window, this);
    const MenuChoice choice = opened >= 0 ? loop.RunBar(opened) : loop.RunBar(key);
    isRunning_ = false;
    // An item with id 0 and a null pointer equals no choice, so choosing it sends nothing.
    if (!Exists(bar) || choice == MenuChoice{})
        return;
    Message message;
    message.code = Code::MenuChosen;
    message.sender = bar;
    message.id = choice.id;
    message.pointer = choice.pointer;
    Send(window, std::move(message));
}

void MenuBarView::Paint(Drawing::Canvas& canvas) {
    const Rect client = Client();
    const int line = Theme::LineWidth(canvas.Dpi());
    canvas.Fill(client, Theme::Window);
    canvas.Line({client.left, client.bottom - line}, {client.right, client.bottom - line}, Theme::Line);
    const std::vector<Rect> places = Places();
    for (size_t i = 0; i < places.size(); ++i) {
        // Selection goes before hover when both fall on the same item.
        const bool isSelected = static_cast<int>(i) == Selected();
        if (isSelected || static_cast<int>(i) == hovered_)
            canvas.Fill(places[i], isSelected ? Theme::Highlight : Theme::Hover);
        const Menu::Item& item = GetMenu().items[i];
        canvas.SetTextColor(!item.isEnabled ? Theme::DisabledText
                            : isSelected    ? Theme::HighlightText
                                            : Theme::Text);
        canvas.Text(item.text, places[i], Drawing::TextOneLine | Drawing::TextMiddle | Drawing::TextCentred);
    }
}

} // namespace Platform::Windows
