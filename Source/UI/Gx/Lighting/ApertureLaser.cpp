#include "UI/Gx/Lighting/ApertureLaser.h"

#include "Communication/Base/LaserImage.h"
#include "Core/Types/Composite/Vector2f.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace UI::Gx {

using Communication::Base::LaserImage;
using Core::Types::Composite::Vector2f;
using Color = std::array<float, 3>;

namespace {

constexpr size_t MostBytes = 0x200000;

class FigureWriter {
public:
    FigureWriter(float width, uint32_t pictureSize) {
        // Lines finer than texels would come out as dots.
        const float texel = 2 / static_cast<float>(pictureSize);
        core_ = std::max(width - texel / 2, 0.0f) / 2;
        edge_ = std::max((width + texel / 2) / 2, texel);
    }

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
        for (int i = 0; i < 3; ++i)
            AddQuad({at(start, startColor, sides[i]), at(start, startColor, sides[i + 1]),
                     at(end, endColor, sides[i]), at(end, endColor, sides[i + 1])});
    }

    void AddDot(const Vector2f& point, const Color& color) {
        const auto at = [&](float x, float y) {
            return Vertex{point.x + x * edge_, point.y + y * edge_, {color[0], color[1], color[2], 1}};
        };
        AddQuad({at(-1, -1), at(1, -1), at(-1, 1), at(1, 1)});
    }

    bool HasRoom(uint32_t quads) const {
        return (vertices_.size() + 6 * quads) * sizeof(Vertex) <= MostBytes;
    }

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

    void AddQuad(const std::array<Vertex, 4>& corners) {
        for (const int index : {0, 1, 2, 2, 1, 3})
            vertices_.push_back(corners[index]);
    }

    float core_; ///< half the width of what is fully lit
    float edge_; ///< where the fringe beside it ends
    std::vector<Vertex> vertices_;
};

Color GetColor(const LaserImage::Point& point, uint8_t weight) {
    const float factor = static_cast<float>(weight) / (255 * 255);
    return {static_cast<float>(point.red) * factor, static_cast<float>(point.green) * factor,
            static_cast<float>(point.blue) * factor};
}

} // namespace

Ref<VertexData> DrawLaserFigure(const LaserImage& frame, float width, uint32_t pictureSize) {
    const Core::CriticalSectionGuard guard(frame.GetLock());
    FigureWriter writer(width, pictureSize);
    const auto getPlace = [](const LaserImage::Point& point) {
        return Vector2f{2 * point.x - 1, 2 * point.y - 1};
    };
    const LaserImage::Point* previous = frame.GetPoints().empty() ? nullptr : &frame.GetPoints().back();
    for (const LaserImage::Point& point : frame.GetPoints()) {
        const LaserImage::Point& start = *std::exchange(previous, &point);
        if ((point.red | point.green | point.blue) == 0)
            continue;
        const bool isDot = point.x == start.x && point.y == start.y;
        if (isDot && writer.HasRoom(1))
            writer.AddDot(getPlace(point), GetColor(point, 255));
        else if (!isDot && writer.HasRoom(3))
            writer.AddLine(getPlace(start), GetColor(point, point.startWeight), getPlace(point),
                           GetColor(point, point.endWeight));
    }
    return writer.Finish();
}

} // namespace UI::Gx
