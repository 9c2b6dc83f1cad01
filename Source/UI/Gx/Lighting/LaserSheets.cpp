#include "UI/Gx/Lighting/LaserSheets.h"

#include "Communication/Base/LaserImage.h"
#include "UI/Gx/Lighting/ApertureLaser.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <utility>
#include <vector>

namespace UI::Gx {

using Communication::Base::LaserImage;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Vertex = LaserSheets::Vertex;

namespace {

/// How wide a ray is drawn, in radians.
constexpr float RayAngle = 0.0014f;

/// The way of the beam when it draws a point.
struct Edge {
    Vector3f near;
    Vector3f far;
};

/// Finds the rays through the points of a figure. They all meet in the apex.
class EdgeFinder {
public:
    EdgeFinder(const BeamRecord& laser, const Vector2f& scale)
        : apex_(laser.apex), length_(laser.farDistance / (laser.farDistance - laser.range)), scale_(scale),
          fromPicture_(laser.toPicture) {
        if (!fromPicture_.Invert())
            length_ = 0;
    }

    Edge Find(const LaserImage::Point& point) const {
        // The figure has y upwards, and its picture counts rows from the top.
        const Vector3f near = fromPicture_.ProjectPoint(
            {0.5f + (point.x - 0.5f) * scale_.x, 0.5f - (point.y - 0.5f) * scale_.y, 0});
        return {near, apex_ + (near - apex_) * length_};
    }

private:
    const Vector3f apex_;
    float length_; ///< Of a ray, in ways from the apex to the lens.
    const Vector2f scale_;
    Matrix4f fromPicture_;
};

/// How bright the points of a figure still are.
class Fading {
public:
    Fading(const LaserImage& frame, std::optional<uint32_t> time)
        : points_(frame.GetPoints()),
          pause_(1000.0f / static_cast<float>(frame.pointsPerSecond ? frame.pointsPerSecond : 30000)) {
        const auto duration = static_cast<uint32_t>(static_cast<float>(points_.size()) * pause_);
        fades_ = time.has_value();
        if (fades_ && duration > 0)
            present_ = uint64_t{*time % duration} * points_.size() / duration;
    }

    float GetPart(const LaserImage::Point& point) const {
        constexpr float Loss = 0.002f; // in a millisecond
        if (!fades_)
            return 1;
        const size_t index = static_cast<size_t>(&point - points_.data());
        const size_t distance = (index + points_.size() - present_) % points_.size();
        return std::max(1 - static_cast<float>(distance) * pause_ * Loss, 0.0f);
    }

private:
    const std::span<const LaserImage::Point> points_;
    const float pause_; ///< Between two points, in milliseconds.
    bool fades_ = false;
    size_t present_ = 0;
};

std::array<float, 4> GetColor(const LaserImage::Point& point, float factor, LaserSheets::Kind kind) {
    return {static_cast<float>(point.red) * factor, static_cast<float>(point.green) * factor,
            static_cast<float>(point.blue) * factor, static_cast<float>(kind)};
}

/// A part of the figure that is straight and of one colour.
struct Line {
    const LaserImage::Point* start;
    const LaserImage::Point* end;
    std::array<float, 4> color;

    /// Whether the other one goes on from here, and turns by no more than this tangent.
    bool IsFollowedBy(const Line& next, float turn) const {
        const Vector2f way{end->x - start->x, end->y - start->y};
        const Vector2f nextWay{next.end->x - next.start->x, next.end->y - next.start->y};
        const float along = way.x * nextWay.x + way.y * nextWay.y;
        return next.start == end && std::abs(way.x * nextWay.y - way.y * nextWay.x) <= along * turn;
    }
    bool IsLike(const Line& other) const {
        return std::ranges::equal(color, other.color,
                                  [](float a, float b) { return std::abs(a - b) <= 0.1f * std::max(a, b); });
    }
};

/// As few lines as the figure has, however many points each of them was sent with.
void AddLine(std::vector<Line>& lines, const Line& line) {
    constexpr float Straight = 0.003f;
    if (!lines.empty() && lines.back().color == line.color && lines.back().IsFollowedBy(line, Straight))
        lines.back().end = line.end;
    else
        lines.push_back(line);
}

/// Whether it goes on on both sides, in a curve.
bool IsSmooth(std::span<const Line> lines, size_t index) {
    constexpr float Curved = 0.3f;
    const auto isSmooth = [](const Line& a, const Line& b) {
        return a.IsFollowedBy(b, Curved) && a.IsLike(b);
    };
    const size_t count = lines.size();
    return isSmooth(lines[(index + count - 1) % count], lines[index]) &&
           isSmooth(lines[index], lines[(index + 1) % count]);
}

} // namespace

LaserSheets LaserSheets::Build(const LaserImage& frame, const BeamRecord& laser, const Vector2f& scale,
                               std::optional<uint32_t> time) {
    const EdgeFinder finder(laser, scale);
    std::vector<Vertex> rays;
    std::vector<Line> lines;
    std::vector<Vertex> sheets;
    const auto hasRoom = [&](size_t count) {
        return (rays.size() + sheets.size() + count) * sizeof(Vertex) <= VertexData::MaximumSize;
    };
    {
        const Core::CriticalSectionGuard guard(frame.GetLock());
        const std::span<const LaserImage::Point> points = frame.GetPoints();
        const Fading fading(frame, time);
        // As much light as the sheet that the beam would draw meanwhile.
        const float sheetAngle = GetDrawnLength(frame, scale) * 2 * laser.halfAngle /
                                 static_cast<float>(std::max<size_t>(points.size(), 1));
        const float rayWeight = sheetAngle * frame.GetAverageWeight() / (RayAngle * 255);
        const LaserImage::Point* previous = points.empty() ? nullptr : &points.back();
        for (const LaserImage::Point& point : points) {
            const LaserImage::Point& start = *std::exchange(previous, &point);
            if ((point.red | point.green | point.blue) == 0)
                continue;
            if (point.x == start.x && point.y == start.y) {
                const std::array<float, 4> color = GetColor(point, fading.GetPart(point) * rayWeight, Ray);
                const auto [near, far] = finder.Find(point);
                if (!rays.empty() && rays.back().position == far) // The beam still stands there.
                    for (Vertex& end : std::span(rays).last<2>())
                        for (size_t i = 0; i < 3; ++i)
                            end.color[i] += color[i];
                else if (hasRoom(2))
                    rays.insert(rays.end(), {{near, {}, color}, {far, {}, color}});
                continue;
            }
            const float weight = static_cast<float>(point.startWeight + point.endWeight) / (510 * 255);
            AddLine(lines, {&start, &point, GetColor(point, weight, SmoothSheet)});
        }
        for (size_t i = 0; i < lines.size() && hasRoom(6); ++i) {
            // A line fades as a whole, so that it still meets its neighbours.
            const float part = fading.GetPart(*lines[i].end);
            const auto kind = static_cast<float>(IsSmooth(lines, i) ? SmoothSheet : LoneSheet);
            const auto& full = lines[i].color;
            const std::array<float, 4> color{full[0] * part, full[1] * part, full[2] * part, kind};
            const Edge a = finder.Find(*lines[i].start);
            const Edge b = finder.Find(*lines[i].end);
            sheets.insert(sheets.end(), {{a.far, b.near, color},
                                         {a.near, b.near, color},
                                         {b.near, a.near, color},
                                         {b.near, a.near, color},
                                         {b.far, a.near, color},
                                         {a.far, b.near, color}});
        }
    }
    LaserSheets result;
    result.rayVertices = static_cast<uint32_t>(rays.size());
    result.sheetVertices = static_cast<uint32_t>(sheets.size());
    if (rays.empty() && sheets.empty())
        return result;
    rays.insert(rays.end(), sheets.begin(), sheets.end());
    result.vertices = Core::Types::MakeRef<VertexData>();
    result.vertices->bytes.resize(rays.size() * sizeof(Vertex));
    std::memcpy(result.vertices->bytes.data(), rays.data(), result.vertices->bytes.size());
    return result;
}

} // namespace UI::Gx
