#pragma once

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

/// Clicks reach the parent as `OnCommand` with the button's id. Enter presses the one with id 1, Escape the
/// one with id 2.
class PushButton : public SubClassWindow {
public:
    static PushButton* Create(const WindowHandle& parent, const Types::String& caption, uint32_t id);

    Vector2i GetPreferredSize() const; ///< for 96 DPI
};

} // namespace Core::Windows::Controls
