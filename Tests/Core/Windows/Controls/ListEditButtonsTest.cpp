/*
 * Clicks the add, remove and more buttons of a list and checks which user action reaches the pane
 * around them. The pane writes down the titles of the actions, and Click returns and clears them.
 * The actions belong to the fixture and the buttons only point to them, so a change or the end of
 * an action must show in its button.
 */
#include "Core/Windows/Controls/ListEditButtons.h"

#include "Core/Windows/WindowFixture.h"

#include <string>

namespace Core::Windows::Controls {

using Platform::Windows::Key;

namespace {

struct Pane : Window {
    bool OnUserAction(UserAction& action) override {
        done += action.title.ToStdString() + " ";
        return true;
    }
    std::string done;
};

class ListEditing : public WindowFixture {
protected:
    ListEditButtons* Show(ListEditButtons::Actions addActions) {
        // The null among the further actions makes a separator in the menu.
        auto* const buttons = ListEditButtons::Create(*pane, nullptr, std::move(addActions), remove, U"More",
                                                      {&duplicate, nullptr, &import});
        buttons->Move({}, ScaleSize(buttons->GetPreferredSize(), *pane));
        Settle();
        return buttons;
    }
    std::string Click(const WindowHandle& buttons, uint32_t id, std::vector<Key> keys = {}) {
        const WindowHandle button = Platform::Windows::FindChild(buttons.GetHandle(), id);
        const Vector2i place = button.ToScreen({5, 5});
        display->Click({place.x, place.y});
        // The keys are pressed before Settle, so they are waiting when the click opens a menu.
        for (const Key key : keys)
            display->Press(key);
        Settle();
        return std::exchange(pane->done, {});
    }
    static bool IsEnabled(const WindowHandle& buttons, uint32_t id) {
        return WindowHandle(Platform::Windows::FindChild(buttons.GetHandle(), id)).IsEnabled();
    }

    UserAction add{U"Add", true};
    UserAction addMany{U"Add many", true};
    UserAction remove{U"Delete", true};
    UserAction duplicate{U"Duplicate", true};
    UserAction import{U"Import", true};
    Pane* pane = Open<Pane>(0, {}, {500, 200});
};

} // namespace

TEST_F(ListEditing, OneActionActsAtOnceAndSeveralOpenAMenu) {
    const ListEditButtons* buttons = Show({&add});
    EXPECT_EQ(Click(*buttons, 101), "Add ");
    EXPECT_EQ(Click(*buttons, 102), "Delete ");
    // The first Down reaches "Duplicate", the second "Import".
    EXPECT_EQ(Click(*buttons, 103, {Key::Down, Key::Down, Key::Enter}), "Import "); // past the separator
    EXPECT_EQ(Click(*buttons, 103, {Key::Down, Key::Escape}), "");
    buttons->Destroy();
    buttons = Show({&add, &addMany});
    EXPECT_EQ(Click(*buttons, 101, {Key::Down, Key::Down, Key::Enter}), "Add many ");
}

TEST_F(ListEditing, ButtonsFollowTheirActions) {
    // Held by itself so that it can end before the buttons do.
    auto late = std::make_unique<UserAction>(U"Late", true);
    const ListEditButtons* const buttons = Show({late.get(), &addMany});
    // A button with a menu stays enabled as long as one of its actions is.
    duplicate.SetEnabled(false);
    EXPECT_TRUE(IsEnabled(*buttons, 103));
    import.SetEnabled(false);
    EXPECT_FALSE(IsEnabled(*buttons, 103));
    duplicate.SetEnabled(true);
    EXPECT_TRUE(IsEnabled(*buttons, 103));
    remove.SetEnabled(false);
    EXPECT_FALSE(IsEnabled(*buttons, 102));
    addMany.SetEnabled(false);
    EXPECT_TRUE(IsEnabled(*buttons, 101));
    // An action that has ended no longer counts. The other one is disabled, so nothing is left to
    // choose.
    late.reset();
    EXPECT_FALSE(IsEnabled(*buttons, 101));
}

} // namespace Core::Windows::Controls
