#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types::Composite {

/// It has no end along its axis.
struct Cone {
    Vector3f apex;
    Vector3f axis;    ///< of unit length
    float sine = 0;   ///< of half the opening angle, which is below 90 degrees
    float cosine = 0; ///< of half the opening angle
};

} // namespace Core::Types::Composite
