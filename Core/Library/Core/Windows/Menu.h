#pragma once

#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/String.h"
#include "Core/Windows/UserAction.h"
#include "Core/Windows/WindowHandle.h"
#include "Platform/Windows/Menu.h"

#include <memory>

namespace Core::Windows {

/// A menu bar or popup menu of user actions. Its items follow the actions' titles, key bindings and states.
class Menu : public Destructable, public UserActionHost {
public:
    Menu() = default;
    Menu(const Menu&) = delete;
    Menu& operator=(const Menu&) = delete;
    ~Menu() override;

    /// The action must outlive the menu, or takes itself out when it dies.
    void AddAction(UserAction& action);
    /// The submenu belongs to this menu. Null when the title is empty.
    Menu* AddSubMenu(const Types::String& title);
    void AddSeparator();

    /// Opens the menu as a popup, at a place of the screen, and waits. The chosen action is the caller's to
    /// dispatch; null when nothing was chosen.
    UserAction* TrackPopup(const WindowHandle& owner, Vector2i position);

    /// The first enabled action that is bound to this press: own items before submenus.
    UserAction* FindByKeyBinding(const KeyBinding& binding) const;
    UserAction* FindByCommandId(uint32_t id) const;
    /// The action that an item stands for; null when it is gone meanwhile.
    UserAction* Find(const void* action) const;

    // Around an update of all states. In between, items don't follow single changes.

    void BeginActionUpdate(); ///< all actions count as not updated and disabled
    void ApplyActionStates();

    void OnUserActionChanged(UserAction& action) override;
    void OnUserActionDestroyed(UserAction& action) override;

    const std::shared_ptr<Platform::Windows::Menu>& GetNative() const { return native_; }

private:
    template <typename Condition>
    UserAction* Search(const Condition& condition) const;
    void NumberItems(uint32_t& next);
    void Write(UserAction& action);

    std::shared_ptr<Platform::Windows::Menu> native_ = std::make_shared<Platform::Windows::Menu>();
    Types::Collections::PtrList<UserAction> actions_; ///< in the order of the items; not owned
    Types::Collections::PtrList<Menu> subMenus_;
    bool isUpdating_ = false;
};

} // namespace Core::Windows
