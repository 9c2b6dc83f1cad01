#pragma once

#include "Core/Types/Composite/Cone.h"
#include "Core/Types/Composite/Sphere.h"

#include <array>
#include <cstdint>
#include <limits>

namespace Core::Types::Composite {

/// Eight spheres side by side: processors test them together. Nothing touches those that were never set.
class SphereBlock {
public:
    static constexpr uint32_t Size = 8;

    SphereBlock() { radius_.fill(-std::numeric_limits<float>::infinity()); }

    void Set(uint32_t index, const Sphere& sphere) {
        x_[index] = sphere.centre.x;
        y_[index] = sphere.centre.y;
        z_[index] = sphere.centre.z;
        radius_[index] = sphere.radius;
    }

    // Which ones touch it: a bit for each.

    uint32_t FindTouching(const Cone& cone) const;
    uint32_t FindTouching(const Sphere& sphere) const;

private:
    using Values = std::array<float, Size>;

    Values x_{};
    Values y_{};
    Values z_{};
    Values radius_;
};

} // namespace Core::Types::Composite
