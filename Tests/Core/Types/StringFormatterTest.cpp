/*
 * Checks how numbered places are filled with arguments, and how dates compare and print.
 */
#include "Core/Types/StringFormatter.h"

#include "Core/Types/DateTime.h"

#include <gtest/gtest.h>

using namespace Core::Types;

TEST(StringFormatter, PutsArgumentsInTheirPlaces) {
    EXPECT_EQ(Format(U"{0} of {1}", String(U"a"), String(U"b")), U"a of b");
    EXPECT_EQ(Format(U"{0} of {1}", String(U"a")), U"a of ");
    EXPECT_EQ(Format(U"{1}{0}{1}", -5, 7u), U"7-57");
    // Only a single digit in braces is a place; other braces stay as text.
    EXPECT_EQ(Format(U"{10}{}{x}{", 1), U"{10}{}{x}{");
    EXPECT_FALSE(Format(U"").IsNull());

    StringFormatter formatter(U"{0}|{1}|{2}|{9}");
    formatter.AppendNumber(7, 3).AppendCStringArgument("\xE9").AppendPrintfArgument("%.*f", 70, 0.5);
    // Adds the arguments 3 to 11. Place 9 shows the 9, and the last two have no place.
    for (int i = 3; i < 12; ++i)
        formatter.AppendInteger(i);
    EXPECT_EQ(formatter.ToString(),
              Format(U"007|\u00E9|0.5{0}|9", String::FromLatin1(std::string(69, '0').c_str())));
}

TEST(DateTime, ComparesAndPrints) {
    // The third number is the day of the week, which Compare ignores.
    const DateTime time{2024, 3, 2, 5, 9, 4, 3, 0};
    EXPECT_EQ(time.ToString(), U"2024-03-05");
    EXPECT_EQ(time.ToTimestampString(), U"2024-03-05 09:04:03");
    DateTime other = time;
    other.dayOfWeek = 5;
    EXPECT_EQ(time.Compare(other), 0);
    other.milliseconds = 1;
    EXPECT_EQ(time.Compare(other), -1);
}
