/*
 * Checks the text form of a Uuid, how new ones are made, and their order and hash. Text that
 * cannot be read gives the nil value rather than an error.
 */
#include "Core/Types/Uuid.h"

#include "Core/SuperFastHash.h"
#include "Core/Types/String.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Types;

TEST(Uuid, ReadsAndWritesItsText) {
    // Letters of either case are read, and lower case is written.
    constexpr Uuid fixed("07C94369-22b2-449F-aa4f-97ad56aed71b");
    EXPECT_EQ(fixed.ToString(), U"07c94369-22b2-449f-aa4f-97ad56aed71b");
    EXPECT_EQ(Uuid::FromString(U"07c94369-22B2-449f-aa4f-97ad56aed71b"), fixed);
    EXPECT_EQ(Uuid().ToString(), U"00000000-0000-0000-0000-000000000000");

    // The character U+10031 in the last row would turn into the digit 1 if cut to 16 bits.
    const String wrong[] = {
        nullptr,
        U"",
        U"xyz",
        U"07c94369-22b2-449f-aa4f-97ad56aed71",
        U"07c94369-22b2-449f-aa4f-97ad56aed71b1",
        U"07c94369-22b2-449f-aa4f-97ad56aed71g",
        U"07c9436922b2-449f-aa4f-97ad56aed71b--",
        U"{7c94369-22b2-449f-aa4f-97ad56aed71}",
        U"07c94369-22b2-449f-aa4f-97ad56aed7\U00010031b",
    };
    for (const String& text : wrong)
        EXPECT_TRUE(Uuid::FromString(text).IsNil());
}

TEST(Uuid, CreatesRandomAndDerivedIdentities) {
    const Uuid fresh = Uuid::Create();
    EXPECT_NE(fresh, Uuid::Create());
    // The top bits of bytes 6 and 8 hold version 4 and the variant.
    EXPECT_EQ(fresh.bytes[6] >> 4, 4);
    EXPECT_EQ(fresh.bytes[8] >> 6, 2);

    EXPECT_EQ(Uuid::CreateNameBased({}, 1).ToString(), U"edbd50cc-9f7b-59b6-a285-e7d084735f21");
}

TEST(Uuid, OrdersAndHashesItsBytesInNetworkOrder) {
    // Compared as little-endian numbers, these two would be the other way round.
    EXPECT_LT(Uuid("00ff0000-0000-0000-0000-000000000000"), Uuid("01000000-0000-0000-0000-000000000000"));

    uint32_t hash = 1, expected = 1;
    Uuid("00010203-0405-0607-0809-0a0b0c0d0e0f").UpdateHash(hash);
    UpdateSuperFastHash(expected, "\0\1\2\3\4\5\6\7\10\11\12\13\14\15\16\17", 16);
    EXPECT_EQ(hash, expected);
}
