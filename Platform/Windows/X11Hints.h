#pragma once

#include "Platform/Windows/Display.h"
#include "Platform/Windows/X11Connection.h"

namespace Platform::Windows {

/// Tells the window manager about a top-level or popup: `old` is what it was told last, null for a new
/// window.
void WriteHints(X11Connection& connection, ::Window window, const SurfaceState* old, const SurfaceState& now,
                bool isPopup);

/// Maximised, full screen or minimised, as the window manager has it.
WindowState ReadState(X11Connection& connection, ::Window window);

/// Wishes for the window's state, always on top and modal: as they stand on the window before it appears, and
/// as requests while it is there.
void WriteStates(X11Connection& connection, ::Window window, const SurfaceState& state);
void ChangeStates(X11Connection& connection, ::Window window, const SurfaceState& old,
                  const SurfaceState& now);

} // namespace Platform::Windows
