/*
 * Draws the outline of a surface as seen along one axis, as lines that run where its normals turn
 * from facing the viewer to facing away. AddContour finds the crossing in each triangle, links the
 * crossings into chains, and adds the long ones to the surface's lines after Simplify has thinned
 * them out.
 */
#include "Models/Contour.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace {

// Chains shorter than this are left out.
constexpr float Shortest = 0.12f;
/// How far the lines may leave the edges of the triangles, which run to and fro. They stand off the surface
/// as far, or it would hide them.
constexpr float Tolerance = 0.003f;

using Line = std::vector<Vector>;

float GetDistance(const Vector& point, const Vector& start, const Vector& end) {
    const Vector along = end - start;
    const Vector offset = point - start;
    // The lower bound avoids a division by zero when both ends coincide; the result is then the
    // distance to that point.
    const float part = offset.Dot(along) / std::max(along.Dot(along), 1e-12f);
    return (offset - along * std::clamp(part, 0.0f, 1.0f)).GetLength();
}

/// Without the points between two ends that can be left out. The first end is there already.
void AddSimplified(Line& result, const Line& line, size_t first, size_t last, float tolerance) {
    // Stays at first when no point is farther away than the tolerance, and then all points between
    // are dropped.
    size_t farthest = first;
    float distance = tolerance;
    for (size_t i = first + 1; i < last; ++i)
        if (const float one = GetDistance(line[i], line[first], line[last]); one > distance) {
            distance = one;
            farthest = i;
        }
    if (farthest != first) {
        AddSimplified(result, line, first, farthest, tolerance);
        AddSimplified(result, line, farthest, last, tolerance);
    } else {
        // Only the last end is added, so the point where two halves meet appears once.
        result.push_back(line[last]);
    }
}

} // namespace

// The line must not be empty. It is split at the point farthest from its start, because the ends
// of a ring coincide and give no direction to measure from.
Line Simplify(const Line& line, float tolerance) {
    // A ring needs a second end.
    const auto middle = std::max_element(line.begin(), line.end(), [&](const Vector& a, const Vector& b) {
        return (a - line.front()).GetLength() < (b - line.front()).GetLength();
    });
    const auto place = static_cast<size_t>(middle - line.begin());
    Line result{line.front()};
    AddSimplified(result, line, 0, place, tolerance);
    if (place + 1 < line.size())
        AddSimplified(result, line, place, line.size() - 1, tolerance);
    return result;
}

void AddContour(Surface& surface, float Vector::*axis) {
    const auto& corners = surface.corners;
    std::vector<Vector> normals(surface.vertices.size());
    // Corners that share a vertex add up to one normal, so neighbouring triangles agree on which
    // side it faces. Length doesn't matter for that.
    for (size_t i = 0; i < corners.size(); ++i)
        normals[corners[i]] += surface.normals[i];
    using Edge = std::pair<uint32_t, uint32_t>;
    const auto facesUs = [&](uint32_t vertex) { return normals[vertex].*axis >= 0; };
    std::map<Edge, Edge> ways; // Through each triangle the line goes from one edge to another.
    for (size_t i = 0; i < corners.size(); i += 3) {
        Edge from;
        Edge to;
        for (size_t k = 0; k < 3; ++k) {
            const uint32_t start = corners[i + k];
            const uint32_t end = corners[i + (k + 1) % 3];
            // Both edges are stored with the facing vertex first. If only a of the triangle a, b,
            // c faces us, the way goes from {a, b} to {a, c}; the neighbour runs through that edge
            // as a to c and so has {a, c} as its start. This needs the same winding in all
            // triangles.
            if (facesUs(start) && !facesUs(end))
                from = {start, end};
            else if (!facesUs(start) && facesUs(end))
                to = {end, start};
        }
        // Both are still equal when all three vertices are on one side, and no line passes.
        if (from != to)
            ways[from] = to;
    }
    const auto getPoint = [&](const Edge& edge) {
        const auto& [start, end] = edge;
        // Where the component is 0 between the vertices: 0.6 and -0.2 give 0.75. The first is at
        // least 0 and the second below it, so the divisor is never 0.
        const float part = normals[start].*axis / (normals[start].*axis - normals[end].*axis);
        const auto mix = [part](const Vector& a, const Vector& b) { return a + (b - a) * part; };
        return mix(surface.vertices[start], surface.vertices[end]) +
               GetDirection(mix(normals[start], normals[end])) * Tolerance;
    };
    while (!ways.empty()) {
        Line line{getPoint(ways.begin()->first)};
        float length = 0;
        for (auto way = ways.begin(); way != ways.end();) {
            // A copy, because the entry it comes from is erased before it is used for the search.
            const Edge next = way->second;
            line.push_back(getPoint(next));
            length += (line.back() - line[line.size() - 2]).GetLength();
            // Each way is used once, so a ring ends when it comes back to its first edge, whose
            // point is then in the line twice.
            ways.erase(way);
            way = ways.find(next);
        }
        if (length >= Shortest)
            surface.lines.push_back(Simplify(line, Tolerance));
    }
}
