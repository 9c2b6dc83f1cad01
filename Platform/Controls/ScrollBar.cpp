/*
 * Draws a scroll bar and turns presses, drags and held buttons into new positions. The bar stores
 * no range of its own: it reads the parent's each time and writes the position back there. A press
 * either takes hold of the thumb or moves by a page and starts a timer that repeats this. Both
 * ways end in MoveTo, which stores the position and then sends the parent Code::Scrolled.
 */
#include "Platform/Controls/ScrollBar.h"

#include "Platform/Drawing/Theme.h"

#include <algorithm>

namespace Platform::Controls {

namespace {

namespace Theme = Drawing::Theme;

constexpr int ThumbWidth = 6;
constexpr int ThumbGap = 2; ///< to the ends of its way
// The gaps are added because Paint takes them off again at both ends.
constexpr int ShortestThumb = 24 + 2 * ThumbGap;

constexpr uint32_t RepeatTimer = 1; ///< pages go on while the button is held in the channel
constexpr int FirstRepeat = 300;
constexpr int NextRepeat = 60;

/// The thumb along the bar.
struct Thumb {
    // In pixels along the bar, gaps included. Both stay 0 when there is nothing to scroll.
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
    bool PageTowards(int place); ///< false: the thumb is there
    void Drag(int place);
    void MoveTo(int64_t position);

    bool upright_;
    bool dragging_ = false;
    bool goesBack_ = false; ///< the press in the channel was before the thumb
    int grip_ = 0;          ///< from the thumb's beginning to the pointer
};

/// Positions that the thumb can take, less one.
int64_t Travel(const Windows::ScrollRange& range) {
    // The maximum is inclusive: 0 to 499 with a page of 120 gives 380, the furthest position. A
    // page larger than the range gives 0. The 64 bits keep extreme ranges from overflowing.
    return std::max<int64_t>(int64_t{range.maximum} - range.minimum + 1 - std::max(range.page, 1), 0);
}

Thumb ScrollBar::FindThumb() const {
    const Windows::ScrollRange range = Windows::GetScroll(Windows::GetParent(Window()), upright_);
    const int64_t whole = int64_t{range.maximum} - range.minimum + 1;
    const int64_t travel = Travel(range);
    if (whole <= 0 || travel == 0)
        return {};
    Thumb thumb;
    // The thumb has the share of the bar that a page has of the range: 200 * 120 / 500 = 48
    // pixels. It gets no shorter than can be gripped, and no longer than the bar.
    const int64_t ideal = int64_t{Length()} * range.page / whole;
    thumb.length =
        static_cast<int>(std::min<int64_t>(std::max<int64_t>(ideal, Scale(ShortestThumb)), Length()));
    // The travel is spread over the pixels that the thumb leaves free, so that it ends exactly at
    // the bar's end even if it was lengthened. With 152 pixels free, position 190 of 380 gives 76.
    thumb.from =
        static_cast<int>((Length() - thumb.length) * (int64_t{range.position} - range.minimum) / travel);
    return thumb;
}

// Takes 64 bits so that a page added near the limit of int is clamped rather than overflowing. The
// range is stored before the message goes out, so the parent already finds the new position in it.
void ScrollBar::MoveTo(int64_t position) {
    const Handle parent = Windows::GetParent(Window());
    Windows::ScrollRange range = Windows::GetScroll(parent, upright_);
    const int before = range.position;
    range.position =
        static_cast<int>(std::clamp<int64_t>(position, range.minimum, range.minimum + Travel(range)));
    if (range.position == before)
        return;
    Windows::SetScroll(parent, upright_, range);
    Message message;
    message.code = Code::Scrolled;
    message.value = range.position;
    message.notification = upright_;
    Windows::Send(parent, std::move(message));
}

void ScrollBar::Press(int place) {
    // Must come before PageTowards, which moves the thumb.
    goesBack_ = place < FindThumb().from;
    dragging_ = !PageTowards(place);
    grip_ = place - FindThumb().from;
    if (!dragging_)
        Windows::StartTimer(Window(), RepeatTimer, FirstRepeat);
}

bool ScrollBar::PageTowards(int place) {
    const Thumb thumb = FindThumb();
    const bool isBefore = place < thumb.from;
    if (!isBefore && place < thumb.from + thumb.length)
        return false;
    const Windows::ScrollRange range = Windows::GetScroll(Windows::GetParent(Window()), upright_);
    const int64_t page = std::max(range.page, 1);
    MoveTo(range.position + (isBefore ? -page : page));
    return true;
}

// The reverse of FindThumb. Half the room is added to round to the nearest position: with a room
// of 152 and a travel of 380, pixel 77 stands for 192.5 and gives 193.
void ScrollBar::Drag(int place) {
    const Windows::ScrollRange range = Windows::GetScroll(Windows::GetParent(Window()), upright_);
    const int room = Length() - FindThumb().length;
    if (room > 0) {
        const int64_t from = std::clamp(place - grip_, 0, room);
        MoveTo(range.minimum + (from * Travel(range) + room / 2) / room);
    }
}

intptr_t ScrollBar::OnMessage(const Message& message) {
    // Control sees each message before the bar acts on it, and its answer is returned in every
    // case.
    const intptr_t answer = Control::OnMessage(message);
    switch (message.code) {
    case Code::LeftDown:
    // The second of two quick clicks arrives as a double click and has to page as well.
    case Code::LeftDoubleClick:
        Press(Along(message.point));
        break;
    case Code::PointerMoved:
        if (dragging_)
            Drag(Along(message.point));
        break;
    case Code::Timer: {
        const int place = Along(Windows::ToClient(Window(), Windows::GetPointer()));
        // The pointer is asked for anew, as it may have moved since the press. Paging goes on only
        // while the thumb is still on the same side of it as at the press; otherwise a thumb that
        // jumped past the pointer would swing to and fro.
        if ((place < FindThumb().from) == goesBack_ && PageTowards(place))
            Windows::StartTimer(Window(), RepeatTimer, NextRepeat);
        break;
    }
    case Code::LeftUp:
    // The capture can go without the button's release being seen, and the drag and the timer must
    // end then too.
    case Code::CaptureLost:
        Windows::StopTimer(Window(), RepeatTimer);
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
    const int from = thumb.from + Scale(ThumbGap);
    const int to = thumb.from + thumb.length - Scale(ThumbGap);
    const Rect rect =
        upright_ ? Rect{across, from, across + width, to} : Rect{from, across, to, across + width};
    // A drag keeps the stronger colour even when the pointer leaves the bar.
    canvas.FillRound(rect, width / 2, IsUnderPointer() || dragging_ ? Theme::GreyText : Theme::DisabledText);
}

} // namespace

Handle CreateScrollBar(Handle parent, bool upright) {
    Windows::WindowRequest request;
    request.parent = parent;
    return Control::Create(std::make_shared<ScrollBar>(upright), std::move(request));
}

} // namespace Platform::Controls
