/*
 * Turns an object into a coarse grid of depths as seen from the eye, and answers from it what the
 * object hides. The constructor takes the drawn bounds, lays 32 or 64 cells along each side, lets
 * Painter fill them with the nearest depth of the triangles, and then picks sample places from the
 * covered cells. The order matters, since cells are measured from the bounds and places are read
 * from finished cells.
 */
#include "UI/Gx/Plans/PlanShape.h"

#include "Model/Base/Bodies/GeometrySink.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Wizards/BlackBox.h"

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

// Marks an empty cell. It is below all other depths, so the maximum in AddTriangle replaces it and
// Hides finds nothing there.
constexpr float Nothing = std::numeric_limits<float>::lowest();

/// From where the object stands to the axes of the view, as far from the eye as it is drawn.
Matrix4f GetAxes(const Object& object, const ViewState& view) {
    return view.GetMove({.object = &object}) * view.view.WithoutTranslation();
}

/// Who looks at its back sees through it.
bool IsOneSided(const Object& object) {
    if (object.GetKind() != Object::Kind::Static)
        return object.GetTypeValue() == Model::Wizards::BlackBox::Description.typeValue;
    // A static object without a material counts as two-sided.
    const Model::Base::Material* const material =
        static_cast<const Model::Base::Static&>(object).material.material.Get();
    return material && !material->doubleSided.Get();
}

Extent GetDrawnBounds(const Object& object, const ViewState& view) {
    if (object.GetKind() != Object::Kind::Group)
        return object.GetBounds({.view = view.GetPlotView(),
                                 .mode = BoundsMode::Plot,
                                 .matrix = GetAxes(object, view),
                                 .style = view.plotStyle});
    Extent bounds;
    for (const Object* const member : static_cast<const Model::Base::Group&>(object).members)
        bounds.Include(GetDrawnBounds(*member, view));
    // Nested groups add this once per level, so an outer group comes to lie over an inner one.
    bounds.maximum.z += 1; // The label of the group lies over theirs.
    return bounds;
}

} // namespace

/// Fills all cells whose middle is covered by faces.
class PlanShape::Painter final : public Model::Base::GeometrySink {
public:
    Painter(std::vector<float>& depths, int side, const Matrix4f& toCells, bool isOneSided)
        : depths_(depths), side_(side), toCells_(toCells), isOneSided_(isOneSided),
          isMirrored_(toCells.Determinant() < 0) {}

    void AddLine(const Vector3f&, const Vector3f&) override {}
    void AddTriangle(const Triangle& triangle, uint8_t) override;

private:
    // What isn't a number has no cells.

    int GetFirst(float least) const {
        // Whole numbers are the middles of cells, so a span from 2.3 to 5.7 has the cells 3 to 5.
        // For NaN this gives 0 and GetLast gives -1, so the loop doesn't run. Limits are applied
        // before the cast, which must not overflow.
        return static_cast<int>(std::ceil(std::fmin(std::fmax(least, 0.0f), static_cast<float>(side_))));
    }
    int GetLast(float most) const {
        return static_cast<int>(std::floor(std::fmin(std::fmax(most, -1.0f), static_cast<float>(side_ - 1))));
    }

    std::vector<float>& depths_;
    const int side_;
    const Matrix4f toCells_; ///< from the object to the middles of the cells
    const bool isOneSided_;
    const bool isMirrored_;
};

void PlanShape::Painter::AddTriangle(const Triangle& triangle, uint8_t) {
    const Vector3f a = toCells_.TransformPoint(triangle.positions[0]);
    const Vector3f b = toCells_.TransformPoint(triangle.positions[1]);
    const Vector3f c = toCells_.TransformPoint(triangle.positions[2]);
    const Vector3f normal = (b - a).Cross(c - a);
    // A face seen edge-on covers no middles, and would divide by zero below.
    if (normal.z == 0 || (isOneSided_ && (normal.z < 0) != isMirrored_))
        return;
    // How much z changes per column and per row. A normal of (1, 0, 2) gives -0.5 per column.
    const Vector3f slope = normal * (-1 / normal.z);
    const float front = std::max({a.z, b.z, c.z});
    for (int row = GetFirst(std::min({a.y, b.y, c.y})); row <= GetLast(std::max({a.y, b.y, c.y})); ++row) {
        const auto y = static_cast<float>(row);
        auto left = static_cast<float>(side_);
        float right = -1;
        for (const auto& [from, to] : {std::pair{&a, &b}, {&b, &c}, {&c, &a}}) {
            // Skips edges that don't cross the row, level ones among them, so the division below
            // is never by zero. A corner right on the row counts as below it. The edge from (2, 1)
            // to (6, 5) meets row 3 at x = 4.
            if ((from->y <= y) == (to->y <= y))
                continue;
            const float x = from->x + (to->x - from->x) * (y - from->y) / (to->y - from->y);
            left = std::min(left, x);
            right = std::max(right, x);
        }
        for (int column = GetFirst(left); column <= GetLast(right); ++column) {
            const float z = a.z + slope.x * (static_cast<float>(column) - a.x) + slope.y * (y - a.y);
            float& depth = depths_[static_cast<size_t>(row * side_ + column)];
            // The nearest face wins. On steep faces rounding could lift a cell above the triangle,
            // so its nearest corner is the limit.
            depth = std::max(depth, std::min(z, front));
        }
    }
}

PlanShape::PlanShape(const Object& object, const ViewState& view) : bounds_(GetDrawnBounds(object, view)) {
    const Vector3f size = bounds_.maximum - bounds_.minimum;
    bounds_.valid = bounds_.valid && std::isfinite(size.GetLength());
    if (!bounds_.valid)
        return;

    constexpr float Thinnest = 0.001f;
    constexpr float Large = 3.2f;
    side_ = std::max(size.x, size.y) > Large ? 64 : 32;
    const auto side = static_cast<float>(side_);
    // A flat object has a side of zero, which Thinnest keeps out of the division.
    cellsPerMetre_ = {side / std::max(size.x, Thinnest), side / std::max(size.y, Thinnest), 0};
    depths_.assign(static_cast<size_t>(side_ * side_), Nothing);
    if (view.HasFaces(object))
        Paint(object, view);
    ChoosePlaces();
}

void PlanShape::ChoosePlaces() {
    constexpr size_t MostPlaces = 36;
    const auto isCovered = [](float depth) { return depth != Nothing; };
    const auto painted = static_cast<size_t>(std::ranges::count_if(depths_, isCovered));
    const size_t covered = painted == 0 ? depths_.size() : painted; // Without faces, it fills its bounds.
    size_t due = 0;
    for (size_t i = 0; i < depths_.size(); ++i) {
        const float depth = painted == 0 ? bounds_.maximum.z : depths_[i];
        // Spreads the places evenly without a division: each covered cell adds 36, and a place is
        // taken when the sum reaches the number of covered cells. With 1024 cells the 29th is the
        // first, at 1044, and 20 are carried on. With 12 cells each one is taken, once.
        if (!isCovered(depth) || (due += MostPlaces) < covered)
            continue;
        due -= covered;
        const auto side = static_cast<size_t>(side_);
        places_.push_back({bounds_.minimum.x + (static_cast<float>(i % side) + 0.5f) / cellsPerMetre_.x,
                           bounds_.minimum.y + (static_cast<float>(i / side) + 0.5f) / cellsPerMetre_.y,
                           depth});
    }
}

void PlanShape::Paint(const Object& object, const ViewState& view) {
    if (object.IsDrawnAsSymbol(view.GetPlotView())) {
        std::ranges::fill(depths_, bounds_.maximum.z);
        return;
    }
    Matrix4f toCells = Matrix4f::CreateTranslation(bounds_.minimum.x * -1, bounds_.minimum.y * -1, 0);
    // Scales to cells and moves by half a cell, so that the middle of the first cell lies at 0.
    // Depths stay in metres.
    toCells.Multiply(
        {{cellsPerMetre_.x, 0, 0, 0, 0, cellsPerMetre_.y, 0, 0, 0, 0, 1, 0, -0.5f, -0.5f, 0, 1}});
    Painter painter(depths_, side_,
                    object.GetPlotTransformation(view.GetPlotView(), BoundsMode::Plot, true) *
                        GetAxes(object, view) * toCells,
                    IsOneSided(object));
    object.EmitGeometry(painter);
}

bool PlanShape::Hides(const Vector3f& place) const {
    if (place.z >= bounds_.maximum.z)
        return false;
    const float x = (place.x - bounds_.minimum.x) * cellsPerMetre_.x;
    const float y = (place.y - bounds_.minimum.y) * cellsPerMetre_.y;
    const auto side = static_cast<float>(side_);
    // Written so that NaN fails as well. There is no shift by half a cell here: cutting off the
    // fraction gives the cell.
    if (!(x >= 0 && x < side && y >= 0 && y < side))
        return false;
    constexpr float Tolerance = 0.02f; // Cells know the depth of their middle only.
    const auto covers = [&](float column, float row) {
        const auto getCell = [side](float at) { return static_cast<int>(std::clamp(at, 0.0f, side - 0.5f)); };
        return depths_[static_cast<size_t>(getCell(row) * side_ + getCell(column))] > place.z + Tolerance;
    };
    if (!covers(x, y))
        return false;
    // A pipe of 5 cm may fill cells of a metre. So where they are wide, their neighbours have to agree.
    const auto getMargin = [](float cellsPerMetre) { return cellsPerMetre < 10 ? 0.4f : 0; };
    const float across = getMargin(cellsPerMetre_.x);
    const float along = getMargin(cellsPerMetre_.y);
    return covers(x - across, y - along) && covers(x + across, y - along) && covers(x - across, y + along) &&
           covers(x + across, y + along);
}

} // namespace UI::Gx
