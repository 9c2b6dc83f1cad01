/*
 * Builds and moves a pose that is kept as a matrix with its axes in the rows, the third pointing
 * backwards. LookAt sets matrix and focal distance afresh, while Orbit and Tilt both go through
 * Turn and differ only in the centre that they hand it. The focus point isn't stored but worked
 * out from eye, back row and focal distance, so it follows each change of the matrix.
 */
#include "Model/Base/Cameras/CameraPose.h"

#include "Core/Types/Composite/Angles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Model::Base {

using Core::Types::Composite::Matrix4f;

CameraPose CameraPose::LookAt(const Vector3f& eye, const Vector3f& target) {
    const Vector3f direction = (target - eye).GetNormalized();
    const auto [x, y, z] = direction;
    const float horizontal = std::sqrt(x * x + z * z);
    Vector3f right{1, 0, 0};
    Vector3f up{0, 1, 0};
    Vector3f back{0, 0, 1};
    // The right axis comes from the horizontal part alone, so a vertical view needs a case of its
    // own. From (0, 0, 20) to the origin the direction is (0, 0, -1), and the axes come out as the
    // world's.
    if (horizontal != 0) {
        right = {-z / horizontal, 0, x / horizontal};
        up = Vector3f{-x * y / horizontal, horizontal, -y * z / horizontal}.GetNormalized();
        back = {-x, -y, -z};
    } else if (y != 0) {
        up = {0, 0, y < 0 ? -1.0f : 1.0f};
        back = {0, -y, 0};
    }
    return {{{right.x, right.y, right.z, 0, up.x, up.y, up.z, 0, back.x, back.y, back.z, 0, eye.x, eye.y,
              eye.z, 1}},
            (target - eye).GetLength()};
}

void CameraPose::Pan(const Vector2f& offset) {
    transformation.PreMultiply(Matrix4f::CreateTranslation(offset.x, offset.y, 0));
}

void CameraPose::Orbit(float yaw, float pitch) {
    Turn(yaw, pitch, GetFocusPoint());
}

void CameraPose::Tilt(float yaw, float pitch) {
    Turn(yaw, pitch, GetEye());
}

void CameraPose::Turn(float yaw, float pitch, const Vector3f& centre) {
    constexpr float Quarter = std::numbers::pi_v<float> / 2;
    // Straight down and straight up it stops, or the world would stand on its head. Where it does already,
    // the way back is open.
    const float lookingDown = std::atan2(GetRow(2).y, GetRow(1).y);
    // At 80 degrees down, a pitch of 20 shrinks to 10. At 100, upside down, the limit is 100
    // itself: a pitch of 5 becomes 0, but one of -20 passes whole.
    const float limit = std::max(std::abs(lookingDown), Quarter);
    pitch = std::clamp(lookingDown + pitch, -limit, limit) - lookingDown;
    transformation.Multiply(Matrix4f::CreateTranslation(centre * -1));
    transformation.Multiply(Matrix4f::CreateRotationY(yaw));
    // The row is read after the yaw, so it is the right axis as already turned.
    transformation.Multiply(Matrix4f::CreateRotation(GetRow(0).GetNormalized(), pitch));
    transformation.Multiply(Matrix4f::CreateTranslation(centre));
}

void CameraPose::Straighten() {
    constexpr float MostSlant = 3.5f * Core::Types::Composite::Degree;
    const auto isAligned = [](const Vector3f& axis) {
        const auto [x, y, z] = axis.GetNormalized();
        return std::acos(std::min(std::max({std::abs(x), std::abs(y), std::abs(z)}), 1.0f)) < MostSlant;
    };
    // Straight down, nothing but the pose itself says where the top of the picture is.
    constexpr float Tolerance = 1e-3f;
    const bool isUpright = std::abs(GetRow(0).y) < Tolerance && GetRow(1).y > -Tolerance;
    // A view along z with a roll of 90 degrees has both axes aligned and stays; with a roll of 10
    // it is built anew.
    if (!isUpright && (!isAligned(GetRow(2)) || !isAligned(GetRow(1))))
        *this = LookAt(GetEye(), GetFocusPoint());
}

CameraPose::Vector3f CameraPose::GetFocusPoint() const {
    return GetEye() - GetRow(2) * focalDistance;
}

CameraPose::Vector3f CameraPose::GetRow(int row) const {
    return transformation.GetAxis(row);
}

} // namespace Model::Base
