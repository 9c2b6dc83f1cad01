#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

/// A reading or a switch for developers.
class DebugControl : public GxUiWindow {
public:
    using GxUiWindow::GxUiWindow;

    /// Before each frame in which it is shown.
    virtual void Update() = 0;
};

} // namespace UI::Support
