#pragma once

#include "Core/Windows/Window.h"
#include "UI/Support/View/NavigatorHandler.h"

namespace UI::Windows {

/// Lets the mouse alone move the camera, select, and point lamps: the middle button and the wheel, the left
/// button, the right button.
class MouseNavigation {
public:
    using MouseKind = Core::Windows::Window::MouseKind;
    using Vector2i = Core::Windows::Vector2i;
    using Vector2f = Core::Windows::Vector2f;

    explicit MouseNavigation(Support::NavigatorHandler& handler) : handler_(handler) {}

    void HandleMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers);

private:
    enum class Action { None, Navigate, Select, SelectDeeper, Point };

    void End(Vector2i point, uint32_t modifiers);

    Support::NavigatorHandler& handler_;
    Action action_ = Action::None;
    Vector2i start_;
    Vector2i previous_;
};

} // namespace UI::Windows
