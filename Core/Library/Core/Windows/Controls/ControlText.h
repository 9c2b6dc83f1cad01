#pragma once

#include "Core/Types/String.h"
#include "Core/Windows/PaintContext.h"

namespace Core::Windows::Controls {

// How much room the texts of controls need in layouts, for 96 DPI.

/// On one line. The same at every DPI: measured in the font for 144.
Vector2i MeasureControlText(const Types::String& text, bool bold = false);

/// Letters stand on whole pixels, so a text may be wider at the control's own DPI than the other measure
/// says. Rounded up.
Vector2i MeasureInOwnFont(const WindowHandle& control, const Types::String& text);

/// A size in the control's pixels: the width rounded up, so that no text is cut, the height to the nearest.
Vector2i ToLayoutSize(const WindowHandle& control, Platform::Drawing::Size pixels);

} // namespace Core::Windows::Controls
