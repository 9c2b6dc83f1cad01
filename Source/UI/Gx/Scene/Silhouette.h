#pragma once

#include "Core/Types/Composite/Extent.h"
#include "UI/Gx/View/ViewState.h"

#include <array>
#include <cstdint>

namespace UI::Gx {

/// Which parts of its bounds an object covers in a view of a plot, to within a thirty-second.
class Silhouette {
public:
    using Extent = Core::Types::Composite::Extent;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t Everywhere = 0xFFFFFFFF;

    Silhouette(const Model::Base::Object& object, const ViewState& view);

    /// Looks at 32 places, from edge to edge of a box, and sets a bit for each that is covered. The box and
    /// the bounds of the object, which may have been pushed meanwhile, are along the axes of the view.
    uint32_t FindCovered(const Extent& box, const Extent& bounds) const;

private:
    static constexpr int Side = 32;
    using Rows = std::array<uint32_t, Side>;

    class Painter;

    Vector3f cellsPerMetre_;
    Rows rows_{};
};

} // namespace UI::Gx
