/*
 * Draws an image as a square at the window's top left corner, with alpha blending and dimmed by
 * its public intensity.
 */
#include "UI/Support/ControlPane/IconWindow.h"

namespace UI::Support::ControlPane {

void IconWindow::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    if (!image_)
        return;
    DrawingState picture = state;
    picture.texture = image_.Get();
    picture.color = GetSpace().style.Dim(picture.color, intensity);
    picture.blending = PrimitiveBlending::Alpha;
    // Not the actual size, so a layout can't stretch the picture.
    const auto size = static_cast<float>(GetPreferredSize().x);
    context.buffer.AddRectangle(picture, 0, 0, size, size);
}

} // namespace UI::Support::ControlPane
