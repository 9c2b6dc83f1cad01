#pragma once

#include "Model/Base/Scenery/Object.h"

namespace Model::Base {
class SimulatorView;
}

namespace UI::Dialogs {

/// The view from which a dialog was opened, as far as it decides what happens to the selected objects.
struct EditedView {
    Model::Base::SimulatorView& saved;
    Model::Base::Object::BoundsRequest request; ///< how it measures objects
    bool includeHidden = false;                 ///< It shows them.
    /// The view of a plot in which objects are adjusted. Else they move in the world.
    Model::Base::PlotSpace space = Model::Base::PlotSpace::World;
};

} // namespace UI::Dialogs
