/*
 * Disables the enabled top-level windows that the predicate picks, and lists them, so that the
 * destructor enables just these again.
 */
#include "Platform/Windows/DisabledWindows.h"

namespace Platform::Windows {

DisabledWindows::DisabledWindows(const std::function<bool(Handle)>& isMeant) {
    for (const Handle window : GetTopLevels()) {
        if (IsEnabledItself(window) && isMeant(window)) {
            Enable(window, false);
            windows_.push_back(window);
        }
    }
}

DisabledWindows::~DisabledWindows() {
    for (const Handle window : windows_)
        Enable(window, true);
}

} // namespace Platform::Windows
