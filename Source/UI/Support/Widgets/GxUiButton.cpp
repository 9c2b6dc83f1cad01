/*
 * Turns a left press and its release into a click, and draws an icon whose intensity follows the
 * button's state. A press sets isPressed_ if the button is enabled; the release clears it and
 * reports a click if the mouse is still inside. Draw reads the same flag, so a held button loses
 * its hover rectangle and takes the active intensity while the mouse is over it.
 */
#include "UI/Support/Widgets/GxUiButton.h"

namespace UI::Support {

Vector2i GxUiButton::GetPreferredSize() const {
    const auto scale = [this](int32_t length) {
        return static_cast<int32_t>(static_cast<float>(length) * GetSpace().GetScale());
    };
    return {scale(preferredSize_.x), scale(preferredSize_.y)};
}

// std::exchange clears the flag before the handler runs, and no member is read after the call,
// because the handler may drop the button.
bool GxUiButton::OnMouse(MouseKind kind, Vector2i, Vector2f, uint32_t) {
    if (IsLeftPress(kind))
        isPressed_ = isEnabled;
    else if (kind != MouseKind::LeftUp)
        return false;
    else if (std::exchange(isPressed_, false) && IsMouseInside())
        handler_.OnButtonClicked(*this);
    return true;
}

void GxUiButton::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const GxUiStyle& style = GetSpace().style;
    const bool isHovered = IsMouseInside();
    DrawingState content = state;
    if (isEnabled && isHovered && !isPressed_)
        DrawRectangle(context, content, GetLocalRect(), style.hoverColor);
    if (!icon)
        return;
    const float intensity = !isEnabled                ? style.disabledIntensity
                            : isPressed_ && isHovered ? style.activeIntensity
                                                      : style.normalIntensity;
    content.texture = icon.Get();
    content.blending = PrimitiveBlending::Alpha;
    content.color = style.Dim(style.foregroundColor, intensity);
    context.buffer.AddRectangle(content, 0, 0, static_cast<float>(GetWidth()),
                                static_cast<float>(GetHeight()));
}

} // namespace UI::Support
