#pragma once

#include "Core/Types/Composite/Rectangle.h"
#include "Core/Types/Composite/Vector2i.h"
#include "Platform/Windows/Message.h"

#include <functional>

namespace Core::Windows {

using Platform::Windows::Message;
using Types::Composite::Rectangle;
using Types::Composite::Vector2i;

/// Names a window or control, and owns nothing. It may outlive the window: on a dead one, and on none, every
/// operation does nothing and gives 0.
///
/// Lengths are in pixels. What else a window can do, Platform/Windows/Window.h does with its `GetHandle()`:
/// capture, cursor, pointer lock, scroll bars.
class WindowHandle {
public:
    WindowHandle() = default;
    WindowHandle(Platform::Windows::Handle handle) : handle_(handle) {}
    WindowHandle(const WindowHandle&) = default;
    WindowHandle& operator=(const WindowHandle&) = default;
    virtual ~WindowHandle() = default;

    Platform::Windows::Handle GetHandle() const { return handle_; }
    bool IsNull() const { return !handle_; }
    bool Exists() const;
    friend bool operator==(const WindowHandle& a, const WindowHandle& b) { return a.handle_ == b.handle_; }

    /// With its children and the windows it owns. Another thread only asks for it.
    void Destroy() const;

    void Show(bool shown = true) const;
    bool IsShown() const; ///< with all its ancestors, and not as an icon
    void Enable(bool enabled) const;
    bool IsEnabled() const;
    void SetFocus() const;
    bool HasFocus() const; ///< the window or one of its descendants
    void BringToTop() const;
    void BringToForeground() const; ///< and makes its top-level the active window
    void Repaint() const;           ///< the whole window, soon

    /// The parent of a child, the owner of a popup; null for other top-levels.
    WindowHandle GetParent() const;
    uint32_t GetDpi() const;
    Vector2i GetClientSize() const;
    Rectangle GetRectangle() const; ///< the whole window, on the screen
    /// On the screen, or in the parent's client area.
    void Move(Vector2i position, Vector2i size) const;
    Vector2i ToScreen(Vector2i client) const;
    Vector2i ToClient(Vector2i screen) const;

    // From any thread. The main thread runs the function between two messages, calls to one window in the
    // order in which they came. It is dropped when the window is gone.

    void Post(std::function<void()> function) const;
    /// Waits until it has run. False: the window is gone.
    bool Call(const std::function<void()>& function) const;

protected:
    Platform::Windows::Handle handle_ = 0;
};

} // namespace Core::Windows
