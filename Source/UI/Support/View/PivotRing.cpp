/*
 * Finds the part of a sector under a point, and draws the sector. Both work from the shape that
 * `Place` has stored and share the fractions of the radius below, so the borders on the screen are
 * those that the pointer meets. Screen y grows downwards while angles grow counter-clockwise,
 * hence the changed signs of y.
 */
#include "UI/Support/View/PivotRing.h"

#include "Core/Types/PackedColor.h"
#include "UI/Support/View/SelectionBox.h"

#include <array>
#include <cmath>
#include <numbers>

namespace UI::Support {

namespace {

// Parts of the radius
constexpr float Inner = 0.8f;
constexpr float Rim = 0.9f;

constexpr float FullTurn = 2 * std::numbers::pi_v<float>;

/// From 0 to a full turn.
float Wrap(float angle) {
    // The remainder keeps the sign of the angle: a quarter turn clockwise stays negative and
    // becomes three quarters of a turn.
    const float rest = std::fmod(angle, FullTurn);
    return rest < 0 ? rest + FullTurn : rest;
}

} // namespace

float PivotRing::GetAngle(Vector2i point) const {
    // A point straight above the centre gives plus a quarter turn.
    return -std::atan2(static_cast<float>(point.y) - shape_.centre.y,
                       static_cast<float>(point.x) - shape_.centre.x);
}

std::optional<PivotRing::Part> PivotRing::Find(Vector2i point) const {
    const float distance = std::hypot(static_cast<float>(point.x) - shape_.centre.x,
                                      static_cast<float>(point.y) - shape_.centre.y);
    const float angle = Wrap(GetAngle(point));
    const float start = Wrap(shape_.start);
    if (angle < start || angle > start + shape_.width || // It ends at the full turn.
        distance > shape_.radius * (shape_.hasOuterRim ? 1 : Rim))
        return std::nullopt;
    // With a radius of 100, a distance of 70 is `Pivot` and 85 is `Turn`. 95 gets here only with
    // an outer rim, and is `TurnEach`.
    return distance <= shape_.radius * Inner ? Part::Pivot
           : distance <= shape_.radius * Rim ? Part::Turn
                                             : Part::TurnEach;
}

void PivotRing::Draw(PrimitiveBuffer& buffer, DrawingState state, Core::Types::Color color,
                     bool isOnPaper) const {
    constexpr size_t Steps = 15;
    std::array<Vector3f, Steps + 1> directions;
    for (size_t i = 0; i <= Steps; ++i) {
        const float angle = shape_.start + shape_.width * static_cast<float>(i) / Steps;
        directions[i] = {std::cos(angle), -std::sin(angle), 0};
    }
    const Vector3f centre{shape_.centre.x, shape_.centre.y, 0};
    const auto at = [&](size_t i, float part) { return centre + directions[i] * (shape_.radius * part); };

    // Room for the centre, 16 points of the arc, and the centre once more to close the line.
    std::array<Vector3f, Steps + 3> outline{centre};
    for (size_t i = 0; i <= Steps; ++i)
        outline[i + 1] = at(i, Inner);
    state.color = SelectionBox::GetFill(color, isOnPaper);
    // Light added to white paper wouldn't show.
    state.blending = isOnPaper ? PrimitiveBlending::Alpha : PrimitiveBlending::Additive;
    // The fan needs no closing point, so the last element is left out.
    buffer.AddTriangleFan(state, std::span(outline).first(Steps + 2));

    state.color = MakeOpaque(color);
    state.blending = PrimitiveBlending::None;
    for (size_t i = 0; i < Steps; ++i)
        buffer.AddTriangleFan(state, std::array{at(i, Inner), at(i + 1, Inner), at(i + 1, Rim), at(i, Rim)});

    // The same array again, its arc now moved to the outermost edge; the centre is still in front.
    for (size_t i = 0; i <= Steps; ++i)
        outline[i + 1] = at(i, shape_.hasOuterRim ? 1 : Rim);
    outline.back() = centre;
    buffer.AddLineStrip(state, outline);
}

} // namespace UI::Support
