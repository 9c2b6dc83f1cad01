#pragma once

#include "Model/Base/Project/Project.h"
#include "UI/Support/Console/ProjectCoordinator.h"
#include "UI/Support/ControlPane/PaneStyle.h"

namespace UI::Support::ControlPane {

/// What all parts of a pane share. The view that has the pane has it.
struct PaneState {
    Model::Base::Project& project;
    ProjectCoordinator& coordinator;
    PaneStyle style{};
    bool isGroupedByType = true; ///< Fixtures with equal features share a column.
};

} // namespace UI::Support::ControlPane
