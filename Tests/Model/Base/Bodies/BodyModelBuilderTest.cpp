/*
 * Checks the meshes that the builder makes mostly by measuring them, not by comparing lists of
 * corners. Solid adds up area and signed volume, and the tests compare these with the values known
 * from geometry, next to counts of faces and outlines. Each test fills builders of its own and
 * looks at the model either in progress, through GetModel, or as Finish returns it. Finish hands
 * the model over and leaves the builder empty, so one builder can be used again.
 */
#include "Model/Base/Bodies/BodyModelBuilder.h"

#include <gtest/gtest.h>

#include <numbers>

namespace Model::Base {
namespace {

using Core::Types::MakeRef;
using Core::Types::Ref;
using Core::Types::Collections::ValBuffer;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Triangle;
using Core::Types::Composite::Vector3f;

/// What a mesh encloses: positive when its triangles show their visible sides to the outside. All normals
/// must agree with that.
struct Solid {
    explicit Solid(const BodyModel& model) {
        // Corners are not shared between triangles: each three in a row are one triangle.
        for (uint32_t i = 0; i < 3 * model.GetFaceCount(); i += 3) {
            const Vector3f* const p = &model.positions[i];
            const Vector3f cross = (p[1] - p[0]).Cross(p[2] - p[0]);
            area += cross.GetLength() / 2;
            // The signed volume of the tetrahedron between the origin and this triangle. Over a
            // closed mesh, what lies outside cancels out, so its position does not matter. For an
            // open mesh the sum depends on where the origin is.
            volume += p[0].Dot(cross) / 6;
            // A triangle with hardly any area has no direction that a normal could agree with, so
            // it is passed over.
            for (uint32_t corner = i; corner < i + 3; ++corner)
                normalsAgree &= cross.GetLength() < 1e-9f || model.normals[corner].Dot(cross) > 0;
        }
    }

    double area = 0;
    double volume = 0;
    bool normalsAgree = true;
};

TEST(BodyModelBuilder, MakesBoxes) {
    BodyModelBuilder builder;
    builder.AddBox({2, 3, 4});
    builder.GetModel().RefineEdges(20, false);
    const Ref<const BodyModel> box = builder.Finish();
    EXPECT_EQ(box->GetFaceCount(), 12);
    // A box has 12 edges with two indices each. Edges shared by two sides are in once, and the
    // diagonals of the sides are not in at all.
    EXPECT_EQ(box->edgeIndices.GetCount(), 24);
    // 2 * (2 * 3 + 2 * 4 + 3 * 4) = 52. The radius below is half the diagonal, whose square is 4 +
    // 9 + 16 = 29.
    EXPECT_FLOAT_EQ(Solid(*box).area, 52);
    EXPECT_FLOAT_EQ(Solid(*box).volume, 24);
    EXPECT_NEAR(box->boundingSphere.radius, std::sqrt(29.0f) / 2, 1e-5f);

    builder.transform = true;
    // Mirrors x and then moves by {5, 6, 7}; normals are mirrored but not moved. Mirroring alone
    // would turn the triangles inside out and make the volume negative, so the builder has to
    // reverse their corners.
    builder.pointMatrix = {{-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 5, 6, 7, 1}};
    builder.normalMatrix = {{-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};
    builder.AddBox({2, 3, 4});
    builder.AddBodyModel(*box);
    const Solid mirrored(*builder.Finish());
    // Finish emptied the builder, so this is the new box and the copied one, 24 each.
    EXPECT_FLOAT_EQ(mirrored.volume, 48);
    EXPECT_TRUE(mirrored.normalsAgree);

    // With one size of zero, two opposite sides would coincide. A single quadrilateral remains,
    // and which way it faces depends on the axis.
    const std::pair<Vector3f, Vector3f> flatBoxes[] = {
        {{0, 3, 4}, {-1, 0, 0}}, {{2, 0, 4}, {0, 1, 0}}, {{2, 3, 0}, {0, 0, 1}}};
    for (const auto& [size, normal] : flatBoxes) {
        BodyModelBuilder flat;
        flat.AddBox(size);
        EXPECT_EQ(flat.GetModel().GetFaceCount(), 2);
        EXPECT_EQ(flat.GetModel().normals[0], normal);
    }
}

TEST(BodyModelBuilder, MirrorsEdges) {
    const Triangle triangle{{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 0, 1}, {0, 0, 1}, {0, 0, 1}}};
    BodyModelBuilder builder;
    builder.transform = true;
    builder.pointMatrix.m[0] = -1;
    builder.AddTriangle(triangle, {}, 1);
    builder.AddTexturedTriangle({triangle, {}, 1});
    const BodyModel& model = builder.GetModel();
    // The edge value 1 marks the edge from the first corner to the second. Mirroring swaps the
    // second and third corners, so this edge now runs from the last corner back to the first and
    // its flag moves from place 0 to place 2.
    EXPECT_EQ(model.edgeFlags, (ValBuffer<uint8_t>{0, 0, 1, 0, 0, 1}));
    EXPECT_EQ(model.positions[1], (Vector3f{0, 1, 0}));
    EXPECT_EQ(model.positions[5], (Vector3f{-1, 0, 0}));
}

TEST(BodyModelBuilder, MakesQuadrilaterals) {
    const Vector3f positions[] = {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}}; // Clockwise, seen from +z.
    const Vector3f back[] = {{0, 0, -1}, {0, 0, -1}, {0, 0, -1}, {0, 0, -1}};
    const BodyModel::Vector2f coordinates[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    BodyModelBuilder builder;
    builder.AddFlatQuad(positions, {{1, 0, 0}, 1}, coordinates);
    builder.AddQuadWithNormals(positions, back, {{1, 0, 0}, 1}, coordinates);
    builder.AddSubdividedQuad({}, {0, 1, 0}, {1, 0, 0}, 2, 2);
    const BodyModel& model = builder.GetModel();
    // Two for each of the first two quadrilaterals, and 2 * 2 cells of two for the grid.
    EXPECT_EQ(model.GetFaceCount(), 12);
    EXPECT_FLOAT_EQ(Solid(model).area, 3);
    // Also for the second one, whose given normals point to -z: the builder turns them round.
    for (const Vector3f& normal : model.normals)
        EXPECT_EQ(normal, (Vector3f{0, 0, 1}));
    // The corners of the first two quadrilaterals. Their tangents come out opposite to the given
    // {1, 0, 0} and 1. The third edge of each triangle is the diagonal, which is not drawn.
    for (uint32_t i = 0; i < 12; ++i) {
        EXPECT_EQ(model.tangents[i].direction.x, -1);
        EXPECT_EQ(model.tangents[i].handedness, -1);
        EXPECT_EQ(model.textureCoordinates[i].x, model.positions[i].x);
        EXPECT_EQ(model.edgeFlags[i], i % 3 != 2);
    }
    // The lines of the grid, without its diagonals. Those inside are drawn once.
    EXPECT_EQ(std::count(&model.edgeFlags[12], model.edgeFlags.end(), 1), 12);
}

TEST(BodyModelBuilder, MakesPlanarTriangles) {
    const BodyModel::Vector2f points[] = {{0, 0}, {1, 0}, {0, 1}};
    BodyModelBuilder builder;
    builder.AddPlanarTriangle(points, 1, true);
    builder.AddPlanarTriangle(points, 1, false);
    const BodyModel& model = builder.GetModel();
    EXPECT_TRUE(Solid(model).normalsAgree);
    EXPECT_EQ(model.normals[0].y, 1);
    EXPECT_EQ(model.normals[3].y, -1);
    // The triangle facing up starts with the third point, so this edge is its second one. The
    // triangle facing down starts with the edge itself.
    EXPECT_EQ(model.edgeFlags, (ValBuffer<uint8_t>{0, 1, 0, 1, 0, 0}))
        << "the edge between the first two points";
    // Corner 0 is the third point, {0, 1}, and its y is stored with the other sign.
    EXPECT_EQ(model.textureCoordinates[0].y, -1);
}

TEST(BodyModelBuilder, MakesCylinders) {
    constexpr double Pi = std::numbers::pi;
    const auto build = [](const BodyModelBuilder::Cylinder& cylinder) {
        BodyModelBuilder builder;
        builder.AddCylinder(cylinder);
        return builder.Finish();
    };
    // In whatever direction, with a turned cross-section, slanted ends, or half open.
    BodyModelBuilder::Cylinder cylinder{
        .start = {1, 1, 1}, .startDiameter = 2, .endDiameter = 2, .segmentCount = 256};
    // Each direction has the length 3. With radius 1 this gives the volume 3 * Pi, and the area 2
    // * Pi * 3 for the wall plus 2 * Pi for the ends.
    for (const Vector3f& direction : {Vector3f{0, 0, 3}, {0, 0, -3}, {3, 0, 0}, {0, -3, 0}, {1, 2, -2}}) {
        cylinder.end = cylinder.start + direction;
        const Ref<const BodyModel> model = build(cylinder);
        EXPECT_NEAR(Solid(*model).volume, 3 * Pi, 0.01);
        EXPECT_NEAR(Solid(*model).area, 8 * Pi, 0.01);
        EXPECT_TRUE(Solid(*model).normalsAgree);
        const Vector3f middle = cylinder.start + direction * 0.5f;
        EXPECT_LT((model->boundingSphere.centre - middle).GetLength(), 0.01f);
    }
    // Half as thick means half the volume. Turning the cross-section changes nothing, and a
    // slanted end takes away on one side what it adds on the other.
    cylinder.flattening = 0.5f;
    cylinder.rollAngle = 30;
    cylinder.startCutAngle = 20;
    cylinder.endCutAngle = -10;
    EXPECT_NEAR(Solid(*build(cylinder)).volume, 1.5 * Pi, 0.01);
    // Assigning a new value also resets the flattening and the cuts. What follows is half a
    // truncated cone with the radii 1 and 2 and the height 4.
    cylinder = {.end = {0, 4, 0},
                .startDiameter = 2,
                .endDiameter = 4,
                .openFraction = 0.5f,
                .segmentCount = 256,
                .closeOpenSides = true};
    EXPECT_NEAR(Solid(*build(cylinder)).volume, Pi / 2 * 4 * (1 + 2 + 4) / 3, 0.02);
    EXPECT_TRUE(Solid(*build(cylinder)).normalsAgree);

    // Works on the half cone from above and changes it in place, so the segments and the closing
    // of one call stay set.
    const auto countFaces = [&](uint32_t segments, bool closes) {
        cylinder.segmentCount = segments;
        cylinder.closeOpenSides = closes;
        return build(cylinder)->GetFaceCount();
    };
    // Four segments with two triangles in the wall and one at each end make 16. Closing the two
    // open sides adds two triangles for each.
    EXPECT_EQ(countFaces(4, false), 16);
    EXPECT_EQ(countFaces(4, true), 20);
    EXPECT_EQ(countFaces(0, true), 0);

    // Outlines run along the cylinder, and round its ends unless they are hidden.
    EXPECT_EQ(build({.end = {0, 0, 1}, .startDiameter = 1, .endDiameter = 1, .segmentCount = 8})
                  ->edgeIndices.GetCount(),
              2 * 8 * 4);
    // Without the rings, two lines a segment are left. Each ring adds one, which makes the four
    // above.
    EXPECT_EQ(build({.end = {0, 0, 1},
                     .startDiameter = 1,
                     .endDiameter = 1,
                     .hideStartRingEdges = true,
                     .hideEndRingEdges = true,
                     .segmentCount = 8})
                  ->edgeIndices.GetCount(),
              2 * 8 * 2);

    // Both ends are left at their default place, so there is no axis to take a direction from. The
    // normals must still be numbers, with equal diameters and with different ones.
    for (const float endDiameter : {1.0f, 2.0f}) {
        const Ref<const BodyModel> flat =
            build({.startDiameter = 1, .endDiameter = endDiameter, .segmentCount = 4});
        for (const Vector3f& normal : flat->normals)
            EXPECT_TRUE(std::isfinite(normal.GetLength()));
    }
}

TEST(BodyModelBuilder, GoesOnFromACopy) {
    BodyModelBuilder builder;
    builder.AddBox({1, 1, 1});
    builder.GetModel().lines.Add({{}, {0, 0, 1}, 0});
    const Ref<const BodyModel> box = builder.Finish();
    EXPECT_EQ(builder.GetModel().GetFaceCount(), 0);

    // A clone keeps everything that counts for the hash, the line included, while CopyGeometry
    // leaves the lines behind.
    EXPECT_EQ(BodyModelBuilder(box->Clone(nullptr)).Finish()->hash, box->hash);
    BodyModelBuilder copy(box->CopyGeometry(nullptr));
    EXPECT_TRUE(copy.GetModel().lines.IsEmpty());
    EXPECT_EQ(copy.GetModel().positions, box->positions);
    const Ref<const BodyModel> withoutTangents = copy.Finish(true);
    EXPECT_TRUE(withoutTangents->tangents.IsEmpty());
    // Compared with another geometry copy, not with the box, so that only the tangents can make
    // the difference.
    EXPECT_NE(withoutTangents->hash, BodyModelBuilder(box->CopyGeometry(nullptr)).Finish()->hash);
}

} // namespace
} // namespace Model::Base
