/*
 * Turns presses and moves of the mouse into a value or a range between 0 and 1 and paints it.
 * Press picks a thumb and starts the pointer hold, moves reach DragValue or DragRange through Drag
 * as relative steps, and EndDrag finishes on release or when the mouse is lost. `content_` tells
 * how `range_` is to be read, and `dragged_` whether a drag is running. Handlers hear of a change
 * once it is stored, but are asked before a value becomes a range.
 */
#include "UI/Support/Widgets/GxUiSlider.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace UI::Support {

using namespace Platform::Windows;

// Both ends get the value, so code that reads `range_.low` or looks for the low thumb works for
// values as well. The handler is not told.
void GxUiSlider::SetValue(float value) {
    content_ = Content::Value;
    range_ = {value, value};
}

// `low` must not lie above `high`: DragRange uses each end as the limit of the other in
// std::clamp, which needs ordered limits.
void GxUiSlider::SetRange(const SliderRange& range) {
    content_ = Content::Range;
    range_ = range;
}

void GxUiSlider::Clear() {
    content_ = Content::None;
    range_ = {};
}

Vector2i GxUiSlider::GetPreferredSize() const {
    const GxUiSpace& space = GetSpace();
    return {space.Scale(space.style.sliderThumbWidth), space.Scale(space.style.sliderThumbHeight)};
}

Rectangle GxUiSlider::GetTrackRect() const {
    // A thumb of 6 pixels gives an inset of 2 on both sides, so a slider 106 wide has a track of
    // 102.
    const int32_t inset = GetSpace().Scale(GetSpace().style.sliderThumbWidth) / 3;
    return Rectangle::FromSize({inset, 0}, {GetWidth() - 2 * inset, GetHeight()});
}

Rectangle GxUiSlider::GetThumbRect(float value) const {
    // The qualified call bypasses overrides: a derived class with another preferred size keeps
    // this size of thumb.
    const auto [width, height] = GxUiSlider::GetPreferredSize();
    // The thumb travels the width less its own. With 106 and 6, a value of 0.25 gives 25, and 1
    // gives 100, where the thumb ends flush with the right edge.
    const auto left = static_cast<int32_t>(static_cast<float>(GetWidth() - width) * value + 0.5f);
    return Rectangle::FromSize({left, GetHeight() / 2 - height / 2}, {width, height});
}

GxUiSlider::Thumb GxUiSlider::FindThumb(Vector2i point) const {
    // The low thumb is tried first, so it wins where the two overlap.
    if (content_ != Content::None && GetThumbRect(range_.low).Contains(point))
        return Thumb::Low;
    if (content_ == Content::Range && GetThumbRect(range_.high).Contains(point))
        return Thumb::High;
    return Thumb::None;
}

bool GxUiSlider::OnMouse(MouseKind kind, Vector2i point, Vector2f, uint32_t modifiers) {
    switch (kind) {
    case MouseKind::LeftDown:
    case MouseKind::LeftDoubleClick:
        // A disabled slider takes the press but begins no drag.
        if (isEnabled)
            Press(point);
        return true;
    case MouseKind::LeftUp:
        EndDrag();
        return true;
    case MouseKind::Move: {
        if (dragged_ == Thumb::None)
            return false;
        // Just the way since the last event counts. From 40 to 46 the distance is 6, and 46
        // becomes the next start.
        const int32_t distance = point.x - std::exchange(lastX_, point.x);
        const int32_t length = GetTrackRect().GetWidth();
        if (distance != 0 && length > 0)
            Drag(static_cast<float>(distance) / static_cast<float>(length), modifiers);
        return true;
    }
    default:
        return false;
    }
}

/// A slider without a value jumps to the pointer.
void GxUiSlider::Press(Vector2i point) {
    // Read before SetValue, which changes `content_`.
    const bool jumps = content_ == Content::None;
    if (jumps) {
        const Rectangle track = GetTrackRect();
        // At least 1, so a slider no wider than its insets does not divide by zero.
        const float width = static_cast<float>(std::max(track.GetWidth(), 1));
        SetValue(std::clamp(static_cast<float>(point.x - track.left) / width, 0.0f, 1.0f));
    }
    // After a jump the pointer may be above or below the thumb, where FindThumb would miss it, so
    // the low one is taken directly.
    dragged_ = jumps ? Thumb::Low : FindThumb(point);
    if (dragged_ == Thumb::None)
        return;
    const Rectangle thumb = GetThumbRect(dragged_ == Thumb::High ? range_.high : range_.low);
    grip_ = {point.x - thumb.left, point.y - thumb.top};
    lastX_ = point.x;
    isFirst_ = true;
    pointer_.emplace(*this);
    // The handler comes last, when the drag is fully set up. `isFirst_` is already false when it
    // runs, so later changes in this drag do not count as first.
    if (jumps)
        handler_.OnSliderValueChanged(*this, range_.low, std::exchange(isFirst_, false));
}

void GxUiSlider::Drag(float step, uint32_t modifiers) {
    // On a track of 100 pixels, a move of 10 arrives as 0.1 and becomes 0.05, or 0.005 with Shift.
    step *= modifiers & ModifierShift ? 0.05f : 0.5f;
    if (content_ == Content::Range)
        DragRange(step, modifiers);
    else
        DragValue(step, modifiers);
}

void GxUiSlider::DragValue(float step, uint32_t modifiers) {
    const float value = range_.low;
    if (modifiers & ModifierCtrl) {
        // The value is the middle unless an end of the scale cuts it off: 0.5 with a step of -0.1
        // asks for 0.4 to 0.6, and 0.05 with 0.1 asks for 0 to 0.15. If the handler refuses, the
        // value moves as without Ctrl.
        const SliderRange range{std::max(value - std::abs(step), 0.0f),
                                std::min(value + std::abs(step), 1.0f)};
        if (handler_.OnSliderRangeRequested(*this, range, step < 0, isFirst_)) {
            // Cleared on acceptance, not in the call, so that after a refusal the value change
            // below can still be the first.
            isFirst_ = false;
            SetRange(range);
            // The drag goes on with the thumb on the side the pointer moves to; from the next step
            // on, DragRange handles it.
            dragged_ = step > 0 ? Thumb::High : Thumb::Low;
            return;
        }
    }
    SetValue(std::clamp(value + step, 0.0f, 1.0f));
    handler_.OnSliderValueChanged(*this, range_.low, std::exchange(isFirst_, false));
}

/// The thumbs never pass each other.
void GxUiSlider::DragRange(float step, uint32_t modifiers) {
    // Ctrl mirrors the step for the other end, Alt repeats it, and Ctrl wins if both are down.
    const float other = modifiers & ModifierCtrl ? -step : modifiers & ModifierAlt ? step : 0;
    auto& [low, high] = range_;
    if (dragged_ == Thumb::Low) {
        low = std::clamp(low + step, 0.0f, high);
        // The limit is the `low` that has just moved. With 0.2 to 0.5, Ctrl and a step of 0.2,
        // `low` becomes 0.4 and `high`, bound for 0.3, stops at 0.4 too.
        high = std::clamp(high + other, low, 1.0f);
    } else {
        low = std::clamp(low + other, 0.0f, high);
        high = std::clamp(high + step, low, 1.0f);
    }
    handler_.OnSliderRangeChanged(*this, range_, std::exchange(isFirst_, false));
}

/// The pointer comes back on the thumb, where it took hold of it.
void GxUiSlider::EndDrag() {
    // Also reached when no thumb was hit, or when OnMouseLost has already ended the drag.
    if (dragged_ == Thumb::None)
        return;
    const Rectangle thumb = GetThumbRect(dragged_ == Thumb::High ? range_.high : range_.low);
    pointer_.reset();
    // With the thumb at 50 and a grip of 3 the pointer lands at 53, however far it ran meanwhile.
    SetMousePosition({thumb.left + grip_.x, thumb.top + grip_.y});
    dragged_ = Thumb::None;
    // Ends that met become one value again. Exact comparison works because the clamp copies one
    // end into the other.
    if (content_ == Content::Range && range_.low == range_.high)
        SetValue(range_.low);
}

void GxUiSlider::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const GxUiStyle& style = GetSpace().style;
    const bool isDragged = dragged_ != Thumb::None;
    // During a drag the pointer need not be over the thumb, so the drag itself counts as hovering.
    const bool isHovered = isDragged || FindThumb(GetMousePosition()) != Thumb::None;
    const float intensity = !isEnabled  ? style.disabledIntensity
                            : isDragged ? style.activeIntensity
                                        : style.normalIntensity;
    const Color frame = style.Dim(style.trackColor, intensity);
    const Color foreground = style.Dim(style.foregroundColor, intensity);
    const int32_t thickness = GetSpace().Scale(style.sliderTrackThickness);
    const int32_t line = GetSpace().GetLineWidth();
    const Rectangle track = GetTrackRect();
    const Rectangle bar =
        Rectangle::FromSize({track.left, (GetHeight() - thickness) / 2}, {track.GetWidth(), thickness});
    DrawingState content = state;
    if (look_ == Look::Custom) {
        DrawTrack(context, content, track, isHovered);
        ++content.layer;
        DrawFill(context, content, track);
        ++content.layer;
    } else {
        if (isEnabled && isHovered)
            DrawRectangle(context, content, GetLocalRect(), style.hoverColor);
        DrawRectangle(context, content, bar, frame);
        DrawBar(context, content, bar.GetInner(line), style.Dim(style.fillColor, intensity));
    }

    if (content_ == Content::Range) {
        const Rectangle low = GetThumbRect(range_.low);
        // From the middle of one thumb to that of the other: with lefts of 20 and 60 and a width
        // of 6, it starts at 23 and is 40 long.
        const Rectangle span = Rectangle::FromSize({low.left + low.GetWidth() / 2, bar.top},
                                                   {GetThumbRect(range_.high).left - low.left, thickness});
        DrawRectangle(context, content, span, foreground);
    }
    const auto drawThumb = [&](const Rectangle& thumb) {
        if (look_ == Look::Custom)
            return DrawThumb(context, content, thumb);
        DrawRectangle(context, content, thumb, frame);
        DrawRectangle(context, content, thumb.GetInner(line), foreground);
    };
    if (content_ != Content::None)
        drawThumb(GetThumbRect(range_.low));
    if (content_ == Content::Range)
        drawThumb(GetThumbRect(range_.high));
}

void GxUiSlider::DrawBar(const GxUiRenderContext& context, DrawingState& state, const Rectangle& bar,
                         Color fill) const {
    // The mask cuts the alpha of an opaque colour from 0xFF to 0x66, 40 percent, and leaves the
    // other channels as they are.
    const uint32_t opacity = isEnabled ? 0xFFFFFFFF : 0x66FFFFFF;
    const auto drawRamp = [&](const Core::Imaging::Image& ramp, Color color) {
        // A copy, so the texture does not stick to what is drawn later. The layer is raised in the
        // caller's state, which puts the thumbs above the ramp.
        DrawingState textured = state;
        textured.texture = &ramp;
        DrawRectangle(context, textured, bar, color.value & opacity);
        ++state.layer;
    };
    switch (look_) {
    case Look::Filled: {
        const auto length = static_cast<int32_t>(static_cast<float>(bar.GetWidth()) * range_.low + 0.5f);
        // A range gets no fill here, as Draw paints the span between its thumbs.
        if (content_ == Content::Value)
            DrawRectangle(context, state, Rectangle::FromSize({bar.left, bar.top}, {length, bar.GetHeight()}),
                          fill);
        break;
    }
    case Look::Gradient:
        // The ramp goes from clear to opaque, so this colour shows at the left and gives way to
        // `gradientColor` towards the right.
        DrawRectangle(context, state, bar, backgroundColor.value & opacity);
        drawRamp(context.alphaRamp, gradientColor);
        break;
    case Look::Hue:
        drawRamp(context.hueRamp, 0xFFFFFFFF);
        break;
    case Look::Custom:
        break;
    }
}

} // namespace UI::Support
