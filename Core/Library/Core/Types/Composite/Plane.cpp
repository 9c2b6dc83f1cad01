/*
 * Crosses two edges for a unit normal; d then puts p0 itself at distance 0.
 */
#include "Core/Types/Composite/Plane.h"

namespace Core::Types::Composite {

Plane Plane::FromPoints(const Vector3f& p0, const Vector3f& p1, const Vector3f& p2) {
    const Vector3f normal = (p1 - p0).Cross(p2 - p0).GetNormalized();
    return {normal.x, normal.y, normal.z, -normal.Dot(p0)};
}

} // namespace Core::Types::Composite
