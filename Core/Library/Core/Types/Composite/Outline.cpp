/*
 * Cuts a closed outline into triangles with earcut and measures its signed area.
 */
#include "Core/Types/Composite/Outline.h"

#include <algorithm>
#include <cmath>

#include <mapbox/earcut.hpp>

// Earcut reads coordinates through nth: 0 is x, 1 is y. Both must stand before the call that uses
// them.
template <>
struct mapbox::util::nth<0, Core::Types::Composite::Vector2f> {
    static float get(const Core::Types::Composite::Vector2f& point) { return point.x; }
};
template <>
struct mapbox::util::nth<1, Core::Types::Composite::Vector2f> {
    static float get(const Core::Types::Composite::Vector2f& point) { return point.y; }
};

namespace Core::Types::Composite {

std::vector<OutlineTriangle> TriangulateOutline(std::span<const Vector2f> points) {
    constexpr size_t MostPoints = 10'000;
    const auto isFinite = [](const Vector2f& point) {
        return std::isfinite(point.x) && std::isfinite(point.y);
    };
    // Refused input gives an empty list, so callers can't tell it from an outline without
    // triangles.
    if (points.size() > MostPoints || !std::ranges::all_of(points, isFinite))
        return {};
    const std::array<std::span<const Vector2f>, 1> rings{points};
    // One ring means no holes, and the results are indexes into the points.
    const std::vector<uint32_t> corners = mapbox::earcut<uint32_t>(rings);
    std::vector<OutlineTriangle> triangles;
    for (size_t i = 0; i + 2 < corners.size(); i += 3)
        triangles.push_back({corners[i], corners[i + 1], corners[i + 2]});
    return triangles;
}

double GetOutlineArea(std::span<const Vector2f> points) {
    double area = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        // The last point joins the first. The unit square (0,0), (1,0), (1,1), (0,1) gives 1, and
        // in reverse order -1.
        const Vector2f& next = points[(i + 1) % points.size()];
        area += double{points[i].x} * next.y - double{next.x} * points[i].y;
    }
    return area / 2;
}

} // namespace Core::Types::Composite
