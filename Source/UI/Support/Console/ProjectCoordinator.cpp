#include "UI/Support/Console/ProjectCoordinator.h"

#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"

namespace UI::Support {

void ProjectCoordinator::DeliverLevels(const Model::Base::DmxUniverseFeedbackBuffer& levels) {
    for (const auto& entry : levels.GetUniverses())
        entry->universe->SetLevels(entry->levels, entry->changed);
}

} // namespace UI::Support
