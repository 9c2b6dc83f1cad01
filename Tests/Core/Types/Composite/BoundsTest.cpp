/*
 * Tests the shapes used for bounds and hit tests: boxes, rectangles, planes, the view frustum,
 * blocks of spheres, quadrilaterals and the smallest enclosing sphere. Most cases lie just on
 * either side of a limit, so that a wrong sign or a missing radius changes the answer. Empty
 * shapes and NaN are tested as well, since they must neither spread nor stall a search.
 */
#include "Core/Types/Composite/Extent.h"
#include "Core/Types/Composite/Frustum.h"
#include "Core/Types/Composite/Mesh.h"
#include "Core/Types/Composite/Quadrilateral.h"
#include "Core/Types/Composite/Rectangle.h"
#include "Core/Types/Composite/Sphere.h"
#include "Core/Types/Composite/SphereBlock.h"

#include <gtest/gtest.h>

#include <random>

using namespace Core::Types::Composite;
using Core::Types::Collections::ValBuffer;

TEST(Extent, GrowsWithWhatIsValid) {
    Extent extent;
    extent.Include(Extent());
    EXPECT_FALSE(extent.valid);
    // The first valid point sets both corners. Growing from zeros instead would keep the origin in
    // the box.
    extent.Include(1, 2, 3);
    extent.Include(0, 5, 3);
    EXPECT_EQ(extent, (Extent{{0, 2, 3}, {1, 5, 3}, true}));

    // However large it is, a box marked invalid adds nothing.
    extent.Include(Extent{{-100, -100, -100}, {100, 100, 100}, false});
    EXPECT_EQ(extent, (Extent{{0, 2, 3}, {1, 5, 3}, true}));
    extent.Include(Extent{{-1, 3, 3}, {0, 4, 9}, true});
    EXPECT_EQ(extent, (Extent{{-1, 2, 3}, {1, 5, 9}, true}));
}

TEST(Rectangle, CountsItsLastColumn) {
    // Both limits belong to the rectangle: 0 to 0 is one column, and 5 to 9 are five rows. An
    // invalid one has no size.
    EXPECT_EQ((Rectangle{0, 5, 0, 9, true}.GetWidth()), 1);
    EXPECT_EQ((Rectangle{0, 5, 0, 9, true}.GetHeight()), 5);
    EXPECT_EQ((Rectangle{0, 5, 0, 9, false}.GetWidth()), 0);
}

TEST(Plane, FacesTheSideWhereItsPointsRunCounterclockwise) {
    // Seen from above, the points run counterclockwise, so the normal is +z. The plane lies at z =
    // 2, which puts z = 5 at 3 and z = 0 at -2.
    const Plane plane = Plane::FromPoints({0, 0, 2}, {5, 0, 2}, {0, 5, 2});
    EXPECT_FLOAT_EQ(plane.GetDistance({1, 1, 5}), 3);
    EXPECT_FLOAT_EQ(plane.GetDistance({1, 1, 0}), -2);

    Triangle triangle{{{0, 0, 2}, {5, 0, 2}, {0, 5, 2}}, {}};
    triangle.SetFaceNormal();
    EXPECT_EQ(triangle.normals[2], (Vector3f{0, 0, 1}));
}

TEST(Frustum, TellsWhereASphereLies) {
    // Looking along -z with a right angle in both directions, from 1 to 100.
    const Matrix4f projection{{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -100 / 99.0f, -1, 0, 0, -100 / 99.0f, 0}};
    const Frustum frustum = Frustum::FromMatrix(projection);
    const auto test = [&frustum](const Vector3f& centre, float radius) {
        return TestSphereAgainstPlanes(frustum.planes, centre, radius);
    };
    EXPECT_EQ(test({0, 0, -50}, 5), PlaneTest::Inside);
    EXPECT_EQ(test({0, 0, -1}, 0.5f), PlaneTest::Intersecting);
    // The far plane at -100 is 1 away and within the radius of 2. At -103 it is 3 away.
    EXPECT_EQ(test({0, 0, -101}, 2), PlaneTest::Intersecting);
    EXPECT_EQ(test({0, 0, -103}, 2), PlaneTest::Outside);
    // At a depth of 50 the side plane passes x = 50 at 45 degrees. A centre at 52 is 2 / 1.414 =
    // 1.41 away and still touches, one at 54 is 2.83 away.
    EXPECT_EQ(test({52, 0, -50}, 2), PlaneTest::Intersecting);
    EXPECT_EQ(test({54, 0, -50}, 2), PlaneTest::Outside);
    EXPECT_EQ(test({0, -54, -50}, 2), PlaneTest::Outside);
    EXPECT_EQ(test({0, 0, 5}, 5), PlaneTest::Outside);
    // Comparisons with NaN are false, so a test that only looks for spheres outside would let this
    // one pass.
    EXPECT_EQ(test({NAN, 0, -50}, 5), PlaneTest::Outside);
}

TEST(SphereBlock, FindsWhatTouchesALight) {
    const float half = std::sqrt(0.5f);
    SphereBlock block;
    const Vector3f centres[] = {{0, 0, 10},    {11, 0, 10},   {12, 0, 10},
                                {0, 0, -0.9f}, {0, 0, -1.1f}, {5, 0, -6}};
    for (uint32_t i = 0; i < std::size(centres); ++i)
        block.Set(i, {centres[i], 1});
    // The cone opens by 45 degrees to each side. Sphere 1 is 0.71 from its surface and touches
    // with its radius of 1, sphere 2 is 1.41 away. Behind the tip, 0.9 touches and 1.1 does not.
    // Bit i stands for sphere i.
    EXPECT_EQ(block.FindTouching(Cone{{0, 0, 0}, {0, 0, 1}, half, half}), 0b001011u);
    // Centres up to 1 + 1.5 = 2.5 away touch: spheres 3 and 4 are at 1.9 and 2.1.
    EXPECT_EQ(block.FindTouching(Sphere{{0, 0, 1}, 1.5f}), 0b011000u);
    // Also a damaged light finds none that were never set.
    for (const float broken : {NAN, -NAN})
        EXPECT_EQ(block.FindTouching(Cone{{0, 0, 0}, {0, 0, broken}, half, half}), 0u);
}

TEST(Quadrilateral, HoldsItsMiddle) {
    const Vector2f square[4] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    EXPECT_TRUE(IsPointInQuadrilateral({0.5f, 0.5f}, square));
    EXPECT_FALSE(IsPointInQuadrilateral({2, 0.5f}, square));
    EXPECT_FALSE(IsPointInQuadrilateral({-1, 0.5f}, square));
    EXPECT_FALSE(IsPointInQuadrilateral({0.5f, 2}, square));

    // The last corner makes a notch. At a height of 2.1 the notch reaches to x = 1.9, so x = 1 is
    // outside, although it lies within the hull of the corners.
    const Vector2f arrow[4] = {{0, 0}, {4, 2}, {0, 4}, {2, 2}};
    EXPECT_TRUE(IsPointInQuadrilateral({3, 2.1f}, arrow));
    EXPECT_FALSE(IsPointInQuadrilateral({1, 2.1f}, arrow));
}

TEST(Sphere, EnclosesItsPoints) {
    // No points give a sphere without a radius instead of an error.
    EXPECT_EQ(Sphere::FromPointsMinimal({}).radius, 0);

    const Sphere pair = Sphere::FromPointsMinimal({{1, 0, 0}, {5, 0, 0}});
    EXPECT_EQ(pair.centre, (Vector3f{3, 0, 0}));
    EXPECT_EQ(pair.radius, 2);

    ValBuffer<Vector3f> corners;
    // The bits of i select the corner: 6 is 0, 1, 1. Half the diagonal of the unit cube is 0.866.
    for (int i = 0; i < 8; ++i)
        corners.Add({static_cast<float>(i & 1), static_cast<float>(i >> 1 & 1), static_cast<float>(i >> 2)});
    const Sphere cube = Sphere::FromPointsMinimal(std::move(corners));
    EXPECT_NEAR(cube.radius, 0.8660f, 1e-4f);
    EXPECT_NEAR((cube.centre - Vector3f{0.5f, 0.5f, 0.5f}).GetLength(), 0, 1e-6f);
    // The search takes over the buffer that is moved into it, which is why the next case keeps a
    // copy.
    EXPECT_TRUE(corners.IsEmpty());

    // Points on the surface of a known ball and inside, and a box that is not around its centre.
    std::mt19937 random;
    std::uniform_real_distribution<float> distribution(-1, 1);
    const Vector3f centre{7, -3, 2};
    ValBuffer<Vector3f> points;
    for (int i = 0; i < 20000; ++i) {
        const Vector3f direction{distribution(random), distribution(random), distribution(random)};
        // Odd points lie on the surface. The others reach at most 0.5 * 1.732 * 10 = 8.66 from the
        // centre, so they don't affect the sphere.
        points.Add(centre + (i % 2 ? direction.GetNormalized() : direction * 0.5f) * 10);
    }
    const ValBuffer<Vector3f> copy = points;
    const Sphere sphere = Sphere::FromPointsMinimal(std::move(points));
    EXPECT_NEAR(sphere.radius, 10, 0.002f);
    EXPECT_NEAR((sphere.centre - centre).GetLength(), 0, 0.01f);
    for (const Vector3f& point : copy)
        EXPECT_LE((point - sphere.centre).GetLength(), sphere.radius * 1.000001f);
}

TEST(Sphere, SurvivesPointsWithoutASphere) {
    // A point that is no number must not keep the search busy for hours.
    ValBuffer<Vector3f> points;
    for (int i = 0; i < 100000; ++i)
        points.Add({static_cast<float>(i % 100), static_cast<float>(i / 100), i == 5000 ? NAN : 0});
    const Sphere sphere = Sphere::FromPointsMinimal(std::move(points));
    // The grid is 99 by 999, and half its diagonal is 502. A radius of NaN would fail here too.
    EXPECT_GT(sphere.radius, 500);
}
