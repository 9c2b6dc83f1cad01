/*
 * Turns X11 key codes and states into named keys, modifiers and text by means of xkbcommon.
 * Nothing but modifiers comes out until SetKeyMap has supplied a map. Press first brings the
 * shared xkb state up to date, then finds the key's name, records it as held, and last asks for
 * the text, which may wait in the compose state for further keys. Release draws on that record, so
 * a key goes up under the name it went down with.
 */
#include "Platform/Windows/Keyboard.h"

#include <clocale>
#include <cstdlib>

#include <glib.h>
#include <xkbcommon/xkbcommon-compose.h>
#include <xkbcommon/xkbcommon.h>

namespace Platform::Windows {

namespace {

// The shift binds tighter than the mask: for state 0x2010, 0x2010 >> 13 is 1, and 1 & 3 gives
// layout 1.
uint32_t Layout(uint32_t state) {
    return state >> 13 & 3;
}

bool IsBetween(uint32_t value, uint32_t first, uint32_t last) {
    return value >= first && value <= last;
}

Key At(Key first, uint32_t offset) {
    return static_cast<Key>(static_cast<uint32_t>(first) + offset);
}

/// Keys that have a name of their own in every layout.
Key NamedKey(uint32_t symbol) {
    // The symbols F1 to F19 are consecutive, so Key must number its own F keys without gaps as
    // well.
    if (IsBetween(symbol, XKB_KEY_F1, XKB_KEY_F19))
        return At(Key::F1, symbol - XKB_KEY_F1);
    switch (symbol) {
    case XKB_KEY_BackSpace:
        return Key::Backspace;
    case XKB_KEY_Tab:
    // Shift+Tab usually yields this symbol instead of Tab.
    case XKB_KEY_ISO_Left_Tab:
        return Key::Tab;
    case XKB_KEY_Return:
    case XKB_KEY_KP_Enter:
        return Key::Enter;
    case XKB_KEY_Escape:
        return Key::Escape;
    case XKB_KEY_space:
        return Key::Space;
    case XKB_KEY_Shift_L:
    case XKB_KEY_Shift_R:
        return Key::Shift;
    case XKB_KEY_Control_L:
    case XKB_KEY_Control_R:
        return Key::Ctrl;
    case XKB_KEY_Alt_L:
    case XKB_KEY_Alt_R:
    case XKB_KEY_Meta_L: // Alt while Shift is down
    case XKB_KEY_Meta_R:
        return Key::Alt;
    case XKB_KEY_Menu:
        return Key::Menu;
    case XKB_KEY_Up:
    case XKB_KEY_KP_Up:
        return Key::Up;
    case XKB_KEY_Down:
    case XKB_KEY_KP_Down:
        return Key::Down;
    case XKB_KEY_Left:
    case XKB_KEY_KP_Left:
        return Key::Left;
    case XKB_KEY_Right:
    case XKB_KEY_KP_Right:
        return Key::Right;
    case XKB_KEY_Home:
    case XKB_KEY_KP_Home:
        return Key::Home;
    case XKB_KEY_End:
    case XKB_KEY_KP_End:
        return Key::End;
    case XKB_KEY_Page_Up:
    case XKB_KEY_KP_Page_Up:
        return Key::PageUp;
    case XKB_KEY_Page_Down:
    case XKB_KEY_KP_Page_Down:
        return Key::PageDown;
    case XKB_KEY_Insert:
    case XKB_KEY_KP_Insert:
        return Key::Insert;
    case XKB_KEY_Delete:
    case XKB_KEY_KP_Delete:
        return Key::Delete;
    default:
        return Key::None;
    }
}

/// The letter, or 0.
uint32_t UpperLetter(uint32_t symbol) {
    if (IsBetween(symbol, XKB_KEY_a, XKB_KEY_z))
        return symbol - XKB_KEY_a + 'A';
    return IsBetween(symbol, XKB_KEY_A, XKB_KEY_Z) ? symbol : 0;
}

/// What stands at this place of a US keyboard.
Key KeyByPlace(uint32_t code) {
    // Each row begins at the X11 code of its leftmost key. Code 26 is offset 2 in the row from 24,
    // hence E; code 34 is past the ten keys of that row and before 38, so it gives None.
    constexpr std::pair<uint32_t, std::string_view> Rows[] = {
        {10, "1234567890-+"}, {24, "QWERTYUIOP"}, {38, "ASDFGHJKL"}, {52, "ZXCVBNM,."}};
    for (const auto& [first, keys] : Rows)
        if (code >= first && code - first < keys.size())
            return static_cast<Key>(keys[code - first]);
    return Key::None;
}

uint32_t ModifierOf(Key key) {
    switch (key) {
    case Key::Shift:
        return ModifierShift;
    case Key::Ctrl:
        return ModifierCtrl;
    case Key::Alt:
        return ModifierAlt;
    default:
        return 0;
    }
}

// The text must be valid UTF-8 that ends in a zero byte, as the GLib calls check neither.
std::u32string Decode(const char* text) {
    std::u32string result;
    for (; *text; text = g_utf8_next_char(text))
        result += static_cast<char32_t>(g_utf8_get_char(text));
    return result;
}

/// By the user's language; an unknown one still gets the common dead keys.
xkb_compose_state* MakeComposeState(xkb_context* context) {
    const char* locale = "C";
    // The usual order of precedence for locales; a variable that is set but empty counts as unset.
    for (const char* name : {"LC_ALL", "LC_CTYPE", "LANG"}) {
        const char* value = std::getenv(name);
        if (value && *value) {
            locale = value;
            break;
        }
    }
    xkb_compose_table* table =
        xkb_compose_table_new_from_locale(context, locale, XKB_COMPOSE_COMPILE_NO_FLAGS);
    if (!table)
        table = xkb_compose_table_new_from_locale(context, "C", XKB_COMPOSE_COMPILE_NO_FLAGS);
    if (!table)
        return nullptr;
    xkb_compose_state* state = xkb_compose_state_new(table, XKB_COMPOSE_STATE_NO_FLAGS);
    // The state holds its own reference to the table, so the one from its creation can go.
    xkb_compose_table_unref(table);
    return state;
}

} // namespace

Keyboard::Keyboard() : context_(xkb_context_new(XKB_CONTEXT_NO_FLAGS)) {
    // Comes before the compose table is sought, so that lesser messages about a missing or faulty
    // compose file are not logged.
    xkb_context_set_log_level(context_, XKB_LOG_LEVEL_CRITICAL);
    compose_ = MakeComposeState(context_);
}

Keyboard::~Keyboard() {
    xkb_compose_state_unref(compose_);
    xkb_state_unref(state_);
    xkb_keymap_unref(map_);
    xkb_context_unref(context_);
}

// A null map leaves the old one in use. Held keys stay recorded over a change of map, so their
// releases still match their presses.
void Keyboard::SetKeyMap(xkb_keymap* map) {
    if (!map)
        return;
    xkb_state_unref(state_);
    xkb_keymap_unref(map_);
    map_ = map;
    state_ = xkb_state_new(map);
}

uint32_t Keyboard::Modifiers(uint32_t state) {
    return state & (ModifierShift | ModifierCtrl | ModifierAlt); // X11 has the same bits.
}

void Keyboard::Press(Input& input, uint32_t code, uint32_t state) {
    input.modifiers = Modifiers(state);
    if (!state_ || code >= held_.size())
        return;
    // The low eight bits are X11's modifiers, NumLock and CapsLock among them. FindKey and Compose
    // read this state, so it has to be set before either is called.
    xkb_state_update_mask(state_, state & 0xFF, 0, 0, 0, 0, Layout(state));
    // Must be read before the key is marked as held below, or the first press would already count
    // as a repeat.
    input.repeated = held_[code];
    input.key = FindKey(code, Layout(state));
    // The X11 state is that before the event, so a press of Shift itself arrives without the Shift
    // bit.
    input.modifiers |= ModifierOf(input.key);
    held_[code] = true;
    heldAs_[code] = input.key;

    // Ctrl with a letter gives its control character: for C, 'C' - 'A' + 1 = 3. With Alt down no
    // text is made, and the compose state is not fed, so a waiting dead key goes on waiting.
    if (input.modifiers & ModifierCtrl) {
        const auto letter = static_cast<uint32_t>(input.key);
        if (IsBetween(letter, 'A', 'Z') && !(input.modifiers & ModifierAlt))
            input.characters.assign(1, static_cast<char32_t>(letter - 'A' + 1));
    } else if (!(input.modifiers & ModifierAlt)) {
        input.characters = Compose(code);
    }
}

void Keyboard::Release(Input& input, uint32_t code, uint32_t state) {
    input.modifiers = Modifiers(state);
    if (!state_ || code >= held_.size())
        return;
    // The layout or level may have changed since the press, so the recorded name takes precedence
    // over a new search.
    input.key = held_[code] ? heldAs_[code] : FindKey(code, Layout(state));
    // Cleared before IsHeld is asked, which would otherwise find this very key. With both Shift
    // keys down, releasing one keeps the modifier.
    held_[code] = false;
    if (!IsHeld(input.key)) // There are two of each.
        input.modifiers &= ~ModifierOf(input.key);
}

void Keyboard::SetHeld(const std::bitset<256>& down) {
    // Keys already known as held keep their names; newly found ones are named by the present
    // layout.
    for (uint32_t code = 0; state_ && code < held_.size(); ++code)
        if (down[code] && !held_[code])
            heldAs_[code] = FindKey(code, xkb_state_serialize_layout(state_, XKB_STATE_LAYOUT_EFFECTIVE));
    held_ = down;
}

void Keyboard::Reset() {
    held_.reset();
    if (compose_)
        xkb_compose_state_reset(compose_);
}

bool Keyboard::IsHeld(Key key) const {
    for (size_t code = 0; code < held_.size(); ++code)
        if (held_[code] && heldAs_[code] == key)
            return true;
    return false;
}

uint32_t Keyboard::Symbol(uint32_t code, uint32_t layout, uint32_t level) const {
    const xkb_keysym_t* symbols = nullptr;
    const int count = xkb_keymap_key_get_syms_by_level(map_, code, layout, level, &symbols);
    // A key that gives no symbol or several at this level counts as having none.
    return count == 1 ? symbols[0] : static_cast<uint32_t>(XKB_KEY_NoSymbol);
}

Key Keyboard::FindKey(uint32_t code, uint32_t layout) const {
    // The present level first: NumLock decides whether the number pad has arrows.
    Key key = NamedKey(xkb_state_key_get_one_sym(state_, code));
    // On the number pad's 7, level 0 is KP_Home and level 1 is KP_7. With NumLock on, falling back
    // to level 0 would wrongly name it Home, so pad digits are left out.
    if (key == Key::None && !IsBetween(Symbol(code, layout, 1), XKB_KEY_KP_Space, XKB_KEY_KP_9))
        key = NamedKey(Symbol(code, layout, 0));
    if (key != Key::None)
        return key;
    key = FindLetterOrDigit(code, layout);
    // A layout with letters has the last word, even if that is None. Others, such as a Cyrillic
    // one, borrow the name from the next layout with letters, and failing that from the US places,
    // so that shortcuts still work.
    if (key != Key::None || HasLetters(layout))
        return key;
    const uint32_t count = xkb_keymap_num_layouts(map_);
    for (uint32_t i = 1; i < count; ++i) {
        const uint32_t next = (layout + i) % count;
        if (HasLetters(next))
            return FindLetterOrDigit(code, next);
    }
    return KeyByPlace(code);
}

Key Keyboard::FindLetterOrDigit(uint32_t code, uint32_t layout) const {
    const uint32_t plain = Symbol(code, layout, 0);
    if (const uint32_t letter = UpperLetter(plain))
        return static_cast<Key>(letter);
    // Digits are sought at each level and before the signs: a French key with minus plain and 6 on
    // Shift is the key 6.
    const uint32_t levels = xkb_keymap_num_levels_for_key(map_, code, layout);
    for (uint32_t level = 0; level < levels; ++level) {
        const uint32_t symbol = Symbol(code, layout, level);
        if (IsBetween(symbol, XKB_KEY_0, XKB_KEY_9))
            return static_cast<Key>(symbol);
    }
    switch (plain) {
    case XKB_KEY_plus:
        return Key::Plus;
    case XKB_KEY_comma:
        return Key::Comma;
    case XKB_KEY_minus:
        return Key::Minus;
    case XKB_KEY_period:
        return Key::Period;
    default:
        // On a US keyboard plus is the shifted equals sign.
        return Symbol(code, layout, 1) == XKB_KEY_plus ? Key::Plus : Key::None;
    }
}

bool Keyboard::HasLetters(uint32_t layout) const {
    // The places of A to L are letters in every Latin layout, only not the same ones.
    int count = 0;
    for (uint32_t code = 38; code < 47; ++code)
        count += UpperLetter(Symbol(code, layout, 0)) != 0;
    // More than half of the nine places must be letters from A to Z. A Cyrillic layout counts 0,
    // since its symbols lie outside that range.
    return count > 4;
}

// Feeding moves the sequence on, so this may be called just once for a press. A dead acute returns
// nothing, and the e after it returns é.
std::u32string Keyboard::Compose(uint32_t code) {
    const xkb_keysym_t symbol = xkb_state_key_get_one_sym(state_, code);
    if (compose_ && xkb_compose_state_feed(compose_, symbol) == XKB_COMPOSE_FEED_ACCEPTED) {
        const xkb_compose_status status = xkb_compose_state_get_status(compose_);
        if (status == XKB_COMPOSE_COMPOSED) {
            char text[64] = "";
            xkb_compose_state_get_utf8(compose_, text, sizeof text);
            xkb_compose_state_reset(compose_);
            return Decode(text);
        }
        // Either the sequence goes on or this key has broken it off; in both cases the key gives
        // no text.
        if (status != XKB_COMPOSE_NOTHING)
            return {};
    }
    char text[64] = "";
    xkb_state_key_get_utf8(state_, code, text, sizeof text);
    // The Delete key yields this character, which is no text to insert; other control characters,
    // such as that of Return, pass.
    constexpr const char* DeleteCharacter = "\x7F";
    return std::string_view(text) == DeleteCharacter ? std::u32string() : Decode(text);
}

} // namespace Platform::Windows
