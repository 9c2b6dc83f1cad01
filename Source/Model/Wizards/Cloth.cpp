/*
 * Collects garment tubes as triangles, then gives them smooth normals and passes them to a
 * builder. AddTube sorts its triangles into the smooth skin and into edges, which are the caps and
 * a first band that lies on other cloth. Build sums up the normals of the whole skin before it
 * emits anything, so all tubes have to be added by then. Points are matched by their exact
 * coordinates, which is how separate tubes become smooth across a common seam.
 */
#include "Model/Wizards/Cloth.h"

#include <map>
#include <tuple>

namespace Model::Wizards {

using Base::BodyModel;
using Core::Types::Composite::Vector3f;

namespace {

Vector3f GetMiddle(const std::vector<Vector3f>& points) {
    Vector3f sum;
    for (const Vector3f& point : points)
        sum += point;
    return sum / static_cast<float>(points.size());
}

/// As long as the triangle is large.
Vector3f GetFace(const Vector3f (&corners)[3]) {
    // Left unnormalized, so that large triangles count for more in the sums of Build. Sides of 3
    // and 4 at a right angle give a length of 12, twice the area.
    return (corners[1] - corners[0]).Cross(corners[2] - corners[0]);
}

} // namespace

void Cloth::AddTube(const std::vector<Ring>& rings, bool beginsOnCloth) {
    const size_t count = rings.front().points.size();
    float girth = 0;
    // The ring halfway through the list, whatever its size: index 6 of 12. One girth for all rings
    // keeps the texture's columns straight along the tube.
    const auto& widest = rings[rings.size() / 2].points;
    for (size_t i = 0; i < count; ++i)
        girth += (widest[(i + 1) % count] - widest[i]).GetLength();
    float place = 0;
    for (size_t ring = 0; ring + 1 < rings.size(); ++ring) {
        const auto& [start, startIsDrawn] = rings[ring];
        const auto& [end, endIsDrawn] = rings[ring + 1];
        std::vector<TexturedTriangle>& triangles = beginsOnCloth && ring == 0 ? edges_ : skin_;
        const float nextPlace = place + (GetMiddle(end) - GetMiddle(start)).GetLength();
        for (size_t i = 0; i < count; ++i) {
            const size_t next = (i + 1) % count;
            // Such a quad lies flat in the middle plane and would be a wall inside the body. The
            // comparison is exact, so points on the seam need an x of precisely 0.
            if (start[i].x == 0 && start[next].x == 0 && end[i].x == 0 && end[next].x == 0)
                continue; // Another tube begins there.
            const float left = girth * static_cast<float>(i) / static_cast<float>(count);
            // Uses i + 1 and not next: the last quad has to end at the full girth, not run back to
            // 0.
            const float right = girth * static_cast<float>(i + 1) / static_cast<float>(count);
            const BodyModel::Vector2f texture[] = {{left * Unit, place * Unit},
                                                   {left * Unit, nextPlace * Unit},
                                                   {right * Unit, nextPlace * Unit},
                                                   {right * Unit, place * Unit}};
            // Bit n marks the edge from corner n to the one after it. A drawn ring is marked by
            // the band that starts there; the last ring starts none, so the band before it does
            // that.
            const bool endsHere = endIsDrawn && ring + 2 == rings.size();
            triangles.push_back({{{start[i], end[i], end[next]}, {}},
                                 {texture[0], texture[1], texture[2]},
                                 static_cast<BodyModel::EdgeBits>(endsHere * 2u)});
            triangles.push_back({{{start[i], end[next], start[next]}, {}},
                                 {texture[0], texture[2], texture[3]},
                                 static_cast<BodyModel::EdgeBits>(startIsDrawn * 4u)});
        }
        place = nextPlace;
    }
    AddCap(rings.front(), false);
    AddCap(rings.back(), true);
}

void Cloth::AddCap(const Ring& ring, bool isEnd) {
    const auto& points = ring.points;
    const Vector3f centre = GetMiddle(points);
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector3f& next = points[(i + 1) % points.size()];
        // Swapping the two corners makes the caps at both ends face opposite ways.
        TexturedTriangle triangle{{{centre, isEnd ? next : points[i], isEnd ? points[i] : next}, {}}, {}, 0};
        triangle.triangle.SetFaceNormal();
        edges_.push_back(triangle);
    }
}

void Cloth::Build(Base::BodyModelBuilder& builder) const {
    std::map<std::tuple<float, float, float>, Vector3f> normals;
    const auto getNormal = [&](const Vector3f& point) -> Vector3f& {
        // Creates a zero vector for a point that isn't on the skin. Since 0 and -0 are the same
        // key, mirrored points in the middle still meet.
        return normals[{point.x, point.y, point.z}];
    };
    for (const TexturedTriangle& triangle : skin_)
        for (const Vector3f& corner : triangle.triangle.positions)
            getNormal(corner) += GetFace(triangle.triangle.positions);
    for (TexturedTriangle triangle : skin_) {
        for (int i = 0; i < 3; ++i)
            triangle.triangle.normals[i] = getNormal(triangle.triangle.positions[i]).GetNormalized();
        builder.AddTexturedTriangle(triangle);
    }
    for (TexturedTriangle triangle : edges_) {
        auto& [positions, own] = triangle.triangle;
        const Vector3f around = getNormal(positions[0]) + getNormal(positions[1]) + getNormal(positions[2]);
        for (int i = 0; i < 3; ++i)
            if (own[i] == Vector3f{}) {
                const Vector3f& here = getNormal(positions[i]);
                // The start of a band on other cloth may have no skin normal, and then borrows
                // from the triangle's other corners. Caps already have flat normals and keep them.
                own[i] = (here == Vector3f{} ? around : here).GetNormalized();
            }
        builder.AddTexturedTriangle(triangle);
    }
}

} // namespace Model::Wizards
