/*
 * Checks how a paragraph becomes runs of placed glyphs, and where the caret stands in them. Glyphs
 * are compared with the output of the hb-shape tool; the order of runs and the choice of faces are
 * turned into short strings that can be read in the tables. Shaping goes through the fixture's
 * Shape with fonts of the system, while the caret test builds its runs by hand and needs no font.
 */
#include "Core/Shaper.h"

#include "FontFixture.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <sstream>

using namespace Core;
using Types::String;
using Runs = Types::Collections::ValBuffer<ShapedRun>;

namespace {

/// What hb-shape prints: id=cluster+advance for each glyph, with "@x,y" before the advance where it is moved.
std::string ShapeWithTool(const std::string& font, const std::string& text, const char* language) {
    // Size 48 and 12 pixels are the values Shape passes on, so the advances are in the same unit.
    // The text stands in single quotes for the shell and must not contain one itself. The locale
    // makes the tool read it as UTF-8.
    const std::string command =
        "LC_ALL=C.UTF-8 hb-shape --no-glyph-names --font-size=48 --font-ppem=12 --language=" +
        std::string(language) + " " + font + " '" + text + "'";
    FILE* const pipe = popen(command.c_str(), "r");
    std::string output;
    std::array<char, 4096> part;
    while (fgets(part.data(), part.size(), pipe))
        output += part.data();
    EXPECT_EQ(pclose(pipe), 0);
    // If there is nothing but line breaks, npos + 1 is 0 and the whole text goes.
    output.erase(output.find_last_not_of('\n') + 1);
    return output;
}

std::string Describe(const ShapedRun& run) {
    std::ostringstream text;
    for (const ShapedGlyph& glyph : run.glyphs) {
        // tellp() is 0 as long as nothing is written, so the first glyph opens the bracket and the
        // later ones get a bar.
        text << (text.tellp() ? "|" : "[") << glyph.id << "=" << glyph.cluster;
        if (glyph.xOffset || glyph.yOffset)
            text << "@" << glyph.xOffset << "," << glyph.yOffset;
        text << "+" << glyph.xAdvance;
    }
    return text.str() + "]";
}

/// Starts of the runs as they are seen, with "<" behind those from right to left.
std::string DescribeOrder(const Runs& runs) {
    std::string text;
    for (const ShapedRun& run : runs)
        text += (text.empty() ? "" : " ") + std::to_string(run.start) + (run.rightToLeft ? "<" : "");
    return text;
}

/// Which faces of the list draw the text, in its logical order.
std::string DescribeFaces(Runs runs, const FontList& fonts) {
    // The runs are a copy, so sorting them doesn't disturb the caller's visual order.
    std::ranges::sort(runs, {}, &ShapedRun::start);
    std::string text;
    // A run gives the index of its face once for each character and then a blank: two characters
    // from the first face and one from the third read "00 2 ". One digit is enough for up to ten
    // faces.
    for (const ShapedRun& run : runs)
        for (size_t i = 0; i < fonts.GetItems().size(); ++i)
            if (run.font == fonts.GetItems()[i].get())
                text += std::string(run.count, static_cast<char>('0' + i)) + " ";
    return text;
}

// Glyphs are pairs of cluster and advance from left to right as seen, so the clusters fall in a
// run from right to left.
ShapedRun MakeRun(uint32_t start, uint32_t count, bool rightToLeft,
                  std::initializer_list<std::pair<uint32_t, int32_t>> glyphs) {
    ShapedRun run;
    run.start = start;
    run.count = count;
    run.rightToLeft = rightToLeft;
    for (const auto& [cluster, advance] : glyphs)
        run.glyphs.Add({0, cluster, 0, 0, advance});
    return run;
}

class ShaperTest : public FontFixture {
protected:
    Runs Shape(const String& text, const Types::Ref<FontList>& fonts, const char* language = "en") {
        const auto tag = LanguageTag::Parse(String::FromLatin1(language), LanguageTag::FourLetters::Language);
        Runs runs;
        Shaper().ShapeParagraph({text, 48, 12, 12, &tag, fonts}, runs);
        return runs;
    }
};

} // namespace

TEST_F(ShaperTest, GlyphsOfHbShape) {
    const struct {
        const char* font;
        const char* language;
        const char* text;
    } cases[] = {
        {"NotoSans-Regular.ttf", "en", "AVATAR Town, Te"},
        {"NotoSerif-Regular.ttf", "en", "office fluffy final"},
        {"NotoNaskhArabic-Regular.ttf", "ar", "السلام عليكم"},
        {"NotoSansThai-Regular.ttf", "th", "ผู้ใหญ่กำลังน้ำ"},
        {"NotoSansHebrew-Regular.ttf", "he", "שָׁלוֹם"},
    };
    // The texts exercise kerning, ligatures, joined Arabic letters and the marks of Thai and
    // Hebrew. Each must stay one run, as only the first is compared.
    for (const auto& [font, language, text] : cases) {
        const Runs runs = Shape(String::FromUtf8(text), MakeList({font}), language);
        ASSERT_EQ(runs.GetCount(), 1u) << text;
        EXPECT_EQ(Describe(runs[0]), ShapeWithTool(SystemFonts + font, text, language)) << text;
    }
}

TEST_F(ShaperTest, RunsStandAsTheyAreSeen) {
    const auto fonts =
        MakeList({"NotoSans-Regular.ttf", "NotoSansHebrew-Regular.ttf", "NotoSansArabic-Regular.ttf"});
    // The first letter sets the direction of the paragraph. In "ab אב 12 cd" the number at 6
    // follows the Hebrew in the text but is seen to its left, hence "0 6 3< 8". In "אב ab 12" the
    // paragraph runs from right to left, so the part from 3 on is seen first.
    const struct {
        const char* text;
        const char* order;
    } cases[] = {
        {"", ""},
        {"abc 12", "0"},
        {"ab אב 12 cd", "0 6 3< 8"},
        {"אב ab 12", "3 0<"},
        {"אב سلام", "3< 0<"}, // one direction, two scripts
    };
    for (const auto& [text, order] : cases)
        EXPECT_EQ(DescribeOrder(Shape(String::FromUtf8(text), fonts)), order) << text;

    const Runs hebrew = Shape(String::FromUtf8("אבג"), fonts);
    // Glyphs are stored from left to right as seen, so the last letter comes first.
    EXPECT_EQ(hebrew[0].glyphs[0].cluster, 2u);
    EXPECT_EQ(hebrew[0].glyphs[2].cluster, 0u);
}

TEST_F(ShaperTest, EachCharacterGetsAFaceThatHasIt) {
    const auto fonts =
        MakeList({"NotoSans-Regular.ttf", "NotoSansThai-Regular.ttf", "NotoSansSymbols2-Regular.ttf"});
    // A change of script alone doesn't split a run while the face has the characters, as with
    // Cyrillic and digits. The space between two chess pieces returns to the first face. U+E000 is
    // in none of the faces and stays with the first, without a run of its own.
    const struct {
        const char32_t* text;
        const char* faces;
    } cases[] = {
        {U"дом 12, дом", "00000000000 "}, {U"12 дом", "000000 "},
        {U"ab\u2654cd", "00 2 00 "},      {U"ab\u2654\u2655 \u2654", "00 22 0 2 "},
        {U"ab\u0E01\u0E02c", "00 11 0 "}, {U"a\uE000b", "000 "},
        {U"a\U0001F0A1", "0 2 "},
    };
    for (const auto& [text, faces] : cases)
        EXPECT_EQ(DescribeFaces(Shape(String::FromUtf32(text), fonts), *fonts), faces)
            << String::FromUtf32(text).ToStdString();
    // A list without faces gives no runs instead of failing.
    EXPECT_TRUE(Shape(U"ab", Types::MakeRef<FontList>()).IsEmpty());
}

TEST_F(ShaperTest, SizesFollowTheScaleOfTheFace) {
    const auto fonts = Types::MakeRef<FontList>();
    // The scale of 4/3 turns the 12 pixels Shape asks for into 16, and its 48 units for each em
    // into 64.
    fonts->Add(Open("NotoSans-Regular.ttf"), 128 / 96.0f);
    const Runs runs = Shape(U"H", fonts);
    EXPECT_EQ(runs[0].pixelSize, 16);
    EXPECT_FLOAT_EQ(runs[0].opticalSize, 16);
    EXPECT_EQ(runs[0].glyphs[0].xAdvance, 47); // 741 of 1000 units, at 64 for each em
}

TEST(CaretTest, StandsAtBothEndsOfAChangeOfDirection) {
    // A caret inside a ligature divides its width: index 2 is one of three characters into ffi, so
    // 10 + 30 / 3 = 20. The fi that ends the run is not divided, so index 5 stands at 40. An index
    // behind the text stands at its end, 60.
    const Runs ligatures{MakeRun(0, 6, false, {{0, 10}, {1, 30}, {4, 20}})}; // a, ffi, fi
    // The second run covers 25 to 61 and is read from its right edge. Index 3 is therefore both
    // the end of the first run at 25 and the start of the second at 61. Index 6 halves the glyph
    // of cluster 5, which lies between 25 and 45: 35.
    const Runs mixed{MakeRun(0, 3, false, {{0, 10}, {1, 10}, {2, 5}}),
                     MakeRun(3, 4, true, {{5, 20}, {4, 8}, {3, 8}})};
    // Here the run from right to left comes first, so index 2 is its left edge at 0 and also the
    // start of the next run at 20.
    const Runs later{MakeRun(0, 2, true, {{1, 10}, {0, 10}}), MakeRun(2, 1, false, {{2, 7}})};
    const struct {
        const Runs& runs;
        uint32_t index;
        int32_t leftToRight; ///< -1 for none
        int32_t rightToLeft;
    } cases[] = {
        {ligatures, 0, 0, -1},  {ligatures, 1, 10, -1}, {ligatures, 2, 20, -1}, {ligatures, 3, 30, -1},
        {ligatures, 4, 40, -1}, {ligatures, 5, 40, -1}, {ligatures, 6, 60, -1}, {ligatures, 9, 60, -1},
        {mixed, 2, 20, -1},     {mixed, 3, 25, 61},     {mixed, 4, -1, 53},     {mixed, 5, -1, 45},
        {mixed, 6, -1, 35},     {mixed, 7, -1, 25},     {later, 0, -1, 20},     {later, 2, 20, 0},
        {later, 3, 27, -1},     {Runs(), 4, 0, 0},
    };
    for (const auto& [runs, index, leftToRight, rightToLeft] : cases) {
        const CaretPositions caret = Shaper::GetCaretPositions(runs, index);
        EXPECT_EQ(caret.hasLeftToRight ? caret.leftToRightX : -1, leftToRight)
            << runs.GetCount() << " " << index;
        EXPECT_EQ(caret.hasRightToLeft ? caret.rightToLeftX : -1, rightToLeft)
            << runs.GetCount() << " " << index;
    }
}
