/*
 * Checks the String class: conversions between encodings, comparison, number parsing, editing and
 * splitting. Null and empty are different values throughout, and many cases here pin down which of
 * the two an operation returns. Malformed UTF-8 gives null, while some other unreadable input only
 * ends the text early. Most tests walk a table whose rows hold an input and its expected result.
 */
#include "Core/Types/String.h"

#include "Core/Types/Collections/ValBuffer.h"

#include <gtest/gtest.h>

using Core::Types::String;

namespace {

String Utf8(const char* bytes) {
    return String::FromUtf8(bytes);
}

} // namespace

TEST(String, NullAndEmptyDiffer) {
    const String null, empty = U"";
    EXPECT_FALSE(null == empty);
    // Null sorts before the empty text, though IsNullOrEmpty accepts both.
    EXPECT_EQ(null.Compare(empty), -1);
    EXPECT_TRUE(null.IsNull() && null.IsNullOrEmpty() && !empty.IsNull() && empty.IsNullOrEmpty());
    EXPECT_FALSE(String::FromUtf8("").IsNull());
    EXPECT_TRUE(String::FromUtf8(nullptr).IsNull());
    EXPECT_FALSE(null.ToUtf8());
}

TEST(String, Utf8) {
    struct Case {
        const char* bytes;
        std::u32string text;
    };
    // The last two cases are sequences of five and six bytes. Their values lie above 0x10FFFF, the
    // end of Unicode, and must still survive the way there and back.
    for (const auto& [bytes, text] :
         {Case{"\xC3\xA9", U"\u00E9"}, Case{"\xF0\x9F\x98\x80", U"\U0001F600"},
          Case{"\xF8\x88\x80\x80\x80", {0x200000}}, Case{"\xFC\x84\x80\x80\x80\x80", {0x4000000}}}) {
        const String decoded = Utf8(bytes);
        EXPECT_EQ(decoded.GetView(), text);
        uint32_t size = 0;
        const auto encoded = decoded.ToUtf8(&size);
        EXPECT_STREQ(encoded.get(), bytes);
        // The size includes the terminating zero, so the two bytes of the first case give 3.
        EXPECT_EQ(size, std::strlen(bytes) + 1);
    }
    // A stray continuation byte, a sequence cut short or a wrong byte within one makes the whole
    // result null, even after a good letter.
    for (const char* malformed : {"A\xBF", "\xC3", "\xE2\x82", "\xF0\x9F\x98z"})
        EXPECT_TRUE(Utf8(malformed).IsNull()) << malformed;
    // FF cannot begin a sequence and ends the text after the A. The literal is in two parts
    // because the B would otherwise count as a digit of the escape.
    EXPECT_EQ(Utf8("A\xFF"
                   "B")
                  .GetLength(),
              1u);
    EXPECT_TRUE(String::FromUtf8("\xC3\xA9", 1).IsNull()) << "a sequence cut by the length is malformed";
    EXPECT_EQ(String::FromUtf8("abcdef", 3), U"abc");
}

TEST(String, Utf16AndNarrowForms) {
    // The pair stands for 0x10000 + (0x3D << 10) + 0x200 = 0x1F600. The narrow forms below have no
    // room for it and put a blank in place of each character they cannot hold.
    const char16_t pair[] = {0xD83D, 0xDE00, 0};
    const String face = String::FromUtf16(pair);
    EXPECT_EQ(face, U"\U0001F600");
    EXPECT_EQ(std::u16string(face.ToUtf16().get()), std::u16string(pair));
    EXPECT_EQ(face.ToUcs2()[0], u' ');
    EXPECT_STREQ(String(U"a\u00E9\u20AC").ToAscii().get(), "a  ");
    EXPECT_STREQ(String(U"a\u00E9\u20AC").ToUcs1().get(), "a\xE9 ");

    // Half a pair ends the text where it stands, so only the A remains.
    const char16_t lonely[] = {u'A', 0xDC00, u'B', 0};
    EXPECT_EQ(String::FromUtf16(lonely), U"A");
    EXPECT_EQ(String::FromUtf16(pair, 1), U"") << "a pair cut by the length ends the text";
    // UTF-32 input may carry a surrogate into a String, but converting that to UTF-16 gives no
    // buffer.
    const char32_t surrogate[] = {0xD800, 0};
    EXPECT_FALSE(String::FromUtf32(surrogate).ToUtf16());
}

TEST(String, NaturalOrder) {
    struct Case {
        String a, b;
        int order;
    };
    // Runs of digits compare as numbers, so 2 comes before 10 and 007 equals 7. A minus after a
    // letter does not count as a sign in words alone: x-2 comes before x-1, as -2 is less than -1.
    // Letters come before digits, and case is ignored.
    const Case cases[] = {
        {U"item2", U"item10", -1},   {U"a", U"1", -1},    {U"x-2", U"x-1", -1},
        {U"item-10", U"item-2", -1}, {U"007", U"7", 0},   {nullptr, U"a", -1},
        {U"ab", U"abc", -1},         {U"ABC", U"abc", 0}, {U"18446744073709551615", U"9", 1},
        {U"a1b2", U"a1b10", -1},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(test.a.CompareNatural(test.b), test.order)
            << test.a.ToStdString() << " " << test.b.ToStdString();
        EXPECT_EQ(test.b.CompareNatural(test.a), -test.order);
    }
    // With the flag, 1.5 and 1.25 compare as decimal numbers. Without it, the parts after the
    // point compare as 5 and 25.
    EXPECT_EQ(String(U"1.5").CompareNatural(U"1.25", true), 1);
    EXPECT_EQ(String(U"1.5").CompareNatural(U"1.25", false), -1);
    EXPECT_EQ(String(U"abc").Compare(U"ABD", false), -1);
    EXPECT_EQ(String(U"abc").Compare(U"ABC", true), 1);
}

TEST(String, Numbers) {
    struct Case {
        String text;
        bool valid;
        uint32_t value;
    };
    // A blank at the end is allowed, but a letter is not. The long negative number would wrap
    // round to 1 in 64 bits and has to be refused.
    for (const auto& [text, valid, value] :
         {Case{U"4294967295", true, 4294967295}, Case{U"4294967296", false, 0}, Case{U"12 ", true, 12},
          Case{U"12a", false, 0}, Case{U"+7", true, 7}, Case{U"-1", false, 0}, Case{U"-0", true, 0},
          Case{U"-18446744073709551615", false, 0}, Case{U"", false, 0}, Case{nullptr, false, 0}}) {
        uint32_t parsed = 0;
        EXPECT_EQ(text.ParseUInt32(&parsed), valid) << text.ToStdString();
        EXPECT_EQ(parsed, value);
    }
    // ParseInteger reads as far as the number goes and ignores the rest. Without a number it gives
    // 0, and beyond the range it stops at the nearest limit.
    const std::pair<String, int64_t> beginnings[] = {{U" -12m", -12},
                                                     {U"+7", 7},
                                                     {U"m7", 0},
                                                     {U"-", 0},
                                                     {nullptr, 0},
                                                     {U"9223372036854775807", INT64_MAX},
                                                     {U"9223372036854775808", INT64_MAX},
                                                     {U"-9223372036854775808", INT64_MIN},
                                                     {U"-99999999999999999999", INT64_MIN}};
    for (const auto& [text, number] : beginnings)
        EXPECT_EQ(text.ParseInteger(), number) << text.ToStdString();
    EXPECT_EQ(String(U" 1.5m").ParseFloat(), 1.5f);
    uint32_t size = 0;
    // Each pair of digits gives a byte. The z counts as 0, so z1 becomes 01, while an odd number
    // of digits gives no bytes at all.
    const auto bytes = String(U"0aFfz1").DecodeHex(&size);
    ASSERT_EQ(size, 3u);
    EXPECT_TRUE(bytes[0] == 0x0A && bytes[1] == 0xFF && bytes[2] == 0x01);
    EXPECT_FALSE(String(U"abc").DecodeHex(&size));
}

TEST(String, Editing) {
    String text = U"aaaa";
    const String copy = text;
    text.ReplaceAll(U"aa", U"b");
    EXPECT_EQ(text, U"bb");
    text.ReplaceCharacter(U'b', U'c');
    EXPECT_EQ(text, U"cc");
    // The text is its own argument here and in Append below, so its characters must remain
    // readable while it changes.
    text.Insert(1, text);
    EXPECT_EQ(text, U"cccc");
    // A count past the end removes only what is there.
    text.Remove(1, 100);
    EXPECT_EQ(text, U"c");
    text.Append(text);
    EXPECT_EQ(text, U"cc");
    EXPECT_EQ(copy, U"aaaa");

    EXPECT_EQ(String(U" \t\r\nx ").TrimStart(), U"x ");
    EXPECT_EQ(String(U"   ").TrimEnd(), U"");
    EXPECT_EQ(String(U" a b ").Trim(), U"a b");
    EXPECT_TRUE(String().Trim().IsNull());
    // The second argument is an end, not a count. As it lies before the start, the result is null.
    EXPECT_TRUE(String(U"abc").Substring(2, 1).IsNull());
    EXPECT_EQ(String(U"abc").SubstringFrom(3), U"");
    EXPECT_EQ(String(U"\u00C4b").ToLower(), U"\u00E4b");

    String line = U"  key value more";
    // Blanks in front are skipped, the first word is returned and the rest stays behind. Without a
    // blank after the word the result is null and the text is unchanged, so a caller finds the
    // last word in the text itself.
    EXPECT_EQ(line.SplitAtBlank(), U"key");
    EXPECT_EQ(line, U"value more");
    String word = U"key";
    EXPECT_TRUE(word.SplitAtBlank().IsNull());
    EXPECT_EQ(word, U"key");
}

TEST(String, IsNullWhenItsTextWasMovedAway) {
    String source = String(U"a") + U"b", target = String(U"c") + U"d";
    target = std::move(source);
    EXPECT_EQ(target, U"ab");
    // A moved String is certain to be null, which the standard does not promise for its own
    // strings.
    EXPECT_TRUE(source.IsNull());
}

TEST(String, SplitsIntoFields) {
    using Fields = Core::Types::Collections::ValBuffer<String>;
    // A separator at the end adds no field after it, so "a;b," has two. With quotes on, separators
    // inside them are text and a doubled quote stands for one; an open quote runs to the end of
    // the line.
    const struct {
        String text;
        bool quotes, keepEmpty;
        Fields fields;
    } cases[] = {
        {U"a,,b", false, true, {U"a", U"", U"b"}},
        {U"a,,b", false, false, {U"a", U"b"}},
        {U"a;b,", false, true, {U"a", U"b"}},
        {U"a,,", false, false, {U"a", U""}},
        {U"\"x,y\",z", true, true, {U"x,y", U"z"}},
        {U"\"say \"\"hi\"\"\",\"\",\"open,", true, true, {U"say \"hi\"", U"", U"open,"}},
        {U"\"x,y\"", false, true, {U"\"x", U"y\""}},
        {nullptr, true, true, {}},
    };
    for (const auto& [text, quotes, keepEmpty, fields] : cases)
        EXPECT_EQ(text.Split(U",;", quotes, keepEmpty), fields) << text.ToStdString();

    // Takes minutes when each field looks through the whole line.
    const String line = String::FromUtf8(std::string(1'000'000, ','));
    // A million commas give a million empty fields, not one more, since the last comma only closes
    // its field.
    EXPECT_EQ(line.Split(U",", false, true).GetCount(), 1'000'000u);
}
