/*
 * Checks how language tags are split into parts and how well two of them match. The first test
 * parses each text and compares the parts, written out by Describe as one line, with the expected
 * ones. The second parses a wanted tag and a candidate and compares the score from Match.
 */
#include "Core/LanguageTag.h"

#include <gtest/gtest.h>

using namespace Core;
using Types::String;

namespace {

/// The parts in their order, each with its initial: "l=en r=us".
std::string Describe(const LanguageTag& tag) {
    std::string text;
    const auto add = [&](const char* name, const auto& part) {
        // A part that is not set begins with a zero and is left out, so an empty description means
        // that nothing was recognised.
        if (part[0])
            text += (text.empty() ? "" : " ") + std::string(name) + "=" + part.data();
    };
    add("l", tag.language);
    for (const auto& part : tag.extendedLanguages)
        add("e", part);
    add("s", tag.script);
    add("r", tag.region);
    for (const auto& part : tag.variants)
        add("v", part);
    return text;
}

} // namespace

TEST(LanguageTagTest, PartsOfTags) {
    constexpr auto Language = LanguageTag::FourLetters::Language;
    constexpr auto Script = LanguageTag::FourLetters::Script;
    // Parsing stops at the first part that does not fit and keeps what came before: "en-12" leaves
    // l=en. No more than three extended languages and three variants are kept, so "biske" is lost.
    // FourLetters decides only about four letters at the start: "Hani" is a script and "Latn" a
    // language, while in "sr-Latn-RS-1996" the place is enough.
    const struct {
        String text;
        LanguageTag::FourLetters fourLetters;
        const char* parts;
    } cases[] = {
        {U"en-US", Language, "l=en r=us"},
        {U"zh_Hant_TW", Language, "l=zh s=hant r=tw"},
        {U"Hani", Script, "s=hani"},
        {U"Latn", Language, "l=latn"},
        {U"sr-Latn-RS-1996", Script, "l=sr s=latn r=rs v=1996"},
        {U"X-private", Language, ""},
        {U"x-abc", Language, ""},
        {U"x_abc", Language, ""},
        {U"en US", Language, "l=en"},
        {U"en\u00E9-US", Language, "l=en"},
        {U"de-DE-u-co-phonebk", Language, "l=de r=de"},
        {U"abc-def-ghi-jkl-Latn", Language, "l=abc e=def e=ghi e=jkl s=latn"},
        {U"abc-def-ghi-jkl-mno", Language, "l=abc e=def e=ghi e=jkl"},
        {U"es-419", Language, "l=es r=419"},
        {U"en-12", Language, "l=en"},
        {U"de-1901-scouse-a1234567-biske", Language, "l=de v=1901 v=scouse v=a1234567"},
        {U"de-1901-Latn", Language, "l=de v=1901"},
        {U"de-toolongforapart", Language, "l=de"},
        {U"toolongforapart", Language, ""},
        {U"en--US", Language, "l=en"},
        {U"e1", Language, ""},
        {U"", Language, ""},
        {nullptr, Language, ""},
    };
    for (const auto& [text, fourLetters, parts] : cases) {
        const LanguageTag tag = LanguageTag::Parse(text, fourLetters);
        EXPECT_EQ(Describe(tag), parts) << text.ToStdString();
        // The text is kept whole, even where parsing stopped early.
        EXPECT_EQ(tag.text, text);
    }
}

TEST(LanguageTagTest, MatchesOfTags) {
    // These scores are 1 plus one for each part in common, whatever the order: zh, yue, nan and
    // 1996 make 5. Languages or regions that contradict each other give 0, but another script
    // merely adds nothing, as with "sr-Latn" and "Cyrl". A part that one side lacks does no harm.
    const struct {
        String wanted;
        String candidate;
        uint32_t score;
    } cases[] = {
        {U"en-US", U"en-GB", 0},  {U"en-US", U"en", 2},     {U"en-US", U"en-US", 3},
        {U"en-US", U"de-US", 0},  {U"", U"fr-Latn", 1},     {U"Latn", U"fr-Latn", 2},
        {U"sr-Latn", U"Latn", 2}, {U"sr-Latn", U"Cyrl", 1}, {U"zh-yue-nan-1996", U"zh-nan-yue-abcde-1996", 5},
    };
    for (const auto& [wanted, candidate, score] : cases)
        EXPECT_EQ(LanguageTag::Parse(wanted, LanguageTag::FourLetters::Script)
                      .Match(LanguageTag::Parse(candidate, LanguageTag::FourLetters::Script)),
                  score)
            << wanted.ToStdString() << " " << candidate.ToStdString();
}
