#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types::Composite {

/// Points with a x + b y + c z + d > 0 lie on its positive side.
struct Plane {
    float a = 0;
    float b = 0;
    float c = 0;
    float d = 0;

    static Plane FromPoints(const Vector3f& p0, const Vector3f& p1, const Vector3f& p2);

    constexpr float GetDistance(const Vector3f& point) const {
        return a * point.x + b * point.y + c * point.z + d;
    }
};

} // namespace Core::Types::Composite
