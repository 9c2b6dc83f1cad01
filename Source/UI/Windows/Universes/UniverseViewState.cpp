/*
 * Turns levels into text and clicks into selections, by the options and the project that the parts
 * of a view share.
 */
#include "UI/Windows/Universes/UniverseViewState.h"

#include "Core/Types/StringFormatter.h"
#include "Platform/Windows/Display.h"

namespace UI::Windows {

Core::Types::String UniverseViewState::FormatLevel(uint32_t level, uint32_t highest) const {
    using Core::Types::Format;
    // Half the divisor is added to round to the nearest per cent: 128 of 255 gives (25600 + 255) /
    // 510 = 50. The highest level must not be 0.
    return showsDmxValues ? Format(U"{0}", level) : Format(U"{0} %", (level * 200 + highest) / (2 * highest));
}

bool UniverseViewState::SelectByClick(const UniversePatchables::Group& group, uint32_t modifiers) const {
    if (modifiers & Platform::Windows::ModifierCtrl) {
        UniversePatchables::ToggleSelection(project, group);
        return false;
    }
    // A group that is selected in full leaves the selection alone, so other selected devices can
    // be dragged along.
    if (group.selectedCount < group.deviceCount)
        UniversePatchables::SelectOnly(project, group);
    return true;
}

} // namespace UI::Windows
