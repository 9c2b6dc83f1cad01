/*
 * Breaks simple shapes down into triangles with normals, texture coordinates and outline bits and
 * appends them to the mesh in model_. Boxes, cylinders, plan shapes and quads end in AddTriangle,
 * which also carries tangents; whole meshes, triangle lists and subdivided quads end in
 * AddTexturedTriangle. These two apply the matrices while transform is set, and keep the winding
 * when the point matrix mirrors. Finish hands the mesh out and starts another, but transform and
 * the matrices stay as they were set.
 */
#include "Model/Base/Bodies/BodyModelBuilder.h"

#include "Core/Types/Composite/Angles.h"
#include "Core/Types/Composite/Vector3f.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Model::Base {

using Core::Types::Ref;
using Core::Types::Composite::StoredDegree;
using Vector2f = BodyModelBuilder::Vector2f;
using Vector3f = BodyModelBuilder::Vector3f;
using Tangent = BodyModelBuilder::Tangent;
using EdgeBits = BodyModelBuilder::EdgeBits;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// The handedness turns too, so that normal cross direction times handedness gives the same second
// axis as before: the two signs cancel.
Tangent Negate(const Tangent& tangent) {
    const auto& [direction, handedness] = tangent;
    return {{-direction.x, -direction.y, -direction.z}, -handedness};
}

// Exchanges two edge bits. If both or neither are set there is nothing to do; otherwise the XOR
// clears one and sets the other: edges 1 with a = 1 and b = 4 becomes 1 ^ 5 = 4.
EdgeBits Swap(EdgeBits edges, EdgeBits a, EdgeBits b) {
    const bool hasOne = ((edges & a) != 0) != ((edges & b) != 0);
    return hasOne ? edges ^ (a | b) : edges;
}

/// When corners 1 and 2 change places.
EdgeBits Mirror(EdgeBits edges) {
    return Swap(edges, BodyModel::Edge01, BodyModel::Edge20);
}

} // namespace

// Triangles

void BodyModelBuilder::AddTriangle(const Triangle& triangle, const Vector2f (&textureCoordinates)[3],
                                   EdgeBits edges, const Tangent* tangents) {
    if (!transform) {
        model_->AddTriangle(triangle, textureCoordinates, edges, tangents);
        return;
    }
    // A negative determinant means that the matrix mirrors, which would make counter-clockwise
    // corners clockwise and show the triangle from its back.
    const bool mirrors = pointMatrix.Determinant() < 0;
    Triangle moved;
    Vector2f movedCoordinates[3];
    Tangent movedTangents[3];
    for (int corner = 0; corner < 3; ++corner) {
        // Gives 0, 2, 1 when mirroring. Normals, texture coordinates and tangents are read from
        // the same source, so they stay with their corner.
        const int source = mirrors ? (3 - corner) % 3 : corner;
        moved.positions[corner] = pointMatrix.TransformPoint(triangle.positions[source]);
        moved.normals[corner] = normalMatrix.TransformPoint(triangle.normals[source]);
        movedCoordinates[corner] = textureCoordinates[source];
        if (tangents)
            movedTangents[corner] = {normalMatrix.TransformPoint(tangents[source].direction),
                                     tangents[source].handedness};
    }
    model_->AddTriangle(moved, movedCoordinates, mirrors ? Mirror(edges) : edges,
                        tangents ? movedTangents : nullptr);
}

void BodyModelBuilder::AddTexturedTriangle(const BodyModel::TexturedTriangle& triangle) {
    BodyModel::TexturedTriangle moved = triangle;
    if (transform) {
        for (Vector3f& position : moved.triangle.positions)
            position = pointMatrix.TransformPoint(position);
        for (Vector3f& normal : moved.triangle.normals)
            normal = pointMatrix.TransformDirection(normal).GetNormalized();
        // The same change of corners as in AddTriangle, but in place: all that belongs to corners
        // 1 and 2 has to move together.
        if (pointMatrix.Determinant() < 0) {
            std::swap(moved.triangle.positions[1], moved.triangle.positions[2]);
            std::swap(moved.triangle.normals[1], moved.triangle.normals[2]);
            std::swap(moved.textureCoordinates[1], moved.textureCoordinates[2]);
            moved.edges = Mirror(moved.edges);
        }
    }
    model_->AddTexturedTriangle(moved);
}

void BodyModelBuilder::AddPlanarTriangle(const Vector2f (&points)[3], EdgeBits edges, bool upperSide) {
    Triangle triangle;
    Vector2f textureCoordinates[3];
    for (int corner = 0; corner < 3; ++corner) {
        // The points must run counter-clockwise with x to the right and y up. Placed in x and z
        // that order faces down: (0, 0), (1, 0), (0, 1) gives the normal (0, -1, 0). For the upper
        // side it is therefore read backwards, as 2, 1, 0.
        const auto [x, y] = points[upperSide ? 2 - corner : corner];
        triangle.positions[corner] = {x, 0, y};
        triangle.normals[corner] = {0, upperSide ? 1.0f : -1.0f, 0};
        // With x to the right, z points up when seen from below and down when seen from above. The
        // sign on the upper side keeps the image from being mirrored there.
        textureCoordinates[corner] = {x, upperSide ? -y : y};
    }
    constexpr Tangent Tangents[3] = {{{1, 0, 0}, 1}, {{1, 0, 0}, 1}, {{1, 0, 0}, 1}};
    // Read backwards, side 0-1 is the old side 2-1 and side 1-2 the old 1-0, so these bits change
    // places. Side 2-0 stays the same.
    AddTriangle(triangle, textureCoordinates,
                upperSide ? Swap(edges, BodyModel::Edge01, BodyModel::Edge12) : edges, Tangents);
}

void BodyModelBuilder::AddRectangle(float width, float depth) {
    const float x = width / 2;
    const float z = depth / 2;
    const Vector2f first[] = {{-x, -z}, {x, -z}, {x, z}};
    const Vector2f second[] = {{x, z}, {-x, z}, {-x, -z}};
    AddPlanarTriangle(first, BodyModel::Edge01 | BodyModel::Edge12, true);
    AddPlanarTriangle(second, BodyModel::Edge01 | BodyModel::Edge12, true);
}

void BodyModelBuilder::AddTriangleList(const Core::Types::Composite::Mesh& mesh) {
    for (const Triangle& triangle : mesh.triangles)
        AddTexturedTriangle({triangle, {}, 0});
}

void BodyModelBuilder::AddBodyModel(const BodyModel& model) {
    for (uint32_t first = 0; first < 3 * model.GetFaceCount(); first += 3) {
        BodyModel::TexturedTriangle triangle;
        std::copy_n(&model.positions[first], 3, triangle.triangle.positions);
        std::copy_n(&model.normals[first], 3, triangle.triangle.normals);
        std::copy_n(&model.textureCoordinates[first], 3, triangle.textureCoordinates);
        // Packs the three flags of a face into bits, with corner 0 in the lowest: flags 1, 0, 1
        // become 1 | 4 = 5.
        for (int corner = 0; corner < 3; ++corner)
            triangle.edges |= (model.edgeFlags[first + corner] != 0) << corner;
        AddTexturedTriangle(triangle);
    }
}

// Quadrilaterals

namespace {

/// The corners of the two triangles of a quadrilateral. Its diagonal is no outline.
constexpr int QuadCorners[2][3] = {{3, 2, 1}, {1, 0, 3}};
constexpr EdgeBits QuadEdges = 3;

} // namespace

void BodyModelBuilder::AddQuad(const Vector3f (&positions)[4], const Vector3f (&normals)[4],
                               const Tangent (&tangents)[4], const Vector2f (&textureCoordinates)[4]) {
    // The corners are taken as 3, 2, 1 and 1, 0, 3, which runs against the caller's clockwise
    // order and gives the counter-clockwise one that AddTriangle expects.
    for (const auto& [a, b, c] : QuadCorners) {
        const Tangent negated[] = {Negate(tangents[a]), Negate(tangents[b]), Negate(tangents[c])};
        AddTriangle({{positions[a], positions[b], positions[c]}, {normals[a], normals[b], normals[c]}},
                    {textureCoordinates[a], textureCoordinates[b], textureCoordinates[c]}, QuadEdges,
                    negated);
    }
}

void BodyModelBuilder::AddQuadWithNormals(const Vector3f (&positions)[4], const Vector3f (&normals)[4],
                                          const Tangent& tangent, const Vector2f (&textureCoordinates)[4]) {
    // Only the normals are turned here, in a copy. The tangent is passed as it is, because AddQuad
    // negates it; doing so here as well would cancel out.
    Vector3f negated[4];
    std::copy_n(normals, 4, negated);
    for (Vector3f& normal : negated)
        normal.Negate();
    AddQuad(positions, negated, {tangent, tangent, tangent, tangent}, textureCoordinates);
}

void BodyModelBuilder::AddFlatQuad(const Vector3f (&positions)[4], const Tangent& tangent,
                                   const Vector2f (&textureCoordinates)[4]) {
    const Tangent negated = Negate(tangent);
    const Tangent tangents[] = {negated, negated, negated};
    for (const auto& [a, b, c] : QuadCorners) {
        Triangle triangle{{positions[a], positions[b], positions[c]}, {}};
        triangle.SetFaceNormal();
        AddTriangle(triangle, {textureCoordinates[a], textureCoordinates[b], textureCoordinates[c]},
                    QuadEdges, tangents);
    }
}

void BodyModelBuilder::AddSubdividedQuad(const Vector3f& origin, const Vector3f& a, const Vector3f& b,
                                         uint32_t countAlongB, uint32_t countAlongA) {
    // Neighbouring cells get a shared point from the same expression, so its bits are the same and
    // no gap opens. With a count of 0 the loops don't reach the division.
    const auto getPoint = [&](uint32_t i, uint32_t j) {
        return origin + a * (static_cast<float>(i) / static_cast<float>(countAlongA)) +
               b * (static_cast<float>(j) / static_cast<float>(countAlongB));
    };
    const auto add = [this](const Vector3f& p0, const Vector3f& p1, const Vector3f& p2, EdgeBits edges) {
        BodyModel::TexturedTriangle triangle{{{p0, p1, p2}, {}}, {}, edges};
        triangle.triangle.SetFaceNormal();
        AddTexturedTriangle(triangle);
    };
    for (uint32_t i = 0; i < countAlongA; ++i) {
        for (uint32_t j = 0; j < countAlongB; ++j) {
            const Vector3f first = getPoint(i, j);
            const Vector3f opposite = getPoint(i + 1, j + 1);
            // Each cell outlines its sides at i and j. The sides at i + 1 and j + 1 are left to
            // the next cell and added only at the far border, so no line is set twice: 2 by 2
            // cells give 8 + 4 = 12 pieces.
            add(first, getPoint(i, j + 1), opposite, j + 1 == countAlongB ? 3 : 1);
            add(opposite, getPoint(i + 1, j), first, i + 1 == countAlongA ? 3 : 2);
        }
    }
}

// Boxes

namespace {

/// Texture coordinates are lengths of the box, or 0.
enum BoxLength : uint8_t { O, X, Y, Z };

struct BoxTriangle {
    uint8_t corners[3]; ///< Bit 0: right, bit 1: front, bit 2: bottom.
    BoxLength textureCoordinates[3][2];
    Vector3f tangent;
};

// Two triangles for a face, both with the diagonal as side 2-0, as the edge bits 3 in AddBox need
// it. GetBoxTriangles picks faces by their position in this table, so the order of the rows must
// stay.
constexpr BoxTriangle BoxTriangles[] = {
    {{3, 1, 0}, {{X, O}, {X, Z}, {O, Z}}, {1, 0, 0}}, // top
    {{0, 2, 3}, {{O, Z}, {O, O}, {X, O}}, {1, 0, 0}},
    {{0, 1, 5}, {{X, Y}, {O, Y}, {O, O}}, {-1, 0, 0}}, // back
    {{5, 4, 0}, {{O, O}, {X, O}, {X, Y}}, {-1, 0, 0}},
    {{6, 2, 0}, {{Z, O}, {Z, Y}, {O, Y}}, {0, 0, 1}}, // left
    {{0, 4, 6}, {{O, Y}, {O, O}, {Z, O}}, {0, 0, 1}},
    {{7, 5, 1}, {{O, O}, {Z, O}, {Z, Y}}, {0, 0, -1}}, // right
    {{1, 3, 7}, {{Z, Y}, {O, Y}, {O, O}}, {0, 0, -1}},
    {{7, 3, 2}, {{X, O}, {X, Y}, {O, Y}}, {1, 0, 0}}, // front
    {{2, 6, 7}, {{O, Y}, {O, O}, {X, O}}, {1, 0, 0}},
    {{4, 5, 7}, {{O, O}, {X, O}, {X, Z}}, {1, 0, 0}}, // bottom
    {{7, 6, 4}, {{X, Z}, {O, Z}, {O, O}}, {1, 0, 0}},
};

// With one size 0, two opposite faces would fall together and the others have no area, so one face
// remains: left for x, top for y, front for z. The first size that is 0 decides.
std::span<const BoxTriangle> GetBoxTriangles(const Vector3f& size) {
    const std::span<const BoxTriangle> all(BoxTriangles);
    if (size.x == 0)
        return all.subspan(4, 2);
    if (size.y == 0)
        return all.subspan(0, 2);
    if (size.z == 0)
        return all.subspan(8, 2);
    return all;
}

} // namespace

void BodyModelBuilder::AddBox(const Vector3f& size) {
    // In the order of BoxLength, which indexes it.
    const float lengths[] = {0, size.x, size.y, size.z};
    const Vector3f half = size * 0.5f;
    for (const auto& [corners, coordinates, direction] : GetBoxTriangles(size)) {
        Triangle triangle;
        Vector2f textureCoordinates[3];
        for (int i = 0; i < 3; ++i) {
            const uint8_t corner = corners[i];
            // For size {2, 3, 4}, corner 5 has bits 0 and 2 set: right, back and bottom, so {1,
            // -1.5, -2}.
            triangle.positions[i] = {corner & 1 ? half.x : -half.x, corner & 4 ? -half.y : half.y,
                                     corner & 2 ? half.z : -half.z};
            textureCoordinates[i] = {lengths[coordinates[i][0]], lengths[coordinates[i][1]]};
        }
        triangle.SetFaceNormal();
        const Tangent tangent{direction, 1};
        const Tangent tangents[] = {tangent, tangent, tangent};
        AddTriangle(triangle, textureCoordinates, 3, tangents);
    }
}

// Cylinders

namespace {

/// The surface in its own space, where the axis runs from the origin along +z, and the way to where it
/// belongs.
class CylinderSurface {
public:
    explicit CylinderSurface(const BodyModelBuilder::Cylinder& cylinder)
        : length((cylinder.end - cylinder.start).GetLength()), startRadius(cylinder.startDiameter / 2),
          endRadius(cylinder.endDiameter / 2), flatness(1 - cylinder.flattening), start_(cylinder.start),
          roll_(cylinder.rollAngle * StoredDegree),
          startSlant_(std::tan(cylinder.startCutAngle * StoredDegree)),
          endSlant_(std::tan(cylinder.endCutAngle * StoredDegree)) {
        // Without a difference there is no slope, not even at length 0.
        const float difference = endRadius - startRadius;
        // Positive when the radius grows towards the end: radii 1 and 2 at length 1 give 45
        // degrees. At length 0 the quotient of different radii is infinite and the slope 90
        // degrees up or down, a flat ring.
        slope_ = difference == 0 ? 0 : std::atan(difference / length);
        // Two equal points have no direction. turn_ then stays 0, and the axis keeps pointing
        // along +z.
        if (length == 0)
            return;
        const Vector3f direction = (cylinder.end - cylinder.start).GetNormalized();
        turn_ = std::acos(std::clamp(direction.z, -1.0f, 1.0f));
        // Close to +z or -z the cross product vanishes and is no use as an axis. y is
        // perpendicular to both, so it serves for the half turn to -z.
        turnAxis_ = turn_ <= 1e-5f || Pi - turn_ <= 1e-5f ? Vector3f{0, 1, 0} : direction.Cross({0, 0, 1});
    }

    Vector3f GetStartPoint(float angle) const {
        // The cut plane is tilted about the y axis, so z changes with x alone: radius 1 and a cut
        // of 45 degrees give z from -1 to 1. At x = 0 it stays 0, so the cap centres need no
        // slant.
        const float x = startRadius * std::cos(angle);
        return {x, flatness * startRadius * std::sin(angle), startSlant_ * x};
    }
    Vector3f GetEndPoint(float angle) const {
        const float x = endRadius * std::cos(angle);
        return {x, flatness * endRadius * std::sin(angle), length + endSlant_ * x};
    }
    /// Placed already.
    Vector3f GetNormal(float angle) const {
        // flatness goes with the cosine here but with the sine in the points, because the normal
        // of an ellipse leans towards its short axis. Where the surface widens, the normal leans
        // back to the start, hence the negative z.
        return Turn(Vector3f{flatness * std::cos(slope_) * std::cos(angle),
                             std::cos(slope_) * std::sin(angle), -std::sin(slope_)}
                        .GetNormalized());
    }
    Vector3f Place(const Vector3f& point) const { return Turn(point) + start_; }

    const float length;
    const float startRadius;
    const float endRadius;
    const float flatness;

private:
    // Rolls first, while the cylinder's axis is still z, and then swings z into the direction.
    // Nothing is shifted, so it serves normals as well as points.
    Vector3f Turn(Vector3f vector) const {
        if (roll_ != 0)
            vector = {vector.x * std::cos(roll_) - vector.y * std::sin(roll_),
                      vector.x * std::sin(roll_) + vector.y * std::cos(roll_), vector.z};
        if (turn_ != 0)
            vector.RotateAround(turnAxis_, -turn_, {});
        return vector;
    }

    const Vector3f start_;
    const float roll_;
    const float startSlant_;
    const float endSlant_;
    float slope_;
    float turn_ = 0;
    Vector3f turnAxis_;
};

/// Of the direction from one point to another.
Tangent CreateTangent(const Vector3f& from, const Vector3f& to) {
    return {(to - from).GetNormalized(), 1};
}

} // namespace

void BodyModelBuilder::AddCylinder(const Cylinder& cylinder) {
    const CylinderSurface surface(cylinder);
    const float r0 = surface.startRadius;
    const float r1 = surface.endRadius;
    const float height = surface.flatness * r0;
    const float length = surface.length;
    const Vector3f startCentre;
    const Vector3f endCentre{0, 0, length};
    const auto place = [&surface](const Vector3f& point) { return surface.Place(point); };

    const auto addFlat = [&](const Vector3f(&corners)[3], const Vector2f(&textureCoordinates)[3],
                             EdgeBits edges, const Tangent& tangent) {
        Triangle triangle{{place(corners[0]), place(corners[1]), place(corners[2])}, {}};
        triangle.SetFaceNormal();
        const Tangent tangents[] = {tangent, tangent, tangent};
        AddTriangle(triangle, textureCoordinates, edges, tangents);
    };
    const auto getStartCapPoint = [&](const Vector3f& p) { return Vector2f{r0 - p.x, p.y - height}; };
    const auto getEndCapPoint = [&](const Vector3f& p) { return Vector2f{p.x - r0, p.y - height}; };

    const Tangent startCapTangent = CreateTangent(place(surface.GetStartPoint(0)), place(startCentre));
    const Tangent endCapTangent = CreateTangent(place(endCentre), place(surface.GetEndPoint(0)));
    // An open fraction of 0.5 with 8 segments gives 22.5 degrees each, from 0 to 180. With 0
    // segments the loop doesn't run, and nothing is added.
    const float step = (1 - cylinder.openFraction) * 2 * Pi / static_cast<float>(cylinder.segmentCount);
    const bool closesSides = cylinder.openFraction != 0 && cylinder.closeOpenSides;
    float u = 0;
    for (uint32_t i = 0; i < cylinder.segmentCount; ++i) {
        const float a = static_cast<float>(i) * step;
        const float b = static_cast<float>(i + 1) * step;
        const Vector3f startA = surface.GetStartPoint(a);
        const Vector3f startB = surface.GetStartPoint(b);
        const Vector3f endA = surface.GetEndPoint(a);
        const Vector3f endB = surface.GetEndPoint(b);
        const Vector3f normalA = surface.GetNormal(a);
        const Vector3f normalB = surface.GetNormal(b);
        // u grows by the chord of the start ring, without z, so a slanted cut doesn't stretch the
        // texture. Radius 1 with 4 segments gives steps of about 1.414. The end ring takes the
        // same u.
        const float nextU = u + std::hypot(startB.x - startA.x, startB.y - startA.y);
        const Tangent tangent = CreateTangent(place(startA), place(startB));
        const Tangent tangents[] = {tangent, tangent, tangent};
        // Side 0-1 is the diagonal and gets no bit. 6 outlines the line along the cylinder and the
        // start ring, 2 only the line. In the next triangle the diagonal is side 2-0, so 3 and 1
        // do the same there.
        AddTriangle({{place(startB), place(endA), place(startA)}, {normalB, normalA, normalA}},
                    {{nextU, startB.z}, {u, endA.z}, {u, startA.z}}, cylinder.hideStartRingEdges ? 2 : 6,
                    tangents);
        AddTriangle({{place(startB), place(endB), place(endA)}, {normalB, normalB, normalA}},
                    {{nextU, startB.z}, {nextU, endB.z}, {u, endA.z}}, cylinder.hideEndRingEdges ? 1 : 3,
                    tangents);
        u = nextU;

        // The caps are fans around the centre, without edge bits: their rims belong to the sides
        // above.
        if (!cylinder.noStartCap)
            addFlat({startB, startA, startCentre},
                    {getStartCapPoint(startB), getStartCapPoint(startA), getStartCapPoint(startCentre)}, 0,
                    startCapTangent);
        if (!cylinder.noEndCap)
            addFlat({endA, endB, endCentre},
                    {getEndCapPoint(endA), getEndCapPoint(endB), getEndCapPoint(endCentre)}, 0,
                    endCapTangent);

        // Closes the body at angle 0 with a face from the axis to the side. Its outer line gets no
        // bit, because the side has set it already. With a single segment both closing faces come
        // in the same round.
        if (closesSides && i == 0) {
            const Vector3f edge{r1, 0, length};
            const Tangent inwards = CreateTangent(place(endCentre), place(edge));
            addFlat({edge, endCentre, startCentre}, {{r1, length}, {0, length}, {0, 0}}, 3, inwards);
            addFlat({startCentre, {r0, 0, 0}, edge}, {{0, 0}, {r0, 0}, {r1, length}}, 1, inwards);
        }
        if (closesSides && i + 1 == cylinder.segmentCount) {
            const Vector3f edge{endB.x, endB.y, length};
            const Tangent inwards = CreateTangent(place(edge), place(endCentre));
            addFlat({startCentre, endCentre, edge}, {{0, 0}, {0, length}, {edge.x, length}}, 3, inwards);
            addFlat({edge, {startB.x, startB.y, 0}, startCentre}, {{edge.x, length}, {startB.x, 0}, {0, 0}},
                    2, inwards);
        }
    }
}

Ref<const BodyModel> BodyModelBuilder::Finish(bool dropTangents) {
    if (dropTangents)
        model_->tangents.Release();
    model_->Finish();
    // A new mesh takes the place at once, so the builder can go on. A reference taken from
    // GetModel earlier still means the mesh handed out here.
    return std::exchange(model_, Core::Types::MakeRef<BodyModel>());
}

} // namespace Model::Base
