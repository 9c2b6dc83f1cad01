/*
 * Tests vectors, matrices and quaternions, above all the conventions that callers depend on.
 * Vectors are rows, so in a product the left matrix acts first, and a translation sits in the last
 * row. The cases fix the sense of each rotation, the order of factors and the range of angles,
 * mostly with quarter turns that can be followed by hand. Singular matrices, zero vectors and
 * opposite directions must give defined results rather than NaN.
 */
#include "Core/SuperFastHash.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Quaternion.h"
#include "ExpectNear.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

using namespace Core::Types::Composite;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

void ExpectNear(const Matrix4f& actual, const Matrix4f& expected, float tolerance = 1e-5f) {
    for (int i = 0; i < 16; ++i)
        EXPECT_NEAR(actual.m[i], expected.m[i], tolerance) << "element " << i;
}

} // namespace

TEST(Vector3f, NormalizesAndMeasures) {
    ExpectNear(Vector3f{0, 3, 4}.GetNormalized(), {0, 0.6f, 0.8f});
    // Has no direction and stays zero instead of dividing by its length.
    EXPECT_EQ(Vector3f().GetNormalized(), Vector3f());
    // The lengths don't matter: the angle is 135 degrees.
    EXPECT_NEAR((Vector3f{1, 0, 0}.AngleTo({-2, 2, 0})), 0.75f * Pi, 1e-6f);
    EXPECT_EQ((Vector3f{1, 0, 0}.AngleTo({})), 0);

    const Vector3f point{2, 5, 0};
    ExpectNear(point.ClosestPointOnSegment({0, 0, 0}, {4, 0, 0}), {2, 0, 0});
    // The foot of the point is at x = 2, outside this segment, so the nearer end is the answer.
    // The next case does the same at the other end.
    ExpectNear(point.ClosestPointOnSegment({4, 0, 0}, {9, 0, 0}), {4, 0, 0});
    ExpectNear(point.ClosestPointOnSegment({-4, 0, 0}, {1, 0, 0}), {1, 0, 0});
    // A segment without length gives the zero vector, not its end point.
    EXPECT_EQ(point.ClosestPointOnSegment({1, 1, 1}, {1, 1, 1}), Vector3f());
}

TEST(Vector3f, ComparesWithinAMillimetre) {
    const Vector3f point{1, 2, 3};
    // Compares x, then y, then z, and moves on only while the difference stays within the
    // tolerance.
    EXPECT_EQ(point.CompareApproximately({1.0005f, 2, 3}), 0);
    EXPECT_EQ(point.CompareApproximately({1.002f, 0, 0}), -1);
    // The x values count as equal, so y decides with 2 > 1, and z is no longer looked at.
    EXPECT_EQ(point.CompareApproximately({1.0005f, 1, 9}), 1);
    EXPECT_EQ(point.CompareApproximately({1, 2, 3.01f}), -1);
}

TEST(Vector3f, HashesEachComponentAsAPiece) {
    const Vector3f vector{1.5f, -2, 0};
    // The hash that goes in is the seed for the first component, so several values can be chained
    // into one hash.
    uint32_t hash = 7, expected = 7;
    vector.UpdateHash(hash);
    for (const float component : {1.5f, -2.0f, 0.0f})
        Core::UpdateSuperFastHash(expected, &component, 4);
    EXPECT_EQ(hash, expected);

    Vector3f zero;
    uint32_t positive = 0, negative = 0;
    zero.UpdateHash(positive);
    // Gives -0, which equals 0 as a number but has another sign bit. The hash works on the bytes
    // and tells them apart.
    zero.Negate();
    zero.UpdateHash(negative);
    EXPECT_NE(positive, negative);
}

TEST(Matrix4f, RotationsKeepTheirSense) {
    const Vector3f x{1, 0, 0};
    // The two functions turn in opposite senses about the same axis: this one takes x to +z,
    // CreateRotationY takes it to -z. One can't replace the other without negating the angle.
    ExpectNear(Matrix4f::CreateRotation({0, 1, 0}, Pi / 2).TransformPoint(x), {0, 0, 1});
    ExpectNear(Matrix4f::CreateRotationY(Pi / 2).TransformPoint(x), {0, 0, -1});

    Vector3f turned{3, 0, 7};
    // The arguments are axis, angle and centre. Relative to the centre the vector is 2, 0, 7. The
    // quarter turn makes it 0, 2, 7, and adding the centre gives 1, 2, 7. The axis need not have
    // unit length.
    turned.RotateAround({0, 0, 2}, Pi / 2, {1, 0, 0});
    ExpectNear(turned, {1, 2, 7});

    const float half = std::sqrt(0.5f);
    // Scale acts first, then rotation, then translation: 1, 0, 0 becomes 2, 0, 0, then 0, 2, 0,
    // then 10, 2, 0.
    const Matrix4f placed = Matrix4f::CreateFromQuaternion({10, 0, 0}, {0, 0, half, half}, {2, 1, 1});
    ExpectNear(placed.TransformPoint(x), {10, 2, 0});
}

TEST(Matrix4f, AppliesTheLeftFactorFirst) {
    const Matrix4f move = Matrix4f::CreateTranslation(10, 0, 0);
    const Matrix4f turn = Matrix4f::CreateRotationY(Pi / 2);
    ExpectNear(move.TransformPoint({1, 2, 3}), {11, 2, 3});

    Matrix4f matrix = turn;
    // Puts the new factor on the right, so the turn acts first: 0, 0, -1 and then 10, 0, -1.
    matrix.Multiply(move);
    ExpectNear(matrix.TransformPoint({1, 0, 0}), {10, 0, -1});
    matrix = turn;
    // Puts it on the left, so the move acts first: 11, 0, 0 and then 0, 0, -11.
    matrix.PreMultiply(move);
    ExpectNear(matrix.TransformPoint({1, 0, 0}), {0, 0, -11});
    // The argument is the matrix being written, so the product must not read elements it has
    // already replaced. Applied twice, the point goes from 0, 0, -11 through 10, 0, -11 to -11, 0,
    // -10.
    matrix.Multiply(matrix);
    ExpectNear(matrix.TransformPoint({1, 0, 0}), {-11, 0, -10});
}

TEST(Matrix4f, EulerAnglesSurviveTheWayThroughAMatrix) {
    // The ranges stay within half a turn for x and z and a quarter turn for y. Beyond them another
    // set of angles describes the same rotation, and the comparison would fail.
    for (float x = -3; x <= 3; x += 0.75f)
        for (float y = -1.5f; y <= 1.5f; y += 0.5f)
            for (float z = -3; z <= 3; z += 0.75f)
                ExpectNear(Matrix4f::CreateFromEulerAngles({x, y, z}).GetEulerAngles(), {x, y, z}, 1e-4f);

    // Looking straight up, only the sum of two angles shows: it all goes into z.
    const Matrix4f upright = Matrix4f::CreateFromEulerAngles({0.3f, Pi / 2, 0});
    const Vector3f angles = upright.GetEulerAngles();
    EXPECT_EQ(angles.x, 0);
    // The angles differ from those that went in, so only the matrices can be compared.
    ExpectNear(Matrix4f::CreateFromEulerAngles(angles), upright);
}

TEST(Matrix4f, SingleAnglesStayWithinOneTurn) {
    const Matrix4f identity;
    EXPECT_EQ(identity.GetAngleX(), 0);
    EXPECT_EQ(identity.GetAngleY(), 0);
    EXPECT_EQ(identity.GetAngleZ(), 0);

    // They count against the Euler angles.
    EXPECT_NEAR(Matrix4f::CreateFromEulerAngles({1, 0, 0}).GetAngleX(), 2 * Pi - 1, 1e-5f);
    EXPECT_NEAR(Matrix4f::CreateFromEulerAngles({0, 1, 0}).GetAngleY(), 2 * Pi - 1, 1e-5f);
    EXPECT_NEAR(Matrix4f::CreateFromEulerAngles({0, 0, 5}).GetAngleZ(), 2 * Pi - 5, 1e-5f);

    std::mt19937 random;
    std::uniform_real_distribution<float> distribution(-Pi, Pi);
    for (int i = 0; i < 10000; ++i) {
        // Every other matrix deviates from the identity by next to nothing.
        const float size = i % 2 ? 1 : 1e-7f;
        const Matrix4f matrix = Matrix4f::CreateFromEulerAngles(
            Vector3f{distribution(random), distribution(random), distribution(random)} * size);
        // Near 2 pi, neighbouring floats are about 5e-7 apart. Adding 2 pi to a tiny negative
        // angle therefore rounds to 2 pi itself, which is outside the range and must not be
        // returned.
        for (const float angle : {matrix.GetAngleX(), matrix.GetAngleY(), matrix.GetAngleZ()})
            EXPECT_TRUE(angle >= 0 && angle < 2 * Pi) << angle;
    }
}

TEST(Matrix4f, InvertsOrStaysAsItIs) {
    Matrix4f projection{{2, 0, 0, 0, 0, 3, 0, 0, 1, 0, -1, -1, 4, 5, -0.1f, 0}};
    // The determinant is 2 * 3 * (-1 * 0 - -1 * -0.1) = -0.6. A negative one is no reason to
    // refuse the inverse.
    EXPECT_NEAR(projection.Determinant(), -0.6f, 1e-6f);
    Matrix4f inverse = projection;
    EXPECT_TRUE(inverse.Invert());
    ExpectNear(projection * inverse, Matrix4f());
    // ProjectPoint divides by w, here 3. The way back divides again, which cancels that factor.
    ExpectNear(inverse.ProjectPoint(projection.ProjectPoint({1, 2, -3})), {1, 2, -3}, 1e-4f);

    const Matrix4f mirrored = Matrix4f{{-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}} *
                              Matrix4f::CreateRotation({0, 0, 1}, Pi / 2);
    // A mirrored matrix keeps its size but turns the sign, even after a rotation.
    EXPECT_NEAR(mirrored.Determinant(), -1, 1e-6f);

    // The second row is zero. Invert reports that and leaves the matrix alone.
    Matrix4f singular{{1, 2, 3, 0, 0, 0, 0, 0, 7, 8, 9, 0, 1, 2, 3, 1}};
    const Matrix4f before = singular;
    EXPECT_FALSE(singular.Invert());
    EXPECT_EQ(singular, before);
    // The determinant becomes NaN, which a comparison with zero alone would not catch. This comes
    // after the check for equality, as NaN never equals itself.
    singular.m[0] = NAN;
    EXPECT_FALSE(singular.Invert());
}

TEST(Matrix4f, TakesScaleAndRotationAway) {
    const Matrix4f turn = Matrix4f::CreateFromEulerAngles({0.1f, 0.2f, 0.3f});
    EXPECT_FALSE(turn.HasScale());
    // The scale acts before the turn, so it is the length of the first three rows, and removing it
    // must not touch the translation.
    Matrix4f scaled = Matrix4f{{2, 0, 0, 0, 0, 3, 0, 0, 0, 0, 4, 0, 0, 0, 0, 1}} * turn *
                      Matrix4f::CreateTranslation(1, 2, 3);
    EXPECT_TRUE(scaled.HasScale());
    ExpectNear(scaled.RemoveScale(), turn * Matrix4f::CreateTranslation(1, 2, 3));
    scaled.ResetRotation();
    EXPECT_EQ(scaled, Matrix4f::CreateTranslation(1, 2, 3));
}

TEST(Matrix4f, LooksAlongNegativeZ) {
    Vector3f up{0, 0, 5};
    // The up vector is passed by reference and comes back with unit length.
    const Matrix4f view = Matrix4f::CreateLookAt({1, 2, 3}, {1, 12, 3}, up);
    EXPECT_EQ(up, (Vector3f{0, 0, 1}));
    // The target is 10 ahead of the eye, and ahead is -z. The second point lies 1 to the right of
    // the eye and 4 above it.
    ExpectNear(view.TransformPoint({1, 12, 3}), {0, 0, -10});
    ExpectNear(view.TransformPoint({2, 2, 7}), {1, 4, 0});
}

TEST(Matrix4f, AlignsTriangles) {
    const Vector3f triangle[3] = {{1, 2, 3}, {4, 2, 5}, {2, 7, 1}};
    EXPECT_EQ(Matrix4f::AlignTriangles(triangle, triangle), Matrix4f());
    // The same triangle, moved by 10, 0, -4. The result leads from the second triangle back to the
    // first, so it has the opposite translation.
    const Vector3f moved[3] = {{11, 2, -1}, {14, 2, 1}, {12, 7, -3}};
    EXPECT_EQ(Matrix4f::AlignTriangles(triangle, moved), Matrix4f::CreateTranslation(-10, 0, 4));

    const auto expectAligned = [&triangle](const Matrix4f& placement) {
        Vector3f placed[3];
        for (int i = 0; i < 3; ++i)
            placed[i] = placement.TransformPoint(triangle[i]);
        const Matrix4f alignment = Matrix4f::AlignTriangles(triangle, placed);
        // A determinant of 1 rules out mirroring and scaling: only a rotation and a translation
        // are allowed.
        EXPECT_NEAR(alignment.Determinant(), 1, 1e-4f);
        for (int i = 0; i < 3; ++i)
            ExpectNear(alignment.TransformPoint(placed[i]), triangle[i], 1e-4f);
    };
    std::mt19937 random;
    std::uniform_real_distribution<float> distribution(-3, 3);
    const Vector3f edge = triangle[1] - triangle[0];
    for (int i = 0; i < 1000; ++i) {
        const Vector3f angles{distribution(random), distribution(random), distribution(random)};
        const Matrix4f move = Matrix4f::CreateTranslation(angles);
        expectAligned(Matrix4f::CreateFromEulerAngles(angles) * move);
        // Half a turn, as of two trusses that face each other: the first edges are opposite but for the
        // rounding.
        expectAligned(Matrix4f::CreateRotation(edge.Cross(angles).GetNormalized(), Pi) * move);
    }

    // A common first edge leaves a quarter turn about it.
    const Vector3f first[3] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    const Vector3f upright[3] = {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}};
    ExpectNear(Matrix4f::AlignTriangles(first, upright), Matrix4f::CreateRotation({1, 0, 0}, Pi / 2));

    // Exactly opposite first edges.
    const Vector3f opposite[3] = {{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}};
    // The cross product of opposite edges is zero and gives no axis, so another one has to be
    // chosen. The third corner is already in place, which leaves half a turn about y.
    const Matrix4f alignment = Matrix4f::AlignTriangles(first, opposite);
    EXPECT_NEAR(alignment.Determinant(), 1, 1e-6f);
    ExpectNear(alignment.TransformPoint(opposite[1]), first[1]);
    ExpectNear(alignment.TransformPoint(opposite[2]), first[2]);
}

TEST(Quaternion, InterpolatesAtAnEvenSpeed) {
    // A quaternion holds the sine and cosine of half the angle.
    const auto turnAboutZ = [](float angle) {
        return Quaternion{0, 0, std::sin(angle / 2), std::cos(angle / 2)};
    };
    const auto expectNear = [](const Quaternion& actual, const Quaternion& expected) {
        EXPECT_NEAR(actual.x, expected.x, 1e-6f);
        EXPECT_NEAR(actual.y, expected.y, 1e-6f);
        EXPECT_NEAR(actual.z, expected.z, 1e-6f);
        EXPECT_NEAR(actual.w, expected.w, 1e-6f);
    };
    for (const float t : {0.0f, 0.25f, 0.5f, 1.0f}) {
        // The turn from 0.4 to 2.4 must advance evenly: a quarter of the way is 0.9. Blending the
        // components and normalizing would miss that.
        expectNear(Quaternion::Slerp(turnAboutZ(0.4f), turnAboutZ(2.4f), t), turnAboutZ(0.4f + 2 * t));
        // Between equal rotations the angle is zero, and dividing by its sine would give NaN.
        expectNear(Quaternion::Slerp(turnAboutZ(1), turnAboutZ(1), t), turnAboutZ(1));
    }
}
