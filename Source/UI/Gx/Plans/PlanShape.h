#pragma once

#include "Core/Types/Composite/Extent.h"
#include "UI/Gx/View/ViewState.h"

#include <vector>

namespace UI::Gx {

/// What an object covers in a view of a plot, to within a thirty-second, and how near to the eye it is there.
/// What has no faces covers nothing. All places are along the axes of the view: z runs towards the eye.
class PlanShape {
public:
    using Extent = Core::Types::Composite::Extent;
    using Vector3f = Core::Types::Composite::Vector3f;

    PlanShape() = default;
    PlanShape(const Model::Base::Object& object, const ViewState& view);

    const Extent& GetBounds() const { return bounds_; }
    /// Some places on the object, all over it.
    const std::vector<Vector3f>& GetPlaces() const { return places_; }
    /// Whether the object stands before the place.
    bool Hides(const Vector3f& place) const;

private:
    class Painter;

    /// Fills the cells.
    void Paint(const Model::Base::Object& object, const ViewState& view);
    void ChoosePlaces();

    Extent bounds_;
    int side_ = 0; ///< in cells
    Vector3f cellsPerMetre_;
    std::vector<float> depths_; ///< of the cells, row by row
    std::vector<Vector3f> places_;
};

} // namespace UI::Gx
