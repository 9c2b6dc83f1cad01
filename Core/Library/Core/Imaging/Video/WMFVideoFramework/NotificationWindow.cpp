/*
 * Passes notices about devices to the capture sessions by way of a window message. The listener
 * only posts; the sessions are opened in `DefaultProcedure`, when the message is handled.
 */
#include "Core/Imaging/Video/WMFVideoFramework/NotificationWindow.h"

#include "Core/Imaging/Video/WMFVideoCaptureSession.h"

namespace Core::Imaging::Video::WMFVideoFramework {

NotificationWindow* NotificationWindow::Create() {
    NotificationWindow* const window =
        Window::Create(std::make_unique<NotificationWindow>(), {}, U"", 0, 0, 0, 0, 0);
    if (!window)
        return nullptr;
    // Set up last, since it needs the handle of an existing window.
    window->notices_.emplace([handle = window->GetHandle()] {
        Windows::Message message;
        message.code = DevicesChanged;
        Platform::Windows::Post(handle, message);
    });
    return window;
}

intptr_t NotificationWindow::DefaultProcedure(const Windows::Message& message) {
    if (message.code == DevicesChanged)
        WMFVideoCaptureSession::OpenWaiting();
    return Window::DefaultProcedure(message);
}

} // namespace Core::Imaging::Video::WMFVideoFramework
