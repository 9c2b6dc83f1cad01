#include "Core/Types/Composite/Cone.h"

namespace Core::Types::Composite {

bool Cone::IntersectsSphere(const Vector3f& centre, float radius) const {
    // Moved back, the cone holds the centres of all spheres that touch it, and some behind its apex.
    const Vector3f fromMovedApex = centre - (apex - axis * (radius / sine));
    if (axis.Dot(fromMovedApex) < fromMovedApex.GetLength() * cosine)
        return false;
    const Vector3f fromApex = centre - apex;
    const float distance = fromApex.GetLength();
    return -axis.Dot(fromApex) < distance * sine || distance <= radius;
}

} // namespace Core::Types::Composite
