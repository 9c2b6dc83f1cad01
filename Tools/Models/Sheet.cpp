/*
 * Turns a grid of points into a closed triangle surface, and helps to find such points on a solid.
 * `Close` merges equal points, cuts the cells into triangles, turns them all outwards by a vote of
 * the given normals, and joins the open edges to a point inside. `Meet` walks along a ray until it
 * reaches the surface, and `Look` reads a smooth curve from a table.
 */
#include "Models/Sheet.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <tuple>

namespace {

// Left at its full length, twice the area, so that large triangles weigh more in the vote of
// `Close`.
Vector GetFace(const Surface& surface, const std::array<uint32_t, 3>& triangle) {
    const Vector& place = surface.vertices[triangle[0]];
    return (surface.vertices[triangle[1]] - place).Cross(surface.vertices[triangle[2]] - place);
}

} // namespace

Surface Sheet::Close(const Vector& inside) const {
    Surface surface;
    std::vector<Vector> normals;
    std::vector<std::vector<uint32_t>> grid; // At a tip, all points of a row are the same vertex.
    // Points merge only if their coordinates are exactly equal, and the first one's normal stays.
    std::map<std::tuple<float, float, float>, uint32_t> vertices;
    for (const std::vector<Point>& row : rows) {
        grid.emplace_back();
        for (const auto& [place, normal] : row) {
            const auto [vertex, isNew] =
                vertices.emplace(std::tuple{place.x, place.y, place.z}, normals.size());
            grid.back().push_back(vertex->second);
            if (isNew) {
                surface.vertices.push_back(place);
                normals.push_back(normal);
            }
        }
    }

    std::vector<std::array<uint32_t, 3>> triangles;
    float outwards = 0;
    const auto add = [&](const std::array<uint32_t, 3>& triangle) {
        const auto [a, b, c] = triangle;
        // Where a row is a tip, one of the two triangles of each cell collapses and is dropped
        // here.
        if (a == b || b == c || c == a)
            return;
        triangles.push_back(triangle);
        outwards += GetFace(surface, triangle).Dot(normals[a] + normals[b] + normals[c]);
    };
    // With 5 points in a row, an open sheet has 4 cells; a ring has 5, the last of which leads
    // back to column 0.
    for (size_t row = 0; row + 1 < grid.size(); ++row)
        for (size_t column = 0; column + !isRing < grid[row].size(); ++column) {
            const size_t next = (column + 1) % grid[row].size();
            add({grid[row][column], grid[row][next], grid[row + 1][next]});
            add({grid[row][column], grid[row + 1][next], grid[row + 1][column]});
        }
    std::set<std::pair<uint32_t, uint32_t>> border;
    for (auto& [a, b, c] : triangles) {
        // All triangles of the grid turn the same way, so one sum decides for all. They must be
        // swapped before their edges are collected, as the cone follows the direction of those
        // edges.
        if (outwards < 0)
            std::swap(b, c);
        for (const auto& [start, end] : {std::pair{a, b}, {b, c}, {c, a}})
            if (border.erase({end, start}) == 0)
                border.emplace(start, end);
    }
    // This vertex has no entry in `normals`, which is why the loop below asks for it before
    // looking there.
    const auto centre = static_cast<uint32_t>(surface.vertices.size());
    surface.vertices.push_back(inside);
    // Neighbours run along a shared edge in opposite directions, so the cone takes each border
    // edge backwards.
    for (const auto& [start, end] : border)
        triangles.push_back({end, start, centre});

    for (const auto& triangle : triangles) {
        const Vector face = GetDirection(GetFace(surface, triangle));
        for (const uint32_t vertex : triangle) {
            surface.corners.push_back(vertex);
            surface.normals.push_back(vertex == centre ? face : TurnOutwards(normals[vertex], face));
        }
    }
    return surface;
}

// The direction should have the length 1. Steps cover 0.7 of the distance, since that is exact
// only near the surface; a negative one leads back. Straight at a flat wall 1 away, six steps
// leave 0.0007. If nothing is met, the point after the last step is returned.
Sheet::Point Meet(const Solid& solid, Vector start, const Vector& direction) {
    constexpr int MostSteps = 300;
    float distance = solid(start);
    for (int i = 0; i < MostSteps && std::abs(distance) > 0.002f; ++i) {
        start += direction * (distance * 0.7f);
        distance = solid(start);
    }
    return {start, GetDirection(GetGradient(solid, start, 0.6f))};
}

// The table must not be empty, and its places must rise strictly.
float Look(const std::vector<std::pair<float, float>>& table, float place) {
    if (place <= table.front().first)
        return table.front().second;
    if (place >= table.back().first)
        return table.back().second;
    size_t i = 0;
    while (table[i + 1].first < place)
        ++i;
    const auto getSlope = [&](size_t at) {
        const auto& before = table[at == 0 ? 0 : at - 1];
        const auto& after = table[std::min(at + 1, table.size() - 1)];
        return (after.second - before.second) / (after.first - before.first);
    };
    const auto& [start, from] = table[i];
    const auto& [end, to] = table[i + 1];
    const float length = end - start;
    const float t = (place - start) / length;
    // The second part is 0 at both ends, so the curve passes through the entries. With (0, 0), (1,
    // 1), (2, 1) and place 0.5 the slopes are 1 and 0.5, which gives 0.5 + 0.0625.
    return from + (to - from) * t * t * (3 - 2 * t) +
           length * t * (1 - t) * (getSlope(i) * (1 - t) - getSlope(i + 1) * t);
}
