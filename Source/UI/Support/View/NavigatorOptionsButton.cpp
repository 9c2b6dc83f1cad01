/*
 * Lays its options out as square cells in a row, each as wide as the window is high. Finding the
 * option under the pointer and drawing the cells both rest on that width, so they have to change
 * together. A press is remembered in `pressed_` until the release, and meanwhile it changes how
 * the cells look.
 */
#include "UI/Support/View/NavigatorOptionsButton.h"

#include "UI/Support/View/NavigatorButton.h"

#include <algorithm>

namespace UI::Support {

Vector2i NavigatorOptionsButton::GetPreferredSize() const {
    constexpr int32_t Size = 24; // at 96 DPI
    const int32_t height = GetSpace().Scale(Size);
    return {height * static_cast<int32_t>(icons_.size()), height};
}

int32_t NavigatorOptionsButton::FindOption(Vector2i point) const {
    // At a height of 24, an x of 50 is in cell 2. The lower bound of 1 keeps a window without
    // height from dividing by zero.
    return GetLocalRect().Contains(point) ? point.x / std::max(GetHeight(), 1) : None;
}

bool NavigatorOptionsButton::OnMouse(MouseKind kind, Vector2i point, Vector2f, uint32_t) {
    if (IsLeftPress(kind)) {
        pressed_ = FindOption(point);
        return true;
    }
    if (kind != MouseKind::LeftUp)
        return false;
    // Cleared before the handler runs, so the handler finds the button at rest.
    const int32_t pressed = std::exchange(pressed_, None);
    if (pressed != None && FindOption(point) != None) {
        chosen = static_cast<uint32_t>(pressed);
        handler_.OnOptionChosen(*this);
    }
    return true;
}

void NavigatorOptionsButton::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const GxUiStyle& style = GetSpace().style;
    const Gx::RenderImages& images = context.resources.images;
    const int32_t hovered = FindOption(GetMousePosition());
    const auto last = static_cast<int32_t>(icons_.size()) - 1;
    for (int32_t i = 0; i <= last; ++i) {
        const bool isChosen = i == static_cast<int32_t>(chosen);
        const bool isPressed = i == pressed_;
        // Cells between the ends get no plate, and so a plain rectangle.
        const Image* const plate = i == 0      ? images.semiRoundLeftPlate.Get()
                                   : i == last ? images.semiRoundRightPlate.Get()
                                               : nullptr;
        // An option that is held but not chosen loses its active look while the pointer is
        // elsewhere.
        const bool isActive = isChosen || (isPressed && i == hovered);
        NavigatorButton::DrawPlate(
            context, state, Rectangle::FromSize({i * GetHeight(), 0}, {GetHeight(), GetHeight()}), plate,
            icons_[static_cast<size_t>(i)].Get(),
            {.tint = tint_,
             .isLit = !isPressed && (isChosen || i == hovered),
             .iconIntensity = isActive ? style.activeIntensity : style.normalIntensity});
    }
}

} // namespace UI::Support
