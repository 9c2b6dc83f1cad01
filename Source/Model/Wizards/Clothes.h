#pragma once

#include "Model/Wizards/Cloth.h"

namespace Model::Wizards {

/// How a person of 1.75 m stands, as clothes need to know it. In millimetres, with the right side first, at
/// negative x.
struct Pose {
    using Vector3f = Core::Types::Composite::Vector3f;

    struct Arm {
        Vector3f shoulder;
        Vector3f elbow;
        Vector3f wrist;
        Vector3f front; ///< the side of the upper arm that looks forwards when it hangs
    };
    /// In degrees, forwards.
    struct Leg {
        float hip;
        float knee;
    };

    Arm arms[2];
    Leg legs[2];
};

Cloth CreateShirt(const Pose& pose);
Cloth CreateTrousers(const Pose& pose);

} // namespace Model::Wizards
