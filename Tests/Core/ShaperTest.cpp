#include "Core/Shaper.h"

#include "FontFixture.h"

#include <array>
#include <cstdio>
#include <sstream>

using namespace Core;
using Types::String;
using Runs = Types::Collections::ValBuffer<ShapedRun>;

namespace {

/// What hb-shape prints: id=cluster+advance for each glyph, with "@x,y" before the advance where it is moved.
std::string ShapeWithTool(const std::string& font, const std::string& text, const char* language) {
    const std::string command =
        "hb-shape --no-glyph-names --font-size=48 --font-ppem=12 --language=" + std::string(language) + " " +
        font + " '" + text + "'";
    FILE* const pipe = popen(command.c_str(), "r");
    std::string output;
    std::array<char, 4096> part;
    while (fgets(part.data(), part.size(), pipe))
        output += part.data();
    EXPECT_EQ(pclose(pipe), 0);
    output.erase(output.find_last_not_of('\n') + 1);
    return output;
}

std::string Describe(const ShapedRun& run) {
    std::ostringstream text;
    for (const ShapedGlyph& glyph : run.glyphs) {
        text << (text.tellp() ? "|" : "[") << glyph.id << "=" << glyph.cluster;
        if (glyph.xOffset || glyph.yOffset)
            text << "@" << glyph.xOffset << "," << glyph.yOffset;
        text << "+" << glyph.xAdvance;
    }
    return text.str() + "]";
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
    for (const auto& [font, language, text] : cases) {
        const Runs runs = Shape(String::FromUtf8(text), MakeList({font}), language);
        ASSERT_EQ(runs.GetCount(), 1u) << text;
        EXPECT_EQ(Describe(runs[0]), ShapeWithTool(std::string(SystemFonts) + font, text, language)) << text;
    }
}
