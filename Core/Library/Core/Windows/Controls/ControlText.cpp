/*
 * Measures text and converts pixel sizes into lengths for 96 DPI, either in the system font at a
 * fixed DPI or in the font and DPI of a control.
 */
#include "Core/Windows/Controls/ControlText.h"

#include "Platform/Windows/Window.h"

namespace Core::Windows::Controls {
namespace {

constexpr int MeasuringDpi = 144;
constexpr double MeasuringScale = 0.667;

int32_t ScaleDown(int32_t length) {
    // The half rounds to the nearest: 100 becomes 66.7, then 67.
    return static_cast<int32_t>(length * MeasuringScale + 0.5);
}

} // namespace

Vector2i MeasureControlText(const Types::String& text, bool bold) {
    Canvas canvas(MeasuringDpi);
    canvas.SetFont(Font::System(MeasuringDpi, bold));
    const Vector2i size = MeasureText(canvas, text);
    return {ScaleDown(size.x), ScaleDown(size.y)};
}

Vector2i MeasureInOwnFont(const WindowHandle& control, const Types::String& text) {
    const auto dpi = static_cast<int32_t>(control.GetDpi());
    Canvas canvas(dpi);
    canvas.SetFont(Platform::Windows::GetFont(control.GetHandle()));
    const Vector2i size = MeasureText(canvas, text);
    return {(size.x * 96 + dpi - 1) / dpi, (size.y * 96 + dpi - 1) / dpi};
}

Vector2i ToLayoutSize(const WindowHandle& control, Platform::Drawing::Size pixels) {
    const auto dpi = static_cast<int32_t>(control.GetDpi());
    // At 144 DPI, 50 by 50 pixels are 33.3 each way: the width becomes 34, the height 33.
    return {(pixels.width * 96 + dpi - 1) / dpi, (pixels.height * 96 + dpi / 2) / dpi};
}

} // namespace Core::Windows::Controls
