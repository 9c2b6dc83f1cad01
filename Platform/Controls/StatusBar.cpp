/*
 * Draws the strip with its grip and resizes the top-level window while the grip is dragged. The
 * press records how far the window's corner is from the pointer, and each move puts the corner at
 * that distance again, so the window does not jump.
 */
#include "Platform/Controls/StatusBar.h"

#include "Platform/Drawing/Theme.h"

namespace Platform::Controls {

namespace Theme = Drawing::Theme;

namespace {

constexpr int GripSide = 16;

}

Handle StatusBar::Create(Handle parent) {
    Windows::WindowRequest request;
    request.parent = parent;
    return Control::Create(std::make_shared<StatusBar>(), std::move(request));
}

int StatusBar::GetHeight(int dpi) {
    return Theme::Scale(23, dpi);
}

intptr_t StatusBar::OnMessage(const Message& message) {
    const Handle top = Windows::GetRoot(Window());
    const Rect place = Windows::GetPlace(top);
    switch (message.code) {
    case Code::LeftDown:
        // Only x is tested, so the full height of the right end serves as grip.
        dragging_ = message.point.x >= Client().right - Scale(GripSide) &&
                    Windows::GetState(top) == Windows::WindowState::Normal;
        grip_ = Point{place.right, place.bottom} - message.screen;
        break;
    case Code::PointerMoved:
        if (dragging_) {
            // Screen coordinates are needed because the bar itself moves along with the edge. A
            // corner at 800 pressed from 795 gives a grip of 5, so a pointer at 815 puts it at
            // 820.
            const Point corner = message.screen + grip_;
            Windows::SetPlace(top, {place.left, place.top, corner.x, corner.y});
        }
        break;
    case Code::LeftUp:
    case Code::CaptureLost:
        dragging_ = false;
        break;
    default:
        break;
    }
    return Control::OnMessage(message);
}

/// The grip is a triangle of dots.
void StatusBar::Paint(Canvas& canvas) {
    const Rect client = Client();
    canvas.Fill(client, Theme::Face);
    canvas.Line({0, 0}, {client.right, 0}, Theme::Line);
    const int step = Scale(4);
    const int dot = Scale(2);
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column <= row; ++column) {
            const Point corner{client.right - (column + 1) * step, client.bottom - (3 - row) * step};
            canvas.Fill(Rect::At(corner, {dot, dot}), Theme::Border);
        }
    }
}

} // namespace Platform::Controls
