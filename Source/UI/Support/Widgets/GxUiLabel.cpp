/*
 * Draws one line of text, centred vertically and aligned left, right or centred across the widget.
 * DrawLine gets the size and the top from GetFontScale and GetLineTop, and takes the colour as an
 * argument so that derived widgets can choose their own; Draw passes the foreground colour dimmed
 * by intensity.
 */
#include "UI/Support/Widgets/GxUiLabel.h"

namespace UI::Support {

Vector2i GxUiLabel::GetPreferredSize() const {
    return {0, GetSpace().Scale(GetSpace().style.textSize)};
}

void GxUiLabel::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    DrawLine(context, state, GetSpace().style.Dim(GetSpace().style.foregroundColor, intensity));
}

float GxUiLabel::GetFontScale(const PrimitiveFont& font) const {
    // A text size of 12 at scale 1.5 with a font of 36 pixels gives 18 / 36 = 0.5.
    return static_cast<float>(GetSpace().style.textSize) * GetSpace().GetScale() /
           static_cast<float>(font.GetPixelSize());
}

float GxUiLabel::GetLineTop(const PrimitiveFont& font) const {
    const float height = GetFontScale(font) * static_cast<float>(font.GetPixelSize());
    // Cut to a whole pixel: a line of 18 in a height of 21 would begin at 1.5 and begins at 1.
    return std::trunc((static_cast<float>(GetHeight()) - height) / 2);
}

void GxUiLabel::DrawLine(const GxUiRenderContext& context, DrawingState state,
                         Core::Types::Color color) const {
    if (text.IsNullOrEmpty())
        return;
    state.color = color;
    const float scale = GetFontScale(context.font);
    const float top = GetLineTop(context.font);
    const auto width = static_cast<float>(GetWidth());
    switch (alignment) {
    case Alignment::Left:
        context.font.DrawTruncatedText(context.buffer, state, text, {0, top}, scale, width);
        break;
    case Alignment::Right:
        context.font.DrawRightAlignedText(context.buffer, state, text, {width, top}, scale, width);
        break;
    case Alignment::Centred:
        context.font.DrawCenteredText(context.buffer, state, text, {width / 2, top}, scale, width);
        break;
    }
}

} // namespace UI::Support
