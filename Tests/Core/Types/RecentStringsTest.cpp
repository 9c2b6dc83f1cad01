/*
 * Checks that RecentStrings returns the same texts as a fresh decoding, whether it meets them for
 * the first time or again.
 */
#include "Core/Types/RecentStrings.h"

#include <gtest/gtest.h>

using Core::Types::RecentStrings;
using Core::Types::String;

TEST(RecentStrings, GivesTheSameTextsAsStrings) {
    using namespace std::string_view_literals;
    RecentStrings strings;
    // Some are the beginning of others, or say with characters what others say with bytes.
    constexpr std::string_view Texts[] = {"",
                                          "Pan",
                                          "Pan fine",
                                          "Pa",
                                          "Pan\0 fine"sv,
                                          "\xC3\x83",
                                          "\xC3\x83\xC2\x83",
                                          "\xC2\x83",
                                          "\xC3",
                                          "caf\xC3\xA9",
                                          "a text that is too long to be remembered"};
    // The first round meets each text anew, and later ones may find it remembered. The bytes C3 83
    // C2 83 decode to the characters C3 and 83, which equal the bytes of another text, so bytes
    // and characters must not be confused.
    for (int round = 0; round < 3; ++round) {
        for (const std::string_view text : Texts) {
            const String found = strings.FromUtf8(text);
            const String expected = String::FromUtf8(text);
            EXPECT_EQ(found, expected) << text;
            // The lone byte C3 is malformed and must stay null in each round.
            EXPECT_EQ(found.IsNull(), expected.IsNull()) << text;
        }
    }
    EXPECT_EQ(strings.FromUtf8("Pan").GetCharacters(), strings.FromUtf8("Pan").GetCharacters());
}
