/*
 * Takes the six planes of a view from its matrix and sorts spheres by them.
 */
#include "Core/Types/Composite/Frustum.h"

namespace Core::Types::Composite {

Frustum Frustum::FromMatrix(const Matrix4f& viewProjection) {
    // A column of the matrix gives one clip coordinate; its plane is where this coordinate reaches 0, w or
    // -w.
    const auto createPlane = [&m = viewProjection.m](float weightOfW, int column, float weight) {
        const auto combine = [&](int row) {
            return weightOfW * m[4 * row + 3] + weight * m[4 * row + column];
        };
        const Plane plane{combine(0), combine(1), combine(2), combine(3)};
        const float length = Vector3f{plane.a, plane.b, plane.c}.GetLength();
        // A normal of unit length makes the plane's distances comparable with a radius.
        return Plane{plane.a / length, plane.b / length, plane.c / length, plane.d / length};
    };
    return {{createPlane(1, 0, 1), createPlane(1, 0, -1), createPlane(1, 1, 1), createPlane(1, 1, -1),
             createPlane(0, 2, 1), createPlane(1, 2, -1)}};
}

PlaneTest TestSphereAgainstPlanes(const Plane (&planes)[6], const Vector3f& centre, float radius) {
    PlaneTest result = PlaneTest::Inside;
    for (const Plane& plane : planes) {
        const float distance = plane.GetDistance(centre);
        // Negated so that NaN counts as outside. With a radius of 2, a distance of -3 is outside
        // and -1 intersects.
        if (!(distance >= -radius))
            return PlaneTest::Outside;
        // No return here, as a later plane may still put the sphere outside.
        if (std::abs(distance) < radius)
            result = PlaneTest::Intersecting;
    }
    return result;
}

} // namespace Core::Types::Composite
