#include "Models/Contour.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace {

constexpr float Shortest = 0.12f;
/// How far the lines may leave the edges of the triangles, which run to and fro. They stand off the surface
/// as far, or it would hide them.
constexpr float Tolerance = 0.002f;

float GetDistance(const Vector& point, const Vector& start, const Vector& end, float Vector::*axis) {
    const auto flatten = [axis](Vector vector) {
        vector.*axis *= 0.25f; // The surface goes on along the axis, so this hardly takes the line off it.
        return vector;
    };
    const Vector along = flatten(end - start);
    const Vector offset = flatten(point - start);
    const float part = offset.Dot(along) / std::max(along.Dot(along), 1e-12f);
    return (offset - along * std::clamp(part, 0.0f, 1.0f)).GetLength();
}

/// Without the points between two ends that can be left out. The first end is there already.
void AddSimplified(Line& result, const Line& line, size_t first, size_t last, float Vector::*axis) {
    size_t farthest = first;
    float distance = Tolerance;
    for (size_t i = first + 1; i < last; ++i)
        if (const float one = GetDistance(line[i], line[first], line[last], axis); one > distance) {
            distance = one;
            farthest = i;
        }
    if (farthest != first) {
        AddSimplified(result, line, first, farthest, axis);
        AddSimplified(result, line, farthest, last, axis);
    } else {
        result.push_back(line[last]);
    }
}

Line Simplify(const Line& line, float Vector::*axis) {
    // A ring needs a second end.
    const auto middle = std::max_element(line.begin(), line.end(), [&](const Vector& a, const Vector& b) {
        return (a - line.front()).GetLength() < (b - line.front()).GetLength();
    });
    const auto place = static_cast<size_t>(middle - line.begin());
    Line result{line.front()};
    AddSimplified(result, line, 0, place, axis);
    if (place + 1 < line.size())
        AddSimplified(result, line, place, line.size() - 1, axis);
    return result;
}

} // namespace

std::vector<Line> TraceContour(const Surface& surface, float Vector::*axis) {
    const auto& corners = surface.corners;
    const auto facesUs = [&](size_t face) {
        const Vector& a = surface.vertices[corners[3 * face]];
        const Vector normal =
            (surface.vertices[corners[3 * face + 1]] - a).Cross(surface.vertices[corners[3 * face + 2]] - a);
        return normal.*axis >= 0;
    };
    std::map<std::pair<uint32_t, uint32_t>, size_t> faces; // on the left of each edge
    std::vector<Vector> places = surface.vertices;
    for (size_t i = 0; i < corners.size(); ++i) {
        faces[{corners[i], corners[i % 3 == 2 ? i - 2 : i + 1]}] = i / 3;
        places[corners[i]] = surface.vertices[corners[i]] + surface.normals[i] * Tolerance;
    }
    std::multimap<uint32_t, uint32_t> edges; // from each vertex to the next ones
    for (const auto& [edge, face] : faces)
        if (const auto neighbour = faces.find({edge.second, edge.first});
            neighbour != faces.end() && facesUs(face) && !facesUs(neighbour->second))
            edges.insert(edge);

    std::vector<Line> lines;
    while (!edges.empty()) {
        Line line{places[edges.begin()->first]};
        float length = 0;
        for (auto edge = edges.begin(); edge != edges.end();) {
            const uint32_t next = edge->second;
            length += (places[next] - line.back()).GetLength();
            line.push_back(places[next]);
            edges.erase(edge);
            edge = edges.find(next);
        }
        if (length >= Shortest)
            lines.push_back(Simplify(line, axis));
    }
    return lines;
}
