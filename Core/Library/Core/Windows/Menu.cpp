/*
 * Keeps a native menu in step with the user actions in it. Each action's item holds a pointer to
 * the action; the menu is a host of the action, hears of its changes, and writes them into the
 * item with that pointer. Submenus are menus of the same kind, so numbering, searching and
 * updating run through the whole tree.
 */
#include "Core/Windows/Menu.h"

namespace Core::Windows {

namespace Native = Platform::Windows;
using Item = Native::Menu::Item;
using Types::String;

// An action may live longer than the menu and must not notify a host that is gone.
Menu::~Menu() {
    for (UserAction* const action : actions_)
        action->RemoveHost(this);
}

// The item starts with nothing but its pointer. Write finds it by that pointer and fills in the
// rest, so it has to come last.
void Menu::AddAction(UserAction& action) {
    Item item;
    item.pointer = &action;
    native_->items.push_back(std::move(item));
    actions_.AddUnowned(&action);
    action.AddHost(this);
    Write(action);
}

Menu* Menu::AddSubMenu(const String& title) {
    if (title.IsNullOrEmpty())
        return nullptr;
    Menu* const menu = subMenus_.Add(std::make_unique<Menu>());
    Item item;
    item.text = title.ToStdString();
    // Both menus share this native object, so what is added to the submenu later shows up here as
    // well.
    item.submenu = menu->native_;
    native_->items.push_back(std::move(item));
    return menu;
}

void Menu::AddSeparator() {
    Item item;
    item.isSeparator = true;
    native_->items.push_back(std::move(item));
}

UserAction* Menu::TrackPopup(const WindowHandle& owner, Vector2i position) {
    // Numbers begin at 1, because 0 in the answer means that nothing was chosen.
    uint32_t next = 1;
    NumberItems(next);
    const Native::MenuChoice choice = Native::ShowMenu(owner.GetHandle(), native_, {position.x, position.y});
    // The action is looked up afresh by its number: one that was destroyed while the menu was open
    // has left the lists and isn't found.
    return choice.id ? FindByCommandId(choice.id) : nullptr;
}

/// Submenus come first.
void Menu::NumberItems(uint32_t& next) {
    for (Menu* const menu : subMenus_)
        menu->NumberItems(next);
    for (Item& item : native_->items) {
        if (!item.pointer)
            continue;
        item.id = next;
        // With two actions in a submenu and one here, the submenu's get 1 and 2, and this one gets
        // 3.
        static_cast<UserAction*>(item.pointer)->commandId = next;
        ++next;
    }
}

/// Own actions first, in the order of the items; then each submenu with all that is in it.
template <typename Condition>
UserAction* Menu::Search(const Condition& condition) const {
    for (UserAction* const action : actions_)
        if (condition(*action))
            return action;
    for (const Menu* const menu : subMenus_)
        if (UserAction* const action = menu->Search(condition))
            return action;
    return nullptr;
}

UserAction* Menu::FindByKeyBinding(const KeyBinding& binding) const {
    return Search([&](const UserAction& action) { return action.enabled && action.binding == binding; });
}

UserAction* Menu::FindByCommandId(uint32_t id) const {
    return Search([&](const UserAction& action) { return action.commandId == id; });
}

UserAction* Menu::Find(const void* action) const {
    return Search([&](const UserAction& candidate) { return &candidate == action; });
}

void Menu::BeginActionUpdate() {
    // Set before the loop, so that changes reported from within it don't write the items one by
    // one.
    isUpdating_ = true;
    for (UserAction* const action : actions_) {
        action->updated = false;
        action->SetEnabled(false);
    }
    for (Menu* const menu : subMenus_)
        menu->BeginActionUpdate();
}

void Menu::ApplyActionStates() {
    // Changes in between were not written, so every action is written now, whether it changed or
    // not.
    isUpdating_ = false;
    for (UserAction* const action : actions_)
        Write(*action);
    for (Menu* const menu : subMenus_)
        menu->ApplyActionStates();
}

void Menu::OnUserActionChanged(UserAction& action) {
    if (!isUpdating_)
        Write(action);
}

// Takes out both the pointer and the item, so that neither a search nor the numbering reaches the
// dead action.
void Menu::OnUserActionDestroyed(UserAction& action) {
    actions_.Remove(&action);
    std::erase_if(native_->items, [&](const Item& item) { return item.pointer == &action; });
}

void Menu::Write(UserAction& action) {
    for (Item& item : native_->items) {
        if (item.pointer != &action)
            continue;
        item.text = action.title.ToStdString();
        item.keys = action.binding.GetText().ToStdString();
        item.isEnabled = action.enabled;
        item.isChecked = action.checked;
    }
}

} // namespace Core::Windows
