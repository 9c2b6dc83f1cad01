#pragma once

#include "Platform/Controls/Control.h"

namespace Platform::Controls {

constexpr int ScrollBarWidth = 14; ///< for 96 DPI

/// One of a window's own scroll bars; the window core makes and places them. Its range is in the parent,
/// which is told of each new position.
Handle CreateScrollBar(Handle parent, bool upright);

} // namespace Platform::Controls
