/*
 * Checks how language files are parsed and how a translator picks phrases from several of them.
 * Parse turns the text of a file into a language or, if its header is incomplete, into nothing.
 * Load collects such languages for Translator::Create, which chooses one by setting and locale and
 * falls back to English, phrase by phrase.
 */
#include "Application/Options/Translator.h"

#include "AsBytes.h"

#include <gtest/gtest.h>

using Application::Translator;
using Core::Types::String;

namespace {

// The header lines in the order that Parse demands. It ends with a line break, so that sections
// and phrases can be appended.
const std::string Header = "Language English\nISO en\nVersion 1\nWarnings 0\nAuthor A. Writer \n";

std::unique_ptr<Translator::Language> Parse(const std::string& file) {
    return Translator::Language::Parse(AsBytes(file));
}

Translator::Languages Load(std::initializer_list<std::string> files) {
    Translator::Languages languages;
    for (const std::string& file : files)
        languages.push_back(Parse(file));
    return languages;
}

} // namespace

TEST(TranslatorTest, ReadsTheHeader) {
    // Empty and unknown lines between the header lines are skipped, and so are blanks before a
    // keyword. One blank ends the keyword; further ones, and those at the end, belong to the
    // value, but the carriage return doesn't. A number ends at the first other character, so 12b
    // is 12, and 4294967296, one more than 32 bits can hold, becomes the largest value instead of
    // 0.
    const auto language = Parse("\n \t Language  My English \r\nnothing\nISO en\r\nVersion 12b\n\nWarnings "
                                "4294967296\nAuthor A. Writer \n");
    ASSERT_TRUE(language);
    EXPECT_EQ(language->name, String(U" My English "));
    EXPECT_EQ(language->isoCode, String(U"en"));
    EXPECT_EQ(language->version, 12u);
    EXPECT_EQ(language->warnings, 4294967295u);
    EXPECT_EQ(language->author, String(U"A. Writer "));

    // Refused are an empty file, a keyword in the wrong case, header lines in the wrong order, and
    // a header without its last line.
    EXPECT_FALSE(Parse(""));
    EXPECT_FALSE(Parse("Language English\niso en\nVersion 1\nWarnings 0\nAuthor A\n"));
    EXPECT_FALSE(Parse("Language English\nISO en\nWarnings 0\nVersion 1\nAuthor A\n"));
    EXPECT_FALSE(Parse("Language English\nISO en\nVersion 1\nWarnings 0\n"));
}

TEST(TranslatorTest, ReadsPhrases) {
    // Lost stands before the first section and so belongs to none. Of two phrases with the same
    // key the first one stays, and a second section of the same name doesn't add to the first:
    // Hidden isn't found. The last line counts without a line break.
    const auto language = Parse(Header + "Phrase Lost text\n"
                                         "Section Main window\n"
                                         "  Phrase Open Open {0} \n"
                                         "Phrase  Blanks   two blanks\n"
                                         "Phrase Damaged caf\xE9 au lait\n"
                                         "Phrase OnlyKey\n"
                                         "Phrase Empty \n"
                                         "Comment Open no\n"
                                         "Phrase Open later\n"
                                         "Section Main window\n"
                                         "Phrase Hidden text\n"
                                         "Section Last\n"
                                         "Phrase Last line");
    ASSERT_TRUE(language);
    const struct {
        String section;
        String key;
        String text;
    } cases[] = {
        {U"Main window", U"Open", U"Open {0} "},
        {U"Main window", U"Blanks", U"  two blanks"},
        {U"Main window", U"Damaged", nullptr}, // and what follows is there
        {U"Main window", U"OnlyKey", nullptr},
        {U"Main window", U"Empty", U""},
        {U"Main window", U"Hidden", nullptr},
        {U"main window", U"Open", nullptr},
        {U"Last", U"Last", U"line"},
        {U"Last", U"Lost", nullptr},
        {nullptr, U"Last", nullptr},
    };
    // OnlyKey has no blank after its key and gives no phrase, while Empty has one and gives an
    // empty text. Section names are compared with their case.
    for (const auto& [section, key, text] : cases)
        EXPECT_EQ(language->GetPhrase(section, key), text) << key.ToStdString();
}

TEST(TranslatorTest, ChoosesTheUsersLanguageBeforeEnglish) {
    // The German file leaves Two empty and lacks Three, so both must come from the English one,
    // whichever language is chosen.
    const std::string english = Header + "Section A\nPhrase One one\nPhrase Two two\nPhrase Three three\n";
    const std::string german = "Language Deutsch\nISO de\nVersion 1\nWarnings 0\nAuthor A\nSection A\nPhrase "
                               "One eins\nPhrase Two \n";
    const struct {
        String locale;
        String setting;
        String one;
    } cases[] = {
        {U"de", nullptr, U"eins"}, {U"en", U"de", U"eins"},  {U"de", U"en", U"one"},
        {U"de", U"fr", U"one"},    {U"DE", nullptr, U"one"},
    };
    // A setting beats the locale. If no language has the code of the setting, as with fr, English
    // follows and not the locale's German. Codes are compared with their case, so DE doesn't find
    // de.
    for (const auto& [locale, setting, one] : cases) {
        const auto translator = Translator::Create(Load({english, german}), locale, setting);
        ASSERT_TRUE(translator);
        // Deutsch comes first in the list although it was loaded second, and whichever language is
        // in use.
        EXPECT_EQ(translator->GetLanguages()[0]->name, String(U"Deutsch"));
        EXPECT_EQ(translator->GetPhrase(U"A", U"One"), one) << locale.ToStdString();
        EXPECT_EQ(translator->GetPhrase(U"A", U"Two"), String(U"two"));
        EXPECT_EQ(translator->GetPhrase(U"A", U"Three"), String(U"three"));
        EXPECT_TRUE(translator->GetPhrase(U"A", U"Four").IsNull());
    }
    // English may be missing if the wanted language is there. With neither of them, there is no
    // translator.
    EXPECT_TRUE(Translator::Create(Load({german}), U"de", nullptr));
    EXPECT_FALSE(Translator::Create(Load({german}), U"fr", nullptr));
    EXPECT_FALSE(Translator::Create({}, U"en", nullptr));
}
