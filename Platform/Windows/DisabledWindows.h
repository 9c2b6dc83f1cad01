#pragma once

#include "Platform/Windows/Window.h"

#include <functional>
#include <vector>

namespace Platform::Windows {

/// Top-level windows that take no input as long as this lives. Those that were disabled before stay so.
class DisabledWindows {
public:
    explicit DisabledWindows(const std::function<bool(Handle)>& isMeant);
    DisabledWindows(const DisabledWindows&) = delete;
    DisabledWindows& operator=(const DisabledWindows&) = delete;
    ~DisabledWindows();

private:
    std::vector<Handle> windows_;
};

} // namespace Platform::Windows
