#pragma once

#include "Core/Types/String.h"
#include "Core/Windows/WindowHandle.h"
#include "Platform/Drawing/Canvas.h"
#include "Platform/Drawing/Theme.h"

#include <cstdint>

namespace Core::Windows {

using Platform::Drawing::Canvas;
using Platform::Drawing::Font; ///< `Font::System(dpi, bold)` is that of all windows and controls
namespace Theme = Platform::Drawing::Theme;

enum class TextAlignment : uint8_t { Left, Centred, Right };

enum class TextMode : uint8_t {
    OneLine, ///< in the middle; what is too long ends at a word, with an ellipsis
    Wrapped, ///< in lines, which stand in the middle together; the last one that fits may get an ellipsis
    Plain    ///< from the top, with its own line breaks
};

/// What a window paints with. The canvas begins at the client area's top left; outside `OnPaint` one without
/// pixels measures texts.
struct PaintContext {
    explicit PaintContext(Canvas& canvas) : canvas(canvas), dpi(static_cast<uint32_t>(canvas.Dpi())) {}

    /// In the canvas's font and colours.
    void DrawText(const Types::String& text, const Rectangle& rectangle,
                  TextAlignment alignment = TextAlignment::Left, TextMode mode = TextMode::OneLine);
    /// Stretched smoothly over the rectangle. Pixels are words 0xAARRGGBB, the top row first; null draws
    /// nothing.
    void DrawImage(const uint32_t* pixels, bool hasAlpha, Vector2i size, const Rectangle& destination);

    Canvas& canvas;
    uint32_t dpi;
    bool bottomUp = false; ///< the rows of images begin at the bottom
};

// From lengths for 96 DPI to pixels, rounded half away from zero.

Vector2i ScaleSize(Vector2i size, const WindowHandle& window);
uint32_t ScaleValue(uint32_t value, const WindowHandle& window);

Vector2i MeasureText(Canvas& canvas, const Types::String& text); ///< on one line
Vector2i MeasureWrappedText(const Types::String& text, const Font& font, float width);
/// In the window's font, at most 300 pixels wide at any DPI.
Vector2i MeasureWrappedTextForWindow(const WindowHandle& window, const Types::String& text);

// The canvas takes exclusive right and bottom edges.

Platform::Drawing::Rect ToRect(const Rectangle& rectangle); ///< empty when it is not valid
Rectangle ToRectangle(const Platform::Drawing::Rect& rect);

} // namespace Core::Windows
