#include "Core/Types/Composite/Quadrilateral.h"

namespace Core::Types::Composite {

bool IsPointInQuadrilateral(const Vector2f& point, const Vector2f (&corners)[4]) {
    // Each edge to the left of the point changes sides.
    bool inside = false;
    for (int i = 0; i < 4; ++i) {
        const Vector2f& a = corners[i];
        const Vector2f& b = corners[(i + 3) % 4];
        if ((point.y <= a.y) != (point.y <= b.y) &&
            point.x > a.x + (point.y - a.y) / (b.y - a.y) * (b.x - a.x))
            inside = !inside;
    }
    return inside;
}

} // namespace Core::Types::Composite
