/*
 * Shows titles as tabs, wraps them into lines and keeps track of the current one. The layout is
 * not stored: Places measures the titles again for painting, for finding the tab under the pointer
 * and for the height, so the three agree as long as they use the same width. Clicks and keys go
 * through Choose, which notifies, while callers reach Select, which does not. The functions at the
 * end find the strip behind a handle and pass the call on.
 */
#include "Platform/Controls/Tabs.h"

#include "Platform/Drawing/Theme.h"

#include <algorithm>

namespace Platform::Controls::Tabs {

namespace {

namespace Theme = Drawing::Theme;

constexpr int RowHeight = 29;
constexpr int Padding = 12; ///< at both sides of a title
constexpr int Underline = 3;

class Strip : public Control {
public:
    int Insert(int index, std::string title);
    int Count() const { return static_cast<int>(titles_.size()); }
    void Select(int index);
    int Selection() const { return selected_; }
    int HeightFor(int width) const;

protected:
    intptr_t OnMessage(const Message& message) override;
    void Paint(Canvas& canvas) override;

private:
    std::vector<Rect> Places(int width) const;
    int TabAt(Point point) const;
    void Choose(int index); ///< as the user does
    bool PressKey(Key key);
    void SetHot(int index);

    std::vector<std::string> titles_;
    int selected_ = -1;
    int hot_ = -1; ///< under the pointer
};

int Strip::Insert(int index, std::string title) {
    if (index < 0 || index > Count())
        return -1;
    titles_.insert(titles_.begin() + index, std::move(title));
    // Adds 1 if there was no current tab, which turns -1 into 0, or if the new one lands at or
    // before it. With tab 2 current, inserting at 1 makes it 3, so the same title stays current;
    // inserting at 3 leaves it at 2.
    selected_ += selected_ < 0 || selected_ >= index;
    Repaint();
    return index;
}

void Strip::Select(int index) {
    // Without tabs both limits are -1, and so is the selection. With three tabs they are 0 and 2.
    // The min keeps the lower limit from exceeding the upper one, which clamp requires.
    selected_ = std::clamp(index, std::min(Count() - 1, 0), Count() - 1);
    Repaint();
}

// The canvas serves only to measure, and needs the window's DPI and font for the widths to fit the
// painted text.
std::vector<Rect> Strip::Places(int width) const {
    Canvas canvas(Windows::GetDpi(Window()));
    canvas.SetFont(Windows::GetFont(Window()));
    std::vector<Rect> places;
    Point corner;
    for (const std::string& title : titles_) {
        const Size size{canvas.Measure(title).width + 2 * Scale(Padding), Scale(RowHeight)};
        // A tab at the beginning of a line is never moved on, so one that is wider than the strip
        // still gets a place. At a width of 200, tabs of 90, 80 and 60 put the third on a second
        // line, because 170 + 60 is too much.
        if (corner.x > 0 && corner.x + size.width > width)
            corner = {0, corner.y + size.height};
        places.push_back(Rect::At(corner, size));
        corner.x += size.width;
    }
    return places;
}

int Strip::HeightFor(int width) const {
    // An empty strip keeps the height of one line; back() needs at least one place.
    return titles_.empty() ? Scale(RowHeight) : Places(width).back().bottom;
}

int Strip::TabAt(Point point) const {
    const std::vector<Rect> places = Places(Client().Width());
    const auto found = std::ranges::find_if(places, [&](const Rect& place) { return place.Contains(point); });
    return found == places.end() ? -1 : static_cast<int>(found - places.begin());
}

// Callers may pass an index beyond the ends: -1 from a click beside the tabs, or one step past the
// last tab from a key. It has to be dropped here, since Select would clamp it to a real tab and
// the parent would be notified.
void Strip::Choose(int index) {
    if (index >= 0 && index < Count() && index != selected_) {
        Select(index);
        Notify(Notice::SelectionChanged);
    }
}

bool Strip::PressKey(Key key) {
    switch (key) {
    case Key::Left:
    case Key::Up:
        Choose(selected_ - 1);
        // The key counts as handled even if the selection is already at the end, so it does not go
        // on to Control.
        return true;
    case Key::Right:
    case Key::Down:
        Choose(selected_ + 1);
        return true;
    case Key::Home:
        Choose(0);
        return true;
    case Key::End:
        Choose(Count() - 1);
        return true;
    default:
        return false;
    }
}

void Strip::SetHot(int index) {
    // The pointer moves far more often than it changes tabs, so only a change repaints.
    if (std::exchange(hot_, index) != index)
        Repaint();
}

intptr_t Strip::OnMessage(const Message& message) {
    switch (message.code) {
    case Code::KeysWanted:
        return Windows::NeedsArrows;
    case Code::KeyDown:
        if (PressKey(message.key))
            return 0;
        break;
    case Code::LeftDown:
    case Code::LeftDoubleClick:
        // Control handles the press before the parent can hear of a new selection. Returning 0
        // then keeps it from getting the same message twice.
        Control::OnMessage(message);
        Choose(TabAt(message.point));
        return 0;
    case Code::PointerMoved:
        SetHot(TabAt(message.point));
        break;
    case Code::PointerLeft:
        SetHot(-1);
        break;
    default:
        break;
    }
    return Control::OnMessage(message);
}

void Strip::Paint(Canvas& canvas) {
    FillFromParent(canvas, Code::LabelColors);
    const std::vector<Rect> places = Places(Client().Width());
    const int line = Theme::LineWidth(canvas.Dpi());
    const int underline = Scale(Underline);
    for (size_t i = 0; i < places.size(); ++i) {
        const Rect& place = places[i];
        const bool isCurrent = static_cast<int>(i) == selected_;
        const Color text = isCurrent || static_cast<int>(i) == hot_ ? Theme::Text : Theme::GreyText;
        // The underline's strip is left out for all tabs, so a title does not shift when its tab
        // becomes current.
        const Rect inside{place.left, place.top, place.right, place.bottom - underline};
        // Drawn over the whole width for each tab, which gives every line of tabs its rule, also
        // to the right of its last tab.
        canvas.Line({0, place.bottom - line}, {Client().right, place.bottom - line}, Theme::Border);
        canvas.SetTextColor(IsEnabled() ? text : Theme::DisabledText);
        canvas.Text(titles_[i], inside, Drawing::TextCentred | Drawing::TextMiddle | Drawing::TextOneLine);
        if (isCurrent) {
            canvas.Fill({place.left, inside.bottom, place.right, place.bottom},
                        IsEnabled() ? Theme::Highlight : Theme::DisabledText);
        }
        if (isCurrent && HasFocus())
            canvas.FocusRectangle(inside.Shrunk(Scale(3)));
    }
}

} // namespace

Handle Create(Handle parent, uint32_t id) {
    return Control::Create(std::make_shared<Strip>(), parent, id);
}

int Insert(Handle tabs, int index, std::string title) {
    return With<Strip>(tabs, -1, &Strip::Insert, index, std::move(title));
}

int Count(Handle tabs) {
    return With<Strip>(tabs, 0, &Strip::Count);
}

void Select(Handle tabs, int index) {
    Do<Strip>(tabs, &Strip::Select, index);
}

int GetSelection(Handle tabs) {
    return With<Strip>(tabs, -1, &Strip::Selection);
}

// Uses the width of the given place, not the strip's present size, so it can be asked before the
// strip is placed. One line of 29 turns 0 to 200 into 29 to 200. If the tabs are higher than the
// place, the page gets a height of 0, and without a strip it gets everything.
Rect GetPagePlace(Handle tabs, const Rect& place) {
    const auto strip = Control::Find<Strip>(tabs);
    const int height = strip ? strip->HeightFor(place.Width()) : 0;
    return {place.left, std::min(place.top + height, place.bottom), place.right, place.bottom};
}

} // namespace Platform::Controls::Tabs
