/*
 * Makes the native control when the window is created, fits it to the content area at each change
 * of size, and hands on focus and enabling; creation fails when MakeControl gives no control.
 */
#include "Core/Windows/Controls/ControlHost.h"

namespace Core::Windows::Controls {

bool ControlHost::OnCreate(Event&) {
    control_ = MakeControl();
    return control_.Exists();
}

void ControlHost::OnFocusChanged(Event&) {
    if (Platform::Windows::GetFocus() == handle_)
        control_.SetFocus();
}

void ControlHost::OnSize(Event&, uint32_t, uint32_t) {
    control_.Move({}, GetContentSize());
}

intptr_t ControlHost::DefaultProcedure(const Message& message) {
    if (message.code == Platform::Windows::Code::Enabled)
        control_.Enable(message.value != 0);
    return Window::DefaultProcedure(message);
}

} // namespace Core::Windows::Controls
