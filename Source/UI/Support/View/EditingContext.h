#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Model/Base/Cameras/SimulatorView.h"

namespace UI::Support {

/// What a command or a dialog that edits the selection has to know of the view from which it was called.
struct EditingContext {
    Model::Base::SimulatorView& view;
    /// How the box around the selection is measured, too.
    Model::Base::Object::BoundsRequest measuring;
    bool includeHidden = false;
    /// `World`, or the view of plots whose offsets are edited in place of the objects.
    Model::Base::PlotSpace space = Model::Base::PlotSpace::World;
    /// What turns go about.
    Core::Types::Composite::Vector3f pivot;
};

} // namespace UI::Support
