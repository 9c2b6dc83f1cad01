/*
 * Blends two rotations by the angle between them, measured in four dimensions, and brings the
 * result back to unit length.
 */
#include "Core/Types/Composite/Quaternion.h"

#include <cmath>

namespace Core::Types::Composite {

namespace {

float GetLength(const Quaternion& q) {
    return std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
}

Quaternion Combine(const Quaternion& a, float weightA, const Quaternion& b, float weightB) {
    return {a.x * weightA + b.x * weightB, a.y * weightA + b.y * weightB, a.z * weightA + b.z * weightB,
            a.w * weightA + b.w * weightB};
}

/// sin(v) / v without a division by a vanishing angle.
float Sinc(float angle) {
    // At angles below about 0.000345, sin(v) / v differs from 1 by less than a float can hold.
    return angle * angle < 1.1920929e-7f ? 1 : std::sin(angle) / angle;
}

} // namespace

Quaternion Quaternion::Slerp(const Quaternion& first, const Quaternion& second, float t) {
    // The lengths of difference and sum give the angle precisely even near 0 and pi, where an arc
    // cosine would not.
    const float angle =
        2 * std::atan2(GetLength(Combine(first, 1, second, -1)), GetLength(Combine(first, 1, second, 1)));
    const float whole = Sinc(angle);
    const Quaternion result =
        Combine(first, (1 - t) * Sinc((1 - t) * angle) / whole, second, t * Sinc(t * angle) / whole);
    const float length = GetLength(result);
    // Opposite inputs cancel out at t = 0.5, and there is no direction left to scale.
    if (length == 0)
        return {0, 0, 0, 0};
    return {result.x / length, result.y / length, result.z / length, result.w / length};
}

} // namespace Core::Types::Composite
