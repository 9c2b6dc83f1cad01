/*
 * Grows a box until it holds the points and boxes given to it.
 */
#include "Core/Types/Composite/Extent.h"

#include <algorithm>

namespace Core::Types::Composite {

void Extent::Include(const Extent& other) {
    if (!other.valid)
        return;
    if (!valid) {
        *this = other;
        return;
    }
    Include(other.minimum);
    Include(other.maximum);
}

void Extent::Include(float x, float y, float z) {
    // The first point becomes both corners; otherwise the zeros of a new extent would count as a
    // point.
    if (!valid) {
        minimum = maximum = {x, y, z};
        valid = true;
        return;
    }
    minimum = {std::min(minimum.x, x), std::min(minimum.y, y), std::min(minimum.z, z)};
    maximum = {std::max(maximum.x, x), std::max(maximum.y, y), std::max(maximum.z, z)};
}

} // namespace Core::Types::Composite
