#include "UI/Support/Widgets/PointerHold.h"

namespace UI::Support {

PointerHold::PointerHold(const GxUiWindow& widget) : window_(widget.GetSpace().GetWindow()) {
    const Rectangle place = widget.GetScreenRect();
    const Vector2i pressed = widget.GetMousePosition();
    const Vector2i screen = window_.ToScreen({place.left + pressed.x, place.top + pressed.y});
    Platform::Windows::SetAnchor(window_.GetHandle(),
                                 {screen.x, screen.y}); // The hand may be further already.
    Platform::Windows::LockPointer(window_.GetHandle());
    Platform::Windows::HidePointer(window_.GetHandle());
}

PointerHold::~PointerHold() {
    Platform::Windows::UnlockPointer(window_.GetHandle());
    Platform::Windows::ShowPointer(window_.GetHandle());
}

} // namespace UI::Support
