#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types::Composite {

/// A box along the axes. A new one is not valid, and so it is empty.
struct Extent {
    Vector3f minimum;
    Vector3f maximum;
    bool valid = false;

    void Include(const Extent& other);
    void Include(float x, float y, float z);
    void Include(const Vector3f& point) { Include(point.x, point.y, point.z); }

    friend constexpr bool operator==(const Extent&, const Extent&) = default;
};

} // namespace Core::Types::Composite
