#include "UI/Support/View/SnapOrchestrator.h"

#include <cmath>
#include <limits>
#include <optional>

namespace UI::Support {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Box = SnapCandidates::Box;
using Snap = SnapOrchestrator::Snap;
using View = SnapOrchestrator::View;

namespace {

constexpr float Reach = 0.025f;    ///< Of the height of the view.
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
        const float shortWidth = minimum.x == maximum.x ? 1.0f : 0.0f;
        const float shortHeight = minimum.y == maximum.y ? 1.0f : 0.0f;
        add(false, (minimum.y + maximum.y) / 2, minimum.x - shortWidth, maximum.x + shortWidth);
        add(true, (minimum.x + maximum.x) / 2, minimum.y - shortHeight, maximum.y + shortHeight);
    }
    for (const auto& [minimum, maximum] : boxes) {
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
        for (const Vector2f& target : {box.GetCentre(), Vector2f{minimum.x, maximum.y}, maximum, minimum,
                                       Vector2f{maximum.x, minimum.y}}) {
            const Vector2f offset = target - point;
            const float distance = std::hypot(offset.x, offset.y);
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
    const Line first = fit.lines.front();
    ForEachLine(boxes, size, [&](const Line& line) {
        if (line.isUpright == first.isUpright)
            return;
        const Vector2f crossing =
            first.isUpright ? Vector2f{first.place, line.place} : Vector2f{line.place, first.place};
        for (const Vector2f& point : points) {
            const Vector2f offset = crossing - point;
            const float distance = std::hypot(offset.x, offset.y);
            if (distance < Reach * size.y && (fit.lines.size() == 1 || fit.IsBeatenBy(distance)))
                fit = {distance, offset, {first, line}};
        }
    });
    return fit;
}

/// Back into the world. The depth is that of the view.
Snap MakeSnap(const View& view, const Fit& fit, float depth) {
    Snap snap;
    Matrix4f toWorld = view.bounds.matrix;
    if (fit.lines.empty() || !toWorld.Invert())
        return snap;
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

} // namespace

Snap SnapOrchestrator::SnapPoint(Model::Base::Project& project, const View& view, const Vector3f& point,
                                 std::span<const Vector3f> otherPoints) {
    SnapCandidates candidates(project, view);
    for (const Vector3f& other : otherPoints)
        candidates.AddPoint(other);
    const Vector3f seen = view.bounds.matrix.TransformPoint(point);
    const Vector2f place{seen.x, seen.y};
    Fit fit = FindPoint(candidates.boxes, view.size, place);
    if (fit.lines.empty())
        fit = FindLines(candidates.boxes, view.size, {&place, 1});
    return MakeSnap(view, fit, seen.z);
}

} // namespace UI::Support
