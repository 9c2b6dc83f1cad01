/*
 * Carries a command from the key press or caller that triggers it to the window that performs it.
 * Changes of state go out to the hosts, while a dispatch climbs from a start window until one
 * `OnUserAction` returns true. `TranslateKeyBinding` joins the two ends: it looks the key up in a
 * top-level's actions, then dispatches what it finds.
 */
#include "Core/Windows/UserAction.h"

#include "Core/Windows/Menu.h"
#include "Core/Windows/Window.h"

namespace Core::Windows {

namespace Native = Platform::Windows;

UserAction::UserAction(Types::String title, bool enabled, KeyBinding binding)
    : title(std::move(title)), enabled(enabled), binding(binding) {}

UserAction::~UserAction() {
    // Takes the first host afresh in each round and removes it before the call, so a handler that
    // changes the list can't upset an iterator.
    while (UserActionHost* const host = hosts_.GetFirst()) {
        hosts_.Remove(host);
        host->OnUserActionDestroyed(*this);
    }
}

void UserAction::SetEnabled(bool isEnabled) {
    if (enabled == isEnabled)
        return;
    enabled = isEnabled;
    NotifyHosts();
}

void UserAction::SetChecked(bool isChecked) {
    if (checked == isChecked)
        return;
    checked = isChecked;
    NotifyHosts();
}

void UserAction::NotifyHosts() {
    for (UserActionHost* const host : hosts_)
        host->OnUserActionChanged(*this);
}

/// Handlers may end any window.
bool DispatchUserAction(const WindowHandle& start, UserAction& action) {
    for (WindowHandle window = GetFirstForActions(start); !window.IsNull();) {
        // Read before the handler runs: afterwards `window` may be gone, and with it the way up.
        const WindowHandle next = GetNextForActions(window);
        Window* const object = GetWindowObject(window);
        if (object && object->OnUserAction(action))
            return true;
        window = next;
    }
    return false;
}

bool DispatchUserAction(UserAction& action) {
    return DispatchUserAction(Native::GetFocus(), action);
}

bool TranslateKeyBinding(const WindowHandle& window, Native::Key key, uint32_t modifiers) {
    Native::Handle top = Native::GetRoot(window.GetHandle());
    // A dialog without a menu bar uses its owner's bindings, unless that owner is disabled.
    if (const Native::Handle owner = Native::GetOwner(top); owner && !Native::GetMenuBar(top))
        top = owner;
    Window* const object = GetWindowObject(top);
    const KeyBinding press = KeyBinding::FromPress(key, modifiers);
    const bool isWaiting = !Native::IsEnabled(top); // for a modal window
    if (!object || isWaiting || press.kind == KeyBinding::Kind::None)
        return false;
    UserAction* const action = object->FindAction(press);
    // Without its menu, the owner isn't asked for what is chosen in other windows.
    if (!action || !DispatchUserAction(object->GetMenu() ? window : *object, *action))
        return false;
    Native::DropCharacters();
    return true;
}

} // namespace Core::Windows
