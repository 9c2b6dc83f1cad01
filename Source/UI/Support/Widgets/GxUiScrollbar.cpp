/*
 * Shows a thumb on a track and turns its dragging into a position from 0 to 1. pageFraction gives
 * the length of the thumb, and GetPlay the way that is left for it to travel. Drawing and dragging
 * both use this way, so the thumb keeps up with the mouse. The handler is told at each move of a
 * drag, after position has changed.
 */
#include "UI/Support/Widgets/GxUiScrollbar.h"

#include <algorithm>
#include <cmath>

namespace UI::Support {

Vector2i GxUiScrollbar::GetPreferredSize() const {
    const int32_t thickness = GetSpace().Scale(GetSpace().style.scrollbarThickness);
    // The length is left at 0, for the parent to decide.
    return orientation_ == Orientation::Vertical ? Vector2i{thickness, 0} : Vector2i{0, thickness};
}

int32_t GxUiScrollbar::GetPlay() const {
    const int32_t length = GetAlong({GetWidth(), GetHeight()});
    // A track of 200 with a pageFraction of 0.25 has a thumb of 50 and a play of 150.
    return length - static_cast<int32_t>(static_cast<float>(length) * pageFraction + 0.5f);
}

Rectangle GxUiScrollbar::GetThumbRect() const {
    const int32_t play = GetPlay();
    const auto start = static_cast<int32_t>(static_cast<float>(play) * position + 0.5f);
    const Rectangle thumb = orientation_ == Orientation::Vertical
                                ? Rectangle::FromSize({0, start}, {GetWidth(), GetHeight() - play})
                                : Rectangle::FromSize({start, 0}, {GetWidth() - play, GetHeight()});
    return thumb.GetInner(GetSpace().GetLineWidth());
}

bool GxUiScrollbar::OnMouse(MouseKind kind, Vector2i point, Vector2f, uint32_t) {
    switch (kind) {
    case MouseKind::LeftDown:
    // The second of two quick presses comes as a double click, and has to be able to start a drag
    // too.
    case MouseKind::LeftDoubleClick:
        isDragged_ = isEnabled && GetThumbRect().Contains(point);
        pressedAt_ = GetAlong(point);
        // Moves are measured from the press and not from the move before, so rounding doesn't add
        // up, and a mouse that went past an end finds the thumb again where it held it.
        pressedPosition_ = position;
        return true;
    case MouseKind::LeftUp:
        isDragged_ = false;
        return true;
    case MouseKind::Move:
        if (isDragged_ && GetPlay() > 0) { // a thumb that fills its track stays
            const float way =
                static_cast<float>(GetAlong(point) - pressedAt_) / static_cast<float>(GetPlay());
            // With a play of 150, 30 pixels from a start at 0.5 give 0.7.
            position = std::clamp(pressedPosition_ + way, 0.0f, 1.0f);
            handler_.OnScrollbarMoved(*this);
        }
        return true;
    default:
        return false;
    }
}

void GxUiScrollbar::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const GxUiStyle& style = GetSpace().style;
    const Rectangle thumb = GetThumbRect();
    const int32_t line = GetSpace().GetLineWidth();
    const float intensity = !isEnabled   ? style.disabledIntensity
                            : isDragged_ ? style.activeIntensity
                                         : style.normalIntensity;
    DrawingState content = state;
    // During a drag the mouse may leave the thumb, and the highlight stays.
    if (isDragged_ || thumb.Contains(GetMousePosition()))
        DrawRectangle(context, content, GetLocalRect().GetInner(line), style.hoverColor);
    DrawRectangle(context, content, thumb, style.Dim(style.trackColor, intensity));
    // Inset by a line, so the rectangle below remains visible as a border.
    DrawRectangle(context, content, thumb.GetInner(line), style.Dim(style.foregroundColor, intensity));
}

} // namespace UI::Support
