/*
 * Puts an object in front of a native control's own handling of messages. Attach leaves a plain
 * pointer with the control for GetControlObject, and a shared one in the control's program, which
 * keeps the object alive. Receive offers each message to a drag first, then deals with
 * destruction, focus and key bindings, and passes the rest to HandleMessage.
 */
#include "Core/Windows/SubClassWindow.h"

#include "Core/Windows/UserAction.h"
#include "Core/Windows/Window.h"

namespace Core::Windows {

namespace Native = Platform::Windows;
using Native::Code;
using Types::String;

bool SubClassWindow::Attach(std::shared_ptr<SubClassWindow> window, Native::Handle control) {
    if (!Native::Exists(control))
        return false;
    window->handle_ = control;
    Native::SetObject(control, window.get());
    Native::SetProgram(control,
                       [window](Native::Handle, const Message& message) { return window->Receive(message); });
    return true;
}

String SubClassWindow::GetText() const {
    return String::FromUtf8(Native::GetText(handle_));
}

void SubClassWindow::SetText(const String& text) {
    Native::SetText(handle_, text.ToStdString());
}

intptr_t SubClassWindow::HandleMessage(const Message& message) {
    return Native::CallDefault(handle_, message);
}

intptr_t SubClassWindow::Receive(const Message& message) {
    intptr_t answer = 0;
    if (HandleDrag(message, answer))
        return answer;
    // A copy, because handle_ is 0 by the time the control gets its Destroyed message.
    const Native::Handle control = handle_;
    switch (message.code) {
    case Code::Destroyed:
        Native::SetObject(control, nullptr);
        handle_ = 0;
        return Native::CallDefault(control, message);
    case Code::FocusGained:
    case Code::FocusLost:
        if (!IsDragging())
            NotifyAncestorsOfFocus(*this, message.code == Code::FocusGained);
        break;
    case Code::KeyDown:
        // A key that is held down runs its action once; the repeats go to the control.
        if (!message.repeated && TranslateKeyBinding(*this, message.key, message.modifiers))
            return 0;
        break;
    default:
        break;
    }
    // The code that ran for focus or keys may have destroyed the control.
    return Native::Exists(control) ? HandleMessage(message) : 0;
}

SubClassWindow* GetControlObject(const WindowHandle& control) {
    const Native::Handle handle = control.GetHandle();
    // The check has to come before the cast, which is right just for objects that Attach has set.
    return Native::IsControl(handle) ? static_cast<SubClassWindow*>(Native::GetObject(handle)) : nullptr;
}

} // namespace Core::Windows
