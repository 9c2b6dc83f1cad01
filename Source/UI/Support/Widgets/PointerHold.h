#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

/// While it lives, the pointer is hidden, however far the hand moves. Afterwards it is where the button was
/// pressed.
class PointerHold {
public:
    explicit PointerHold(const GxUiWindow& widget);
    PointerHold(const PointerHold&) = delete;
    PointerHold& operator=(const PointerHold&) = delete;
    ~PointerHold();

private:
    const Core::Windows::WindowHandle window_;
};

} // namespace UI::Support
