#pragma once

#include "Platform/Windows/Display.h"

#include <functional>

namespace Platform::Windows {

/// The screen through its X11 server, by its name or the one of the environment. Null when there is none.
///
/// `log` is told what the server refuses; that never ends the program. A lost connection does, at once.
std::unique_ptr<Display> OpenX11Display(std::function<void(std::string)> log, const std::string& name = {});

} // namespace Platform::Windows
