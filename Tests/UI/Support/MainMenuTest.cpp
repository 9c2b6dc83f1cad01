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
    EXPECT_EQ(CountActions(*menu.GetNative()), 51);
    Core::SetPhraseSource(nullptr);
    Core::Resource::Shutdown();
}

} // namespace
} // namespace UI::Support
