#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types::Composite {

struct Quaternion;

/// A transformation of row vectors: a point p becomes p * M, and A * B applies A first.
///
///   m[0]  m[1]  m[2]   0     image of the x axis
///   m[4]  m[5]  m[6]   0     image of the y axis
///   m[8]  m[9]  m[10]  0     image of the z axis
///   m[12] m[13] m[14]  1     translation
///
/// The last column differs in projections only. A new matrix is the identity.
struct Matrix4f {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static Matrix4f CreateTranslation(float x, float y, float z);
    static Matrix4f CreateTranslation(const Vector3f& offset);
    /// About an axis of unit length. Points turn by -angle: clockwise, seen from the tip of the axis.
    static Matrix4f CreateRotation(const Vector3f& axis, float angle);
    /// About the y axis. Points turn by +angle, against the sense of CreateRotation.
    static Matrix4f CreateRotationY(float angle);
    /// Turns about z first, then y, then x.
    static Matrix4f CreateFromEulerAngles(const Vector3f& angles);
    static Matrix4f CreateFromQuaternion(const Vector3f& translation, const Quaternion& rotation,
                                         const Vector3f& scale);
    /// A view that looks along -z with y up. It normalises the caller's up vector.
    static Matrix4f CreateLookAt(const Vector3f& eye, const Vector3f& target, Vector3f& up);
    /// The turn and translation that carry the points of the second triangle onto those of the first.
    static Matrix4f AlignTriangles(const Vector3f (&first)[3], const Vector3f (&second)[3]);

    Matrix4f operator*(const Matrix4f& other) const;
    /// Applies the other transformation after this one.
    void Multiply(const Matrix4f& other) { *this = *this * other; }
    /// Applies the other transformation before this one.
    void PreMultiply(const Matrix4f& other) { *this = other * *this; }

    /// Without a division by w.
    constexpr Vector3f TransformPoint(const Vector3f& point) const {
        return TransformDirection(point) + GetTranslation();
    }
    /// Without the translation.
    constexpr Vector3f TransformDirection(const Vector3f& direction) const {
        const auto [x, y, z] = direction;
        return {x * m[0] + y * m[4] + z * m[8], x * m[1] + y * m[5] + z * m[9],
                x * m[2] + y * m[6] + z * m[10]};
    }
    /// With a division by w.
    Vector3f ProjectPoint(const Vector3f& point) const;

    /// Negative for a transformation that mirrors.
    float Determinant() const;
    /// False, and no change, when there is no inverse.
    bool Invert();

    bool HasScale() const;
    Matrix4f RemoveScale() const;
    /// Keeps the translation.
    void ResetRotation();
    constexpr Vector3f GetTranslation() const { return {m[12], m[13], m[14]}; }
    constexpr Matrix4f WithoutTranslation() const {
        Matrix4f result = *this;
        result.m[12] = result.m[13] = result.m[14] = 0;
        return result;
    }
    /// The image of the x axis (0), the y axis (1) or the z axis (2).
    constexpr Vector3f GetAxis(int row) const { return {m[4 * row], m[4 * row + 1], m[4 * row + 2]}; }

    /// The angles that CreateFromEulerAngles takes, each from -pi to pi. Where the y angle is a quarter turn,
    /// the x angle is 0.
    Vector3f GetEulerAngles() const;
    /// The turn about a single axis, from 0 to 2 pi, counted against the Euler angle of the same name.
    float GetAngleX() const;
    float GetAngleY() const;
    float GetAngleZ() const;

    friend constexpr bool operator==(const Matrix4f&, const Matrix4f&) = default;
};

} // namespace Core::Types::Composite
