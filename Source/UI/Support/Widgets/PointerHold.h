#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

/// While it lives, the pointer is hidden, however far the hand moves. Afterwards it is where the button was
/// pressed.
class PointerHold {
public:
    explicit PointerHold(const GxUiWindow& widget) : PointerHold(widget, widget.GetMousePosition()) {}
    /// Or at another point of the widget.
    PointerHold(const GxUiWindow& widget, Vector2i place);
    PointerHold(const PointerHold&) = delete;
    PointerHold& operator=(const PointerHold&) = delete;
    ~PointerHold();

    /// Changes where it will be.
    void MoveBy(Vector2i way);

private:
    const Core::Windows::WindowHandle window_;
};

} // namespace UI::Support
