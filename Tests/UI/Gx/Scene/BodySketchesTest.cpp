/*
 * Checks the simplified index lists that stand in for a mesh when it is small on the screen. Three
 * builders make meshes that are hard to simplify in different ways: a smooth closed one, one of
 * thin bars and one with two walls close together. Two tests pass their vertices straight to
 * MakeBodySketches and look at counts, deviations and corners. The last one draws the whole mesh
 * and then its sketches, and compares the two frames pixel by pixel.
 */
#include "UI/Gx/Scene/BodySketches.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "UI/Gx/BodyFixture.h"

#include <algorithm>
#include <numbers>

using namespace UI::Gx;
using Core::Types::Composite::Vector3f;
using Model::Base::BodyModelBuilder;

namespace {

using Mesh = Core::Types::Ref<const Model::Base::BodyModel>;

/// Smooth and closed: 12,000 triangles.
Mesh BuildBottle() {
    BodyModelBuilder builder;
    for (int i = 0; i < 60; ++i) {
        // Rings 0 to 60 go from -1 to 1, two metres in all.
        const auto getPlace = [](int ring) { return Vector3f{0, static_cast<float>(ring) / 30 - 1, 0}; };
        const auto getDiameter = [](int ring) {
            return 1.2f + 0.5f * std::sin(static_cast<float>(ring) / 9);
        };
        // Each piece starts with the place and diameter at which the one before ends. Caps are
        // left to the two outer ends; further ones would be walls inside the bottle.
        builder.AddCylinder({.start = getPlace(i),
                             .end = getPlace(i + 1),
                             .startDiameter = getDiameter(i),
                             .endDiameter = getDiameter(i + 1),
                             .noStartCap = i != 0,
                             .noEndCap = i != 59,
                             .segmentCount = 100});
    }
    return builder.Finish(true);
}

/// Thin bars, as a truss has them.
Mesh BuildFence() {
    BodyModelBuilder builder;
    for (int i = 0; i < 12; ++i) {
        // The bars are a sixth of a metre apart, from -0.9 to about 0.93. At 16 pixels a metre,
        // one of 0.07 is hardly wider than a pixel, so a lost bar is easily noticed.
        const float x = static_cast<float>(i) / 6 - 0.9f;
        builder.AddCylinder({.start = {x, -1, 0},
                             .end = {x, 1, 0},
                             .startDiameter = 0.07f,
                             .endDiameter = 0.07f,
                             .segmentCount = 24});
    }
    return builder.Finish(true);
}

/// With walls as thin as sheet metal.
Mesh BuildBowl() {
    constexpr int Rings = 16;
    constexpr int Segments = 48;
    BodyModelBuilder builder;
    // Points on a sphere of radius one, from its pole at ring 0 to 1.5 radians, just short of the
    // half. The remainder lets segment 48 give exactly the points of segment 0, so the seam
    // closes.
    const auto getPoint = [](int ring, int segment) {
        const float slope = 1.5f * static_cast<float>(ring) / Rings;
        const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(segment % Segments) / Segments;
        return Vector3f{std::sin(slope) * std::cos(turn), std::sin(slope) * std::sin(turn), -std::cos(slope)};
    };
    // Adds the outer triangle and its twin on the inner wall, 12 millimetres further in. The twin
    // has its corners in reverse order and its normals turned round, so it faces the inside. On
    // the unit sphere a point is also its normal.
    const auto add = [&](const Vector3f& a, const Vector3f& b, const Vector3f& c) {
        constexpr float Inside = 0.988f;
        builder.AddTriangle({{a, b, c}, {a, b, c}}, {}, 0);
        builder.AddTriangle({{a * Inside, c * Inside, b * Inside}, {a * -1, c * -1, b * -1}}, {}, 0);
    };
    for (int ring = 0; ring < Rings; ++ring) {
        for (int segment = 0; segment < Segments; ++segment) {
            const Vector3f low = getPoint(ring, segment);
            const Vector3f high = getPoint(ring + 1, segment + 1);
            add(low, getPoint(ring + 1, segment), high);
            // At ring 0 both points lie on the pole, and this triangle would have no area.
            if (ring > 0)
                add(low, high, getPoint(ring, segment + 1));
        }
    }
    return builder.Finish();
}

class GxBodySketches : public BodyFixture {};

} // namespace

// The sketches go from fine to coarse, each with at most half the indices of the one before and a
// larger deviation. They have no vertices of their own, so their indices must fit those of the
// mesh.
TEST(BodySketchesTest, HaveFewTrianglesNearTheMesh) {
    const auto [vertices, indices] = AssembleBodyVertices(*BuildBottle(), {});
    const std::vector<BodySketch> sketches = MakeBodySketches(vertices, indices);
    ASSERT_GE(sketches.size(), 2u);
    // Starts with the mesh itself: 12,000 triangles are 36,000 indices, so apart from the caps the
    // first sketch may have 18,000 and the second 9,000.
    size_t count = indices.size();
    float deviation = 0;
    for (const BodySketch& sketch : sketches) {
        EXPECT_LE(sketch.indices.size(), count / 2);
        EXPECT_GT(sketch.deviation, deviation);
        EXPECT_LT(sketch.deviation, 0.4f);
        EXPECT_LT(*std::ranges::max_element(sketch.indices), vertices.size());
        count = sketch.indices.size();
        deviation = sketch.deviation;
    }

    // A box has too few triangles for a sketch to be worthwhile, and the list stays empty.
    const auto [corners, few] = AssembleBodyVertices(*MakeBox(1, 1, 1), {});
    EXPECT_TRUE(MakeBodySketches(corners, few).empty());
}

/// Or they lie on each other, and flicker.
TEST(BodySketchesTest, KeepBothSidesOfThinWalls) {
    const auto [vertices, indices] = AssembleBodyVertices(*BuildBowl(), {});
    const std::vector<BodySketch> sketches = MakeBodySketches(vertices, indices);
    ASSERT_FALSE(sketches.empty());
    for (const BodySketch& sketch : sketches) {
        // 0.99 is between the inner wall at 0.988 and the outer one at 1. Both begin with equally
        // many triangles, so about half of the corners must stay inside; a lost wall would give 0
        // or 1.
        const auto inside = std::ranges::count_if(
            sketch.indices, [&](uint32_t i) { return vertices[i].position.GetLength() < 0.99f; });
        EXPECT_NEAR(static_cast<double>(inside) / static_cast<double>(sketch.indices.size()), 0.5, 0.1);
    }
}

// 32 pixels high, so that only sketches of the bottle are drawn.
TEST_F(GxBodySketches, LookLikeTheMeshFromAfar) {
    for (const Mesh& mesh : {BuildBottle(), BuildFence()}) {
        TestProp& prop = AddProp(mesh);
        // With 0 lines the whole mesh is drawn, as the measure for the second frame.
        view.lines = 0;
        DrawFrame();
        // A copy, because the next frame replaces the surfaces.
        const std::vector<Surface> whole = surfaces;
        view.lines = Side;
        DrawFrame();
        int covered = 0;
        int others = 0;
        float angles = 0;
        for (size_t i = 0; i < whole.size(); ++i) {
            covered += whole[i].isThere;
            others += whole[i].isThere != surfaces[i].isThere;
            if (whole[i].isThere && surfaces[i].isThere)
                angles += whole[i].normal.AngleTo(surfaces[i].normal);
        }
        // Without enough covered pixels, two empty frames would pass as equal.
        EXPECT_GT(covered, 300);
        EXPECT_LT(others, covered / 20);
        // The mean over the covered pixels, in radians: 0.15 is between eight and nine degrees.
        EXPECT_LT(angles / static_cast<float>(covered), 0.15f);
        // Out of sight, so that the next mesh is compared alone.
        prop.transformation.Set(Matrix4f::CreateTranslation(1000, 0, 0), false);
    }
}
