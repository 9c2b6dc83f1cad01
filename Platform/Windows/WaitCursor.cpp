#include "Platform/Windows/WaitCursor.h"

#include "Platform/Windows/Tree.h"
#include "Platform/Windows/Window.h"

namespace Platform::Windows {

// Others are shown with the next message, which is too late here.

WaitCursor::WaitCursor() {
    SetCursor({Cursor::Kind::Wait, nullptr});
    ShowCursor();
}

WaitCursor::~WaitCursor() {
    SetCursor({});
    ShowCursor();
    RefreshPointer(); // It may lie over something that wants another one.
}

} // namespace Platform::Windows
