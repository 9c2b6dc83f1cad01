/*
 * Reports clicks on a line of text and highlights the stretch that the text takes up, not the
 * whole widget. A press sets isPressed_ if the button is enabled, and the release clears it and
 * calls the handler if the mouse is inside. Draw puts the highlight down first and leaves the text
 * to DrawLine.
 */
#include "UI/Support/Widgets/GxUiLinkButton.h"

namespace UI::Support {

bool GxUiLinkButton::OnMouse(MouseKind kind, Vector2i, Vector2f, uint32_t) {
    if (IsLeftPress(kind))
        isPressed_ = isEnabled;
    else if (kind != MouseKind::LeftUp)
        return false;
    else if (std::exchange(isPressed_, false) && IsMouseInside())
        handler_.OnLinkButtonClicked(*this);
    return true;
}

void GxUiLinkButton::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const GxUiStyle& style = GetSpace().style;
    DrawingState content = state;
    if (isEnabled && IsMouseInside() && !text.IsNullOrEmpty()) {
        const auto width =
            static_cast<int32_t>(context.font.MeasureText(text, GetFontScale(context.font)) + 0.5f);
        // In a widget 200 wide, a text of 80 leaves 120: it begins at 0, at 120, or at 60 when
        // centred.
        const int32_t room = GetWidth() - width;
        const int32_t left = alignment == Alignment::Left    ? 0
                             : alignment == Alignment::Right ? room
                                                             : room / 2;
        const int32_t mouse = GetMousePosition().x;
        if (mouse >= left && mouse <= left + width)
            DrawRectangle(context, content, Rectangle::FromSize({left, 0}, {width, GetHeight()}),
                          style.hoverColor);
    }
    DrawLine(context, content,
             isEnabled ? style.foregroundColor : style.Dim(style.foregroundColor, style.disabledIntensity));
}

} // namespace UI::Support
