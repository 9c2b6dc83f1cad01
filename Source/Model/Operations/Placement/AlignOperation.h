#pragma once

#include "Model/Base/Scenery/Object.h"
#include "Model/Operations/Placement/SelectedUnits.h"

namespace Model::Operations {

/// Moves the selected objects along an axis until they are flush with the outermost one, or with the middle
/// of all. A group within another is aligned once more, by itself.
class AlignOperation {
public:
    enum class Side : uint32_t { Minimum = 0, Middle = 1, Maximum = 2 };

    /// The request says how the view measures objects.
    static void Run(Base::Project& project, const Base::Object::BoundsRequest& request, bool includeHidden,
                    Axis axis, Side side, Base::PlotSpace space);
};

} // namespace Model::Operations
