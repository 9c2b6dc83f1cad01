/*
 * Draws a cell's text on one line, cut off at the window's width and centred in its height.
 */
#include "UI/Support/Tables/UIPropertyWindow.h"

namespace UI::Support {

void UIPropertyWindow::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    // With a font of 32 pixels, a text size of 16 at 96 DPI gives a scale of 0.5.
    const int32_t height = GetSpace().Scale(look_.textSize);
    const auto scale = static_cast<float>(height) / static_cast<float>(context.font.GetPixelSize());
    DrawingState colored = state;
    colored.color = look_.isSelected ? look_.selectedTextColor : look_.textColor;
    context.font.DrawTruncatedText(context.buffer, colored, property_.GetShownText(),
                                   {0, static_cast<float>((GetHeight() - height) / 2)}, scale,
                                   static_cast<float>(GetWidth()));
}

} // namespace UI::Support
