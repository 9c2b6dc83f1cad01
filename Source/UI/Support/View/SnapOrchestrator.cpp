/*
 * Finds the move that brings a point or a group of moving objects onto scenery close by.
 * Candidates are gathered anew for each call, then compared on the picture, where the reach is a
 * share of the view's height. Points try corners and centres before lines; objects try joints
 * before lines. Corners and lines give a Fit, an offset on the picture, which MakeSnap takes back
 * into the world as a mere shift. Joints are worked out in the world and may turn the objects,
 * too.
 */
#include "UI/Support/View/SnapOrchestrator.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <optional>

namespace UI::Support {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Anchor = SnapCandidates::Anchor;
using Box = SnapCandidates::Box;
using Edge = SnapCandidates::Edge;
using Snap = SnapOrchestrator::Snap;
using View = SnapOrchestrator::View;

namespace {

// In a view that is 10 m high, things snap from less than 0.25 m away, sideways as well as
// upwards.
constexpr float Reach = 0.025f;    ///< Of the height of the view.
// Of equally near targets the one tried first therefore stays, and rounding errors can't make the
// choice flicker. The order of the loops below is thus a ranking.
constexpr float Tolerance = 1e-5f; ///< What isn't nearer by more than this, is as near.

/// Along one of the picture's edges. The ends only say whether it is in view.
struct Line {
    bool isUpright = false;
    float place = 0; ///< x of an upright one, else y
    float start = 0;
    float end = 0;
};

/// What fits best so far.
struct Fit {
    float distance = std::numeric_limits<float>::max();
    Vector2f offset;
    std::vector<Line> lines;

    bool IsBeatenBy(float other) const { return other + Tolerance < distance; }
};

bool IsInView(const Vector2f& size, const Vector2f& point) {
    return std::abs(point.x) <= size.x / 2 && std::abs(point.y) <= size.y / 2;
}

bool IsInView(const Vector2f& size, const Line& line) {
    // Half of the view, since places count from its middle.
    const float across = (line.isUpright ? size.x : size.y) / 2;
    const float along = (line.isUpright ? size.y : size.x) / 2;
    return std::abs(line.place) <= across && line.end >= -along && line.start <= along;
}

/// Those through the centres of all boxes come before the edges. What has no width still has a line there.
template <typename Function>
void ForEachLine(const std::vector<Box>& boxes, const Vector2f& size, Function function) {
    const auto add = [&](bool isUpright, float place, float start, float end) {
        const Line line{isUpright, place, start, end};
        if (IsInView(size, line))
            function(line);
    };
    for (const auto& [minimum, maximum] : boxes) {
        // A point has the same minimum and maximum. Its level line then reaches 1 m to both sides,
        // which only matters to IsInView: in a view 10 m wide, a point at x = 5.5 still offers
        // that line, as it starts at 4.5.
        const float shortWidth = minimum.x == maximum.x ? 1.0f : 0.0f;
        const float shortHeight = minimum.y == maximum.y ? 1.0f : 0.0f;
        add(false, (minimum.y + maximum.y) / 2, minimum.x - shortWidth, maximum.x + shortWidth);
        add(true, (minimum.x + maximum.x) / 2, minimum.y - shortHeight, maximum.y + shortHeight);
    }
    for (const auto& [minimum, maximum] : boxes) {
        // Without a width, the upper and lower edges would be lines without length. The line
        // through the centre has covered that place already.
        if (minimum.x != maximum.x) {
            add(false, maximum.y, minimum.x, maximum.x);
            add(false, minimum.y, minimum.x, maximum.x);
        }
        if (minimum.y != maximum.y) {
            add(true, minimum.x, minimum.y, maximum.y);
            add(true, maximum.x, minimum.y, maximum.y);
        }
    }
}

/// The nearest corner or centre.
Fit FindPoint(const std::vector<Box>& boxes, const Vector2f& size, const Vector2f& point) {
    Fit fit;
    for (const Box& box : boxes) {
        const auto [minimum, maximum] = box;
        // The centre comes first, so it wins where a small box has its corners equally near.
        for (const Vector2f& target : {box.GetCentre(), Vector2f{minimum.x, maximum.y}, maximum, minimum,
                                       Vector2f{maximum.x, minimum.y}}) {
            const Vector2f offset = target - point;
            const float distance = std::hypot(offset.x, offset.y);
            // The target itself has to be in view, not just the box to which it belongs. Both
            // lines through it become guide lines.
            if (distance < Reach * size.y && fit.IsBeatenBy(distance) && IsInView(size, target))
                fit = {distance, offset, {{false, target.y}, {true, target.x}}};
        }
    }
    return fit;
}

/// The nearest line, and where another one crosses it within reach: a crossing beats a line that is nearer.
Fit FindLines(const std::vector<Box>& boxes, const Vector2f& size, std::span<const Vector2f> points) {
    Fit fit;
    ForEachLine(boxes, size, [&](const Line& line) {
        for (const Vector2f& point : points) {
            const float offset = line.place - (line.isUpright ? point.x : point.y);
            const float distance = std::abs(offset);
            if (distance < Reach * size.y && fit.IsBeatenBy(distance))
                fit = {distance, line.isUpright ? Vector2f{offset, 0} : Vector2f{0, offset}, {line}};
        }
    });
    if (fit.lines.empty())
        return fit;
    // This has to be a copy: the search below replaces the lines in fit, and a reference would be
    // left dangling.
    const Line first = fit.lines.front();
    ForEachLine(boxes, size, [&](const Line& line) {
        if (line.isUpright == first.isUpright)
            return;
        const Vector2f crossing =
            first.isUpright ? Vector2f{first.place, line.place} : Vector2f{line.place, first.place};
        for (const Vector2f& point : points) {
            const Vector2f offset = crossing - point;
            const float distance = std::hypot(offset.x, offset.y);
            // The first crossing within reach replaces the single line even if it is farther away;
            // after that, only nearer crossings do. With a reach of 0.25, a point at (0.1, 0.2)
            // first takes the upright line x = 0 at a distance of 0.1. The crossing with y = 0 is
            // 0.22 away and still wins, with an offset of (-0.1, -0.2).
            if (distance < Reach * size.y && (fit.lines.size() == 1 || fit.IsBeatenBy(distance)))
                fit = {distance, offset, {first, line}};
        }
    });
    return fit;
}

/// Back into the world. The depth is that of the view.
Snap MakeSnap(const View& view, const Fit& fit, float depth) {
    Snap snap;
    // The matrix leads from the world into the view and is inverted in place. If that fails, the
    // snap stays without a target.
    Matrix4f toWorld = view.bounds.matrix;
    if (fit.lines.empty() || !toWorld.Invert())
        return snap;
    // An offset is a direction, so the view's position must not enter into it. Its z is 0, which
    // keeps the depth of what is moved.
    snap.correction =
        Matrix4f::CreateTranslation(toWorld.TransformDirection({fit.offset.x, fit.offset.y, 0}));
    for (const Line& line : fit.lines) {
        const float end = (line.isUpright ? view.size.y : view.size.x) / 2;
        const auto place = [&](float along) {
            return toWorld.TransformPoint(line.isUpright ? Vector3f{line.place, along, depth}
                                                         : Vector3f{along, line.place, depth});
        };
        snap.guideLines.push_back({place(-end), place(end)});
    }
    return snap;
}

// Joining

float GetDistance(const Vector2f& a, const Vector2f& b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}

/// On the picture, where an edge may be a mere point.
float GetDistance(const Vector2f& place, const Edge& edge) {
    const Vector2f way = edge.endPlace - edge.startPlace;
    const Vector2f toPlace = place - edge.startPlace;
    const float squaredLength = way.x * way.x + way.y * way.y;
    // The part of the way at which the edge is nearest, held between its ends. From (0, 0) to (4,
    // 0), a place at (5, 1) gives 20 / 16, which becomes 1, so the distance is that to the end:
    // 1.41. An edge seen from its end has no length here, and dividing by it has to be avoided.
    const float part = squaredLength > 0
                           ? std::clamp((toPlace.x * way.x + toPlace.y * way.y) / squaredLength, 0.0f, 1.0f)
                           : 0;
    return std::hypot(toPlace.x - way.x * part, toPlace.y - way.y * part);
}

/// The shortest turn that lays one direction onto the other. What has to turn right around stays upright.
Matrix4f TurnOnto(const Vector3f& from, const Vector3f& onto) {
    const Vector3f start = from.GetNormalized();
    const Vector3f end = onto.GetNormalized();
    const float cosine = start.Dot(end);
    // For opposite directions the cross product nearly vanishes and gives no usable axis. The half
    // turn takes its axis from the y axis instead, made square to the start, or from the x axis if
    // the start itself is almost upright.
    if (cosine < -0.999f) {
        const Vector3f upright = std::abs(start.y) < 0.99f ? Vector3f{0, 1, 0} : Vector3f{1, 0, 0};
        const Vector3f axis = (upright - start * start.Dot(upright)).GetNormalized();
        // The half turn comes first and leaves the start reversed, which is within a few degrees
        // of the end. The second call therefore doesn't get here again.
        return Matrix4f::CreateRotation(axis, std::numbers::pi_v<float>) * TurnOnto(start * -1, end);
    }
    const Vector3f axis = start.Cross(end);
    // CreateRotation is used with angles that run against the right-hand rule about the axis,
    // hence the minus. JoinToAnchor relies on the same sense.
    return Matrix4f::CreateRotation(axis.GetNormalized(), -std::atan2(axis.GetLength(), cosine));
}

// Factors apply from left to right: the anchor goes to the origin, is turned there, and then goes
// to the target. In another order, the turn would swing it away from the target.
Matrix4f MoveTo(const Anchor& anchor, const Matrix4f& turn, const Vector3f& target) {
    return Matrix4f::CreateTranslation(anchor.position * -1) * turn * Matrix4f::CreateTranslation(target);
}

bool IsDirection(const Vector3f& direction) {
    return direction.GetLength() > 0;
}

/// The front gets square to the edge, and the side takes the nearest of the four ways that are left.
Matrix4f JoinToEdge(const Anchor& anchor, const Edge& edge, const Vector3f& target) {
    // Without both directions there is nothing to line up, so the object is only shifted.
    if (!IsDirection(anchor.front) || !IsDirection(anchor.side))
        return MoveTo(anchor, {}, target);
    const Vector3f along = (edge.end - edge.start).GetNormalized();
    const Vector3f front = anchor.front.GetNormalized();
    Vector3f across = front - along * front.Dot(along);
    // The front runs along the edge and has next to no part square to it. The side, or its
    // opposite, stands in. With the signs chosen here, a side square to the edge ends up pointing
    // from the edge's start to its end, whichever way the front pointed.
    if (across.GetLength() < 0.005f)
        across = front.Dot(along) > 0 ? anchor.side * -1 : anchor.side;
    const Matrix4f turn = TurnOnto(front, across);
    const Vector3f side = turn.TransformDirection(anchor.side);
    const Vector3f other = along.Cross(across).GetNormalized();
    // All four are square to the new front. A side that is square to the front, too, is thus at
    // most 45 degrees from the nearest, and the second turn leaves the front where it is.
    const Vector3f ways[] = {along, along * -1, other, other * -1};
    const Vector3f& nearest =
        *std::ranges::max_element(ways, {}, [&side](const Vector3f& way) { return way.Dot(side); });
    return MoveTo(anchor, turn * TurnOnto(side, nearest), target);
}

/// Face to face, and side to side.
Matrix4f JoinToAnchor(const Anchor& anchor, const Anchor& target) {
    if (!IsDirection(anchor.front) || !IsDirection(target.front))
        return MoveTo(anchor, {}, target.position);
    // The fronts have to point at each other, so the target's is reversed.
    Matrix4f turn = TurnOnto(anchor.front, target.front * -1);
    if (IsDirection(anchor.side) && IsDirection(target.side)) {
        const Vector3f front = target.front.GetNormalized();
        const Vector3f side = turn.TransformDirection(anchor.side);
        // How far the side is ahead of the target's side, about the target's front. With the front
        // along z, the target's side along x and the side along y, this is 90 degrees, and the
        // rotation takes y back to x. Lengths don't matter, as they scale both arguments alike.
        const float angle = std::atan2(front.Dot(target.side.Cross(side)), target.side.Dot(side));
        turn.Multiply(Matrix4f::CreateRotation(front, angle));
    }
    return MoveTo(anchor, turn, target.position);
}

/// Joins what is nearest in the world, of all that is within reach on the picture.
Snap FindJoint(SnapCandidates& candidates, float reach) {
    Snap snap;
    float best = std::numeric_limits<float>::max();
    std::vector<Anchor>& moving = candidates.movingAnchors;
    const auto getX = [](const Anchor& anchor) { return anchor.place.x; };
    // The binary searches in findBetween need this order. It changes the candidates' own list.
    std::ranges::stable_sort(moving, {}, getX);
    const auto findBetween = [&](float left, float right) {
        return std::ranges::subrange(std::ranges::lower_bound(moving, left - reach, {}, getX),
                                     std::ranges::upper_bound(moving, right + reach, {}, getX));
    };

    for (const Edge& edge : candidates.edges) {
        const auto [left, right] = std::minmax(edge.startPlace.x, edge.endPlace.x);
        for (const Anchor& anchor : findBetween(left, right)) {
            if (anchor.matchKey != edge.matchKey || GetDistance(anchor.place, edge) >= reach)
                continue;
            // Reach is judged on the picture, but the place to join is the nearest one in space,
            // so an edge at another depth pulls the object there.
            const Vector3f target = anchor.position.ClosestPointOnSegment(edge.start, edge.end);
            const Vector3f way = target - anchor.position;
            // With two edges 0.5 m away on either side along x, the one towards greater x counts
            // as 0.49995 and the other as 0.50005. The choice thus doesn't depend on rounding.
            const float distance = way.GetLength() - 0.0001f * (way.x - way.y + way.z); // One of two wins.
            if (distance >= best)
                continue;
            best = distance;
            snap = {JoinToEdge(anchor, edge, target), {}, target};
        }
    }
    // The best distance carries over from the edges: an anchor only replaces an edge if it is
    // nearer still.
    for (const Anchor& target : candidates.anchors) {
        for (const Anchor& anchor : findBetween(target.place.x, target.place.x)) {
            const float distance = (target.position - anchor.position).GetLength();
            if (anchor.matchKey != target.matchKey || GetDistance(anchor.place, target.place) >= reach ||
                distance >= best)
                continue;
            best = distance;
            snap = {JoinToAnchor(anchor, target), {}, target.position};
        }
    }
    return snap;
}

} // namespace

Snap SnapOrchestrator::SnapPoint(Model::Base::Project& project, const View& view, const Vector3f& point,
                                 std::span<const Vector3f> otherPoints) {
    // Without a filter mode nothing counts as moving, so there are no joints to look for here.
    SnapCandidates candidates(project, view, std::nullopt);
    for (const Vector3f& other : otherPoints)
        candidates.AddPoint(other);
    const Vector3f seen = view.bounds.matrix.TransformPoint(point);
    const Vector2f place{seen.x, seen.y};
    Fit fit = FindPoint(candidates.boxes, view.size, place);
    // Lines are only tried when no corner or centre is within reach, even if one of them is
    // nearer.
    if (fit.lines.empty())
        fit = FindLines(candidates.boxes, view.size, {&place, 1});
    return MakeSnap(view, fit, seen.z);
}

Snap SnapOrchestrator::SnapObjects(Model::Base::Project& project, const View& view,
                                   Model::Base::FilterMode moving) {
    SnapCandidates candidates(project, view, moving);
    Snap snap = FindJoint(candidates, Reach * view.size.y);
    // A joint wins over any line. Without a valid extent there is no box whose corners could be
    // compared.
    if (snap.joint || !candidates.movingExtent.valid)
        return snap;
    const auto& [minimum, maximum, isValid] = candidates.movingExtent;
    // The centre is first and so wins over the corners when both are equally near to a line.
    const Vector2f places[] = {{(minimum.x + maximum.x) / 2, (minimum.y + maximum.y) / 2},
                               {minimum.x, maximum.y},
                               {maximum.x, maximum.y},
                               {minimum.x, minimum.y},
                               {maximum.x, minimum.y}};
    // The guide lines are laid halfway through the depth of what moves.
    return MakeSnap(view, FindLines(candidates.boxes, view.size, places), (minimum.z + maximum.z) / 2);
}

} // namespace UI::Support
