#pragma once

#include "Platform/Controls/Control.h"

namespace Platform::Controls {

/// The strip along the bottom edge of a window, with a grip in its corner. The window places it.
class StatusBar : public Control {
public:
    static Handle Create(Handle parent);
    static int GetHeight(int dpi);

protected:
    void Paint(Canvas& canvas) override;
};

} // namespace Platform::Controls
