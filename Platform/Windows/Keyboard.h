#pragma once

#include "Platform/Windows/Display.h"

#include <bitset>

struct xkb_compose_state;
struct xkb_context;
struct xkb_keymap;
struct xkb_state;

namespace Platform::Windows {

/// What the user's keys mean: their names by key map, their text also by dead keys and compose sequences.
///
/// Codes and states are those of X11: a state holds the modifiers before the event, and the layout in bits 13
/// and 14.
class Keyboard {
public:
    Keyboard();
    ~Keyboard();
    Keyboard(const Keyboard&) = delete;
    Keyboard& operator=(const Keyboard&) = delete;

    xkb_context* Context() const { return context_; }
    void SetKeyMap(xkb_keymap* map); ///< takes it over

    /// Fill in key, characters, repeated and modifiers.
    void Press(Input& input, uint32_t code, uint32_t state);
    void Release(Input& input, uint32_t code, uint32_t state);

    static uint32_t Modifiers(uint32_t state);

    /// What is down when the focus comes, perhaps since another window had it: pressed again, it repeats.
    void SetHeld(const std::bitset<256>& down);
    void Reset(); ///< no key is held, no dead key waits

private:
    Key FindKey(uint32_t code, uint32_t layout) const;
    Key FindLetterOrDigit(uint32_t code, uint32_t layout) const;
    uint32_t Symbol(uint32_t code, uint32_t layout, uint32_t level) const;
    bool HasLetters(uint32_t layout) const;
    bool IsHeld(Key key) const;
    std::u32string Compose(uint32_t code);

    xkb_context* context_ = nullptr;
    xkb_keymap* map_ = nullptr;
    xkb_state* state_ = nullptr;
    xkb_compose_state* compose_ = nullptr;
    std::bitset<256> held_;
    std::array<Key, 256> heldAs_{}; ///< what a held key was when it went down: a release gives the same
};

} // namespace Platform::Windows
