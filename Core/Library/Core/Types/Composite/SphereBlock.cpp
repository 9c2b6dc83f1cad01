#include "Core/Types/Composite/SphereBlock.h"

#include <algorithm>
#include <bit>

namespace Core::Types::Composite {

namespace {

/// The function tells how far a sphere reaches in: less than 0 is outside. As long as it has neither a branch
/// nor a root, the compiler computes several at once.
template <typename GetDepth>
uint32_t Find(GetDepth getDepth) {
    constexpr std::array<uint32_t, SphereBlock::Size> Bits{1, 2, 4, 8, 16, 32, 64, 128};
    std::array<float, SphereBlock::Size> depths;
    for (uint32_t i = 0; i < SphereBlock::Size; ++i)
        depths[i] = getDepth(i);
    uint32_t found = 0;
    for (uint32_t i = 0; i < SphereBlock::Size; ++i) {
        constexpr uint32_t Infinity = 0x7F800000; // Larger bits are those of negative values, and of none.
        const auto depth = std::bit_cast<uint32_t>(depths[i]);
        const uint32_t isOutside = (depth | (Infinity - depth)) >> 31;
        found |= (isOutside - 1) & Bits[i];
    }
    return found;
}

} // namespace

uint32_t SphereBlock::FindTouching(const Cone& cone) const {
    const Vector3f apex = cone.apex;
    const Vector3f axis = cone.axis;
    const float sine = cone.sine;
    const float squareOfSine = cone.sine * cone.sine;
    const float squareOfCosine = cone.cosine * cone.cosine;
    return Find([&](uint32_t i) {
        const float x = x_[i] - apex.x;
        const float y = y_[i] - apex.y;
        const float z = z_[i] - apex.z;
        const float along = x * axis.x + y * axis.y + z * axis.z;
        const float besideX = x - along * axis.x;
        const float besideY = y - along * axis.y;
        const float besideZ = z - along * axis.z;
        const float beside = besideX * besideX + besideY * besideY + besideZ * besideZ;
        const float distance = x * x + y * y + z * z;
        const float limit = along * sine + radius_[i];
        const float besideDepth = std::min(limit, limit * limit - beside * squareOfCosine);
        // Behind the apex, only the tip can be touched.
        const float tipDepth = radius_[i] * radius_[i] - distance;
        const float frontDepth = std::max(along, distance * squareOfSine - along * along);
        return std::min(besideDepth, std::max(tipDepth, frontDepth));
    });
}

uint32_t SphereBlock::FindTouching(const Sphere& sphere) const {
    const Vector3f centre = sphere.centre;
    const float radius = sphere.radius;
    return Find([&](uint32_t i) {
        const float x = x_[i] - centre.x;
        const float y = y_[i] - centre.y;
        const float z = z_[i] - centre.z;
        const float reach = radius_[i] + radius;
        return std::min(reach, reach * reach - (x * x + y * y + z * z));
    });
}

} // namespace Core::Types::Composite
