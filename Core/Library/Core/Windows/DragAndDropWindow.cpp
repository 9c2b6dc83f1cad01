/*
 * Routes messages for both roles of a window. HandleDrag passes the private drag messages to the
 * virtual target methods, and while a drag that began here runs, ContinueDrag feeds it pointer,
 * key and capture messages. drag_ is set by StartDrag and cleared on release of the button, on
 * Escape or when the capture is lost, which lets the next drag begin.
 */
#include "Core/Windows/DragAndDropWindow.h"

#include "Core/Windows/DragAndDrop.h"
#include "Core/Windows/Window.h"

namespace Core::Windows {

namespace Native = Platform::Windows;
using Native::Code;

DragAndDropWindow::DragAndDropWindow() = default;
DragAndDropWindow::~DragAndDropWindow() = default;

void DragAndDropWindow::StartDrag(std::unique_ptr<DragAndDrop> drag) {
    if (drag_)
        return;
    drag_ = std::move(drag);
    // The posted call shares ownership, so the drag still exists if it ends before the call comes;
    // Track then does nothing.
    const auto started = drag_;
    started->Start(GetWindowHandle());
    // On a slow machine the hand may be over the target already, and let go without another move.
    GetWindowHandle().Post([started] { started->Track(); });
}

bool DragAndDropWindow::HandleDrag(const Message& message, intptr_t& answer) {
    switch (message.code) {
    case PrivateMessage::DragOver:
    case PrivateMessage::Drop: {
        auto& dragged = *static_cast<DragAndDrop*>(message.pointer);
        const Vector2i point{message.point.x, message.point.y};
        if (message.code == PrivateMessage::DragOver)
            answer = OnDragHover(dragged, point, message.modifiers);
        else
            OnDrop(dragged, point, message.modifiers);
        return true;
    }
    case PrivateMessage::DragLeave:
        OnDragLeave();
        return true;
    default:
        return drag_ && ContinueDrag(message);
    }
}

/// Targets may do anything meanwhile, so the drag is held here, too.
bool DragAndDropWindow::ContinueDrag(const Message& message) {
    const auto drag = drag_;
    switch (message.code) {
    case Code::PointerMoved:
    // A released key may be a modifier, which can change the target's answer without a move.
    case Code::KeyUp:
        drag->Track();
        return true;
    case Code::KeyDown:
        if (message.key == Native::Key::Escape) {
            Native::ReleaseCapture();
            drag->Cancel();
            drag_ = nullptr;
        } else if (!message.repeated) {
            drag->Track();
        }
        return true;
    // Finish releases the capture itself; Cancel doesn't, so Escape does it above.
    case Code::LeftUp:
        drag->Finish();
        drag_ = nullptr;
        return true;
    case Code::CaptureLost:
        drag->Cancel();
        drag_ = nullptr;
        return true;
    default:
        return false;
    }
}

} // namespace Core::Windows
