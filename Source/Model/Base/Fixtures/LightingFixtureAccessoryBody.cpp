/*
 * Generates the mesh of what is mounted before an aperture: a tube, a four-sided hood or four
 * leaves, each reaching from the aperture point towards -y. `SetShape` keeps the shape, makes a
 * key from its values and hands the store both that key and `Build` as the generator. `Build`
 * picks one helper by kind, which writes its surface into a builder with one side to it.
 * `AddBackFaces` then copies the result and adds the other side, so the helpers needn't care from
 * where a sheet is seen.
 */
#include "Model/Base/Fixtures/LightingFixtureAccessoryBody.h"

#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::Composite::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

using Kind = LightingFixtureAccessoryBody::Kind;
using Shape = LightingFixtureAccessoryBody::Shape;

// The tube is as long as it is wide: an opening of 0.2 by 0.3 gives a diameter and a length of
// 0.34. The longer side counts, so a round tube spans the opening along both axes. Half a tube
// gets half the segments, which keeps the facets equally wide.
void AddTube(BodyModelBuilder& builder, const Shape& shape, bool isHalf) {
    const float diameter = std::max(shape.width, shape.height) + 0.04f;
    builder.transform = true;
    builder.pointMatrix = Matrix4f::CreateTranslation(shape.offset);
    builder.AddCylinder({.end = {0, -diameter, 0},
                         .startDiameter = diameter,
                         .endDiameter = diameter,
                         .openFraction = isHalf ? 0.5f : 0,
                         .noStartCap = true,
                         .noEndCap = true,
                         .segmentCount = isHalf ? 5u : 10u,
                         .rollAngle = isHalf ? 180.0f : 0});
}

/// The corners follow each other around the sheet.
void AddSheet(BodyModelBuilder& builder, const Vector3f (&corners)[4]) {
    // Splits the sheet along the diagonal from corner 0 to corner 2: triangles 0, 1, 2 and 2, 3,
    // 0. Both run the same way round, so their normals agree on a flat sheet.
    for (const int first : {0, 2}) {
        BodyModel::TexturedTriangle triangle{
            {{corners[first], corners[first + 1], corners[(first + 2) % 4]}, {}}, {}, 0b011};
        triangle.triangle.SetFaceNormal();
        builder.AddTexturedTriangle(triangle);
    }
}

void AddFlaredHood(BodyModelBuilder& builder, const Shape& shape) {
    struct Ring {
        float depth; ///< As part of width and height together.
        float scale; ///< Of the opening.
    };
    // Three rings make two bands on each side, the outer one less steep in its flare. An opening
    // of 0.2 by 0.2 ends 0.47 * 0.4 = 0.188 further out and is 0.534 wide there.
    constexpr Ring Rings[] = {{0, 1}, {0.235f, 2.1f}, {0.47f, 2.67f}};
    const auto place = [&shape](const Ring& ring, int corner) {
        const float x = corner == 1 || corner == 2 ? 0.5f : -0.5f;
        const float z = corner >= 2 ? 0.5f : -0.5f;
        return shape.offset + Vector3f{x * ring.scale * shape.width,
                                       -ring.depth * (shape.width + shape.height),
                                       z * ring.scale * shape.height};
    };
    // Corners are numbered around the opening, so corner 3 joins corner 0 again and closes the
    // hood.
    for (int side = 0; side < 4; ++side) {
        const int next = (side + 1) % 4;
        for (int i = 0; i < 2; ++i)
            AddSheet(builder, {place(Rings[i], side), place(Rings[i + 1], side), place(Rings[i + 1], next),
                               place(Rings[i], next)});
    }
}

void AddBarnDoors(BodyModelBuilder& builder, const Shape& shape) {
    const float x = shape.width / 2;
    const float z = shape.height / 2;
    const float length = 0.8f * shape.height;
    const float cosine = std::cos(shape.rotation * Degree);
    const float sine = std::sin(shape.rotation * Degree);
    /// A leaf from its hinge to its wider edge, which lies further out.
    const auto add = [&](float setting, const Vector3f& outwards, const Vector3f& hinge,
                         const Vector3f& edge) {
        // The fourth power keeps a leaf almost open for small settings and moves it fast near the
        // end. With an open angle of 40 degrees, 0.5 still gives 36.9, while 1 gives -10: a closed
        // leaf leans inwards past the direction of the beam.
        const float angle = shape.openAngle * (1 - 1.25f * setting * setting * setting * setting) * Degree;
        const Vector3f direction = outwards * std::sin(angle) - Vector3f{0, std::cos(angle), 0};
        const Vector3f centre{outwards.x * x, 0, outwards.z * z};
        const Vector3f end = centre + direction * length;
        // Turns about the vertical axis through the aperture point. The offset is added
        // afterwards, or it would be turned as well.
        const auto place = [&](const Vector3f& p) {
            return shape.offset + Vector3f{p.x * cosine - p.z * sine, p.y, p.x * sine + p.z * cosine};
        };
        AddSheet(builder,
                 {place(centre - hinge), place(centre + hinge), place(end + edge), place(end - edge)});
    };
    // Leaves 0 and 2 widen to 1.3 times their hinge and leaves 1 and 3 narrow to 0.7. The indices
    // run around the opening, so opposite leaves are two apart.
    add(shape.leaves[0], {0, 0, -1}, {x, 0, 0}, {1.3f * x, 0, 0});
    add(shape.leaves[2], {0, 0, 1}, {x, 0, 0}, {1.3f * x, 0, 0});
    add(shape.leaves[1], {-1, 0, 0}, {0, 0, z}, {0, 0, 0.7f * z});
    add(shape.leaves[3], {1, 0, 0}, {0, 0, z}, {0, 0, 0.7f * z});
}

/// Sheets can be seen from both sides.
Core::Types::Ref<const BodyModel> AddBackFaces(const BodyModel& sheets) {
    BodyModelBuilder builder;
    builder.AddBodyModel(sheets);
    // Relies on three positions in a row being one triangle. The corners are taken backwards to
    // reverse the winding, and the normals are negated to match.
    for (uint32_t first = 0; first < sheets.positions.GetCount(); first += 3) {
        BodyModel::TexturedTriangle back;
        for (uint32_t corner = 0; corner < 3; ++corner) {
            back.triangle.positions[corner] = sheets.positions[first + 2 - corner];
            back.triangle.normals[corner] = sheets.normals[first + 2 - corner] * -1;
        }
        builder.AddTexturedTriangle(back);
    }
    return builder.Finish();
}

Core::Types::Ref<const BodyModel> Build(const Shape& shape) {
    BodyModelBuilder builder;
    switch (shape.kind) {
    case Kind::None:
        break;
    case Kind::TopHat:
    case Kind::Snoot:
        AddTube(builder, shape, false);
        break;
    case Kind::HalfTopHat:
        AddTube(builder, shape, true);
        break;
    case Kind::BarnDoors:
        AddBarnDoors(builder, shape);
        break;
    case Kind::FlaredHood:
        AddFlaredHood(builder, shape);
        break;
    }
    // Without a kind the builder is empty, and so is the mesh that comes back.
    return AddBackFaces(*builder.Finish());
}

} // namespace

void LightingFixtureAccessoryBody::SetShape(const Shape& shape) {
    shape_ = shape;
    // Whatever `Build` reads from the shape has to go into the key, or two different shapes would
    // share one mesh. A new field of `Shape` that changes the geometry must be added here too.
    MeshKey key(0x0BE80795);
    key.Add(shape.kind, shape.color.value, shape.offset.x, shape.offset.y, shape.offset.z, shape.width,
            shape.height);
    for (const float leaf : shape.leaves)
        key.Add(leaf);
    key.Add(shape.openAngle, shape.rotation);
    ShowMesh(StoredBodyModel::Generate(key, Project::GetBodyModelStore(GetProject()),
                                       [&shape] { return Build(shape); }));
}

} // namespace Model::Base
