/*
 * Builds, combines, inverts and takes apart transformations of row vectors. In a product the left
 * factor acts first, which fixes the order in CreateLookAt and AlignTriangles. Determinant and
 * Invert share GetCofactor, and the angle getters read elements at the places where
 * CreateFromEulerAngles puts them, then wrap the result into its range. CreateRotation turns
 * points against the sense of the other rotations here, so its angles can't be exchanged with
 * theirs.
 */
#include "Core/Types/Composite/Matrix4f.h"

#include "Core/Types/Composite/Quaternion.h"

#include <algorithm>
#include <numbers>

namespace Core::Types::Composite {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;
constexpr float TwoPi = 2 * Pi;

/// The determinant without one row and one column, with the sign of its place.
float GetCofactor(const float (&m)[16], int row, int column) {
    // These pick the three rows that remain, in order: without row 1 they are 0, 2 and 3. The
    // columns work the same way.
    const float* const r0 = m + 4 * (row == 0);
    const float* const r1 = m + 4 * (1 + (row <= 1));
    const float* const r2 = m + 4 * (2 + (row <= 2));
    const int c0 = column == 0;
    const int c1 = 1 + (column <= 1);
    const int c2 = 2 + (column <= 2);
    const float minor = r0[c0] * (r1[c1] * r2[c2] - r1[c2] * r2[c1]) -
                        r0[c1] * (r1[c0] * r2[c2] - r1[c2] * r2[c0]) +
                        r0[c2] * (r1[c0] * r2[c1] - r1[c1] * r2[c0]);
    return (row + column) % 2 ? -minor : minor;
}

/// Into -pi to pi, for an angle at most one turn away.
float WrapHalfTurn(float angle) {
    // Compared in double precision. The float nearest to pi lies slightly above pi, so it becomes
    // -pi, while the float -pi goes up one turn and down again. Both ends therefore come out as
    // -pi.
    if (angle < -std::numbers::pi)
        angle += TwoPi;
    if (angle >= std::numbers::pi)
        angle -= TwoPi;
    return angle;
}

/// Rounding may complete the turn, and a full turn is none.
float WrapFullTurn(float angle) {
    if (angle < 0)
        angle += TwoPi;
    // An angle of -1e-9 plus 2 pi rounds to 2 pi and so gives 0. NaN gives 0 as well, because the
    // comparison fails.
    return angle < TwoPi ? angle : 0;
}

float AddQuarterTurn(float angle) {
    // For results of atan2, from -pi to pi. Below -pi/2 it adds a full turn more, so that the sum
    // isn't negative: -pi becomes 3 pi/2, and -pi/2 becomes 0.
    return WrapFullTurn(angle >= -Pi / 2 ? angle + Pi / 2 : angle + 5 * Pi / 2);
}

/// The axis that turns one direction into the other. Double precision keeps it upright when they are nearly
/// opposite; for exactly opposite ones any axis at right angles serves.
Vector3f GetTurningAxis(const Vector3f& from, const Vector3f& to) {
    // This is to x from, not from x to, because CreateRotation turns points by the negative angle.
    const double x = static_cast<double>(to.y) * from.z - static_cast<double>(to.z) * from.y;
    const double y = static_cast<double>(to.z) * from.x - static_cast<double>(to.x) * from.z;
    const double z = static_cast<double>(to.x) * from.y - static_cast<double>(to.y) * from.x;
    const double length = std::sqrt(x * x + y * y + z * z);
    if (length > 0)
        return {static_cast<float>(x / length), static_cast<float>(y / length),
                static_cast<float>(z / length)};
    // For equal directions, or one of length 0, the axis is zero. AlignTriangles then gets an
    // angle of 0, and CreateRotation yields the identity.
    if (!(to.Dot(from) < 0))
        return {};
    // The helper axis must not be parallel to the direction, or the cross product would vanish.
    const bool alongX = std::abs(to.x) > std::abs(to.y) && std::abs(to.x) > std::abs(to.z);
    return to.Cross(alongX ? Vector3f{0, 1, 0} : Vector3f{1, 0, 0}).GetNormalized();
}

} // namespace

Matrix4f Matrix4f::CreateTranslation(float x, float y, float z) {
    return {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, y, z, 1}};
}

Matrix4f Matrix4f::CreateTranslation(const Vector3f& offset) {
    return CreateTranslation(offset.x, offset.y, offset.z);
}

Matrix4f Matrix4f::CreateRotation(const Vector3f& axis, float angle) {
    const auto [x, y, z] = axis;
    const float s = std::sin(angle);
    const float c = std::cos(angle);
    const float d = 1 - c;
    // A quarter turn about z carries the x axis to (0, -1, 0).
    return {{x * x * d + c, x * y * d - z * s, x * z * d + y * s, 0, //
             x * y * d + z * s, y * y * d + c, y * z * d - x * s, 0, //
             x * z * d - y * s, y * z * d + x * s, z * z * d + c, 0, //
             0, 0, 0, 1}};
}

Matrix4f Matrix4f::CreateRotationY(float angle) {
    const float s = std::sin(angle);
    const float c = std::cos(angle);
    // A quarter turn carries the x axis to (0, 0, -1).
    return {{c, 0, -s, 0, 0, 1, 0, 0, s, 0, c, 0, 0, 0, 0, 1}};
}

Matrix4f Matrix4f::CreateFromEulerAngles(const Vector3f& angles) {
    const float sx = std::sin(angles.x), cx = std::cos(angles.x);
    const float sy = std::sin(angles.y), cy = std::cos(angles.y);
    const float sz = std::sin(angles.z), cz = std::cos(angles.z);
    // GetEulerAngles depends on these places: m[8] holds the sine of y alone, and m[9], m[10],
    // m[4] and m[0] share the factor cos y.
    return {{cy * cz, sy * sx * cz + sz * cx, sz * sx - sy * cx * cz, 0,  //
             -cy * sz, cz * cx - sy * sx * sz, sy * cx * sz + cz * sx, 0, //
             sy, -cy * sx, cy * cx, 0,                                    //
             0, 0, 0, 1}};
}

Matrix4f Matrix4f::CreateFromQuaternion(const Vector3f& translation, const Quaternion& rotation,
                                        const Vector3f& scale) {
    // The quaternion must have unit length, or the rows are no pure rotation. The scale multiplies
    // whole rows, so it acts along the object's own axes before the rotation.
    const auto [x, y, z, w] = rotation;
    const Vector3f row0 =
        Vector3f{1 - 2 * y * y - 2 * z * z, 2 * x * y + 2 * z * w, 2 * x * z - 2 * y * w} * scale.x;
    const Vector3f row1 =
        Vector3f{2 * x * y - 2 * z * w, 1 - 2 * x * x - 2 * z * z, 2 * y * z + 2 * x * w} * scale.y;
    const Vector3f row2 =
        Vector3f{2 * x * z + 2 * y * w, 2 * y * z - 2 * x * w, 1 - 2 * x * x - 2 * y * y} * scale.z;
    return {{row0.x, row0.y, row0.z, 0, //
             row1.x, row1.y, row1.z, 0, //
             row2.x, row2.y, row2.z, 0, //
             translation.x, translation.y, translation.z, 1}};
}

Matrix4f Matrix4f::CreateLookAt(const Vector3f& eye, const Vector3f& target, Vector3f& up) {
    const Vector3f forward = (target - eye).GetNormalized();
    up.Normalize();
    const Vector3f side = forward.Cross(up);
    const Vector3f top = side.Cross(forward);
    // The axes stand in the columns, so a point gets its dot products with side, top and -forward
    // as coordinates. What lies ahead of the eye has a negative z.
    const Matrix4f rotation{{side.x, top.x, -forward.x, 0, //
                             side.y, top.y, -forward.y, 0, //
                             side.z, top.z, -forward.z, 0, //
                             0, 0, 0, 1}};
    return CreateTranslation(-eye.x, -eye.y, -eye.z) * rotation;
}

Matrix4f Matrix4f::AlignTriangles(const Vector3f (&first)[3], const Vector3f (&second)[3]) {
    const Vector3f& origin = first[0];
    const Vector3f edge = first[1] - origin;
    const Vector3f secondEdge = second[1] - second[0];

    // The first turn brings the second triangle's first edge onto the first's.
    const Vector3f normal = GetTurningAxis(secondEdge, edge);
    // Both arguments of atan2 contain the product of the two edge lengths, so the edges needn't be
    // normalised.
    const Matrix4f edgeTurn =
        CreateRotation(normal, std::atan2(normal.Dot(edge.Cross(secondEdge)), edge.Dot(secondEdge)));

    // The second turns it about this edge until the third corners meet.
    const Vector3f third = first[2] - origin;
    const Vector3f secondThird = edgeTurn.TransformDirection(second[2] - second[0]);
    const Vector3f axis = edge.GetNormalized();
    // Taking away the parts along the edge leaves the angle between the parts at right angles to
    // it, the only ones this turn can move.
    const float angle = std::atan2(axis.Dot(third.Cross(secondThird)),
                                   third.Dot(secondThird) - axis.Dot(third) * axis.Dot(secondThird));
    const Matrix4f cornerTurn = CreateRotation(axis, angle);

    const Matrix4f toOrigin = CreateTranslation(-origin.x, -origin.y, -origin.z);
    const Matrix4f fromOrigin = CreateTranslation(origin);
    // Each turn goes through the shared corner: move it to the origin, turn, move it back. The
    // corner itself stays in place.
    const Matrix4f turns = (toOrigin * (edgeTurn * fromOrigin)) * (toOrigin * (cornerTurn * fromOrigin));
    // The first corners are brought together before the turns. If the triangles differ in shape,
    // only these corners, the direction of the first edge and the side of the third corner agree.
    return CreateTranslation(origin - second[0]) * turns;
}

Matrix4f Matrix4f::operator*(const Matrix4f& other) const {
    Matrix4f result;
    for (int row = 0; row < 16; row += 4)
        for (int column = 0; column < 4; ++column)
            result.m[row + column] = m[row] * other.m[column] + m[row + 1] * other.m[4 + column] +
                                     m[row + 2] * other.m[8 + column] + m[row + 3] * other.m[12 + column];
    return result;
}

Vector3f Matrix4f::ProjectPoint(const Vector3f& point) const {
    // This is 1 unless the matrix is a projection. Nothing tests for 0 here, so the caller has to
    // rule out such points.
    const float w = point.x * m[3] + point.y * m[7] + point.z * m[11] + m[15];
    const Vector3f result = TransformPoint(point);
    return {result.x / w, result.y / w, result.z / w};
}

float Matrix4f::Determinant() const {
    return m[0] * GetCofactor(m, 0, 0) + m[1] * GetCofactor(m, 0, 1) + m[2] * GetCofactor(m, 0, 2) +
           m[3] * GetCofactor(m, 0, 3);
}

bool Matrix4f::Invert() {
    const float determinant = Determinant();
    if (determinant == 0 || std::isnan(determinant))
        return false;
    const float factor = 1 / determinant;
    // A separate matrix, because every cofactor needs the old elements. Row and column are swapped
    // in the call, as the inverse is made of the transposed cofactors.
    Matrix4f inverse;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            inverse.m[4 * row + column] = GetCofactor(m, column, row) * factor;
    *this = inverse;
    return true;
}

bool Matrix4f::HasScale() const {
    float deviation = 0;
    for (int row = 0; row < 3; ++row) {
        const float difference = GetAxis(row).GetLength() - 1;
        deviation += difference * difference;
    }
    // One axis alone may be off by about 0.001: a length of 1.0005 passes as unscaled, 1.002
    // doesn't. Mirroring keeps lengths and so goes unnoticed.
    return deviation > 1e-6f;
}

Matrix4f Matrix4f::RemoveScale() const {
    Matrix4f result = *this;
    for (int row = 0; row < 3; ++row) {
        // Only the length goes; the directions stay, and with them any mirroring.
        const Vector3f axis = GetAxis(row).GetNormalized();
        result.m[4 * row] = axis.x;
        result.m[4 * row + 1] = axis.y;
        result.m[4 * row + 2] = axis.z;
    }
    return result;
}

void Matrix4f::ResetRotation() {
    const Matrix4f identity;
    // The first 12 elements are the three axes with their last column; the translation follows
    // them.
    std::copy_n(identity.m, 12, m);
}

Vector3f Matrix4f::GetEulerAngles() const {
    // Rounding can push the element just past 1, where asin would give NaN.
    const float y = std::asin(std::clamp(m[8], -1.0f, 1.0f));
    // Near a quarter turn cos y vanishes, and the elements read here hold little but rounding
    // errors. Elsewhere cos y is positive, so it doesn't change the quadrants.
    if (std::abs(std::cos(y)) > 0.005f)
        return {WrapHalfTurn(std::atan2(-m[9], m[10])), y, WrapHalfTurn(TwoPi - std::atan2(m[4], m[0]))};
    // Here x and z turn about the same line, so z takes both: z + x for a y angle of pi/2, z - x
    // for -pi/2.
    return {0, y, WrapHalfTurn(std::atan2(m[1], m[5]))};
}

float Matrix4f::GetAngleX() const {
    if (std::abs(m[4]) >= 0.9999f)
        return WrapFullTurn(std::atan2(m[5], m[6]));
    // An Euler x angle of pi/2 makes m[5] 0 and m[6] 1, which gives 3 pi/2.
    return AddQuarterTurn(std::atan2(-m[5], -m[6]));
}

float Matrix4f::GetAngleY() const {
    // With the y axis upright, m[4] and m[6] are nearly 0 and tell no angle, so the image of the x
    // axis serves instead.
    if (std::abs(m[5]) >= 0.9999f)
        return WrapFullTurn(std::atan2(m[2], m[0]));
    return AddQuarterTurn(std::atan2(-m[6], -m[4]));
}

float Matrix4f::GetAngleZ() const {
    // The y axis now points along z, so m[4] and m[5] tell nothing and the image of the z axis
    // serves.
    if (std::abs(m[6]) >= 0.9999f)
        return WrapFullTurn(std::atan2(m[8], m[9]));
    const float angle = std::atan2(-m[4], -m[5]);
    // Moves -pi to pi up to 0 to 2 pi; both pi and -pi give 0.
    return angle >= Pi ? angle - Pi : angle + Pi;
}

} // namespace Core::Types::Composite
