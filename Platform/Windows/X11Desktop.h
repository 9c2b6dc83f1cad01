#pragma once

#include "Platform/Windows/Display.h"
#include "Platform/Windows/X11Connection.h"

namespace Platform::Windows {

/// Monitors with their work areas; at least one. Frames grow with the DPI.
std::vector<Monitor> ReadMonitors(X11Connection& connection, int dpi);

/// The scale that the user's desktop asks programs for; 96 when it doesn't.
int ReadDpi(X11Connection& connection);

} // namespace Platform::Windows
