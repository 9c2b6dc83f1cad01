/*
 * Checks the hash against known values: how it continues from the caller's value, treats the bytes
 * left over behind groups of four, and takes the text of a String.
 */
#include "Core/SuperFastHash.h"

#include "Core/Types/String.h"

#include <gtest/gtest.h>

using namespace Core;

TEST(SuperFastHash, ContinuesFromTheCallersValue) {
    uint32_t hash = 0x5E81C8ED;
    UpdateSuperFastHash(hash, "USE_JOINTS_0", 12);
    EXPECT_EQ(hash, 0x4B4298EDu);

    UpdateSuperFastHash(hash, "USE_JOINTS_0", 0);
    // A length of zero or a null pointer leaves the hash as it was, without the final mixing.
    UpdateSuperFastHash(hash, nullptr, 4);
    EXPECT_EQ(hash, 0x4B4298EDu);
}

TEST(SuperFastHash, GivesThePublishedHashesWhenStartedWithTheLength) {
    constexpr std::pair<std::string_view, uint32_t> Cases[] = {
        {"a", 0x115EA782}, {"abc", 0xD2BE198A}, {"abcd", 0xDAD8B8DB}, {"hello world", 0xA68C6882}};
    for (const auto& [text, expected] : Cases) {
        // The published function starts from the length. Here the caller has to supply it.
        auto hash = static_cast<uint32_t>(text.size());
        UpdateSuperFastHash(hash, text.data(), static_cast<int32_t>(text.size()));
        EXPECT_EQ(hash, expected) << text;
    }
}

TEST(SuperFastHash, OddBytesCountWithTheirSign) {
    // Worked out by hand from the published steps.
    const auto hashOf = [](std::initializer_list<uint8_t> bytes) {
        uint32_t hash = 0;
        UpdateSuperFastHash(hash, std::data(bytes), static_cast<int32_t>(bytes.size()));
        return hash;
    };
    const auto finished = [](uint32_t hash) {
        FinishSuperFastHash(hash);
        return hash;
    };
    // As a signed byte FF is -1, so the hash becomes FFFFFFFF, and xor with itself shifted by 10
    // leaves 3FF. In the case of three bytes -1 << 18 gives FFFC0000. Taken as 255, both would
    // differ.
    EXPECT_EQ(hashOf({0xFF}), finished(0x3FF + (0x3FF >> 1)));
    EXPECT_EQ(hashOf({1, 0}), finished(0x801));
    EXPECT_EQ(hashOf({0, 0, 0xFF}), finished(0xFFFC0000 + (0xFFFC0000 >> 11)));
}

TEST(SuperFastHash, TakesTextsWithTheirEnd) {
    const auto hashOf = [](const Types::String& text) {
        uint32_t hash = 7;
        text.UpdateHash(hash);
        return hash;
    };
    uint32_t expected = 7;
    // The text counts as UTF-8 with its zero: 2 + 1 + 2 + 1 = 6 bytes. An empty text therefore
    // still adds one byte, while null adds nothing and leaves 7.
    UpdateSuperFastHash(expected, "\xC3\xA9t\xC3\xA9", 6);
    EXPECT_EQ(hashOf(U"\u00E9t\u00E9"), expected);
    expected = 7;
    UpdateSuperFastHash(expected, "", 1);
    EXPECT_EQ(hashOf(U""), expected);
    EXPECT_EQ(hashOf(nullptr), 7);
}
