/*
 * Follows user actions from a key binding to the window that carries them out. The fixture puts an
 * action into a menu and the menu on a window; a key press finds the action through the menu, and
 * dispatching offers it to one window after another until one accepts. States travel the other
 * way: the windows set them on the action, and the loop passes them on to the native menu items.
 * That is why tests settle the loop before they look at an item.
 */
#include "Core/Windows/UserAction.h"

#include "Core/Windows/Menu.h"
#include "Core/Windows/WindowFixture.h"

#include <string>
#include <vector>

namespace Core::Windows {

namespace Native = Platform::Windows;
using Native::Key;
using Native::ModifierAlt;
using Native::ModifierCtrl;
using Native::ModifierShift;
using Types::String;

TEST(KeyBinding, ReadsAsInMenus) {
    // Function keys count up from 128 for F1, so 130 is F3 and 146 is F19; 5 is Shift and Ctrl
    // together. Tab has no text here, which leaves a bare "Ctrl+".
    const struct {
        KeyBinding binding;
        String text;
    } cases[] = {
        {{}, {}},
        {KeyBinding::FromKey(130, 5), U"Shift+Ctrl+F3"},
        {KeyBinding::FromKey(146), U"F19"},
        {KeyBinding::FromKey(KeyCode::Delete, ModifierAlt), U"Alt+Del"},
        {KeyBinding::FromKey(KeyCode::Tab, ModifierCtrl), U"Ctrl+"},
        {KeyBinding::FromCharacter(U'n', ModifierCtrl), U"Ctrl+N"},
        {KeyBinding::FromCharacter(U'n'), U"N"},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(one.binding.GetText(), one.text) << one.text.ToStdString();
        EXPECT_EQ(one.binding.GetText().IsNull(), one.text.IsNull());
    }
}

TEST(KeyBinding, OfAPressIsAKeyOrACharacter) {
    // Shift changes the case of a letter but not a digit, and stays in the modifiers both times.
    // Space and PageUp give the empty binding.
    const struct {
        Key key;
        uint32_t modifiers;
        KeyBinding binding;
    } cases[] = {
        {Key('A'), ModifierShift | ModifierCtrl, {KeyBinding::Kind::Character, 0, U'A', 5}},
        {Key('A'), ModifierCtrl, {KeyBinding::Kind::Character, 0, U'a', 4}},
        {Key('5'), ModifierShift | ModifierCtrl, {KeyBinding::Kind::Character, 0, U'5', 5}},
        {Key::Minus, 0, {KeyBinding::Kind::Character, 0, U'-', 0}},
        {Key::F1, 0, {KeyBinding::Kind::Key, 128, 0, 0}},
        {Key::Up, 0, {KeyBinding::Kind::Key, 38, 0, 0}},
        {Key::Left, 0, {KeyBinding::Kind::Key, 125, 0, 0}},
        {Key::Space, 0, {}},
        {Key::PageUp, 0, {}},
    };
    for (const auto& one : cases)
        EXPECT_EQ(KeyBinding::FromPress(one.key, one.modifiers), one.binding) << static_cast<int>(one.key);
}

/// Carries out the action that it is told to, and notes each that it is offered.
struct ActionWindow : Window {
    bool OnUserAction(UserAction& action) override {
        // Refused offers count as well, so a test can tell which windows were asked on the way.
        ++offers;
        return &action == known;
    }
    void UpdateUserActions(Event& event, Window& menuWindow) override {
        Window::UpdateUserActions(event, menuWindow);
        if (!known)
            return;
        known->updated = true;
        known->SetEnabled(true);
        known->SetChecked(true);
    }
    UserAction* known = nullptr;
    int offers = 0;
};

class Actions : public WindowFixture {
protected:
    Actions() {
        menu.AddSubMenu(U"View")->AddAction(action);
        main = Open<ActionWindow>();
        main->known = &action;
        main->SetMenu(&menu);
        Settle();
        main->offers = 0;
    }
    // The window system is a member of the base class and would outlast menu and action. Resetting
    // it here ends the windows while the menu they point to still exists.
    ~Actions() override { system.reset(); }

    int PressBinding(bool repeated = false) {
        const int before = main->offers;
        // F1 + 2 is F3, the key of the action's binding.
        display->Press(Key(static_cast<int>(Key::F1) + 2), ModifierShift | ModifierCtrl, {}, repeated);
        Settle();
        return main->offers - before;
    }

    const Native::Menu::Item& GetItem() const {
        return menu.GetNative()->items.front().submenu->items.front();
    }

    UserAction action{U"Wire && frame", true, KeyBinding::FromKey(130, 5)};
    Menu menu;
    ActionWindow* main = nullptr;
};

TEST_F(Actions, RunByTheirKeys) {
    EXPECT_EQ(PressBinding(), 1);
    EXPECT_EQ(PressBinding(true), 0);
    action.SetEnabled(false);
    EXPECT_EQ(PressBinding(), 0);
    action.SetEnabled(true);
    Window* const pane = Open(0, *main); // has no menu: its owner's serves
    pane->SetFocus();
    EXPECT_EQ(PressBinding(), 1);
    main->Enable(false); // as under a modal window
    EXPECT_EQ(PressBinding(), 0);
    main->Enable(true);
    // Keys are looked up in the menu, so without one the press finds no action, though the action
    // itself is unchanged.
    main->SetMenu(nullptr);
    EXPECT_EQ(PressBinding(), 0);
}

TEST_F(Actions, GoFromTheFocusUpwards) {
    auto* const outer = Open<ActionWindow>(WindowFlags::Child, *main);
    auto* const inner = Open<ActionWindow>(WindowFlags::Child, *outer);
    inner->SetFocus();
    EXPECT_TRUE(DispatchUserAction(action));
    // One decimal digit per window: 111 means that inner, outer and main were asked once each.
    // When outer knows the action, the second round stops there, which gives 2 + 20 + 100.
    EXPECT_EQ(inner->offers + outer->offers * 10 + main->offers * 100, 111);
    outer->known = &action;
    EXPECT_TRUE(DispatchUserAction(action));
    EXPECT_EQ(inner->offers + outer->offers * 10 + main->offers * 100, 122);
    UserAction unknown(U"Unknown", true);
    EXPECT_FALSE(DispatchUserAction(*inner, unknown));
}

TEST_F(Actions, AskTheFocusWindowsForTheirStates) {
    EXPECT_TRUE(action.updated && action.enabled && action.checked);
    EXPECT_TRUE(GetItem().isEnabled && GetItem().isChecked);
    main->known = nullptr;
    auto* const pane = Open<ActionWindow>(WindowFlags::Child, *main);
    pane->SetFocus();
    Settle();
    EXPECT_FALSE(action.updated || action.enabled || GetItem().isEnabled);
    pane->known = &action;
    // This merely asks for an update; the item changes when the loop runs.
    main->RequestActionUpdate();
    EXPECT_FALSE(GetItem().isEnabled);
    Settle();
    EXPECT_TRUE(GetItem().isEnabled);
}

TEST_F(Actions, AreForTheMainViewWhereverTheFocusIs) {
    UserAction command(U"Command of the view", false);
    menu.AddAction(command);
    auto* const view = Open<ActionWindow>(WindowFlags::Child, *main);
    auto* const pane = Open<ActionWindow>(WindowFlags::Child, *main);
    auto* const tool = Open<ActionWindow>(0, *main);
    main->SetMainView(*view);
    view->known = &command;
    for (Window* const focus : {pane, tool, view, main}) {
        // Set back so that an enabled command below must come from this round's update.
        command.SetEnabled(false);
        main->offers = view->offers = 0;
        focus->SetFocus();
        main->RequestActionUpdate();
        Settle();
        EXPECT_TRUE(command.enabled && action.enabled);
        EXPECT_TRUE(DispatchUserAction(command));
        EXPECT_TRUE(DispatchUserAction(action)) << "the main window's own";
        // The view was asked twice and the main window once: the command ends at the view, while
        // the action is refused there and goes on. The view comes first even when the main window
        // has the focus.
        EXPECT_EQ(view->offers + main->offers * 10, 12);
    }
    pane->SetFocus();
    pane->known = &command;
    view->offers = 0;
    EXPECT_TRUE(DispatchUserAction(command));
    EXPECT_EQ(view->offers, 0) << "The pane comes first.";
}

TEST_F(Actions, LeaveTheirMenusWhenTheyDie) {
    {
        UserAction temporary(U"Temporary", true);
        menu.AddAction(temporary);
        Menu other;
        // This menu dies before the action, which must have forgotten it by the time it leaves the
        // menu that is still there.
        other.AddAction(temporary);
        EXPECT_EQ(menu.GetNative()->items.size(), 2u);
    }
    EXPECT_EQ(menu.GetNative()->items.size(), 1u);
    // An update goes through the actions of the menu and would reach the dead one if the menu had
    // kept it.
    menu.BeginActionUpdate();
    menu.ApplyActionStates();
}

TEST_F(Actions, ShowInMenus) {
    EXPECT_EQ(GetItem().text, "Wire && frame");
    EXPECT_EQ(GetItem().keys, "Shift+Ctrl+F3");
    action.binding = {};
    action.title = U"Other";
    // The fields were written directly, so the menus have to be told. The joined text shows that
    // the old keys have gone too.
    action.NotifyHosts();
    EXPECT_EQ(GetItem().text + GetItem().keys, "Other");
    EXPECT_EQ(menu.AddSubMenu(U""), nullptr);
}

TEST_F(Actions, AreChosenFromMenus) {
    for (const Key key : {Key::F10, Key::Enter, Key::Enter}) // View, and its first item
        display->Press(key);
    Settle();
    EXPECT_EQ(main->offers, 1);

    UserAction last(U"Last", true);
    Menu popup;
    popup.AddSubMenu(U"More")->AddAction(action);
    popup.AddSeparator();
    popup.AddAction(last);
    // Queued ahead, since TrackPopup returns only when the menu has closed: End goes to the last
    // item and Enter chooses it.
    display->Press(Key::End);
    display->Press(Key::Enter);
    EXPECT_EQ(popup.TrackPopup(*main, {500, 500}), &last);
    // Numbers are given in menu order, submenus included: 1 for the action under More, none for
    // the separator, 2 for the last.
    EXPECT_EQ(action.commandId, 1u);
    EXPECT_EQ(last.commandId, 2u);
    display->Press(Key::Escape);
    EXPECT_EQ(popup.TrackPopup(*main, {500, 500}), nullptr);
}

TEST_F(Actions, MenuBarTakesRoomOfTheClientArea) {
    Window* const view = Open(WindowFlags::Child | WindowFlags::Plain, *main);
    const Vector2i with = main->GetClientSize();
    const Vector2i place = view->ToScreen({});
    main->SetMenu(nullptr);
    // The client area gets the height of the bar back. A child keeps its place in the client area
    // and so moves up on the screen by as much.
    const int bar = main->GetClientSize().y - with.y;
    EXPECT_EQ(main->GetClientSize().y, 200);
    EXPECT_GT(bar, 10);
    EXPECT_EQ(view->ToScreen({}), (Vector2i{place.x, place.y - bar}));
    main->SetMenu(&menu);
    EXPECT_EQ(main->GetClientSize(), with);
    EXPECT_EQ(view->ToScreen({}), place);
}

} // namespace Core::Windows
