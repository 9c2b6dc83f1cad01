#pragma once

namespace Core::Types::Composite {

/// A rotation when of unit length.
struct Quaternion {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 1;

    /// From the first (t = 0) to the second (t = 1) at an even speed. It doesn't look for the shorter way.
    static Quaternion Slerp(const Quaternion& first, const Quaternion& second, float t);
};

} // namespace Core::Types::Composite
