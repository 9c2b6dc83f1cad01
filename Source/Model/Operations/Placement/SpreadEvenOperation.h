#pragma once

#include "Model/Base/Scenery/Object.h"
#include "Model/Operations/Placement/SelectedUnits.h"

namespace Model::Operations {

class SpreadEvenOperation {
public:
    /// Moves the selected objects between the two outermost ones until the middles of all stand at equal
    /// distances. The request says how the view measures objects.
    static void Run(Base::Project& project, const Base::Object::BoundsRequest& request, bool includeHidden,
                    Axis axis, Base::PlotSpace space);
};

} // namespace Model::Operations
