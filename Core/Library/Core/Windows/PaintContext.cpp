/*
 * Draws and measures texts and images on the platform's canvas, in the units that windows use.
 * Rectangles of windows include their right and bottom pixels, those of the canvas don't, and
 * ToRect and ToRectangle convert between the two. The scale functions turn lengths for 96 DPI into
 * pixels of a window.
 */
#include "Core/Windows/PaintContext.h"

#include <algorithm>
#include <vector>

namespace Core::Windows {
namespace {

using Platform::Drawing::Rect;
using Platform::Drawing::Size;
using Types::String;

constexpr int WidestText = 300;

uint32_t GetStyle(TextAlignment alignment) {
    switch (alignment) {
    case TextAlignment::Left:
        return Platform::Drawing::TextLeft;
    case TextAlignment::Centred:
        return Platform::Drawing::TextCentred;
    case TextAlignment::Right:
        return Platform::Drawing::TextRight;
    }
    return Platform::Drawing::TextLeft;
}

/// The time to wrap a word grows with the square of its length. No letter is narrower than a pixel.
String CutToRoom(const String& text, const Rect& place, int lineHeight) {
    // A place of 100 by 50 with lines of 20 keeps at most 100 * (50 / 20 + 1) = 300 characters;
    // the added line stands for the one that fits in part. The lower bound of 0 keeps a negative
    // product from becoming a huge count in the cast below. The line height must not be 0.
    const int most = std::max(place.Width() * (place.Height() / lineHeight + 1), 0);
    return text.Substring(0, std::min(text.GetLength(), static_cast<uint32_t>(most)));
}

Vector2i ToVector(Size size) {
    return {size.width, size.height};
}

} // namespace

void PaintContext::DrawText(const String& text, const Rectangle& rectangle, TextAlignment alignment,
                            TextMode mode) {
    if (text.IsNull())
        return;
    constexpr uint32_t Middle = Platform::Drawing::TextOneLine | Platform::Drawing::TextMiddle;
    Rect place = ToRect(rectangle);
    const bool isWrapped = mode == TextMode::Wrapped;
    const std::string characters =
        (isWrapped ? CutToRoom(text, place, canvas.LineHeight()) : text).ToStdString();
    const uint32_t style = GetStyle(alignment);
    if (mode == TextMode::OneLine)
        return canvas.Text(characters, place, style | Middle | Platform::Drawing::TextEllipsis);
    if (mode == TextMode::Plain)
        return canvas.Text(characters, place, style);
    // A text that is narrower than the place needs no wrapping and goes in the middle as one line.
    if (canvas.Measure(characters).width < place.Width())
        return canvas.Text(characters, place, style | Middle);
    // In a height of 50 with lines of 20, whole lines take 40. A text that wraps to 60 is held to
    // these 40, and the top moves down by (50 - 40) / 2 = 5, so no line is cut through.
    const int ofWholeLines = place.Height() - place.Height() % canvas.LineHeight();
    const int height = std::min(canvas.MeasureWrapped(characters, place.Width()).height, ofWholeLines);
    place.top += (place.Height() - height) / 2;
    canvas.Text(characters, place, style | Platform::Drawing::TextWordWrap | Platform::Drawing::TextEllipsis);
}

void PaintContext::DrawImage(const uint32_t* pixels, bool hasAlpha, Vector2i size,
                             const Rectangle& destination) {
    if (!pixels || size.x <= 0 || size.y <= 0)
        return;
    // Stands outside the branch because the picture points into it until the drawing is done.
    std::vector<uint32_t> upright;
    if (bottomUp) {
        upright.reserve(static_cast<size_t>(size.x) * static_cast<size_t>(size.y));
        for (int row = size.y - 1; row >= 0; --row) {
            // The offset is computed as ptrdiff_t, since row times width could overflow an int in
            // a large image.
            const uint32_t* const begin = pixels + ptrdiff_t{row} * size.x;
            upright.insert(upright.end(), begin, begin + size.x);
        }
        pixels = upright.data();
    }
    // The canvas only reads them.
    const Platform::Drawing::Pixels picture{const_cast<uint32_t*>(pixels), size.x, size.y, size.x};
    canvas.Draw(picture, hasAlpha, ToRect(destination));
}

Vector2i ScaleSize(Vector2i size, const WindowHandle& window) {
    const int dpi = static_cast<int>(window.GetDpi());
    return {Theme::Scale(size.x, dpi), Theme::Scale(size.y, dpi)};
}

uint32_t ScaleValue(uint32_t value, const WindowHandle& window) {
    // Adding half of 96 rounds to the nearest pixel: 10 at 120 DPI is (1200 + 48) / 96 = 13, for
    // an exact 12.5. The product has 64 bits so that it can't overflow.
    return static_cast<uint32_t>((uint64_t{value} * window.GetDpi() + 48) / 96);
}

Vector2i MeasureText(Canvas& canvas, const String& text) {
    return text.IsNullOrEmpty() ? Vector2i() : ToVector(canvas.Measure(text.ToStdString()));
}

Vector2i MeasureWrappedText(const String& text, const Font& font, float width) {
    if (text.IsNullOrEmpty())
        return {};
    Canvas canvas(96); // the font says how large it is
    canvas.SetFont(font);
    return ToVector(canvas.MeasureWrapped(text.ToStdString(), static_cast<int>(width)));
}

Vector2i MeasureWrappedTextForWindow(const WindowHandle& window, const String& text) {
    return MeasureWrappedText(text, Font::System(static_cast<int>(window.GetDpi())), WidestText);
}

Rect ToRect(const Rectangle& rectangle) {
    if (!rectangle.valid)
        return {};
    // Pixels 0 to 9 become the edges 0 and 10, a width of 10.
    return {rectangle.left, rectangle.top, rectangle.right + 1, rectangle.bottom + 1};
}

Rectangle ToRectangle(const Rect& rect) {
    // The way back: edges 0 and 10 become pixels 0 to 9, and an empty rectangle is marked as not
    // valid.
    return {rect.left, rect.top, rect.right - 1, rect.bottom - 1, !rect.IsEmpty()};
}

} // namespace Core::Windows
