#pragma once

#include "Core/Types/Collections/PtrList.h"
#include "UI/Support/Console/ProjectCoordinatorHandler.h"

#include <atomic>

namespace Model::Base {
class DmxUniverseFeedbackBuffer;
}

namespace UI::Support {

/// What all windows of the open project share. The main window has it.
struct ProjectCoordinator {
    /// They enter themselves, and may leave while the list is walked.
    Core::Types::Collections::PtrList<ProjectCoordinatorHandler> handlers;

    /// What the user has set by hand goes to the universes of the project.
    static void DeliverLevels(const Model::Base::DmxUniverseFeedbackBuffer& levels);

    /// While the user drags in a view. What changes many times a second can wait for its end.
    std::atomic<bool> isManipulating = false;
    bool isSnapshotActive = false;
};

} // namespace UI::Support
