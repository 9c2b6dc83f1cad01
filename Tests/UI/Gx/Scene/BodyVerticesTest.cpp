/*
 * Checks how a body model becomes vertices: corners are shared where they can be, and tangents
 * follow the texture map. A box serves the first check, a globe with a mirrored western half the
 * second. The globe's tangents go from GenerateTangents through AssembleBodyVertices into
 * WriteVerticesForLayout, and the results are compared with directions worked out from the place
 * on the sphere.
 */
#include "UI/Gx/Scene/BodyVertices.h"

#include "ExpectNear.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"

#include <cmath>
#include <cstring>
#include <numbers>

namespace UI::Gx {
namespace {

using Core::Types::Composite::Triangle;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::BodyModel;
using Model::Base::BodyModelBuilder;

constexpr int Columns = 240;
constexpr int Rows = 90;

struct GlobeCorner {
    int column; ///< to the east
    int row;    ///< from the north pole

    Vector3f GetPlace() const {
        // The remainder puts column 240 exactly on column 0, while GetCoordinate uses the column
        // as it is, so the map doesn't jump back in the last triangles. Longitude 0 is at +z,
        // column 60 at +x.
        const float longitude =
            2 * std::numbers::pi_v<float> * static_cast<float>(column % Columns) / Columns;
        const float latitude = std::numbers::pi_v<float> * static_cast<float>(row) / Rows;
        return {std::sin(latitude) * std::sin(longitude), std::cos(latitude),
                std::sin(latitude) * std::cos(longitude)};
    }
    /// The western half shows the map as a mirror does.
    Vector2f GetCoordinate(bool isWest) const {
        const float u = static_cast<float>(column) / Columns;
        return {isWest ? 1 - u : u, 1 - static_cast<float>(row) / Rows};
    }
};

/// A globe of radius 1 with a world map.
Core::Types::Ref<const BodyModel> BuildGlobe() {
    BodyModelBuilder builder;
    const auto add = [&builder](const GlobeCorner(&corners)[3], bool isWest) {
        Triangle triangle;
        Vector2f coordinates[3];
        for (int i = 0; i < 3; ++i) {
            // On a sphere of radius 1 around the origin, a place is its own normal.
            triangle.positions[i] = triangle.normals[i] = corners[i].GetPlace();
            coordinates[i] = corners[i].GetCoordinate(isWest);
        }
        builder.AddTriangle(triangle, coordinates, 0);
    };
    // Corners lie on rows 1 to 89 only. On rows 0 and 90 a whole row would fall on one point,
    // where east has no direction.
    for (int row = 1; row < Rows - 1; ++row) {
        for (int column = 0; column < Columns; ++column) {
            const bool isWest = column >= Columns / 2;
            add({{column, row + 1}, {column + 1, row + 1}, {column + 1, row}}, isWest);
            add({{column, row + 1}, {column + 1, row}, {column, row}}, isWest);
        }
    }
    return builder.Finish();
}

} // namespace

TEST(BodyVerticesTest, TrianglesShareTheirVertices) {
    BodyModelBuilder builder;
    builder.AddBox({2, 3, 4});
    const auto box = builder.Finish(true);
    const auto [vertices, indices] = AssembleBodyVertices(*box, {});
    // Six faces of two triangles have 36 corners. Four per face remain, 24 in all, since the faces
    // that meet at a corner have different normals.
    ASSERT_EQ(indices.size(), 36u);
    EXPECT_EQ(vertices.size(), 24u);
    for (uint32_t i = 0; i < indices.size(); ++i) {
        EXPECT_EQ(vertices[indices[i]].position, box->positions[i]);
        EXPECT_EQ(vertices[indices[i]].normal, box->normals[i]);
    }
}

TEST(BodyVerticesTest, TangentsFollowTheMap) {
    const auto globe = BuildGlobe();
    const std::vector<BodyModel::Tangent> tangents = GenerateTangents(*globe);
    ASSERT_EQ(tangents.size(), globe->positions.GetCount());
    // One degree, half of the 2 degrees from row to row, is allowed because triangles are flat and
    // the sphere isn't.
    const float tolerance = std::sin(std::numbers::pi_v<float> / 180);
    for (uint32_t i = 0; i < tangents.size(); ++i) {
        const Vector3f& place = globe->positions[i];
        // The first corner of the same triangle: 7 gives 6. The whole triangle decides about the
        // half, as corners on the seam belong to both.
        const uint32_t first = i / 3 * 3;
        const bool isWest =
            (globe->positions[first] + globe->positions[first + 1] + globe->positions[first + 2]).x < 0;
        const float sign = isWest ? -1.0f : 1.0f;
        EXPECT_EQ(tangents[i].handedness, sign);
        // East of a place is (z, 0, -x): at +z it is +x. In the west u falls towards the east, so
        // the sign turns the tangent round first.
        ExpectNear(tangents[i].direction * sign, Vector3f{place.z, 0, -place.x}.GetNormalized(), tolerance);
        if (HasFailure())
            return;
    }

    // The other axis of the map points north everywhere.
    VertexLayoutDescriptor layout;
    layout.streams[0] = {
        .elements = {{{.components = 3, .semantic = VertexLayoutDescriptor::Semantic::Bitangent}}},
        .elementCount = 1,
        .stride = 12};
    const auto [vertices, indices] = AssembleBodyVertices(*globe, tangents);
    const std::vector<uint8_t> bytes = WriteVerticesForLayout(vertices, layout);
    ASSERT_EQ(bytes.size(), vertices.size() * sizeof(Vector3f));
    for (size_t i = 0; i < vertices.size(); ++i) {
        Vector3f bitangent;
        std::memcpy(&bitangent, &bytes[i * sizeof(bitangent)], sizeof(bitangent));
        const Vector3f& place = vertices[i].position;
        // North is the y axis without its part along the normal. No sign is needed, since v is the
        // same in both halves.
        ExpectNear(bitangent, (Vector3f{0, 1, 0} - place * place.y).GetNormalized(), tolerance);
        if (HasFailure())
            return;
    }
}

} // namespace UI::Gx
