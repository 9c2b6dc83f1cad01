/*
 * Turns mouse messages into calls on the navigator handler. A button press starts one action,
 * moves feed it, and End finishes it when a button is released. While one action runs, further
 * presses are ignored, so a second drag cannot begin before the first has ended. The wheel stands
 * apart from this and zooms during a drag too.
 */
#include "UI/Windows/MouseNavigation.h"

#include "Platform/Windows/Display.h"

#include <cstdlib>

namespace UI::Windows {

using Support::NavigationType;
using Support::SelectionMode;
using Support::SelectionShape;

void MouseNavigation::HandleMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) {
    constexpr float PixelsPerNotch = 40; // The wheel counts half notches.
    const auto begin = [&](Action action) {
        if (action_ != Action::None)
            return false;
        action_ = action;
        start_ = previous_ = point;
        return true;
    };
    switch (kind) {
    case MouseKind::LeftDown:
        begin(Action::Select);
        break;
    case MouseKind::LeftDoubleClick:
        begin(Action::SelectDeeper);
        break;
    case MouseKind::MiddleDown:
        if (begin(Action::Navigate))
            handler_.BeginNavigation(false);
        break;
    case MouseKind::RightDown:
        // The handler may refuse to point, so it is asked before the action is taken. A running
        // action is tested first, or BeginPoint would be called with no EndPoint to follow.
        if (action_ == Action::None && handler_.BeginPoint()) {
            begin(Action::Point);
            handler_.Point(point);
        }
        break;
    case MouseKind::Move:
        if (action_ == Action::Navigate)
            handler_.Navigate(modifiers & Platform::Windows::ModifierShift ? NavigationType::FreeFlight
                                                                           : NavigationType::Orbit,
                              {point.x - previous_.x, point.y - previous_.y}, false);
        else if (action_ == Action::Point)
            handler_.Point(point);
        previous_ = point;
        break;
    case MouseKind::Wheel:
        handler_.BeginZoom(false);
        // A wheel.y of 0.5 gives 20 pixels and -1 gives -40; the cast cuts fractions toward zero.
        handler_.ZoomAt(NavigationType::Orbit, point, static_cast<int32_t>(PixelsPerNotch * wheel.y), false);
        handler_.EndZoom(false);
        break;
    case MouseKind::LeftUp:
    case MouseKind::MiddleUp:
    case MouseKind::RightUp:
        End(point, modifiers);
        break;
    default:
        break;
    }
}

void MouseNavigation::End(Vector2i point, uint32_t modifiers) {
    constexpr int Threshold = 3;
    // Cleared before the handler is called, so that the action is already over for whatever the
    // handler sets off.
    const Action action = std::exchange(action_, Action::None);
    if (action == Action::Navigate)
        handler_.EndNavigation(false);
    else if (action == Action::Point)
        handler_.EndPoint();
    if (action != Action::Select && action != Action::SelectDeeper)
        return;
    const int width = std::abs(point.x - start_.x);
    const int height = std::abs(point.y - start_.y);
    const bool isClick = width <= Threshold && height <= Threshold;
    // A double click outranks the modifiers, and Shift outranks Ctrl.
    const SelectionMode mode = action == Action::SelectDeeper                 ? SelectionMode::DrillDown
                               : modifiers & Platform::Windows::ModifierShift ? SelectionMode::Add
                               : modifiers & Platform::Windows::ModifierCtrl  ? SelectionMode::Toggle
                                                                              : SelectionMode::Replace;
    // A movement of 3 by 3 is still a click, 4 by 0 is Wide, and 10 by 10 is High, since a tie is
    // not wider.
    const SelectionShape shape = isClick          ? SelectionShape::Point
                                 : width > height ? SelectionShape::Wide
                                                  : SelectionShape::High;
    handler_.SelectInRectangle(isClick ? point : start_, point, mode, shape, false);
}

} // namespace UI::Windows
