#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Plane.h"

namespace Core::Types::Composite {

/// What a camera sees. The planes' positive sides point inwards.
struct Frustum {
    Plane planes[6]; ///< left, right, bottom, top, near, far

    /// For a clip space whose depth runs from 0 to w.
    static Frustum FromMatrix(const Matrix4f& viewProjection);
};

enum class PlaneTest { Intersecting = 0, Inside = 1, Outside = 2 };

PlaneTest TestSphereAgainstPlanes(const Plane (&planes)[6], const Vector3f& centre, float radius);

} // namespace Core::Types::Composite
