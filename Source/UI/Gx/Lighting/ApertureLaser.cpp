/*
 * Turns one frame of a laser into a single triangle strip. DrawLaserFigure locks the frame, walks
 * its points as a closed loop and hands each lit step to a FigureWriter, as a line or, where the
 * beam stands still, as a dot. GetDrawnLength gives the way over which the frame's light is
 * spread, from which each dot gets its share. The writer gathers vertices until Finish copies them
 * out.
 */
#include "UI/Gx/Lighting/ApertureLaser.h"

#include "Communication/Base/LaserImage.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>
#include <optional>
#include <span>

namespace UI::Gx {

using Communication::Base::LaserImage;
using Core::Types::Composite::Vector2f;
using Color = std::array<float, 3>;

namespace {

class FigureWriter {
public:
    FigureWriter(float width, uint32_t pictureSize) {
        // Lines finer than texels would come out as dots.
        const float texel = 2 / static_cast<float>(pictureSize);
        // Across a line, the light is full up to core_ and fades to nothing at edge_. A width of
        // 0.01 in a picture of 400 texels has a texel of 0.005, a core_ of 0.00375 and an edge_ of
        // 0.00625.
        core_ = std::max(width - texel / 2, 0.0f) / 2;
        edge_ = std::max((width + texel / 2) / 2, texel);
    }

    // The ends must differ, since their distance is a divisor; DrawLaserFigure sends equal ones to
    // AddDot.
    void AddLine(const Vector2f& start, const Color& startColor, const Vector2f& end, const Color& endColor) {
        const float length = std::hypot(end.x - start.x, end.y - start.y);
        const Vector2f aside{(start.y - end.y) / length, (end.x - start.x) / length};
        struct Side {
            float distance, alpha;
        };
        const Side sides[] = {{-edge_, 0}, {-core_, 1}, {core_, 1}, {edge_, 0}};
        const auto at = [&aside](const Vector2f& point, const Color& color, const Side& side) {
            return Vertex{point.x + aside.x * side.distance,
                          point.y + aside.y * side.distance,
                          {color[0], color[1], color[2], side.alpha}};
        };
        std::array<Vertex, 8> strip;
        for (size_t i = 0; i < strip.size(); i += 2) {
            strip[i] = at(start, startColor, sides[i / 2]);
            strip[i + 1] = at(end, endColor, sides[i / 2]);
        }
        Add(strip);
        dot_.reset();
    }

    /// With the light of a line of this length.
    void AddDot(const Vector2f& point, const Color& color, float length) {
        // The profile of a line adds up to core_ + edge_ across, and this spreads the light of
        // such a line over a square with sides of 2 * edge_. With 0.00375, 0.00625 and a length of
        // 0.1, the level is 6.4.
        const float level = length * (core_ + edge_) / (4 * edge_ * edge_);
        if (dot_ != point) {
            const auto at = [&](float x, float y) {
                return Vertex{point.x + x * edge_, point.y + y * edge_, {0, 0, 0, 1}};
            };
            Add(std::array{at(-1, -1), at(1, -1), at(-1, 1), at(1, 1)});
            dot_ = point;
        }
        // These are the corners of this dot even when it was added earlier, because AddLine resets
        // dot_.
        for (Vertex& corner : std::span(vertices_).last<4>())
            for (size_t i = 0; i < color.size(); ++i)
                corner.color[i] += color[i] * level;
    }

    /// For one more of either kind.
    bool HasRoom() const { return (vertices_.size() + 10) * sizeof(Vertex) <= VertexData::MaximumSize; }

    Ref<VertexData> Finish() const {
        if (vertices_.empty())
            return nullptr;
        auto data = Core::Types::MakeRef<VertexData>();
        data->bytes.resize(vertices_.size() * sizeof(Vertex));
        std::memcpy(data->bytes.data(), vertices_.data(), data->bytes.size());
        return data;
    }

private:
    using Vertex = ApertureLaserVertex;

    /// Triangles without an area lead from one strip to the next.
    void Add(std::span<const Vertex> strip) {
        // The two linking vertices are the reason why HasRoom asks for 10 and not for the 8 of a
        // line. They also keep the count even, so each strip starts with the same winding.
        if (!vertices_.empty())
            vertices_.insert(vertices_.end(), {vertices_.back(), strip.front()});
        vertices_.insert(vertices_.end(), strip.begin(), strip.end());
    }

    float core_; ///< half the width of what is fully lit
    float edge_; ///< where the fringe beside it ends
    std::vector<Vertex> vertices_;
    std::optional<Vector2f> dot_; ///< Added last: while the beam stands, it gets brighter.
};

/// The weight is 1 for all light of the point.
Color GetColor(const LaserImage::Point& point, float weight) {
    const float factor = weight / 255;
    return {static_cast<float>(point.red) * factor, static_cast<float>(point.green) * factor,
            static_cast<float>(point.blue) * factor};
}

} // namespace

float GetDrawnLength(const LaserImage& frame, const Vector2f& scale) {
    constexpr float SmallestFigure = 0.1f;
    constexpr float Dot = 0.002f;
    const float size = std::hypot(scale.x, scale.y) / std::numbers::sqrt2_v<float>;
    // A scale of 0.05 both ways counts as 0.1, so a path of 3 gives 0.3. Dot keeps the result
    // above 0 when the beam doesn't move.
    return std::max(Dot, std::max(size, SmallestFigure) * frame.GetPathLength());
}

Ref<VertexData> DrawLaserFigure(const LaserImage& frame, const Vector2f& scale, float width,
                                uint32_t pictureSize) {
    const Core::CriticalSectionGuard guard(frame.GetLock());
    FigureWriter writer(width, pictureSize);
    const auto getPlace = [&scale](const LaserImage::Point& point) {
        return Vector2f{(2 * point.x - 1) * scale.x, (2 * point.y - 1) * scale.y};
    };
    // Each point takes the scanner as long.
    const float dotLength =
        2 * GetDrawnLength(frame, scale) / static_cast<float>(std::max<size_t>(frame.GetPoints().size(), 1));
    // Starting from the last point closes the loop. A lone point is its own predecessor and so
    // becomes a dot.
    const LaserImage::Point* previous = frame.GetPoints().empty() ? nullptr : &frame.GetPoints().back();
    for (const LaserImage::Point& point : frame.GetPoints()) {
        // The step is taken before dark points are skipped, so that the next line starts where the
        // beam has been.
        const LaserImage::Point& start = *std::exchange(previous, &point);
        if ((point.red | point.green | point.blue) == 0 || !writer.HasRoom())
            continue;
        const Vector2f from = getPlace(start);
        const Vector2f to = getPlace(point);
        if (from == to)
            writer.AddDot(to, GetColor(point, frame.GetAverageWeight()), dotLength);
        else
            writer.AddLine(from, GetColor(point, static_cast<float>(point.startWeight) / 255), to,
                           GetColor(point, static_cast<float>(point.endWeight) / 255));
    }
    return writer.Finish();
}

} // namespace UI::Gx
