#include "UI/Gx/Scene/Silhouette.h"

#include "Model/Base/Bodies/GeometrySink.h"
#include "Model/Base/Scenery/Object.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Triangle;
using Core::Types::Composite::Vector3f;
using Model::Base::BoundsMode;

/// Fills all cells whose middle is covered.
class Silhouette::Painter final : public Model::Base::GeometrySink {
public:
    Painter(Rows& rows, const Matrix4f& toCells) : rows_(rows), toCells_(toCells) {}

    void AddLine(const Vector3f&, const Vector3f&) override {}
    void AddTriangle(const Triangle& triangle, uint8_t) override;

private:
    // What isn't a number has no cells.

    static int GetFirst(float a, float b, float c) {
        return static_cast<int>(std::ceil(std::fmin(std::fmax(std::min({a, b, c}), 0.0f), Side)));
    }
    static int GetLast(float a, float b, float c) {
        return static_cast<int>(std::floor(std::fmin(std::fmax(std::max({a, b, c}), -1.0f), Side - 1)));
    }

    Rows& rows_;
    const Matrix4f toCells_; ///< from the object to the middles of the cells
};

void Silhouette::Painter::AddTriangle(const Triangle& triangle, uint8_t) {
    const Vector3f a = toCells_.TransformPoint(triangle.positions[0]);
    const Vector3f b = toCells_.TransformPoint(triangle.positions[1]);
    const Vector3f c = toCells_.TransformPoint(triangle.positions[2]);
    for (int row = GetFirst(a.y, b.y, c.y); row <= GetLast(a.y, b.y, c.y); ++row) {
        for (int column = GetFirst(a.x, b.x, c.x); column <= GetLast(a.x, b.x, c.x); ++column) {
            const auto getSide = [x = static_cast<float>(column),
                                  y = static_cast<float>(row)](const Vector3f& from, const Vector3f& to) {
                return (to.x - from.x) * (y - from.y) - (to.y - from.y) * (x - from.x);
            };
            const auto [least, most] = std::minmax({getSide(a, b), getSide(b, c), getSide(c, a)});
            if (least >= 0 || most <= 0)
                rows_[static_cast<size_t>(row)] |= 1u << column;
        }
    }
}

Silhouette::Silhouette(const Model::Base::Object& object, const ViewState& view) {
    const Matrix4f axes = view.view.WithoutTranslation();
    const Extent bounds =
        object.GetBounds({.view = view.GetPlotView(), .mode = BoundsMode::Plot, .matrix = axes});
    const Vector3f size = bounds.maximum - bounds.minimum;
    cellsPerMetre_ = {size.x > 0 ? Side / size.x : 0, size.y > 0 ? Side / size.y : 0, 0};
    Matrix4f toCells = Matrix4f::CreateTranslation(bounds.minimum * -1);
    toCells.Multiply(
        {{cellsPerMetre_.x, 0, 0, 0, 0, cellsPerMetre_.y, 0, 0, 0, 0, 0, 0, -0.5f, -0.5f, 0, 1}});
    Painter painter(rows_, object.GetPlotTransformation(view.GetPlotView(), BoundsMode::Plot, true) * axes *
                               toCells);
    object.EmitGeometry(painter);
}

uint32_t Silhouette::FindCovered(const Extent& box, const Extent& bounds) const {
    constexpr int Columns = 8;
    constexpr int Rows = 4;
    const float left = (box.minimum.x - bounds.minimum.x) * cellsPerMetre_.x;
    const float bottom = (box.minimum.y - bounds.minimum.y) * cellsPerMetre_.y;
    const float width = (box.maximum.x - box.minimum.x) * cellsPerMetre_.x;
    const float height = (box.maximum.y - box.minimum.y) * cellsPerMetre_.y;
    uint32_t covered = 0;
    for (int row = 0; row < Rows; ++row) {
        const float y = bottom + height * static_cast<float>(row) / (Rows - 1);
        if (!(y >= 0 && y < Side))
            continue;
        const uint32_t cells = rows_[static_cast<size_t>(y)];
        for (int column = 0; column < Columns; ++column) {
            const float x = left + width * static_cast<float>(column) / (Columns - 1);
            if (x >= 0 && x < Side && (cells >> static_cast<int>(x) & 1) != 0)
                covered |= 1u << (row * Columns + column);
        }
    }
    return covered;
}

} // namespace UI::Gx
