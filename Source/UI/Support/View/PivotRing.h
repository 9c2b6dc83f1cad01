#pragma once

#include "UI/Support/Widgets/GxUiSpace.h"

#include <optional>

namespace UI::Support {

/// A sector around the point that turns go about. Its rim turns the selection, and its inner part moves the
/// point. Lengths are in pixels, angles in radians, counter-clockwise on the screen.
class PivotRing {
public:
    enum class Part { Pivot, Turn, TurnEach };

    /// `start` is where the sector begins, from the right.
    struct Shape {
        Vector2f centre;
        float radius = 0;
        float start = 0;
        float width = 0;
        bool hasOuterRim = false; ///< It turns each object about itself.
    };

    void Place(const Shape& shape) { shape_ = shape; }
    std::optional<Part> Find(Vector2i point) const;
    /// The angle of the ray from the centre to the point.
    float GetAngle(Vector2i point) const;
    void Draw(PrimitiveBuffer& buffer, DrawingState state, Core::Types::Color color, bool isOnPaper) const;

private:
    Shape shape_;
};

} // namespace UI::Support
