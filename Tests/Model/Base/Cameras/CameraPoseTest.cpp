/*
 * Checks the geometry of a camera's pose: how it is built from an eye and a target, how mouse
 * movements turn and shift it, and how it gets upright again. GetViewed brings world points into
 * the viewer's space, where depth is negative in front of the eye. Much of the checking concerns
 * views straight up or down, where the world's upward direction no longer tells which way is up in
 * the picture.
 */
#include "Model/Base/Cameras/CameraPose.h"

#include "ExpectNear.h"

#include <gtest/gtest.h>

#include <numbers>

namespace Model::Base {
namespace {

using Core::Types::Composite::Vector3f;

/// Where a point of the world lies for the viewer: to the right, upwards, and towards the viewer.
Vector3f GetViewed(const CameraPose& pose, const Vector3f& point) {
    // The transformation leads from the viewer to the world, so its inverse is needed here. Invert
    // works in place, hence the copy.
    Core::Types::Composite::Matrix4f inverse = pose.transformation;
    EXPECT_TRUE(inverse.Invert());
    return inverse.TransformPoint(point);
}

TEST(CameraPose, LooksFromOnePointToAnother) {
    for (const Vector3f& eye : {Vector3f{0, 0, 10}, {10, 0, 0}, {0, 10, 0}, {0, -10, 0}, {3, 4, -5}}) {
        const CameraPose pose = CameraPose::LookAt(eye, {});
        EXPECT_FLOAT_EQ(pose.focalDistance, eye.GetLength());
        EXPECT_NEAR(pose.transformation.Determinant(), 1, 1e-5f);
        ExpectNear(GetViewed(pose, {}), {0, 0, -eye.GetLength()});
        ExpectNear(pose.GetFocusPoint(), {});
        // From straight above or below, the point {0, 1, 0} lies on the line of sight and its y
        // must not be positive; from elsewhere it must appear above the middle.
        EXPECT_EQ(GetViewed(pose, {0, 1, 0}).y > 0, eye.x != 0 || eye.z != 0) << "upright";
    }
    EXPECT_EQ(CameraPose::LookAt({0, 0, 10}, {}).transformation,
              Core::Types::Composite::Matrix4f::CreateTranslation(0, 0, 10));
    EXPECT_EQ(CameraPose::LookAt({1, 2, 3}, {1, 2, 3}).focalDistance, 0);

    const CameraPose top = CameraPose::LookAt({0, 20, 0}, {});
    // Seen from above, positive z points down in the picture; from below it points up. In both
    // cases x goes to the right.
    ExpectNear(GetViewed(top, {0, 0, 1}), {0, -1, -20});
    ExpectNear(GetViewed(top, {1, 0, 0}), {1, 0, -20});
    const CameraPose bottom = CameraPose::LookAt({0, -20, 0}, {});
    ExpectNear(GetViewed(bottom, {0, 0, 1}), {0, 1, -20});
    ExpectNear(GetViewed(bottom, {1, 0, 0}), {1, 0, -20});
}

TEST(CameraPose, MovesWithTheMouse) {
    constexpr float Quarter = std::numbers::pi_v<float> / 2;
    CameraPose pose = CameraPose::LookAt({0, 0, 10}, {});
    pose.Pan({1, 2});
    ExpectNear(pose.GetEye(), {1, 2, 10});
    pose.Pan({-1, -2});

    pose.Orbit(Quarter, 0);
    ExpectNear(pose.GetEye(), {10, 0, 0});
    pose.Orbit(0, Quarter / 3);
    // A third of a quarter turn is 30 degrees, so the eye rises to 10 * sin(30°) = 5.
    ExpectNear(pose.GetEye(), {10 * std::cos(Quarter / 3), 5, 0});
    ExpectNear(pose.GetFocusPoint(), {});
    // This is the height of the axis to the right; zero means a level horizon.
    EXPECT_NEAR(pose.transformation.m[1], 0, 1e-6f) << "no roll";

    pose = CameraPose::LookAt({0, 0, 10}, {});
    // Unlike Orbit, which circles the focus point, Tilt keeps the eye and swings the focus point
    // around it.
    pose.Tilt(Quarter, 0);
    ExpectNear(pose.GetEye(), {0, 0, 10});
    ExpectNear(pose.GetFocusPoint(), {-10, 0, 10});
    pose.Tilt(0, Quarter);
    ExpectNear(pose.GetFocusPoint(), {0, -10, 10});
}

TEST(CameraPose, StopsWhereItLooksStraightUpOrDown) {
    for (const auto turn : {&CameraPose::Orbit, &CameraPose::Tilt})
        for (const float way : {1.0f, -1.0f}) {
            CameraPose pose = CameraPose::LookAt({3, 4, 5}, {});
            const Vector3f right = pose.transformation.GetAxis(0);
            // Fifty steps of 0.1 make 5 radians, far beyond the vertical from any start, so the
            // turn has to stop there.
            for (int step = 0; step < 50; ++step) {
                (pose.*turn)(0, 0.1f * way);
                pose.Straighten();
            }
            ExpectNear(pose.transformation.GetAxis(2), {0, way, 0});
            ExpectNear(pose.transformation.GetAxis(0), right);
            (pose.*turn)(0, -0.5f * way);
            // Half a radian back from the vertical, the upward axis has a height of sin(0.5) =
            // 0.479.
            EXPECT_GT(pose.transformation.GetAxis(1).y, 0.4f) << "the way back is open";
        }
}

TEST(CameraPose, LosesItsRoll) {
    CameraPose pose = CameraPose::LookAt({3, 4, 5}, {});
    const CameraPose upright = pose;
    pose.transformation.PreMultiply(Core::Types::Composite::Matrix4f::CreateRotation({0, 0, 1}, 0.3f));
    pose.Straighten();
    for (int i = 0; i < 16; ++i)
        EXPECT_NEAR(pose.transformation.m[i], upright.transformation.m[i], 1e-5f);

    // Near the vertical, the view would spin.
    pose = CameraPose::LookAt({0, 20, 0}, {});
    // At 0.05 radians, about 3 degrees, from the vertical, Straighten must leave the pose exactly
    // as it is.
    pose.Orbit(0, -0.05f);
    const CameraPose before = pose;
    pose.Straighten();
    EXPECT_EQ(pose.transformation, before.transformation);
}

} // namespace
} // namespace Model::Base
