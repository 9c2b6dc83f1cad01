#include "Core/Windows/WindowFixture.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/Windows/Menu.h"
#include "Core/Windows/UserAction.h"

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

TEST(WindowUserState, IsReadInBothVersions) {
    const struct {
        std::vector<uint8_t> bytes;
        WindowPlacementState state;
        String failure;
    } cases[] = {
        {{2, 0, 1}, {{}, ShowState::Maximised}, {}},
        {{1, 1, 1, 0, 0, 0, 254, 255, 255, 255, 3, 0, 0, 0, 4, 0, 0, 0, 2},
         {{1, -2, 3, 4, true}, ShowState::FullScreen},
         {}},
        {{3, 0, 0}, {}, U"Unexpected window user state version 3."},
    };
    for (const auto& one : cases) {
        IO::StreamingContext context;
        IO::MemoryStreamReader reader(one.bytes);
        EXPECT_EQ(ReadWindowUserState(context, reader), one.state);
        EXPECT_EQ(context.GetMessage(), one.failure);
    }
}

} // namespace Core::Windows
