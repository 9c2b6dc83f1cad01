/*
 * Encloses points in a sphere, either around the middle of their box or as the smallest one. The
 * minimal way shuffles its buffer, searches in double precision for the ball that a support of up
 * to four points defines, and falls back to the box when the radius isn't finite. Both ways end by
 * measuring the radius from the final float centre, so the search supplies the centre, and its own
 * radius serves as a check.
 */
#include "Core/Types/Composite/Sphere.h"

#include "Core/FailAssertion.h"
#include "Core/RandomGenerator.h"
#include "Core/Types/Composite/Extent.h"

#include <algorithm>
#include <cmath>

namespace Core::Types::Composite {

namespace {

/// How far a point may stick out while the sphere is searched for.
constexpr double Tolerance = 0.001;

struct Point {
    double x = 0;
    double y = 0;
    double z = 0;

    Point() = default;
    Point(double x, double y, double z) : x(x), y(y), z(z) {}
    // Implicit, so that Holds and the support take a Vector3f as it is.
    Point(const Vector3f& point) : x(point.x), y(point.y), z(point.z) {}

    Point operator+(const Point& other) const { return {x + other.x, y + other.y, z + other.z}; }
    Point operator-(const Point& other) const { return {x - other.x, y - other.y, z - other.z}; }
    Point operator*(double factor) const { return {x * factor, y * factor, z * factor}; }
    double Dot(const Point& other) const { return x * other.x + y * other.y + z * other.z; }
    Point Cross(const Point& other) const {
        return {y * other.z - z * other.y, z * other.x - x * other.z, x * other.y - y * other.x};
    }
    double GetSquaredLength() const { return Dot(*this); }
};

struct Ball {
    Point centre;
    double radius = -1; ///< negative: it holds nothing

    bool Holds(const Point& point) const {
        // Without the first test, the empty ball would hold points near the origin: (-1 + 0.001)
        // squared is 0.998.
        return radius >= 0 &&
               (point - centre).GetSquaredLength() <= (radius + Tolerance) * (radius + Tolerance);
    }
};

/// The ball with up to four points on its surface, and its centre between them.
Ball FromSupport(std::span<const Point> support) {
    const auto createBall = [](const Point& point, const Point& offset) {
        return Ball{point + offset, std::sqrt(offset.GetSquaredLength())};
    };
    switch (support.size()) {
    case 0:
        return {};
    case 1:
        return createBall(support[0], {});
    case 2:
        return createBall(support[0], (support[1] - support[0]) * 0.5);
    case 3: {
        const Point u = support[0] - support[2];
        const Point v = support[1] - support[2];
        const Point normal = u.Cross(v);
        // The centre lies equally far from all three points, in their plane. On one line the
        // normal is 0, the division by it isn't finite, and the search gives up.
        const Point scaled = (v * u.GetSquaredLength() - u * v.GetSquaredLength()).Cross(normal);
        return createBall(support[2], scaled * (0.5 / normal.GetSquaredLength()));
    }
    case 4: {
        const Point u = support[1] - support[0];
        const Point v = support[2] - support[0];
        const Point w = support[3] - support[0];
        const Point scaled = v.Cross(w) * u.GetSquaredLength() + w.Cross(u) * v.GetSquaredLength() +
                             u.Cross(v) * w.GetSquaredLength();
        // The divisor is six times the volume of the tetrahedron, with a sign: four points in one
        // plane make it 0 and the radius not finite.
        return createBall(support[0], scaled * (0.5 / u.Dot(v.Cross(w))));
    }
    }
    FailAssertion(__FILE__, __LINE__, "false");
}

/// Welzl's algorithm, for points in random order. A point outside the ball must lie on the surface of the
/// right one; so it joins the support, and the points before it are visited again. One scan runs for each
/// size of the support, and nothing recurses.
Ball FindSmallestBall(std::span<const Vector3f> points) {
    Point support[4];
    size_t supportCount = 0;
    size_t next[4] = {};
    size_t end[4] = {points.size()};
    Ball ball;
    for (;;) {
        // This scan is through: the one with a smaller support goes on behind the point that
        // started it, and keeps the ball found here.
        if (next[supportCount] == end[supportCount]) {
            if (supportCount == 0)
                return ball;
            --supportCount;
            continue;
        }
        const size_t index = next[supportCount]++;
        if (ball.Holds(points[index]))
            continue;
        // For (0, 0, 0) and then (2, 0, 0): the second is outside, becomes support 0, and the scan
        // before it finds the first outside too. Both together give the centre (1, 0, 0) and
        // radius 1.
        support[supportCount] = points[index];
        ball = FromSupport({support, supportCount + 1});
        if (!std::isfinite(ball.radius))
            return ball;
        // Four points fix a ball, so the deepest scan replaces its fourth point instead of adding
        // a fifth.
        if (supportCount < 3) {
            ++supportCount;
            next[supportCount] = 0;
            end[supportCount] = index;
        }
    }
}

void Shuffle(std::span<Vector3f> points) {
    RandomGenerator random(0xCAFEF00D);
    const auto count = static_cast<uint32_t>(points.size());
    for (uint32_t i = 0; i + 1 < count; ++i)
        std::swap(points[i], points[random.Next() % (count - i)]);
}

float GetLargestDistance(const Vector3f& centre, std::span<const Vector3f> points) {
    float largest = 0;
    for (const Vector3f& point : points) {
        const Vector3f offset = point - centre;
        largest = std::max(largest, offset.Dot(offset));
    }
    return std::sqrt(largest);
}

} // namespace

Sphere Sphere::FromPointsBox(std::span<const Vector3f> points) {
    Extent box;
    for (const Vector3f& point : points)
        box.Include(point);
    const Vector3f centre = (box.minimum + box.maximum) * 0.5f;
    return {centre, GetLargestDistance(centre, points)};
}

Sphere Sphere::FromPointsMinimal(Collections::ValBuffer<Vector3f> points) {
    if (points.IsEmpty())
        return {};
    const std::span<Vector3f> all(points.begin(), points.end());
    Shuffle(all);
    const auto [middle, radius] = FindSmallestBall(all);
    if (!std::isfinite(radius))
        return FromPointsBox(all);
    const Vector3f centre{static_cast<float>(middle.x), static_cast<float>(middle.y),
                          static_cast<float>(middle.z)};
    // The tolerance and the rounding to float may have left points outside, so the radius is
    // measured anew.
    return {centre, GetLargestDistance(centre, all)};
}

} // namespace Core::Types::Composite
