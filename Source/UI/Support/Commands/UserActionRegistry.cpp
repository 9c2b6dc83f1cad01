/*
 * Builds the table of commands, makes bindings from characters and finds keys that are given more
 * than once. The search puts the first use of each binding into one list and later uses into the
 * other, so three actions on Ctrl+S yield Ctrl+S twice.
 */
#include "UI/Support/Commands/UserActionRegistry.h"

#include <algorithm>

namespace UI::Support {

using Core::Windows::KeyBinding;
using Platform::Windows::ModifierAlt;
using Platform::Windows::ModifierCtrl;
using Platform::Windows::ModifierShift;

// Defaulted here and not in the header, so that the initialisers of the whole table are compiled
// in one place.
UserActionRegistry::UserActionRegistry() = default;

std::vector<KeyBinding> UserActionRegistry::FindConflictingBindings(const std::vector<Action*>& actions) {
    std::vector<KeyBinding> seen;
    std::vector<KeyBinding> conflicts;
    for (const Action* const action : actions) {
        // Actions without keys would otherwise clash with one another.
        if (action->binding.kind == KeyBinding::Kind::None)
            continue;
        const bool isTaken = std::ranges::find(seen, action->binding) != seen.end();
        (isTaken ? conflicts : seen).push_back(action->binding);
    }
    return conflicts;
}

KeyBinding UserActionRegistry::Ctrl(char32_t character) {
    return KeyBinding::FromCharacter(character, ModifierCtrl);
}

KeyBinding UserActionRegistry::ShiftCtrl(char32_t character) {
    return KeyBinding::FromCharacter(character, ModifierShift | ModifierCtrl);
}

KeyBinding UserActionRegistry::CtrlAlt(char32_t character) {
    return KeyBinding::FromCharacter(character, ModifierCtrl | ModifierAlt);
}

KeyBinding UserActionRegistry::ShiftCtrlAlt(char32_t character) {
    return KeyBinding::FromCharacter(character, ModifierShift | ModifierCtrl | ModifierAlt);
}

} // namespace UI::Support
