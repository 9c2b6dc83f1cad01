/*
 * Checks how key codes and a state mask become named keys, characters and modifiers, using real
 * layouts that xkbcommon compiles from the system's keyboard data. A test loads a layout first and
 * then feeds presses and releases to one Keyboard. That object remembers which keys are down and
 * whether a dead key is pending, so the order of the calls matters.
 */
#include "Platform/Windows/Keyboard.h"

#include <gtest/gtest.h>

#include <xkbcommon/xkbcommon.h>

using namespace Platform::Windows;

namespace {

constexpr uint32_t Shift = 1;
constexpr uint32_t Ctrl = 4;
constexpr uint32_t Alt = 8;
constexpr uint32_t NumLock = 0x10;
constexpr uint32_t AltGr = 0x80;
// The number of the layout stands above the modifier bits; a 1 there picks the second one, "fr" in
// "us,fr".
constexpr uint32_t SecondLayout = 1 << 13;

class KeyboardTest : public testing::Test {
protected:
    void Use(const char* layouts, const char* variants = "") {
        const xkb_rule_names names{"evdev", "pc105", layouts, variants, ""};
        keyboard_.SetKeyMap(
            xkb_keymap_new_from_names(keyboard_.Context(), &names, XKB_KEYMAP_COMPILE_NO_FLAGS));
    }

    // The state is the one before the event: pressing Shift comes with a mask that doesn't contain
    // it yet.
    Input Press(uint32_t code, uint32_t state = 0) {
        Input input;
        keyboard_.Press(input, code, state);
        return input;
    }

    Input Release(uint32_t code, uint32_t state = 0) {
        Input input;
        keyboard_.Release(input, code, state);
        return input;
    }

    // Without the release, the next press of the same code would count as a repeat.
    Input Strike(uint32_t code, uint32_t state = 0) {
        Input input = Press(code, state);
        Release(code, state);
        return input;
    }

    Keyboard keyboard_;
};

// Letters and digits have their capital ASCII value as their Key.
Key Letter(char letter) {
    return static_cast<Key>(letter);
}

} // namespace

TEST_F(KeyboardTest, KeysAreNamedByLayoutNotByShift) {
    // The key and the characters are found separately. Code 14 types "(" on the French layout but
    // is still the key 5. With "gr,fr" code 38 types an alpha from the first layout, while its
    // name Q comes from the second.
    const struct {
        const char* layouts;
        uint32_t code;
        uint32_t state;
        Key key;
        std::u32string characters;
    } cases[] = {
        {"us", 14, 0, Letter('5'), U"5"},
        {"us", 14, Shift | Ctrl, Letter('5'), U""},
        {"us", 38, 0, Letter('A'), U"a"},
        {"us", 38, Shift, Letter('A'), U"A"},
        {"us", 38, Ctrl, Letter('A'), U"\x01"},
        {"us", 38, Alt, Letter('A'), U""},
        {"us", 21, 0, Key::Plus, U"="},
        {"us", 36, 0, Key::Enter, U"\r"},
        {"us", 119, 0, Key::Delete, U""},
        {"us", 23, Shift, Key::Tab, U""},
        {"us", 69, Shift | Ctrl, static_cast<Key>(static_cast<int>(Key::F1) + 2), U""},
        {"us", 79, 0, Key::Home, U""}, // number pad
        {"us", 79, NumLock, Key::None, U"7"},
        {"fr", 14, 0, Letter('5'), U"("},
        {"fr", 38, 0, Letter('Q'), U"q"},
        {"de", 35, 0, Key::Plus, U"+"},
        {"de", 24, AltGr, Letter('Q'), U"@"},
        {"de", 47, 0, Key::None, U"ö"},
        {"ru", 38, Ctrl, Letter('A'), U"\x01"}, // no Latin letters at all: by place
        {"gr,fr", 38, 0, Letter('Q'), U"α"},    // by the next layout
        {"us,fr", 38, SecondLayout, Letter('Q'), U"q"},
    };
    for (const auto& c : cases) {
        Use(c.layouts);
        const Input input = Strike(c.code, c.state);
        EXPECT_EQ(input.key, c.key) << c.layouts << ' ' << c.code << ' ' << c.state;
        EXPECT_EQ(input.characters, c.characters) << c.layouts << ' ' << c.code << ' ' << c.state;
    }
}

TEST_F(KeyboardTest, ModifiersAreThoseAfterTheEvent) {
    Use("us");
    EXPECT_EQ(Press(50).modifiers, ModifierShift);
    EXPECT_EQ(Press(62, Shift).modifiers, ModifierShift);
    // The mask says Shift both here and in the next line, but the results differ. Only the record
    // of held keys tells that code 62 is still down now and that nothing is left after its
    // release.
    EXPECT_EQ(Release(50, Shift).modifiers, ModifierShift) << "the other Shift key is still down";
    EXPECT_EQ(Release(62, Shift).modifiers, 0U);
    EXPECT_EQ(Press(64, Shift).modifiers, ModifierShift | ModifierAlt);
    Use("de");
    EXPECT_EQ(Press(108).modifiers, 0U) << "AltGr";
}

TEST_F(KeyboardTest, DeadKeysAndRepeats) {
    // The dead key gives nothing by itself, turns the next e into é and is then used up, so the
    // second e is plain.
    Use("us", "intl");
    EXPECT_EQ(Strike(48).characters, U"") << "dead acute";
    EXPECT_EQ(Strike(26).characters, U"é");
    EXPECT_EQ(Strike(26).characters, U"e");

    EXPECT_FALSE(Press(40).repeated);
    EXPECT_TRUE(Press(40).repeated);
    // The set of held keys is replaced by what is really down. Key 40 isn't in it, so its next
    // press is a first one.
    keyboard_.SetHeld({});
    EXPECT_FALSE(Press(40).repeated) << "its release went to another program";
    keyboard_.Reset();
    keyboard_.SetHeld(std::bitset<256>().set(41));
    EXPECT_TRUE(Press(41).repeated) << "another window had it before";
    EXPECT_EQ(Release(41).key, Key('F'));
}
