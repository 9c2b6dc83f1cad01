#pragma once

#include "Model/Base/Scenery/Views.h"

namespace Model::Base {
class Project;
}

namespace Model::Operations {

class ResetTransformationOperation {
public:
    /// The selected objects stand in this view of plots where they stand in the world.
    static void Run(Base::Project& project, Base::PlotSpace space);
};

} // namespace Model::Operations
