/*
 * Works out the title of a command, enters the command in the registry and changes its keys later.
 * Both public constructors only settle the title and leave the rest to the private one.
 */
#include "UI/Support/Commands/ManagedUserAction.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "UI/Support/Commands/UserActionRegistry.h"

namespace UI::Support {

using Core::GetPhrase;
using Core::Types::String;

ManagedUserAction::ManagedUserAction(UserActionRegistry& registry, uint32_t id, const String& section,
                                     const String& key, const KeyBinding& binding)
    : ManagedUserAction(registry, id, section.IsNull() ? key : GetPhrase(section, key), binding) {}

// Position 3 is put into the phrase as a number, so the five positions share one translation.
ManagedUserAction::ManagedUserAction(UserActionRegistry& registry, uint32_t id, uint32_t position,
                                     const KeyBinding& binding)
    : ManagedUserAction(registry, id,
                        Core::Types::Format(GetPhrase(U"SimulatorView", U"PositionNr"), position), binding) {}

ManagedUserAction::ManagedUserAction(UserActionRegistry& registry, uint32_t id, String title,
                                     const KeyBinding& binding)
    : UserAction(std::move(title), false, binding), id(id), defaultBinding(binding) {
    // The registry keeps the bare address, so an action must stay where it was built.
    registry.all_.push_back(this);
}

void ManagedUserAction::Bind(const KeyBinding& keys) {
    // Hosts hear only of a real change.
    if (binding == keys)
        return;
    binding = keys;
    NotifyHosts();
}

} // namespace UI::Support
