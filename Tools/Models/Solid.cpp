/*
 * Builds shapes as functions that tell a signed distance, below 0 inside. Each one keeps its own
 * copy of its parameters, and combinations also hold the solids they are made of, so a question
 * about a point runs down through the whole tree. Moving or mirroring a shape is done by changing
 * the point before asking. Joins, cuts and the ends of lofts all get their rounded edges from
 * `SmoothMinimum`.
 */
#include "Models/Solid.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

/// The smaller one, rounded off where they are nearly equal.
float SmoothMinimum(float a, float b, float rounding) {
    // Without rounding the edge stays sharp, and the division below would fail.
    if (rounding <= 0)
        return std::min(a, b);
    // Falls from 1 where both are equal to 0 where they differ by the rounding or more. With a
    // rounding of 2, the values 1 and 1 give 0.5, 1 and 2 give 0.875, and 1 and 3 give plain 1.
    const float nearness = std::max(rounding - std::abs(a - b), 0.0f) / rounding;
    return std::min(a, b) - nearness * nearness * rounding / 4;
}

// The two centres must differ, because their distance is a divisor.
float GetDistanceToCone(const Vector& point, const Ball& a, const Ball& b) {
    const Vector axis = b.centre - a.centre;
    const float length = axis.GetLength();
    const Vector offset = point - a.centre;
    const float along = offset.Dot(axis) / length;
    const float aside = std::sqrt(std::max(offset.Dot(offset) - along * along, 0.0f));
    // The surface leans, so the nearest point of the axis is not the one beside the point.
    const float slope = (b.radius - a.radius) / length;
    // The slope is the sine of the angle at which the side leans, and this is its tangent. Radii 1
    // and 4 at a distance of 5 give 0.6 and 0.75, so a point 2 beside the axis is measured 1.5
    // further towards the thick end. The lower bound keeps the root away from 0 when one ball
    // nearly swallows the other.
    const float lean = slope / std::sqrt(std::max(1 - slope * slope, 0.01f));
    // Beyond the ends the place stays at a centre, which leaves the round cap of that ball.
    const float place = std::clamp((along + aside * lean) / length, 0.0f, 1.0f);
    return (offset - axis * place).GetLength() - (a.radius + (b.radius - a.radius) * place);
}

/// A curve through four values, between the two in the middle.
float Interpolate(float before, float from, float to, float after, float t) {
    // The slope at each middle value comes from its two neighbours, so adjoining pieces of the
    // curve meet without a kink. It counts per ring, whatever the spacing of the positions.
    const float startSlope = (to - before) / 2;
    const float endSlope = (after - from) / 2;
    const float t2 = t * t;
    const float t3 = t2 * t;
    return from * (2 * t3 - 3 * t2 + 1) + to * (3 * t2 - 2 * t3) + startSlope * (t3 - 2 * t2 + t) +
           endSlope * (t3 - t2);
}

// Needs at least one ring and rising positions. Outside the range the end ring is returned as it
// is, and at the ends it also stands in for the missing neighbour. The exponent is mixed linearly,
// so it can't overshoot like the curve.
Ring GetRing(const std::vector<Ring>& rings, float position) {
    if (position <= rings.front().position)
        return rings.front();
    if (position >= rings.back().position)
        return rings.back();
    size_t i = 0;
    while (rings[i + 1].position < position)
        ++i;
    const Ring& before = rings[i == 0 ? 0 : i - 1];
    const Ring& from = rings[i];
    const Ring& to = rings[i + 1];
    const Ring& after = rings[std::min(i + 2, rings.size() - 1)];
    const float t = (position - from.position) / (to.position - from.position);
    const auto mix = [&](auto get) { return Interpolate(get(before), get(from), get(to), get(after), t); };
    return {position,
            {mix([](const Ring& ring) { return ring.centre[0]; }),
             mix([](const Ring& ring) { return ring.centre[1]; })},
            {mix([](const Ring& ring) { return ring.radii[0]; }),
             mix([](const Ring& ring) { return ring.radii[1]; })},
            from.exponent + (to.exponent - from.exponent) * t};
}

} // namespace

// Asks the solid six times, on both sides of the point along each axis.
Vector GetGradient(const Solid& solid, const Vector& point, float step) {
    const auto slope = [&](const Vector& offset) { return solid(point + offset) - solid(point - offset); };
    return Vector{slope({step, 0, 0}), slope({0, step, 0}), slope({0, 0, step})} / (2 * step);
}

Vector GetDirection(const Vector& vector) {
    // A vector of 0 stays 0 instead of becoming NaN.
    return vector / std::max(vector.GetLength(), 1e-12f);
}

// Expects two vectors of length 1. If their product is -0.2, a quarter of the face's normal is
// added, which lifts it to 0.05 before the length is restored.
Vector TurnOutwards(const Vector& normal, const Vector& face) {
    return GetDirection(normal + face * std::max(0.05f - normal.Dot(face), 0.0f));
}

Solid Ellipsoid(const Vector& centre, const Vector& radii) {
    return [=](const Vector& point) {
        const Vector p = point - centre;
        const Vector scaled{p.x / radii.x, p.y / radii.y, p.z / radii.z};
        const Vector gradient{scaled.x / radii.x, scaled.y / radii.y, scaled.z / radii.z};
        const float size = scaled.GetLength();
        const float steepness = gradient.GetLength();
        // An estimate that is exact for spheres. With radii 2, 1, 1 and a point at x = 4, size is
        // 2 and steepness 1, which gives the true distance 2. At the centre both are 0, so the
        // smallest radius answers instead.
        return steepness < 1e-6f ? -std::min({radii.x, radii.y, radii.z}) : size * (size - 1) / steepness;
    };
}

Solid Limb(std::vector<Ball> balls) {
    return [balls = std::move(balls)](const Vector& point) {
        // Stays this large with fewer than two balls, so such a limb is empty.
        float distance = 1e9f;
        for (size_t i = 1; i < balls.size(); ++i)
            distance = std::min(distance, GetDistanceToCone(point, balls[i - 1], balls[i]));
        return distance;
    };
}

Solid Loft(Axis axis, float rounding, std::vector<Ring> rings) {
    return [axis, rounding, rings = std::move(rings)](const Vector& point) {
        const float position = axis == Axis::Y ? point.y : point.z;
        const Ring ring = GetRing(rings, position);
        const float a = std::abs(point.x - ring.centre[0]) / ring.radii[0];
        const float b = std::abs((axis == Axis::Y ? point.z : point.y) - ring.centre[1]) / ring.radii[1];
        // Exactly 1 on the skin, below it inside.
        const float size =
            std::pow(std::pow(a, ring.exponent) + std::pow(b, ring.exponent), 1 / ring.exponent);
        // Measured with the smaller radius, so it is rather too short than too long: with radii 4
        // and 2, a point 6 out along the wide side is told 1 instead of 2.
        const float side = (size - 1) * std::min(ring.radii[0], ring.radii[1]);
        const float end = std::max(rings.front().position - position, position - rings.back().position);
        // Turning the signs makes the minimum a maximum: a point is inside only if it is within
        // both the skin and the ends.
        return -SmoothMinimum(-side, -end, rounding);
    };
}

Solid Join(float rounding, std::vector<Solid> solids) {
    return [rounding, solids = std::move(solids)](const Vector& point) {
        // The list must not be empty.
        float distance = solids.front()(point);
        for (size_t i = 1; i < solids.size(); ++i)
            distance = SmoothMinimum(distance, solids[i](point), rounding);
        return distance;
    };
}

Solid Cut(float rounding, Solid solid, Solid removed) {
    return [rounding, solid = std::move(solid), removed = std::move(removed)](const Vector& point) {
        // Inside means within the solid and outside of the removed one. A point at -3 in the first
        // and -1 in the second gets 1 without rounding, so it is outside.
        return -SmoothMinimum(-solid(point), removed(point), rounding);
    };
}

Solid OnBothSides(Solid solid) {
    return [solid = std::move(solid)](const Vector& point) {
        // A point at x = 2 is answered as if at -2; whatever the solid has at positive x is never
        // asked for.
        return solid({-std::abs(point.x), point.y, point.z});
    };
}

Solid Stretch(Solid solid, float x, float factor) {
    return [solid = std::move(solid), x, factor](const Vector& point) {
        // The factor must not be 0. Narrowing shrinks distances too, hence the second factor: a
        // ball of radius 2 halved about x = 0 is asked at 6 for a point at 3, and its 4 becomes
        // the true 2. Widening leaves the value as it is.
        return solid({x + (point.x - x) / factor, point.y, point.z}) * std::min(std::abs(factor), 1.0f);
    };
}

Solid Turn(Solid solid, const Vector& centre, const Vector& axis, float angle) {
    // The point turns back into the space where the solid stands as it was made.
    const float radians = -angle * std::numbers::pi_v<float> / 180;
    // Sine and cosine are worked out once, not for each point. The axis may have any length except
    // 0.
    return [solid = std::move(solid), centre, normal = axis / axis.GetLength(), cosine = std::cos(radians),
            sine = std::sin(radians)](const Vector& point) {
        const Vector p = point - centre;
        return solid(centre + p * cosine + normal.Cross(p) * sine + normal * (normal.Dot(p) * (1 - cosine)));
    };
}
