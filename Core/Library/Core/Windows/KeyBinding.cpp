/*
 * Turns a key press into a value that can be compared with an action's binding, and a binding into
 * the text for menus. A press is tried as a character first and as a key code second, so the same
 * key ends up in the same form each time. Both translations answer 0 for what they don't cover,
 * and FromPress relies on that to go on to the next attempt or to give up with an empty binding.
 */
#include "Core/Windows/KeyBinding.h"

#include "Core/Types/StringFormatter.h"

#include <unicode/uchar.h>

namespace Core::Windows {

using Platform::Windows::Key;
using Types::String;

namespace {

bool IsBetween(Key key, Key first, Key last) {
    return key >= first && key <= last;
}

String GetKeyText(uint32_t keyCode) {
    switch (keyCode) {
    case KeyCode::Enter:
        return U"Enter";
    case KeyCode::Escape:
        return U"Esc";
    case KeyCode::Delete:
        return U"Del";
    default:
        // Key code 130 gives 130 - 128 + 1 = 3, which is "F3".
        return keyCode >= KeyCode::F1 && keyCode <= KeyCode::F19
                   ? Types::Format(U"F{0}", keyCode - KeyCode::F1 + 1)
                   : String();
    }
}

String GetCharacterText(char32_t character) {
    const auto upper = static_cast<char32_t>(u_toupper(static_cast<UChar32>(character)));
    return String::FromUtf32(&upper, 1);
}

} // namespace

uint32_t TranslateKeyCode(Key key) {
    // Counts on Key::F1 to Key::F19 being consecutive, as the key codes are: the third of them
    // becomes 128 + 2 = 130.
    if (IsBetween(key, Key::F1, Key::F19))
        return KeyCode::F1 + static_cast<uint32_t>(key) - static_cast<uint32_t>(Key::F1);
    switch (key) {
    case Key::Backspace:
        return KeyCode::Backspace;
    case Key::Tab:
        return KeyCode::Tab;
    case Key::Enter:
        return KeyCode::Enter;
    case Key::Escape:
        return KeyCode::Escape;
    case Key::Up:
        return KeyCode::Up;
    case Key::Down:
        return KeyCode::Down;
    case Key::Shift:
    case Key::Ctrl:
        return KeyCode::Modifier;
    case Key::Home:
        return KeyCode::Home;
    case Key::End:
        return KeyCode::End;
    case Key::Left:
        return KeyCode::Left;
    case Key::Right:
        return KeyCode::Right;
    case Key::Delete:
        return KeyCode::Delete;
    default:
        return KeyCode::None;
    }
}

char32_t TranslateKeyCharacter(Key key, uint32_t modifiers) {
    const auto character = static_cast<char32_t>(key);
    // The value of a letter key is taken as its capital: 65 stays 'A' with Shift and becomes 97,
    // 'a', without.
    if (character >= U'A' && character <= U'Z')
        return modifiers & Platform::Windows::ModifierShift ? character : character - U'A' + U'a';
    const bool isSign = key == Key::Plus || key == Key::Comma || key == Key::Minus || key == Key::Period;
    return isSign || (character >= U'0' && character <= U'9') ? character : 0;
}

KeyBinding KeyBinding::FromPress(Key key, uint32_t modifiers) {
    // Shift counts twice, in the case of the letter and among the modifiers. A press of Shift and
    // A equals a binding of 'A' with ModifierShift, not one of 'a'.
    if (const char32_t character = TranslateKeyCharacter(key, modifiers))
        return FromCharacter(character, modifiers);
    if (const uint32_t keyCode = TranslateKeyCode(key))
        return FromKey(keyCode, modifiers);
    return {};
}

String KeyBinding::GetText() const {
    if (kind == Kind::None)
        return {};
    String text = U"";
    if (modifiers & Platform::Windows::ModifierShift)
        text.Append(U"Shift+");
    if (modifiers & Platform::Windows::ModifierCtrl)
        text.Append(U"Ctrl+");
    if (modifiers & Platform::Windows::ModifierAlt)
        text.Append(U"Alt+");
    text.Append(kind == Kind::Key ? GetKeyText(keyCode) : GetCharacterText(character));
    return text;
}

bool operator==(const KeyBinding& a, const KeyBinding& b) {
    using Kind = KeyBinding::Kind;
    // The field that the kind doesn't use is left out of the comparison.
    return a.kind == b.kind && a.modifiers == b.modifiers &&
           (a.kind != Kind::Key || a.keyCode == b.keyCode) &&
           (a.kind != Kind::Character || a.character == b.character);
}

} // namespace Core::Windows
