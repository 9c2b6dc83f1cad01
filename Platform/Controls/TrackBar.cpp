/*
 * Lets the user pick a whole number from a range by dragging a thumb, with keys or with the wheel.
 * ThumbAt turns a position into pixels and DragTo does the reverse, with the same rounding. All
 * input ends in MoveTo, which notifies the parent when the position really changed. Calls from
 * outside reach SetPosition directly and send no notice. The functions at the end find the bar
 * behind a handle.
 */
#include "Platform/Controls/TrackBar.h"

#include "Platform/Drawing/Theme.h"

#include <algorithm>

namespace Platform::Controls::TrackBar {

namespace {

namespace Theme = Drawing::Theme;

constexpr int ThumbSide = 16;
constexpr int ChannelHeight = 4;
constexpr int TickHeight = 4;
constexpr int TickGap = 2;
constexpr int MostPosition = 65535;

class Bar : public Control {
public:
    void SetRange(int minimum, int maximum);
    int Maximum() const { return maximum_; }
    void SetPosition(int position);
    int Position() const { return position_; }
    void SetTicks(bool shown);

    Rect ChannelPlace() const;
    Rect ThumbPlace() const { return ThumbAt(position_); }

protected:
    intptr_t OnMessage(const Message& message) override;
    void Paint(Canvas& canvas) override;

private:
    Rect ThumbAt(int position) const;
    bool PressKey(Key key);
    void MoveTo(int position); ///< as the user does
    void DragTo(int x);
    void PaintTicks(Canvas& canvas) const;

    // Kept by SetRange and SetPosition: 0 <= minimum_ <= position_ <= maximum_ <= MostPosition.
    int minimum_ = 0;
    int maximum_ = 100;
    int position_ = 0;
    bool ticks_ = false;
    bool dragging_ = false;
    int grip_ = 0; ///< from the thumb's left to the pointer
};

// The minimum is settled first because it is the lower limit for the maximum: 10 and 5 become 10
// to 10. The position is then set again to bring it into the new range, without a notice.
void Bar::SetRange(int minimum, int maximum) {
    minimum_ = std::clamp(minimum, 0, MostPosition);
    maximum_ = std::clamp(maximum, minimum_, MostPosition);
    SetPosition(position_);
}

void Bar::SetPosition(int position) {
    position_ = std::clamp(position, minimum_, maximum_);
    Repaint();
}

void Bar::SetTicks(bool shown) {
    ticks_ = shown;
    Repaint();
}

/// The thumb stands in the middle, or higher when the ticks below need the room.
Rect Bar::ThumbAt(int position) const {
    const Rect client = Client();
    const int side = Scale(ThumbSide);
    const int ticks = ticks_ ? Scale(TickGap) + Scale(TickHeight) : 0;
    const int64_t travel = std::max(client.Width() - side, 0);
    // At least 1, so that a range with a single position does not divide by zero.
    const int64_t steps = std::max(maximum_ - minimum_, 1);
    // Half the steps are added to round to the nearest pixel. With a travel of 150 and a range of
    // 0 to 100, position 33 lies at 49.5 and gives 50.
    const int left = static_cast<int>((travel * (position - minimum_) + steps / 2) / steps);
    // With a thumb of 16 and 6 for the ticks, a height of 30 leaves the thumb centred at 7, but a
    // height of 24 lifts it from 4 to 2. In a window too low for both, it stays at 0 and the ticks
    // are cut off.
    const int top = std::min((client.Height() - side) / 2, client.Height() - side - ticks);
    return Rect::At({left, std::max(top, 0)}, {side, side});
}

// Centred on the thumb rather than on the window, so it rises together with the thumb when ticks
// are shown.
Rect Bar::ChannelPlace() const {
    const Rect thumb = ThumbPlace();
    const int height = Scale(ChannelHeight);
    return Rect::At({0, thumb.top + (thumb.Height() - height) / 2}, {Client().Width(), height});
}

void Bar::MoveTo(int position) {
    const int before = position_;
    SetPosition(position);
    // Compared after clamping, so a key pressed at the end of the range sends nothing.
    if (position_ != before)
        Notify(Notice::Moved);
}

void Bar::DragTo(int x) {
    const int64_t travel = Client().Width() - ThumbPlace().Width();
    if (travel > 0) {
        const int64_t left = std::clamp<int64_t>(x - grip_, 0, travel);
        // The reverse of ThumbAt: pixel 50 of 150 in a range of 0 to 100 gives 33 again. The check
        // above avoids a division by zero when the bar is no wider than its thumb.
        MoveTo(static_cast<int>(minimum_ + (left * (maximum_ - minimum_) + travel / 2) / travel));
    }
}

bool Bar::PressKey(Key key) {
    // A fifth of the range, 20 for 0 to 100. The minimum of 1 keeps the page keys working in
    // ranges of fewer than five steps.
    const int page = std::max((maximum_ - minimum_) / 5, 1);
    switch (key) {
    case Key::Left:
    case Key::Down:
        // May lie outside the range; SetPosition clamps it.
        MoveTo(position_ - 1);
        return true;
    case Key::Right:
    case Key::Up:
        MoveTo(position_ + 1);
        return true;
    case Key::PageDown:
        MoveTo(position_ - page);
        return true;
    case Key::PageUp:
        MoveTo(position_ + page);
        return true;
    case Key::Home:
        MoveTo(minimum_);
        return true;
    case Key::End:
        MoveTo(maximum_);
        return true;
    default:
        return false;
    }
}

intptr_t Bar::OnMessage(const Message& message) {
    switch (message.code) {
    case Code::KeysWanted:
        return Windows::NeedsArrows;
    case Code::KeyDown:
        if (PressKey(message.key))
            return 0;
        break;
    case Code::LeftDown:
    case Code::LeftDoubleClick: {
        Control::OnMessage(message);
        const Rect thumb = ThumbPlace();
        // Only x counts, so a press above or below the thumb also takes hold of it.
        const bool isOnThumb = message.point.x >= thumb.left && message.point.x < thumb.right;
        // On the thumb, the pointer keeps its distance from the left side. Beside it, half the
        // width is used, so the DragTo below brings the thumb's centre under the pointer and the
        // drag goes on from there.
        grip_ = isOnThumb ? message.point.x - thumb.left : thumb.Width() / 2;
        dragging_ = true;
        DragTo(message.point.x);
        return 0;
    }
    case Code::PointerMoved:
        // Control gets the move first and the drag follows. Returning here keeps the message from
        // reaching Control a second time at the end.
        Control::OnMessage(message);
        if (dragging_)
            DragTo(message.point.x);
        return 0;
    case Code::LeftUp:
    // Ends the drag also when the capture goes without a release; otherwise the thumb would keep
    // following the pointer.
    case Code::CaptureLost:
        dragging_ = false;
        Repaint();
        break;
    case Code::Wheel:
        if (HasFocus()) {
            // A value of 360 moves three positions. Less than a full notch, such as 40, still
            // moves one.
            MoveTo(position_ + (message.wheel > 0 ? 1 : -1) * std::max(std::abs(message.wheel) / 120, 1));
            return 0;
        }
        // Without the focus the wheel is left to Control, so a pointer that merely passes over the
        // bar does not change the value.
        break;
    default:
        break;
    }
    return Control::OnMessage(message);
}

void Bar::Paint(Canvas& canvas) {
    FillFromParent(canvas, Code::LabelColors);
    const Rect channel = ChannelPlace();
    const Rect thumb = ThumbPlace();
    const int radius = channel.Height() / 2;
    const Color accent = IsEnabled() ? Theme::Highlight : Theme::DisabledText;
    canvas.FillRound(channel, radius, IsEnabled() ? Theme::Border : Theme::Line);
    // Ends at the thumb's centre, so that the thumb, painted later, covers the rounded end.
    canvas.FillRound({channel.left, channel.top, thumb.Centre().x, channel.bottom}, radius, accent);
    if (ticks_)
        PaintTicks(canvas);

    const int line = Theme::LineWidth(canvas.Dpi());
    // A drag keeps the pressed look while the pointer is off the thumb.
    const bool isHeld = dragging_ || IsPressed();
    const Color face = isHeld ? Theme::Pressed : IsUnderPointer() ? Theme::Hover : Theme::Window;
    canvas.FillRound(thumb, thumb.Width() / 2, IsEnabled() ? face : Theme::DisabledFace);
    const int width = HasFocus() ? Theme::FocusWidth(canvas.Dpi()) : line;
    canvas.FrameRound(thumb, thumb.Width() / 2, width,
                      !IsEnabled() ? Theme::Line
                      : HasFocus() ? Theme::Highlight
                                   : Theme::GreyText);
}

/// None where they would touch.
void Bar::PaintTicks(Canvas& canvas) const {
    const int width = Theme::LineWidth(canvas.Dpi());
    const int steps = maximum_ - minimum_;
    // Ticks need at least three line widths from one to the next. At a line of 1 and a travel of
    // 150, 20 steps leave 7 pixels and are drawn, while 100 steps leave 1 and are not. The test
    // for steps comes first because it guards the division.
    if (steps <= 0 || (Client().Width() - ThumbPlace().Width()) / steps < 3 * width)
        return;
    for (int position = minimum_; position <= maximum_; ++position) {
        // Taken from the thumb's place at that position, so a tick has the same rounding and lies
        // exactly under the thumb's centre when it stops there.
        const Rect thumb = ThumbAt(position);
        const Point corner{thumb.Centre().x - width / 2, thumb.bottom + Scale(TickGap)};
        canvas.Fill(Rect::At(corner, {width, Scale(TickHeight)}),
                    IsEnabled() ? Theme::GreyText : Theme::Line);
    }
}

} // namespace

Handle Create(Handle parent, uint32_t id) {
    return Control::Create(std::make_shared<Bar>(), parent, id);
}

void SetRange(Handle bar, int minimum, int maximum) {
    Do<Bar>(bar, &Bar::SetRange, minimum, maximum);
}

int GetMaximum(Handle bar) {
    return With<Bar>(bar, 0, &Bar::Maximum);
}

void SetPosition(Handle bar, int position) {
    Do<Bar>(bar, &Bar::SetPosition, position);
}

int GetPosition(Handle bar) {
    return With<Bar>(bar, 0, &Bar::Position);
}

void SetTicks(Handle bar, bool shown) {
    Do<Bar>(bar, &Bar::SetTicks, shown);
}

// This place and the thumb's are in the bar's own client coordinates and follow from its present
// size, so they are out of date after a resize.
Rect GetChannelPlace(Handle bar) {
    return With<Bar>(bar, Rect{}, &Bar::ChannelPlace);
}

Rect GetThumbPlace(Handle bar) {
    return With<Bar>(bar, Rect{}, &Bar::ThumbPlace);
}

} // namespace Platform::Controls::TrackBar
