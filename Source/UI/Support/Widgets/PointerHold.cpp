/*
 * Locks and hides the pointer for the lifetime of an object, with a place in the widget, turned
 * into screen coordinates, as the anchor that MoveBy shifts.
 */
#include "UI/Support/Widgets/PointerHold.h"

namespace UI::Support {

PointerHold::PointerHold(const GxUiWindow& widget, Vector2i place) : window_(widget.GetSpace().GetWindow()) {
    const Rectangle area = widget.GetScreenRect();
    const Vector2i screen = window_.ToScreen({area.left + place.x, area.top + place.y});
    Platform::Windows::SetAnchor(window_.GetHandle(),
                                 {screen.x, screen.y});  // The hand may be further already.
    Platform::Windows::HidePointer(window_.GetHandle()); // Some desktops hold only a hidden one.
    Platform::Windows::LockPointer(window_.GetHandle());
}

PointerHold::~PointerHold() {
    Platform::Windows::UnlockPointer(window_.GetHandle());
    Platform::Windows::ShowPointer(window_.GetHandle());
}

void PointerHold::MoveBy(Vector2i way) {
    // The anchor is read back from the lock, so ways add up: 100 moved by 5 twice becomes 110.
    const Platform::Windows::Point anchor = Platform::Windows::GetPointerLock(window_.GetHandle()).anchor;
    Platform::Windows::SetAnchor(window_.GetHandle(), {anchor.x + way.x, anchor.y + way.y});
}

} // namespace UI::Support
