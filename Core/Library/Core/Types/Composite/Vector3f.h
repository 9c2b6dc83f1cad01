#pragma once

#include <cmath>
#include <cstdint>

namespace Core::Types::Composite {

struct Matrix4f;

/// A point, a direction, or three Euler angles in radians.
struct Vector3f {
    float x = 0;
    float y = 0;
    float z = 0;

    constexpr void Set(float newX, float newY, float newZ) {
        x = newX;
        y = newY;
        z = newZ;
    }

    constexpr Vector3f operator+(const Vector3f& other) const {
        return {x + other.x, y + other.y, z + other.z};
    }
    constexpr Vector3f operator-(const Vector3f& other) const {
        return {x - other.x, y - other.y, z - other.z};
    }
    constexpr Vector3f operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
    /// Multiplies by the reciprocal, which rounds differently from three divisions.
    constexpr Vector3f operator/(float divisor) const { return *this * (1 / divisor); }
    constexpr Vector3f& operator+=(const Vector3f& other) { return *this = *this + other; }
    constexpr Vector3f& operator-=(const Vector3f& other) { return *this = *this - other; }
    /// Turns 0 into -0.
    constexpr void Negate() { Set(-x, -y, -z); }

    constexpr float Dot(const Vector3f& other) const { return x * other.x + y * other.y + z * other.z; }
    constexpr Vector3f Cross(const Vector3f& other) const {
        return {y * other.z - z * other.y, z * other.x - x * other.z, x * other.y - y * other.x};
    }
    float GetLength() const { return std::sqrt(Dot(*this)); }

    /// A vector without a length stays as it is.
    void Normalize();
    Vector3f GetNormalized() const;

    /// In radians, 0 to pi; 0 when either vector has no length.
    float AngleTo(const Vector3f& other) const;
    /// The point of the segment that is nearest to this one. A segment without a length gives (0, 0, 0).
    Vector3f ClosestPointOnSegment(const Vector3f& start, const Vector3f& end) const;
    /// A right-handed turn. The axis needs no unit length.
    void RotateAround(const Vector3f& axis, float angle, const Vector3f& centre);
    /// This point times the matrix, with its translation and without a division by w.
    void Transform(const Matrix4f& matrix);

    /// -1, 0 or 1: by x, then y, then z. Components less than 0.001 apart count as equal.
    int CompareApproximately(const Vector3f& other) const;
    friend constexpr bool operator==(const Vector3f&, const Vector3f&) = default;

    /// Adds x, y and z to a running hash, each as a piece of its own.
    void UpdateHash(uint32_t& hash) const;
};

} // namespace Core::Types::Composite
