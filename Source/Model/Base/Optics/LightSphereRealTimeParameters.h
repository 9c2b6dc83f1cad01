#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {

/// What lights up in one frame.
struct LightSphereRealTimeParameters {
    Core::Types::Composite::Matrix4f transformation{}; ///< Into the world.
    Core::Types::Composite::Vector3f color{};          ///< Linear in the primaries AP1 (ACEScg).
    float flux = 0;                                    ///< In lumen.
    float radius = 0;                                  ///< In metres.

    // As those of a `LightBeam`, for who draws both alike. Spheres leave them as they are.

    bool isWideOpening = false;
    Core::Types::Composite::Vector2f openingSize{};
    float openingAngle = 0;
};

} // namespace Model::Base
