/*
 * Keeps a scroll position in the window's own scroll bar and tells one Content about it. SetRange
 * and ScrollBy go through Apply, while a Scrolled message comes in through DefaultProcedure; both
 * ways end in OnScrolled. A new size ends in OnViewResized. The position isn't stored here but
 * read from the bar.
 */
#include "Core/Windows/Controls/ScrollWindow.h"

#include <algorithm>
#include <limits>

namespace Core::Windows::Controls {

namespace Native = Platform::Windows;

ScrollWindow* ScrollWindow::Create(const WindowHandle& parent, Orientation orientation, bool hasBorder) {
    const uint32_t bar = orientation == Orientation::Vertical ? WindowFlags::VerticalScrollBar
                                                              : WindowFlags::HorizontalScrollBar;
    return Window::Create(std::make_unique<ScrollWindow>(orientation), parent, U"",
                          hasBorder ? WindowFlags::Child | bar
                                    : WindowFlags::Child | WindowFlags::Plain | bar);
}

void ScrollWindow::SetContent(Content* content) {
    // Used at each later resize and scroll, so content that goes away before the window must be
    // taken out first.
    content_ = content;
    if (content_)
        content_->OnViewResized(GetView());
}

void ScrollWindow::SetRange(int32_t maximum, uint32_t page, ScrollPosition position) {
    // A range set before the window exists is dropped, not kept for later.
    if (!Exists())
        return;
    constexpr uint32_t Largest = std::numeric_limits<int32_t>::max();
    // The page is capped before the cast, as 3000000000 would turn negative in an int.
    Apply({0, maximum, static_cast<int>(std::min(page, Largest)),
           position == ScrollPosition::Reset ? 0 : GetPosition()});
}

void ScrollWindow::ScrollBy(int32_t delta) {
    Native::ScrollRange range = Native::GetScroll(handle_, isUpright_);
    // Added in 64 bits, so a large delta can't overflow. The clamp ignores the page: with maximum
    // 99, page 20 and position 75, a delta of 10 gives 85, which the window then cuts to 80.
    range.position = static_cast<int>(std::clamp<int64_t>(int64_t{range.position} + delta, 0, range.maximum));
    Apply(range);
}

int32_t ScrollWindow::GetPosition() const {
    return Native::GetScroll(handle_, isUpright_).position;
}

/// The window keeps the position inside the range.
void ScrollWindow::Apply(const Native::ScrollRange& range) {
    Native::SetScroll(handle_, isUpright_, range);
    // Tells the content even when the position is the same, so an OnScrolled that calls SetRange
    // or ScrollBy comes back here.
    if (content_)
        content_->OnScrolled(GetPosition());
}

Rectangle ScrollWindow::GetView() const {
    const Vector2i size = GetContentSize();
    // The edges are inclusive: a size of 200 by 100 gives right 199 and bottom 99.
    return {0, 0, size.x - 1, size.y - 1, size.x > 0 && size.y > 0};
}

void ScrollWindow::OnSize(Event&, uint32_t, uint32_t) {
    if (content_)
        content_->OnViewResized(GetView());
}

intptr_t ScrollWindow::DefaultProcedure(const Message& message) {
    if (message.code == Native::Code::Scrolled && content_)
        content_->OnScrolled(static_cast<int32_t>(message.value));
    return Window::DefaultProcedure(message);
}

} // namespace Core::Windows::Controls
