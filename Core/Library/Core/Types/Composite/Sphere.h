#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector3f.h"

#include <span>

namespace Core::Types::Composite {

/// Both constructions hold all the points. Without points they are (0, 0, 0) with radius 0.
struct Sphere {
    Vector3f centre;
    float radius = 0;

    /// Around the middle of the points' box: quick, and often larger than necessary.
    static Sphere FromPointsBox(std::span<const Vector3f> points);
    /// The smallest one, to a millimetre. It uses up the points: pass them with `std::move`.
    static Sphere FromPointsMinimal(Collections::ValBuffer<Vector3f> points);
};

} // namespace Core::Types::Composite
