/*
 * Builds the main menu and the selection menu from a registry of actions and checks their native
 * items. Titles come from a phrase source that is global, so each test sets one before it builds a
 * menu and takes it away at the end. The first test uses the real phrases from the resources, the
 * second one uses the keys themselves as titles.
 */
#include "UI/Support/Commands/MainMenu.h"

#include "Application/Options/Translator.h"
#include "Assets/Pack.h"
#include "Core/Phrases.h"
#include "Core/Resource.h"

#include <gtest/gtest.h>

namespace UI::Support {
namespace {

/// Every item has a title.
int CountActions(const Platform::Windows::Menu& menu) {
    int count = 0;
    for (const Platform::Windows::Menu::Item& item : menu.items) {
        EXPECT_NE(item.text.empty(), !item.isSeparator);
        // An item with a submenu isn't counted itself, but what lies in it is; separators count
        // nothing.
        count += item.submenu ? CountActions(*item.submenu) : !item.isSeparator;
    }
    return count;
}

TEST(MainMenu, IsWhole) {
    ASSERT_TRUE(Core::Resource::Initialize(Assets::Pack()));
    const auto translator = Application::Translator::Create();
    Core::SetPhraseSource(
        [&translator](const auto& section, const auto& key) { return translator->GetPhrase(section, key); });
    UserActionRegistry actions;
    const MainMenu menu(actions);
    // This number has to change whenever the menu gains or loses an action.
    EXPECT_EQ(CountActions(*menu.GetNative()), 51);
    // The source refers to the local translator and must not outlive it.
    Core::SetPhraseSource(nullptr);
    Core::Resource::Shutdown();
}

TEST(MainMenu, ASelectionHasWhatIsOffered) {
    Core::SetPhraseSource([](const auto&, const auto& key) { return key; });
    UserActionRegistry actions;
    for (Core::Windows::UserAction* const action :
         {&actions.selectAllByModel, &actions.selectAllByFixtureGroup, &actions.selectAllByCableType})
        action->updated = true;
    Core::Windows::Menu menu;
    MainMenu::AddSelectionActions(menu, actions, MainMenu::Choice::Offered);
    std::string titles;
    for (const auto& item : menu.GetNative()->items) {
        ASSERT_TRUE(item.submenu);
        for (const auto& choice : item.submenu->items)
            titles += choice.isSeparator ? "| " : choice.text + " ";
    }
    EXPECT_EQ(titles, "SelectAllByModelAction | SelectAllByFixtureGroup | SelectAllByCableType ");
    Core::SetPhraseSource(nullptr);
}

} // namespace
} // namespace UI::Support
