#include "Core/Windows/WindowHandle.h"

#include "Core/Windows/PaintContext.h"
#include "Platform/Windows/Window.h"

namespace Core::Windows {
namespace {

namespace Native = Platform::Windows;
using Platform::Drawing::Point;

Vector2i ToVector(Point point) {
    return {point.x, point.y};
}

/// A window that is being destroyed has lost its object, and runs no calls any more.
bool HasObject(Native::Handle window) {
    return Native::GetObject(window) != nullptr;
}

} // namespace

bool WindowHandle::Exists() const {
    return Native::Exists(handle_);
}

void WindowHandle::Destroy() const {
    Native::Destroy(handle_);
}

void WindowHandle::Show(bool shown) const {
    Native::Show(handle_, shown);
}

bool WindowHandle::IsShown() const {
    return Native::IsShown(handle_) &&
           Native::GetState(Native::GetRoot(handle_)) != Native::WindowState::Minimised;
}

void WindowHandle::Enable(bool enabled) const {
    Native::Enable(handle_, enabled);
}

bool WindowHandle::IsEnabled() const {
    return Native::IsEnabled(handle_);
}

void WindowHandle::SetFocus() const {
    if (Exists())
        Native::SetFocus(handle_);
}

bool WindowHandle::HasFocus() const {
    for (WindowHandle window = Native::GetFocus(); !window.IsNull(); window = window.GetParent())
        if (window == *this)
            return true;
    return false;
}

void WindowHandle::BringToTop() const {
    Native::BringToTop(handle_);
}

void WindowHandle::BringToForeground() const {
    Native::BringToForeground(handle_);
}

void WindowHandle::Repaint() const {
    Native::Invalidate(handle_);
}

WindowHandle WindowHandle::GetParent() const {
    return Native::GetParent(handle_);
}

uint32_t WindowHandle::GetDpi() const {
    return static_cast<uint32_t>(Native::GetDpi(handle_));
}

Vector2i WindowHandle::GetClientSize() const {
    const Platform::Drawing::Size size = Native::GetClientSize(handle_);
    return {size.width, size.height};
}

Rectangle WindowHandle::GetRectangle() const {
    return ToRectangle(Native::GetPlaceOnScreen(handle_));
}

void WindowHandle::Move(Vector2i position, Vector2i size) const {
    Native::SetPlace(handle_, Platform::Drawing::Rect::At({position.x, position.y}, {size.x, size.y}));
}

Vector2i WindowHandle::ToScreen(Vector2i client) const {
    return ToVector(Native::ToScreen(handle_, {client.x, client.y}));
}

Vector2i WindowHandle::ToClient(Vector2i screen) const {
    return ToVector(Native::ToClient(handle_, {screen.x, screen.y}));
}

void WindowHandle::Post(std::function<void()> function) const {
    Native::PostCall(handle_, [window = handle_, function = std::move(function)] {
        if (HasObject(window))
            function();
    });
}

bool WindowHandle::Call(const std::function<void()>& function) const {
    bool isRun = false;
    Native::Call(handle_, [&] {
        isRun = HasObject(handle_);
        if (isRun)
            function();
    });
    return isRun;
}

} // namespace Core::Windows
