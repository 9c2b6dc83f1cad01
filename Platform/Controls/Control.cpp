/*
 * Ties each control object to its window and gives all controls their common behaviour. Create()
 * hands the window a handler that owns the object and passes messages to the virtual OnMessage();
 * Find() gets from a handle back to the object by asking the window with FindControl. The base
 * class turns button and pointer messages into the hover and pressed states and calls Clicked()
 * for a complete click. Notices and questions about colours go to the parent as messages.
 */
#include "Platform/Controls/Control.h"

#include "Platform/Drawing/Theme.h"

namespace Platform::Controls {

Handle Control::Create(std::shared_ptr<Control> control, Handle parent, uint32_t id,
                       Windows::WindowRequest request) {
    request.parent = parent;
    request.id = id;
    request.tabStop = true;
    return Create(std::move(control), std::move(request));
}

Handle Control::Create(std::shared_ptr<Control> control, Windows::WindowRequest request) {
    request.kind = Windows::WindowRequest::Kind::Child;
    request.shown = true;
    // The captured pointer keeps the control alive as long as the window holds this handler. The
    // handle is stored before each message is handled, so it is valid even for those that arrive
    // during creation.
    request.control = [control](Handle window, const Message& message) {
        control->window_ = window;
        return control->OnMessage(message);
    };
    return Windows::Create(std::move(request));
}

Control* Control::FindAny(Handle window) {
    Message question;
    question.code = ControlCode::FindControl;
    // The answer is used as a pointer as it stands, so only windows known to be controls are
    // asked.
    return Windows::IsControl(window) ? reinterpret_cast<Control*>(Windows::CallDefault(window, question))
                                      : nullptr;
}

intptr_t Control::OnMessage(const Message& message) {
    switch (message.code) {
    case ControlCode::FindControl:
        return reinterpret_cast<intptr_t>(this);
    case Code::Paint:
        Paint(*message.canvas);
        return 0;
    case Code::LeftDown:
    case Code::LeftDoubleClick:
        held_ = true;
        // The release has to arrive here even when the pointer has left the window by then.
        Windows::SetCapture(window_);
        if (Windows::IsTabStop(window_))
            Windows::SetFocus(window_);
        Follow(message);
        return 0;
    case Code::PointerMoved:
        Follow(message);
        return 0;
    case Code::LeftUp: {
        // Worked out before held_ is cleared. Clicked() comes last, when the capture and the look
        // are settled, since its handler may do anything.
        const bool isClick = held_ && Client().Contains(message.point);
        held_ = false;
        if (Windows::GetCapture() == window_)
            Windows::ReleaseCapture();
        Follow(message);
        if (isClick)
            Clicked();
        return 0;
    }
    case Code::PointerLeft:
    case Code::CaptureLost:
        // When the pointer leaves, the press goes on, and coming back looks pressed again; losing
        // the capture ends it.
        held_ = held_ && message.code == Code::PointerLeft;
        under_ = false;
        pressed_ = false;
        Repaint();
        return 0;
    case Code::FocusGained:
    case Code::FocusLost:
    case Code::Enabled:
    case Code::TextChanged:
    case Code::FontChanged:
    case Code::SizeChanged:
    case Code::DpiChangedBeforeParent:
        Repaint();
        return 0;
    default:
        return Windows::CallWindowDefault(window_, message);
    }
}

void Control::Follow(const Message& message) {
    const bool under = Client().Contains(message.point);
    const bool pressed = held_ && under;
    if (under != under_ || pressed != pressed_) {
        under_ = under;
        pressed_ = pressed;
        Repaint();
    }
}

int Control::Scale(int length) const {
    return Drawing::Theme::Scale(length, Windows::GetDpi(window_));
}

void Control::Notify(uint32_t notification, Message message) const {
    message.code = Code::Command;
    message.sender = window_;
    message.id = Windows::GetId(window_);
    message.notification = notification;
    Windows::Send(Windows::GetParent(window_), std::move(message));
}

void Control::AskForColors(Canvas& canvas, uint32_t code) const {
    Message message;
    message.code = code;
    message.sender = window_;
    message.canvas = &canvas;
    Windows::Send(Windows::GetParent(window_), std::move(message));
}

void Control::FillFromParent(Canvas& canvas, uint32_t code) const {
    AskForColors(canvas, code);
    // The background is known only after the parent has answered.
    canvas.Fill(Client(), canvas.Background());
}

int Control::LineTop(Canvas& canvas) const {
    // In a height of 25 a line of 16 begins at (25 - 16 - 1) / 2 = 4.
    return (Client().Height() - canvas.LineHeight() - 1) / 2; // a label is a line and one pixel high
}

void Control::PaintLine(Canvas& canvas, std::string_view text, const Rect& place, uint32_t style) const {
    const int top = LineTop(canvas);
    // Saved and restored so that the clipping ends with this line of text.
    canvas.Save();
    canvas.Clip(place);
    canvas.Text(text, {place.left, top, place.right, top + canvas.LineHeight()},
                style | Drawing::TextOneLine | Drawing::TextEllipsis);
    canvas.Restore();
}

} // namespace Platform::Controls
