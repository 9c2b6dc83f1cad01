#include "UI/Gx/Lighting/LaserSheets.h"

#include "Communication/Base/LaserImage.h"

#include <cstring>
#include <utility>

namespace UI::Gx {

using Communication::Base::LaserImage;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Vertex = LaserSheets::Vertex;

namespace {

constexpr size_t MostBytes = 0x200000;

/// The way of the beam when it draws a point.
struct Ray {
    Vector3f near;
    Vector3f far;
};

/// Finds the rays through the points of a figure. They all meet in the apex.
class RayFinder {
public:
    RayFinder(const BeamRecord& laser, const Vector2f& scale)
        : apex_(laser.apex), length_(laser.farDistance / (laser.farDistance - laser.range)), scale_(scale),
          fromPicture_(laser.toPicture) {
        if (!fromPicture_.Invert())
            length_ = 0;
    }

    Ray Find(const LaserImage::Point& point) const {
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

std::array<float, 4> GetColor(const LaserImage::Point& point, float factor, float isSheet) {
    return {static_cast<float>(point.red) * factor, static_cast<float>(point.green) * factor,
            static_cast<float>(point.blue) * factor, isSheet};
}

} // namespace

LaserSheets LaserSheets::Build(const LaserImage& frame, const BeamRecord& laser, const Vector2f& scale) {
    const RayFinder finder(laser, scale);
    std::vector<Vertex> rays;
    std::vector<Vertex> sheets;
    const auto hasRoom = [&](size_t count) {
        return (rays.size() + sheets.size() + count) * sizeof(Vertex) <= MostBytes;
    };
    {
        const Core::CriticalSectionGuard guard(frame.GetLock());
        const std::span<const LaserImage::Point> points = frame.GetPoints();
        const LaserImage::Point* previous = points.empty() ? nullptr : &points.back();
        for (const LaserImage::Point& point : points) {
            const LaserImage::Point& start = *std::exchange(previous, &point);
            if ((point.red | point.green | point.blue) == 0)
                continue;
            const Ray ray = finder.Find(point);
            if (point.x == start.x && point.y == start.y) {
                const std::array<float, 4> color = GetColor(point, 1.0f / 2550, 0);
                if (hasRoom(2))
                    rays.insert(rays.end(), {{ray.near, color}, {ray.far, color}});
                continue;
            }
            if (!hasRoom(6))
                continue;
            const Ray before = finder.Find(start);
            const std::array<float, 4> color =
                GetColor(point, static_cast<float>(point.startWeight + point.endWeight) / (510 * 255), 1);
            for (const Vector3f& corner : {before.far, before.near, ray.near, ray.near, ray.far, before.far})
                sheets.push_back({corner, color});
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
