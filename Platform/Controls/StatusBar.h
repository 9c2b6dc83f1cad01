#pragma once

#include "Platform/Controls/Control.h"

namespace Platform::Controls {

/// The strip along the bottom edge of a window, with a grip in its corner that resizes the top-level. The
/// window places it.
class StatusBar : public Control {
public:
    static Handle Create(Handle parent);
    static int GetHeight(int dpi);

protected:
    intptr_t OnMessage(const Message& message) override;
    void Paint(Canvas& canvas) override;

private:
    bool dragging_ = false;
    Point grip_; ///< from the pointer to the corner of the top-level
};

} // namespace Platform::Controls
