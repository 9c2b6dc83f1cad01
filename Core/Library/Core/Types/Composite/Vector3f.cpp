/*
 * Measures, turns, compares and hashes vectors of three floats. Division by a length comes after a
 * test for zero, so that vectors without a length yield plain values rather than NaN.
 */
#include "Core/Types/Composite/Vector3f.h"

#include "Core/SuperFastHash.h"
#include "Core/Types/Composite/Matrix4f.h"

#include <algorithm>
#include <bit>

namespace Core::Types::Composite {

void Vector3f::Normalize() {
    const float length = GetLength();
    // Also false for NaN, and for components so small that their squares vanish.
    if (length > 0)
        Set(x / length, y / length, z / length);
}

Vector3f Vector3f::GetNormalized() const {
    Vector3f result = *this;
    result.Normalize();
    return result;
}

float Vector3f::AngleTo(const Vector3f& other) const {
    const float lengths = std::sqrt(Dot(*this) * other.Dot(other));
    if (!(lengths > 0))
        return 0;
    // Rounding can put the quotient just above 1, where the arc cosine is NaN.
    const double cosine = std::clamp(Dot(other) / lengths, -1.0f, 1.0f);
    return static_cast<float>(std::acos(cosine));
}

Vector3f Vector3f::ClosestPointOnSegment(const Vector3f& start, const Vector3f& end) const {
    const Vector3f direction = end - start;
    const float squaredLength = direction.Dot(direction);
    if (squaredLength == 0)
        return {};
    // 0 at the start, 1 at the end; the clamp below keeps points beyond either end on the segment.
    const float t = direction.Dot(*this - start) / squaredLength;
    return start + direction * (t > 0 ? std::min(t, 1.0f) : 0);
}

void Vector3f::RotateAround(const Vector3f& axis, float angle, const Vector3f& centre) {
    const Vector3f offset = *this - centre;
    const Vector3f unitAxis = axis.GetNormalized();
    const Vector3f along = unitAxis * offset.Dot(unitAxis);
    const Vector3f across = offset - along;
    // A point on the axis stays exactly as it is, without the rounding of the sum.
    if (across.GetLength() == 0)
        return;
    *this = along + across * std::cos(angle) + unitAxis.Cross(across) * std::sin(angle) + centre;
}

void Vector3f::Transform(const Matrix4f& matrix) {
    *this = matrix.TransformPoint(*this);
}

int Vector3f::CompareApproximately(const Vector3f& other) const {
    // Equality doesn't carry over: 0 equals 0.0006, which equals 0.0012, yet 0 is less than
    // 0.0012.
    const auto compare = [](float a, float b) { return std::abs(a - b) >= 0.001f ? (a < b ? -1 : 1) : 0; };
    if (const int result = compare(x, other.x))
        return result;
    if (const int result = compare(y, other.y))
        return result;
    return compare(z, other.z);
}

void Vector3f::UpdateHash(uint32_t& hash) const {
    for (const float component : {x, y, z}) {
        AddToSuperFastHash(hash, std::bit_cast<uint32_t>(component));
        FinishSuperFastHash(hash);
    }
}

} // namespace Core::Types::Composite
