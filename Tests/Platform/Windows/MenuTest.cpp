/*
 * Checks menu bars and popup menus as a user works them: with the pointer, arrow keys, letters and
 * shortcuts. ShowMenu runs its own loop and returns once the menu has closed, so input for it is
 * posted beforehand and waits in the queue. A bar works from the ordinary loop instead and reports
 * a choice as a message to the window, which the tests collect from the notes. Several pointer
 * places are sums of the bar's height, the popup's margin and the rows.
 */
#include "Platform/Windows/Menu.h"

#include "Platform/Windows/Desk.h"

#include <algorithm>

using namespace Platform::Windows;

namespace {

Menu::Item MakeItem(std::string text, uint32_t id) {
    Menu::Item item;
    item.text = std::move(text);
    item.id = id;
    return item;
}

Menu::Item MakeSubmenu(std::string text, std::vector<Menu::Item> items) {
    // An entry that opens a submenu can't be chosen itself, so it gets the id 0, which also stands
    // for no choice.
    Menu::Item item = MakeItem(std::move(text), 0);
    item.submenu = std::make_shared<const Menu>(Menu{std::move(items)});
    return item;
}

/// Rows are 23 pixels high; the first begins 3 pixels below the top of its popup.
class MenuTest : public Desk {
protected:
    MenuTest() {
        window_ = AddTop("window");
        Drain();
    }

    Handle AddBar() {
        const Handle bar =
            CreateMenuBar(window_, std::make_shared<const Menu>(Menu{{
                                       MakeSubmenu("File", File().items),
                                       MakeSubmenu("View", {MakeItem("Grid", 10), MakeItem("Beams", 11)}),
                                   }}));
        SetMenuBar(window_, bar);
        return bar;
    }

    // The order matters to the tests: a separator and a disabled entry stand between Open and
    // Recent, and Recent is the last but one.
    static Menu File() {
        Menu::Item disabled = MakeItem("Save", 3);
        disabled.isEnabled = false;
        Menu::Item separator;
        separator.isSeparator = true;
        return {{MakeItem("New", 1), MakeItem("Open", 2), separator, disabled,
                 MakeSubmenu("Recent", {MakeItem("Night", 20), MakeItem("Tour", 21)}), MakeItem("Quit", 4)}};
    }

    // The input that will close the menu must be posted before this call, or it won't return.
    uint32_t Show(Point place = {200, 200}) {
        return ShowMenu(window_, std::make_shared<const Menu>(File()), place).id;
    }

    // This only posts the keys; they are handled by a later drain or by the loop of a menu.
    void Strike(std::initializer_list<Key> keys) {
        for (const Key key : keys) {
            display->Press(key);
            display->Release(key);
        }
    }

    std::vector<uint32_t> Chosen() const {
        std::vector<uint32_t> ids;
        for (const auto& note : notes)
            if (note.message.code == Code::MenuChosen)
                ids.push_back(note.message.id);
        return ids;
    }

    Handle window_ = 0;
};

} // namespace

TEST_F(MenuTest, TheBarTakesItsHeightFromTheClientArea) {
    const Size before = GetClientSize(window_);
    const Handle bar = AddBar();
    EXPECT_EQ(GetClientSize(window_), (Size{before.width, before.height - 24}));
    SetMenuBar(window_, 0);
    EXPECT_EQ(GetClientSize(window_), before);
    SetPlace(window_, {100, 100, 150, 400});
    SetMenuBar(window_, bar);
    // One line of the bar takes 24 pixels and a second one 23 more, which makes 47.
    EXPECT_EQ(GetClientSize(window_), (Size{50, 300 - 47})) << "two lines where it is narrow";
}

TEST_F(MenuTest, ClicksChooseFromTheBar) {
    AddBar();
    const Rect place = GetPlace(window_);
    const Point file = place.Corner() + Point{10, 10};
    display->Click(file);
    // From 10 pixels down in the bar, 14 lead to its lower edge, 3 cross the popup's margin, 23
    // skip New and 10 reach into Open.
    display->Click(file + Point{20, 14 + 3 + 23 + 10}); // Open
    Drain();
    EXPECT_EQ(Chosen(), std::vector<uint32_t>{2});
    EXPECT_EQ(GetCapture(), 0U);

    // From one menu to the next, with the button held.
    display->PointAt(file);
    display->Press();
    // Moving 45 pixels right with the button down changes from File to View. The release then
    // comes in the first row of its list, Grid.
    display->PointAt(file + Point{45, 0});
    display->Release(Key::Shift); // or the next move would replace this one
    display->PointAt(file + Point{50, 14 + 3 + 10});
    display->Release();
    Drain();
    EXPECT_EQ(Chosen(), (std::vector<uint32_t>{2, 10}));
}

TEST_F(MenuTest, KeysLeadThroughTheBar) {
    AddBar();
    // The second row goes like this: Alt enters the bar, Enter opens File, End goes to Quit and Up
    // to Recent, Right opens that submenu at Night, Down goes to Tour, and Enter chooses 21. In
    // the fourth, Escape closes the list but not the bar, so Right still leads to View. An id of 0
    // means that nothing is chosen.
    const std::pair<std::vector<Key>, uint32_t> cases[] = {
        {{Key::Alt, Key::Down, Key::Enter}, 1},
        {{Key::Alt, Key::Enter, Key::End, Key::Up, Key::Right, Key::Down, Key::Enter}, 21},
        {{Key::F10, Key::Right, Key::Down, Key::Left, Key::Right, Key::End, Key::Enter}, 11},
        {{Key::Alt, Key::Down, Key::Escape, Key::Right, Key::Enter, Key::Enter}, 10},
        {{Key::Alt, Key::Alt}, 0},
        {{Key::F10, Key::Enter, Key::Escape, Key::Escape}, 0},
    };
    for (const auto& [keys, id] : cases) {
        notes.clear();
        for (const Key key : keys)
            Strike({key});
        Drain();
        EXPECT_EQ(Chosen(), id ? std::vector<uint32_t>{id} : std::vector<uint32_t>{}) << id;
    }
    EXPECT_EQ(Who(Code::Character), "");
}

TEST_F(MenuTest, LettersLeadThroughTheBar) {
    AddBar();
    const auto press = [&](char letter, uint32_t modifiers, std::u32string characters = {}) {
        display->Press(static_cast<Key>(letter), modifiers, std::move(characters));
        display->Release(static_cast<Key>(letter), modifiers);
    };
    display->Press(Key::Alt, ModifierAlt);
    press('V', ModifierAlt);
    press('B', ModifierAlt); // Alt is still held.
    display->Release(Key::Alt);
    Drain();
    EXPECT_EQ(Chosen(), std::vector<uint32_t>{11});

    Strike({Key::F10});
    // The entries are found by the key, since the characters of this layout match none of them.
    press('V', 0, U"м"); // a Russian layout
    press('G', 0, U"п");
    Drain();
    EXPECT_EQ(Chosen(), (std::vector<uint32_t>{11, 10}));

    SetCapture(window_); // Something is being dragged.
    press('V', ModifierAlt);
    Drain();
    ReleaseCapture();
    press('X', ModifierAlt); // No menu begins with it.
    Drain();
    EXPECT_EQ(display->SurfaceAt({0, 0}), 0U);
}

TEST_F(MenuTest, WithoutAnOpenListShortcutsWork) {
    AddBar();
    constexpr auto G = static_cast<Key>('G');
    const auto isGiven = [&](Key key, uint32_t modifiers, std::initializer_list<Key> before) {
        notes.clear();
        Strike(before);
        display->Press(key, modifiers);
        display->Release(key, modifiers);
        // One Escape closes an open list and another leaves the bar, so the next call starts
        // without a menu.
        Strike({Key::Escape, Key::Escape});
        Drain();
        return std::ranges::any_of(notes, [key](const Noted& note) {
            return note.message.code == Code::KeyDown && note.message.key == key;
        });
    };
    EXPECT_TRUE(isGiven(G, ModifierCtrl, {Key::F10, Key::Down, Key::Escape}));
    EXPECT_TRUE(isGiven(Key::F1, 0, {Key::F10}));
    // A plain letter is taken as a choice in the bar even without a list, but with Ctrl it is left
    // to the window.
    EXPECT_FALSE(isGiven(G, 0, {Key::F10}));
    EXPECT_FALSE(isGiven(G, ModifierCtrl, {Key::F10, Key::Down})) << "a list is open";
}

TEST_F(MenuTest, AContextMenuAnswersWhatWasChosen) {
    // The third Down jumps over the separator to the disabled Save, where Enter does nothing. Up
    // jumps back to Open, and the second Enter answers 2.
    Strike(
        {Key::Down, Key::Down, Key::Down, Key::Enter, Key::Up, Key::Enter}); // nothing from the disabled one
    EXPECT_EQ(Show(), 2U);
    // The r opens Recent and the t chooses Tour in it.
    display->Type(U"rt");
    EXPECT_EQ(Show(), 21U) << "by first letters";

    // The popup begins at 200,200 and its first row at y = 203, so this point is on New.
    display->PointAt({210, 210});
    display->Press(Button::Right);
    display->Release(Button::Right);
    EXPECT_EQ(Show(), 1U) << "both buttons choose";
}

TEST_F(MenuTest, PopupsStayOnTheScreen) {
    std::vector<Menu::Item> many;
    for (uint32_t i = 1; i <= 100; ++i)
        many.push_back(MakeItem("Item", i));
    bool isInCorner = false;
    // The call is posted before the keys, so it runs inside the menu's loop while the popup is
    // still open. A hundred rows of 23 pixels are more than the screen's height, and the popup is
    // asked for almost in the corner, so it must be both moved and cut.
    PostCall(window_, [&] { isInCorner = display->SurfaceAt({1919, 1079}) != 0; });
    Strike({Key::End, Key::Enter});
    EXPECT_EQ(ShowMenu(window_, std::make_shared<const Menu>(Menu{many}), {1915, 1075}).id, 100U);
    EXPECT_TRUE(isInCorner);

    // Scrolled to its end, the last row stands above the strip with the arrow.
    Strike({Key::End});
    // Counted up from the bottom edge: 3 pixels of margin, 14 for the strip and 10 into the last
    // row.
    display->Click({1900, 1079 - 3 - 14 - 10});
    EXPECT_EQ(ShowMenu(window_, std::make_shared<const Menu>(Menu{many}), {1915, 1075}).id, 100U);
}

TEST_F(MenuTest, AClickInTheBarOnlyOpensALongMenu) {
    const Handle bar = CreateMenuBar(
        window_, std::make_shared<const Menu>(
                     Menu{{MakeSubmenu("Long", std::vector<Menu::Item>(100, MakeItem("Item", 7)))}}));
    SetMenuBar(window_, bar);
    // The list fits neither below nor above the bar in either place, so it may come to lie where
    // the pointer is. Releasing the button after a tiny move must then not choose the row there.
    for (const int top : {0, 600}) { // room below, and above
        SetPlace(window_, {100, top, 500, top + 300});
        Drain();
        display->PointAt({110, top + 20});
        display->Press();
        display->PointAt({111, top + 20}); // a hand isn't still
        display->Release(Key::Shift);      // or the next move would replace this one
        display->PointAt({110, top + 20});
        display->Release();
        display->Press(Key::Escape);
        display->Press(Key::Escape);
        Drain();
        EXPECT_EQ(Chosen(), std::vector<uint32_t>{}) << top;
    }
}

TEST_F(MenuTest, APressOutsideOnlyClosesIt) {
    notes.clear();
    // The point is inside the window but beside the popup. The press is used up by closing the
    // menu, so the window sees neither it nor the release.
    display->Click({450, 350});
    EXPECT_EQ(Show(), 0U);
    Drain();
    EXPECT_EQ(Who(Code::LeftDown) + Who(Code::LeftUp), "");
    display->LeaveProgram();
    EXPECT_EQ(Show(), 0U);
}

TEST_F(MenuTest, WithoutAnOpenListAPressReachesWhatLiesThere) {
    AddBar();
    AddChild(window_, "button", {300, 200, 350, 220});
    const Point file = GetPlace(window_).Corner() + Point{10, 10};
    // The button's place counts from the client area, which begins below the 24 pixels of the bar.
    const Point button = GetPlace(window_).Corner() + Point{310, 24 + 210};
    display->Click(file);
    display->Click(file + Point{300, 0}); // Where the bar is empty.
    display->Click(button);
    Drain();
    EXPECT_EQ(Who(Code::LeftDown) + " " + Who(Code::LeftUp), "button button");
    display->Click(file);
    // This closes the list but leaves the bar active; the following click must still reach the
    // button.
    Strike({Key::Escape});
    notes.clear();
    display->Click(button);
    Drain();
    EXPECT_EQ(Who(Code::LeftDown) + " " + Who(Code::LeftUp), "button button");
    EXPECT_EQ(Last(Code::LeftDown)->point, (Point{10, 10}));
    EXPECT_EQ(GetCapture(), 0U);

    Strike({Key::F10});
    // The pointer still rests on the button, so that gets the turn first and then its parent. The
    // bar doesn't keep it and gives up its capture.
    display->Turn(120);
    Drain();
    EXPECT_EQ(Who(Code::Wheel), "button window");
    EXPECT_EQ(GetCapture(), 0U);
}
