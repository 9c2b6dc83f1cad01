#include "UI/Support/Commands/UserActionRegistry.h"

namespace UI::Support {

using Core::Windows::KeyBinding;
using Platform::Windows::ModifierAlt;
using Platform::Windows::ModifierCtrl;
using Platform::Windows::ModifierShift;

UserActionRegistry::UserActionRegistry() = default;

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
