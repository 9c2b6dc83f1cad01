#pragma once

#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

/// While it lives, the pointer is hidden and stays where it is, however far the hand moves.
class PointerHold {
public:
    explicit PointerHold(const GxUiSpace& space) : window_(space.GetWindow()) {
        Platform::Windows::LockPointer(window_.GetHandle());
        Platform::Windows::HidePointer(window_.GetHandle());
    }
    PointerHold(const PointerHold&) = delete;
    PointerHold& operator=(const PointerHold&) = delete;
    ~PointerHold() {
        Platform::Windows::UnlockPointer(window_.GetHandle());
        Platform::Windows::ShowPointer(window_.GetHandle());
    }

private:
    const Core::Windows::WindowHandle window_;
};

} // namespace UI::Support
