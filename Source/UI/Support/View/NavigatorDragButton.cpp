/*
 * Compares the button's pressed state before and after the base class has handled an event, and
 * reports the difference to the handler as the begin, the steps and the end of a drag.
 */
#include "UI/Support/View/NavigatorDragButton.h"

namespace UI::Support {

bool NavigatorDragButton::OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) {
    const bool wasPressed = IsPressed();
    const bool isTaken = NavigatorButton::OnMouse(kind, point, wheel, modifiers);
    const Vector2i way{point.x - lastPoint_.x, point.y - lastPoint_.y};
    // Kept for each event, pressed or not, so the first step of a drag is measured from the press.
    lastPoint_ = point;
    if (IsPressed() && !wasPressed)
        handler_.OnDragBegun(*this, modifiers);
    else if (IsPressed() && kind == MouseKind::Move)
        handler_.OnDragged(*this, way, modifiers);
    else if (wasPressed && !IsPressed())
        handler_.OnDragEnded(*this);
    return isTaken;
}

void NavigatorDragButton::OnMouseLost() {
    const bool wasPressed = IsPressed();
    NavigatorButton::OnMouseLost();
    // A lost mouse ends the drag as a release does.
    if (wasPressed)
        handler_.OnDragEnded(*this);
}

} // namespace UI::Support
