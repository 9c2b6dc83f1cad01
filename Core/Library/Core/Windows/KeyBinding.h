#pragma once

#include "Core/Types/String.h"
#include "Platform/Windows/Display.h"

#include <cstdint>

namespace Core::Windows {

/// The program's own numbers of keys. Files hold them.
struct KeyCode {
    enum : uint32_t {
        None = 0, ///< letters, digits, signs, and all keys that are not named here
        Modifier = 1,
        Backspace = 8,
        Tab = 9,
        Enter = 13,
        Escape = 27,
        Up = 38,
        Down = 40,
        Home = 123,
        End = 124,
        Left = 125,
        Right = 126,
        Delete = 127,
        F1 = 128, ///< to F19 in order
        F19 = F1 + 18
    };
};

uint32_t TranslateKeyCode(Platform::Windows::Key key);

/// Digits, letters (small without Shift), plus, comma, minus and full stop; 0 for every other key.
char32_t TranslateKeyCharacter(Platform::Windows::Key key, uint32_t modifiers);

/// The key press that runs an action: a key, or a character, with the modifiers held.
struct KeyBinding {
    enum class Kind : uint32_t { None, Key, Character };

    Kind kind = Kind::None;
    uint32_t keyCode = KeyCode::None;
    char32_t character = 0;
    uint32_t modifiers = 0; ///< of Platform/Windows/Display.h

    static KeyBinding FromKey(uint32_t keyCode, uint32_t modifiers = 0) {
        return {Kind::Key, keyCode, 0, modifiers};
    }
    static KeyBinding FromCharacter(char32_t character, uint32_t modifiers = 0) {
        return {Kind::Character, KeyCode::None, character, modifiers};
    }
    /// What a press of this key can be bound to. Kind None: nothing.
    static KeyBinding FromPress(Platform::Windows::Key key, uint32_t modifiers);

    /// As menus show it: "Shift+Ctrl+F3". Null without a binding.
    Types::String GetText() const;

    friend bool operator==(const KeyBinding& a, const KeyBinding& b);
};

} // namespace Core::Windows
