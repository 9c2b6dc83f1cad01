#pragma once

#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/String.h"
#include "Core/Windows/KeyBinding.h"

#include <cstdint>

namespace Core::Windows {

class UserAction;
class WindowHandle;

/// A menu or a group of buttons that shows actions.
class UserActionHost {
public:
    /// Title, binding, enabled or checked state.
    virtual void OnUserActionChanged(UserAction& action) = 0;
    /// The action is about to die and has forgotten this host already.
    virtual void OnUserActionDestroyed(UserAction& action) = 0;

protected:
    ~UserActionHost() = default;
};

/// A command of the user interface. Menus and buttons show it, keys run it, and the windows from the focus
/// upwards are asked to carry it out.
///
/// Whoever changes a field tells the hosts with `NotifyHosts`.
class UserAction : public Destructable {
public:
    UserAction(Types::String title, bool enabled, KeyBinding binding = {});
    UserAction(const UserAction&) = delete;
    UserAction& operator=(const UserAction&) = delete;
    ~UserAction() override;

    void SetEnabled(bool enabled);
    void SetChecked(bool checked);
    void NotifyHosts();

    // A host enters itself when it begins to show the action, and leaves when it ends.

    void AddHost(UserActionHost* host) { hosts_.AddUnowned(host); }
    void RemoveHost(UserActionHost* host) { hosts_.Remove(host); }

    uint32_t style = 0; ///< for subclasses
    Types::String title;
    bool updated = false; ///< a window has offered it since the last update of the menu began
    bool enabled;
    bool checked = false;
    KeyBinding binding;
    uint32_t commandId = 0; ///< in the popup menu that showed it last

private:
    Types::Collections::PtrList<UserActionHost> hosts_;
};

/// Offers the action to the windows from `start` upwards, see `GetFirstForActions`. True: one of them has
/// carried it out.
bool DispatchUserAction(const WindowHandle& start, UserAction& action);

/// The same, from the window that has the focus.
bool DispatchUserAction(UserAction& action);

/// Runs the action that the window's top-level has for this key press, or its owner when only that has a menu
/// bar. While it waits for a modal window, nothing runs.
bool TranslateKeyBinding(const WindowHandle& window, Platform::Windows::Key key, uint32_t modifiers);

} // namespace Core::Windows
