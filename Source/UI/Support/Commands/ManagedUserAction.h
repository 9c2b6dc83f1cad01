#pragma once

#include "Core/Windows/UserAction.h"

namespace UI::Support {

class UserActionRegistry;

/// A command of the registry. It is disabled until a window offers it.
class ManagedUserAction : public Core::Windows::UserAction {
public:
    using KeyBinding = Core::Windows::KeyBinding;
    using String = Core::Types::String;

    /// Without a section, the key is the title.
    ManagedUserAction(UserActionRegistry& registry, uint32_t id, const String& section, const String& key,
                      const KeyBinding& binding = {});
    /// For one of the five positions of a view, from 1 on.
    ManagedUserAction(UserActionRegistry& registry, uint32_t id, uint32_t position,
                      const KeyBinding& binding);

    void Bind(const KeyBinding& keys); ///< from now on, in menus too
    bool IsRebound() const { return !(binding == defaultBinding); }

    const uint32_t id; ///< Files know it by this. The highest byte is its group.
    const KeyBinding defaultBinding;

private:
    ManagedUserAction(UserActionRegistry& registry, uint32_t id, String title, const KeyBinding& binding);
};

} // namespace UI::Support
