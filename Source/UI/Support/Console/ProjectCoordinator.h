#pragma once

#include "Core/Types/Collections/PtrList.h"
#include "UI/Support/Console/ConsoleFeedback.h"
#include "UI/Support/Console/FixtureFeatures.h"
#include "UI/Support/Console/ProjectCoordinatorHandler.h"

#include <atomic>

namespace UI::Support {

/// What all windows of the open project share. The main window has it.
struct ProjectCoordinator {
    /// They enter themselves, and may leave while the list is walked.
    Core::Types::Collections::PtrList<ProjectCoordinatorHandler> handlers;

    /// Null: there is no link to consoles.
    ConsoleFeedback* console = nullptr;
    ConsoleFeedback::State GetConsoleState() const {
        return console ? console->GetState() : ConsoleFeedback::State::NoConsole;
    }

    // What the user has set by hand goes to the console, and what that leaves to the universes of the
    // project.

    /// Only to a console that takes levels.
    void DeliverLevels(Model::Base::DmxUniverseFeedbackBuffer& levels) const;
    /// Where lamps shall point, which any console may take.
    void DeliverAim(Model::Base::DmxUniverseFeedbackBuffer& levels) const;

    FixtureFeaturesCache fixtureFeatures;

    /// While the user drags in a view. What changes many times a second can wait for its end.
    std::atomic<bool> isManipulating = false;
    bool isSnapshotActive = false;
};

} // namespace UI::Support
