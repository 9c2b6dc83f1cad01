#include "Platform/Controls/ScrollBar.h"

#include "Platform/Drawing/Theme.h"

#include <algorithm>

namespace Platform::Controls {

namespace {

namespace Theme = Drawing::Theme;

constexpr int ThumbWidth = 6;
constexpr int ShortestThumb = 24;

/// The thumb along the bar.
struct Thumb {
    int from = 0;
    int length = 0;
};

class ScrollBar : public Control {
public:
    explicit ScrollBar(bool upright) : upright_(upright) {}

protected:
    intptr_t OnMessage(const Message& message) override;
    void Paint(Canvas& canvas) override;

private:
    int Along(Point point) const { return upright_ ? point.y : point.x; }
    int Length() const { return upright_ ? Client().Height() : Client().Width(); }
    Thumb FindThumb() const;
    void Press(int place);
    void Drag(int place);
    void MoveTo(int64_t position);

    bool upright_;
    bool dragging_ = false;
    int grip_ = 0; ///< from the thumb's beginning to the pointer
};

/// Positions that the thumb can take, less one.
int64_t Travel(const Windows::ScrollRange& range) {
    return std::max<int64_t>(int64_t{range.maximum} - range.minimum + 1 - std::max(range.page, 1), 0);
}

Thumb ScrollBar::FindThumb() const {
    const Windows::ScrollRange range = Windows::GetScroll(Windows::Parent(Window()), upright_);
    const int64_t whole = int64_t{range.maximum} - range.minimum + 1;
    const int64_t travel = Travel(range);
    if (whole <= 0 || travel == 0) {
        return {};
    }
    Thumb thumb;
    const int64_t ideal = int64_t{Length()} * range.page / whole;
    thumb.length =
        static_cast<int>(std::min<int64_t>(std::max<int64_t>(ideal, Scale(ShortestThumb)), Length()));
    thumb.from =
        static_cast<int>((Length() - thumb.length) * (int64_t{range.position} - range.minimum) / travel);
    return thumb;
}

void ScrollBar::MoveTo(int64_t position) {
    const Handle parent = Windows::Parent(Window());
    Windows::ScrollRange range = Windows::GetScroll(parent, upright_);
    const int before = range.position;
    range.position =
        static_cast<int>(std::clamp<int64_t>(position, range.minimum, range.minimum + Travel(range)));
    if (range.position == before) {
        return;
    }
    Windows::SetScroll(parent, upright_, range);
    Message message;
    message.code = Code::Scrolled;
    message.value = range.position;
    message.notification = upright_;
    Windows::Send(parent, std::move(message));
}

/// In the channel it goes a page on.
void ScrollBar::Press(int place) {
    const Thumb thumb = FindThumb();
    const Windows::ScrollRange range = Windows::GetScroll(Windows::Parent(Window()), upright_);
    dragging_ = place >= thumb.from && place < thumb.from + thumb.length;
    grip_ = place - thumb.from;
    if (!dragging_) {
        const int64_t page = std::max(range.page, 1);
        MoveTo(range.position + (place < thumb.from ? -page : page));
    }
}

void ScrollBar::Drag(int place) {
    const Windows::ScrollRange range = Windows::GetScroll(Windows::Parent(Window()), upright_);
    const int room = Length() - FindThumb().length;
    if (room > 0) {
        const int64_t from = std::clamp(place - grip_, 0, room);
        MoveTo(range.minimum + (from * Travel(range) + room / 2) / room);
    }
}

intptr_t ScrollBar::OnMessage(const Message& message) {
    const intptr_t answer = Control::OnMessage(message);
    switch (message.code) {
    case Code::LeftDown:
    case Code::LeftDoubleClick:
        Press(Along(message.point));
        break;
    case Code::PointerMoved:
        if (dragging_) {
            Drag(Along(message.point));
        }
        break;
    case Code::LeftUp:
    case Code::CaptureLost:
        dragging_ = false;
        Repaint();
        break;
    default:
        break;
    }
    return answer;
}

void ScrollBar::Paint(Canvas& canvas) {
    canvas.Fill(Client(), Theme::DisabledFace);
    const Thumb thumb = FindThumb();
    const int width = Scale(ThumbWidth);
    const int across = ((upright_ ? Client().Width() : Client().Height()) - width) / 2;
    const Rect rect = upright_ ? Rect{across, thumb.from, across + width, thumb.from + thumb.length}
                               : Rect{thumb.from, across, thumb.from + thumb.length, across + width};
    canvas.FillRound(rect, width / 2, IsUnderPointer() || dragging_ ? Theme::GreyText : Theme::Border);
}

} // namespace

Handle CreateScrollBar(Handle parent, bool upright) {
    Windows::WindowRequest request;
    request.parent = parent;
    return Control::Create(std::make_shared<ScrollBar>(upright), std::move(request));
}

} // namespace Platform::Controls
