/*
 * Offers a buffer of levels to the console first and then sets what the buffer holds on its
 * universes.
 */
#include "UI/Support/Console/ProjectCoordinator.h"

#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"

namespace UI::Support {

namespace {

void Deliver(ConsoleFeedback* console, Model::Base::DmxUniverseFeedbackBuffer& levels) {
    if (console)
        console->SendDmxFeedback(levels);
    for (const auto& entry : levels.GetUniverses())
        entry->universe->SetLevels(entry->levels, entry->changed);
}

} // namespace

void ProjectCoordinator::DeliverLevels(Model::Base::DmxUniverseFeedbackBuffer& levels) const {
    // In other states the console is left out, and the universes still get their levels.
    Deliver(GetConsoleState() == ConsoleFeedback::State::TakesLevels ? console : nullptr, levels);
}

void ProjectCoordinator::DeliverAim(Model::Base::DmxUniverseFeedbackBuffer& levels) const {
    Deliver(console, levels);
}

} // namespace UI::Support
