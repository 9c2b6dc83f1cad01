/*
 * Finds out what an object covers in a plot view, and how near to the eye. The constructor lays a
 * grid of 32 by 32 cells over the bounds along the axes of the view, and lets the object send its
 * triangles to the painter, which keeps the greatest z, the nearest, for each cell. From the
 * covered cells it then picks places spread over the object. `Hides` looks up a single cell to
 * tell whether a place lies behind the object.
 */
#include "UI/Gx/Scene/Silhouette.h"

#include "Model/Base/Bodies/GeometrySink.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Wizards/BlackBox.h"
#include "UI/Gx/Scene/PlotSymbolRenderer.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace UI::Gx {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Triangle;
using Core::Types::Composite::Vector3f;
using Model::Base::BoundsMode;
using Model::Base::Object;

namespace {

// Lower than any real depth, so the first face in a cell wins, and empty cells hide nothing.
constexpr float Nothing = std::numeric_limits<float>::lowest();

} // namespace

/// Fills all cells whose middle is covered.
class Silhouette::Painter final : public Model::Base::GeometrySink {
public:
    Painter(std::vector<float>& depths, const Matrix4f& toCells, bool isOneSided)
        : depths_(depths), toCells_(toCells), isOneSided_(isOneSided) {}

    void AddLine(const Vector3f&, const Vector3f&) override {}
    void AddTriangle(const Triangle& triangle, uint8_t) override;

private:
    // What isn't a number has no cells.

    static int GetFirst(float least) {
        // Whole numbers are the middles of cells: a span from 2.3 to 5.8 covers 3 to 5. Limits are
        // applied before the conversion, and a span outside the grid ends up with its first cell
        // after its last.
        return static_cast<int>(std::ceil(std::fmin(std::fmax(least, 0.0f), Side)));
    }
    static int GetLast(float most) {
        return static_cast<int>(std::floor(std::fmin(std::fmax(most, -1.0f), Side - 1)));
    }

    std::vector<float>& depths_;
    const Matrix4f toCells_; ///< from the object to the middles of the cells
    const bool isOneSided_;
};

void Silhouette::Painter::AddTriangle(const Triangle& triangle, uint8_t) {
    const Vector3f a = toCells_.TransformPoint(triangle.positions[0]);
    const Vector3f b = toCells_.TransformPoint(triangle.positions[1]);
    const Vector3f c = toCells_.TransformPoint(triangle.positions[2]);
    const Vector3f normal = (b - a).Cross(c - a);
    // Seen edge-on, a face covers no middle, and its slope would divide by zero.
    if (normal.z == 0 || (isOneSided_ && normal.z < 0))
        return;
    // How much z changes per column and per row: a normal of (1, 0, 2) gives -0.5 per column.
    const Vector3f slope = normal * (-1 / normal.z);
    const float front = std::max({a.z, b.z, c.z});
    for (int row = GetFirst(std::min({a.y, b.y, c.y})); row <= GetLast(std::max({a.y, b.y, c.y})); ++row) {
        const auto y = static_cast<float>(row);
        float left = Side;
        float right = -1;
        for (const auto& [from, to] : {std::pair{&a, &b}, {&b, &c}, {&c, &a}}) {
            // Counts an end on the row as below it. A row through a corner thus meets two sides or
            // none, and level sides, which would divide by zero below, drop out.
            if ((from->y <= y) == (to->y <= y))
                continue;
            const float x = from->x + (to->x - from->x) * (y - from->y) / (to->y - from->y);
            left = std::min(left, x);
            right = std::max(right, x);
        }
        for (int column = GetFirst(left); column <= GetLast(right); ++column) {
            const float z = a.z + slope.x * (static_cast<float>(column) - a.x) + slope.y * (y - a.y);
            float& depth = depths_[static_cast<size_t>(row * Side + column)];
            // Rounding on steep faces may carry z past the nearest corner, hence the limit. The
            // maximum makes the order of the triangles irrelevant.
            depth = std::max(depth, std::min(z, front));
        }
    }
}

Silhouette::Silhouette(const Object& object, const ViewState& view) {
    const Object::Kind kind = object.GetKind();
    const bool hasSymbol =
        kind == Object::Kind::Fixture &&
        static_cast<const Model::Base::Fixture&>(object).IsDrawnAsSymbol(view.GetPlotView());
    float lift = hasSymbol || kind == Object::Kind::Symbol ? PlotSymbolRenderer::Lift : 0;
    if (kind == Object::Kind::Group) // over the symbols of its members
        lift = PlotSymbolRenderer::Lift + 1;
    // Without the translation, panning the view doesn't change the result. Places given to `Hides`
    // must be along these same axes.
    const Matrix4f axes =
        view.GetPlotMove({.layer = object.layer.Get()}, lift) * view.view.WithoutTranslation();
    const Object::BoundsRequest request{
        .view = view.GetPlotView(), .mode = BoundsMode::Plot, .matrix = axes, .style = view.plotStyle};
    bounds_ = kind == Object::Kind::Group
                  ? static_cast<const Model::Base::Group&>(object).GetMembersBounds(request)
                  : object.GetBounds(request);
    const Vector3f size = bounds_.maximum - bounds_.minimum;
    bounds_.valid = bounds_.valid && std::isfinite(size.GetLength());
    if (!bounds_.valid)
        return;

    constexpr float Thinnest = 0.001f;
    // An object 8 metres wide gets 4 cells per metre. The least size avoids a division by zero for
    // flat ones.
    cellsPerMetre_ = {Side / std::max(size.x, Thinnest), Side / std::max(size.y, Thinnest), 0};
    Matrix4f toCells = Matrix4f::CreateTranslation(bounds_.minimum.x * -1, bounds_.minimum.y * -1, 0);
    toCells.Multiply(
        {{cellsPerMetre_.x, 0, 0, 0, 0, cellsPerMetre_.y, 0, 0, 0, 0, 1, 0, -0.5f, -0.5f, 0, 1}});
    depths_.assign(Side * Side, Nothing);
    Painter painter(depths_,
                    object.GetPlotTransformation(request.view, BoundsMode::Plot, true) * axes * toCells,
                    object.GetTypeValue() == Model::Wizards::BlackBox::Description.typeValue);
    // What is drawn as a symbol sends no faces; its grid stays empty and is filled to its bounds
    // below.
    if (!hasSymbol)
        object.EmitGeometry(painter);
    if (std::ranges::count(depths_, Nothing) == Side * Side) // It has no faces, and fills its bounds.
        std::ranges::fill(depths_, bounds_.maximum.z);

    constexpr ptrdiff_t MostPlaces = 36;
    const auto covered = Side * Side - std::ranges::count(depths_, Nothing);
    ptrdiff_t due = 0;
    for (int i = 0; i < Side * Side; ++i) {
        const float depth = depths_[static_cast<size_t>(i)];
        // Spreads the places evenly: of 100 covered cells, each adds 36, and one is taken whenever
        // the sum reaches 100, which makes 36. With 36 covered cells or fewer, all are taken.
        if (depth == Nothing || (due += MostPlaces) < covered)
            continue;
        due -= covered;
        places_.push_back({bounds_.minimum.x + (static_cast<float>(i % Side) + 0.5f) / cellsPerMetre_.x,
                           bounds_.minimum.y + (static_cast<float>(i / Side) + 0.5f) / cellsPerMetre_.y,
                           depth});
    }
}

bool Silhouette::Hides(const Vector3f& place) const {
    constexpr float Tolerance = 0.02f; // Cells know the depth of their middle only.
    if (place.z >= bounds_.maximum.z)
        return false;
    const float column = (place.x - bounds_.minimum.x) * cellsPerMetre_.x;
    const float row = (place.y - bounds_.minimum.y) * cellsPerMetre_.y;
    // The range is tested first, as the index is only valid inside the grid.
    return column >= 0 && column < Side && row >= 0 && row < Side &&
           depths_[static_cast<size_t>(row) * Side + static_cast<size_t>(column)] > place.z + Tolerance;
}

} // namespace UI::Gx
