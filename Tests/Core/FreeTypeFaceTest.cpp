/*
 * Opens font files, whole, rebuilt or damaged, and checks what a face says about its languages,
 * styles and glyphs. Small builders write single font tables by hand, the fixture puts them into a
 * real font, and the face is made from the resulting bytes. A face is then given its axes and
 * pixel size before glyphs are drawn, and it keeps its FreeType and HarfBuzz sides in step. The
 * last tests use faces on several threads and feed random damage through the whole path up to
 * shaping.
 */
#include "Core/FreeTypeFace.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/Shaper.h"
#include "FontFile.h"
#include "FontFixture.h"

#include <algorithm>
#include <array>
#include <random>
#include <thread>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MULTIPLE_MASTERS_H

using namespace Core;
using Imaging::Image;
using Types::Ref;
using Types::String;
using Types::Composite::Vector2i;

namespace {

LanguageTag::Script MakeScript(const char* letters) {
    // Reads four letters without looking at the length, so the text must have at least that many.
    return {letters[0], letters[1], letters[2], letters[3]};
}

LanguageTag MakeLanguage(const char* text) {
    return LanguageTag::Parse(String::FromLatin1(text), LanguageTag::FourLetters::Language);
}

uint32_t GetGlyph(const FreeTypeFace& face, char32_t character) {
    // FreeType gives glyph 0 for a character the font does not have.
    return FT_Get_Char_Index(face.GetFreeTypeFace(), character);
}

/// The table "meta" with texts behind its records; `surplus` is added to the length of the first.
std::string MakeMeta(std::initializer_list<std::pair<const char*, std::string>> texts, uint32_t version = 1,
                     uint32_t surplus = 0) {
    std::string records = U32(version) + U32(0) + U32(0) + U32(static_cast<uint32_t>(texts.size()));
    std::string data;
    // Offsets count from the beginning of the table, past 16 bytes of header and 12 for each
    // record. With a single record its text begins at 28.
    const size_t begin = records.size() + 12 * texts.size();
    for (const auto& [tag, text] : texts) {
        records += tag + U32(static_cast<uint32_t>(begin + data.size())) +
                   U32(static_cast<uint32_t>(text.size()) + surplus);
        data += text;
        // Only the first record gets a wrong length; those behind it stay correct.
        surplus = 0;
    }
    return records + data;
}

/// Bitmaps of a single bit for each pixel, for one glyph at 12 pixels.
void AddBitmaps(FontFile& font, uint32_t glyph) {
    const std::string metrics{8, 8, 0, 8, 9, 0, 0, 9};
    // The offset 56 is the 8 bytes of header and 48 of the size record that follows. The length 28
    // is what stands behind that: 8 bytes for the range of glyphs and 20 for its description. Both
    // must change along with the layout.
    font.tables["EBLC"] = U32(0x00020000) + U32(1) + U32(56) + U32(28) + U32(1) + U32(0) +
                          std::string(24, '\0') + U16(glyph) + U16(glyph) + std::string{12, 12, 1, 1} +
                          U16(glyph) + U16(glyph) + U32(8) + U16(2) + U16(5) + U32(4) + U32(8) + metrics;
    font.tables["EBDT"] = U32(0x00020000) + "\xAA\x55\xAA\x55\xAA\x55\xAA\x55";
}

// Writes a whole number with 16 bits of fraction, as the axes are stored: 700 becomes 0x02BC0000.
uint32_t Fixed(int32_t value) {
    return static_cast<uint32_t>(value) << 16;
}

// One entry of the table of names. Platform 3 is Windows, where language 0x409 is American English
// and 0x407 German; platform 1 is Macintosh, where language 0 is English.
struct SfntName {
    uint32_t platform;
    uint32_t language;
    uint32_t id;
    std::string text;
};

/// Axes for weight (100 to 900) and optical size (8 to 72) with named styles.
void AddVariations(FontFile& font) {
    // Style 258 has an English name only for Macintosh and a German one for Windows, and 261 has
    // just a German one. This tests which name is chosen.
    const SfntName names[] = {{3, 0x409, 256, "ExtraBold"}, {3, 0x409, 257, "SemiBold"},
                              {1, 0, 258, "Bold"},          {3, 0x407, 258, "Fett"},
                              {3, 0x409, 259, "Regular"},   {3, 0x409, 260, "Huge"},
                              {3, 0x407, 261, "Zart"}};
    // The texts begin behind 6 bytes of header and 12 per record, at 90 for the seven names.
    std::string records = U16(0) + U16(std::size(names)) + U16(6 + 12 * std::size(names));
    std::string texts;
    for (const auto& [platform, language, id, text] : names) {
        // Windows names are UTF-16 with the high byte first, so each of these letters gets a zero
        // byte before it. "Fett" takes 8 bytes, while "Bold" for Macintosh takes 4.
        std::string encoded;
        for (const char letter : text)
            encoded += (platform == 3 ? std::string(1, '\0') : "") + letter;
        records += U16(platform) + U16(platform == 3) + U16(language) + U16(id) +
                   U16(static_cast<uint32_t>(encoded.size())) + U16(static_cast<uint32_t>(texts.size()));
        texts += encoded;
    }
    font.tables["name"] = records + texts;

    // Each style takes 12 bytes: its name, flags and a value for both axes. The 2000 of style 260
    // lies beyond the axis, which ends at 900.
    std::string styles;
    for (const auto& [id, weight] :
         {std::pair{256, 800}, {257, 600}, {258, 700}, {259, 400}, {260, 2000}, {261, 200}})
        styles += U16(static_cast<uint32_t>(id)) + U16(0) + U32(Fixed(weight)) + U32(Fixed(12));
    // The sizes in the header must match what follows: the axes begin at 16 and take 20 bytes
    // each, and the six styles take 12 each.
    font.tables["fvar"] = U16(1) + U16(0) + U16(16) + U16(2) + U16(2) + U16(20) + U16(6) + U16(12) + "wght" +
                          U32(Fixed(100)) + U32(Fixed(400)) + U32(Fixed(900)) + U16(0) + U16(2) + "opsz" +
                          U32(Fixed(8)) + U32(Fixed(12)) + U32(Fixed(72)) + U16(0) + U16(2) + styles;
    // The number of glyphs is copied from the font itself, because the table below has to agree
    // with it.
    const std::string glyphCount = font.tables.at("maxp").substr(4, 2);
    const auto count = static_cast<uint8_t>(glyphCount[0]) << 8 | static_cast<uint8_t>(glyphCount[1]);
    // Holds one offset per glyph and one for the end, all 0. So no glyph has variation data, and
    // the outlines look the same at each weight.
    font.tables["gvar"] = U16(1) + U16(0) + U16(2) + U16(0) + U32(20) + glyphCount + U16(0) +
                          U32(static_cast<uint32_t>(20 + 2 * (count + 1))) +
                          std::string(2 * (static_cast<size_t>(count) + 1), '\0');
}

class FreeTypeFaceTest : public FontFixture {
protected:
    // Hides the function of the same name in the fixture, which the using-declaration below brings
    // back for opening by file name.
    static Ref<FreeTypeFace> Open(const FontFile& font) {
        return FreeTypeFace::CreateFromBlob(MakeBlob(font.GetBytes()).get(), U"Test");
    }
    using FontFixture::Open;

    /// Few glyphs, and no languages.
    static FontFile GetSmallFont() { return FontFile(SystemFonts + "NotoSansOgham-Regular.ttf"); }
};

} // namespace

TEST_F(FreeTypeFaceTest, OpensOnlyScalableFonts) {
    EXPECT_EQ(FreeTypeFace::CreateFromResource(U"Fonts/NotoSans-Bold.ttf")->GetName(),
              U"Fonts/NotoSans-Bold.ttf");
    EXPECT_FALSE(FreeTypeFace::CreateFromResource(U"Fonts/Missing.ttf"));
    EXPECT_FALSE(FreeTypeFace::CreateFromResource(U"Fonts/NotoSans.pb"));
    EXPECT_FALSE(FreeTypeFace::CreateFromBlob(MakeBlob("").get(), U"Empty"));
    // A well-formed font that has nothing but a bitmap. It is refused for lack of outlines, not
    // because it is damaged.
    const std::string bitmapFont =
        "STARTFONT 2.1\nFONT a\nSIZE 8 75 75\nFONTBOUNDINGBOX 8 1 0 0\nCHARS 1\n"
        "STARTCHAR a\nENCODING 97\nSWIDTH 500 0\nDWIDTH 8 0\nBBX 8 1 0 0\nBITMAP\nFF\n"
        "ENDCHAR\nENDFONT\n";
    EXPECT_FALSE(FreeTypeFace::CreateFromBlob(MakeBlob(bitmapFont).get(), U"Bitmaps"));
}

TEST_F(FreeTypeFaceTest, LanguagesOfTheFontItself) {
    // A "dlng" text is worth 100 and a "slng" text 50; a matching script alone adds 1 and a
    // matching language 2. With "en-Latn" as the first and "de-Latn" as the second, German gets 52
    // and French 0, since a tag with a language does not speak for others of its script.
    const struct {
        std::string table;
        const char* script;
        const char* language;
        uint32_t score;
    } cases[] = {
        {MakeMeta({{"dlng", "Hani, Latn"}}), "latn", "de", 101},
        {MakeMeta({{"dlng", "Hani, Latn"}}), "cyrl", "de", 0},
        {MakeMeta({{"dlng", "en-Latn,,fr"}}), "latn", "en-US", 102},
        {MakeMeta({{"dlng", "en-Latn,,fr"}}), "latn", "fr", 102},
        {MakeMeta({{"dlng", "en-Latn"}, {"slng", "de-Latn"}}), "latn", "de", 52},
        {MakeMeta({{"dlng", "en-Latn"}, {"slng", "de-Latn"}}), "latn", "fr", 0},
        {MakeMeta({{"slng", "Cyrl"}}), "cyrl", "de", 51},
        {MakeMeta({{"Dlng", "Latn"}}), "latn", "de", 0},
        {MakeMeta({{"dlng", "Latn"}}, 2), "latn", "de", 0},
        {MakeMeta({{"dlng", "Hani,"}, {"dlng", "Latn"}}, 1, 4), "hani", "de", 101},
        {MakeMeta({{"dlng", "Hani,"}, {"dlng", "Latn"}}, 1, 5), "hani", "de", 0},
        {MakeMeta({{"dlng", "Hani,"}, {"dlng", "Latn"}}, 1, 5), "latn", "de", 101},
        {MakeMeta({{"dlng", "Latn"}}).substr(0, 24), "latn", "de", 0},
        {MakeMeta({{"dlng", "Latn"}}).append(0x400000 - 33, ' '), "latn", "de", 101},
        {MakeMeta({{"dlng", "Latn"}}).append(0x400000 - 32, ' '), "latn", "de", 0},
    };
    for (const auto& [table, script, language, score] : cases) {
        FontFile font = GetSmallFont();
        // On the limits among the cases: "Hani," has 5 bytes, and a surplus of 4 ends exactly with
        // the table. With 5 it runs one byte over, and that record alone is dropped. The table
        // with only "Latn" has 32 bytes, so the padded ones have 0x3FFFFF, which is still read,
        // and 0x400000, which is not.
        font.tables["meta"] = table;
        const Ref<FreeTypeFace> face = Open(font);
        ASSERT_TRUE(face);
        EXPECT_EQ(face->ScoreLanguage(MakeScript(script), MakeLanguage(language)), score)
            << table.substr(16, 48) << " " << script << " " << language;
    }
}

TEST_F(FreeTypeFaceTest, LanguagesOfItsMetadataAndCharacters) {
    const Ref<FreeTypeFace> face = Open("NotoSansThai-Regular.ttf");
    // Only the last two entries count. The others stand in another field, are indented, lack a
    // script or lack the closing quote. The ends of the lines vary, and the last line has none.
    const std::string metadata =
        "name: \"th_Thai\"\n languages: \"lo_Thai\"\nlanguages: \"en\"\nlanguages: \"de_\"\n"
        "languages: \"nod_Thai\r\nlanguages: \"tts_Thai_x\"\r\nlanguages: \"my_Mymr\"";
    IO::MemoryStreamReader reader(metadata.data(), static_cast<uint32_t>(metadata.size()));
    face->LoadMetadata(reader);
    const auto score = [&](const char* script, const char* language) {
        return face->ScoreLanguage(MakeScript(script), MakeLanguage(language));
    };
    EXPECT_EQ(score("thai", "tts"), 102u);
    EXPECT_EQ(score("mymr", "my"), 102u);
    // The characters have not been looked at yet, so even Thai gets nothing for the Thai script.
    for (const char* language : {"th", "lo", "en", "de", "nod"})
        EXPECT_EQ(score("thai", language), 0u) << language;

    // From here on the scripts of the characters count too, like a "dlng" text without a language.
    // The common script "zyyy" also gets 101, while Hebrew, which the font lacks, stays at 0.
    face->Finish();
    EXPECT_EQ(score("thai", "th"), 101u);
    EXPECT_EQ(score("zyyy", "th"), 101u);
    EXPECT_EQ(score("hebr", "th"), 0u);
}

TEST_F(FreeTypeFaceTest, DrawsGlyphsIntoTheImageWhenItIsLargeEnough) {
    const Ref<FreeTypeFace> face = Open("NotoSans-Regular.ttf");
    face->SetPixelSize(20);
    FreeTypeFace::GlyphPlace place;
    const Ref<Image> letter = face->RenderGlyph(GetGlyph(*face, U'l'), 0, nullptr, place);
    ASSERT_TRUE(letter);
    // A plain bar: 2 pixels wide, and as high as the letter.
    EXPECT_EQ(place.size, (Vector2i{static_cast<int32_t>(letter->GetWidth()),
                                    static_cast<int32_t>(letter->GetHeight())}));
    // 0.76 * 20 is 15.2 pixels, and rounding to whole pixels may add or take up to one.
    EXPECT_NEAR(place.size.y, 0.76 * 20, 1);
    // The bearing counts from the baseline to the top, so both are equal for a letter that stands
    // on the baseline.
    EXPECT_EQ(place.bearing.y, place.size.y);
    EXPECT_EQ(place.advance, 5);
    // The four bytes of a pixel must be the same: 0x80 * 0x01010101 is 0x80808080.
    const auto isGrey = [](uint32_t pixel) { return pixel == (pixel & 0xFF) * 0x01010101u; };
    EXPECT_TRUE(std::ranges::all_of(letter->GetPixels(), isGrey));
    // The second pixel of the ninth row, in the middle of the bar, so it must have ink.
    EXPECT_GT(letter->GetPixels()[letter->GetWidth() * 8 + 1], 0u);

    // Half a pixel to the right there is as much ink, but elsewhere.
    const auto sumInk = [](const Image& image) {
        uint32_t sum = 0;
        for (const uint32_t pixel : image.GetPixels())
            sum += pixel & 0xFF;
        return sum;
    };
    // The offset is in 64ths of a pixel. A shift spreads the ink over other columns, but the sum
    // may differ by no more than 2 percent.
    const Ref<Image> shifted = face->RenderGlyph(GetGlyph(*face, U'l'), 32, nullptr, place);
    EXPECT_FALSE(std::ranges::equal(shifted->GetPixels(), letter->GetPixels()));
    EXPECT_NEAR(sumInk(*shifted), sumInk(*letter), 0.02 * sumInk(*letter));

    const Ref<Image> large =
        Image::Create(Types::Uuid::Create(), 20, 20, Imaging::Alpha::Present, Imaging::PixelFormat::Bgra8);
    // The 7 marks pixels that nobody has written to.
    std::ranges::fill(large->GetPixels(), 7);
    // A space has no pixels, yet this is a success: the given image comes back, with a size of
    // zero.
    EXPECT_EQ(face->RenderGlyph(GetGlyph(*face, U' '), 0, large, place), large);
    EXPECT_EQ(place.size, Vector2i{});
    EXPECT_EQ(face->RenderGlyph(GetGlyph(*face, U'l'), 0, large, place), large);
    // The glyph lies in the top left corner, so the same pixel is found with the row length of 20
    // instead of its own.
    EXPECT_EQ(large->GetPixels()[20 * 8 + 1], letter->GetPixels()[letter->GetWidth() * 8 + 1]);
    // Outside the glyph's rectangle the sevens are still there, which also shows that the space
    // has drawn nothing.
    EXPECT_EQ(std::ranges::count(large->GetPixels(), 7u), 20 * 20 - place.size.x * place.size.y);

    face->SetPixelSize(40);
    // At 40 pixels the letter is about 30 high and no longer fits into 20, so a new image is made.
    EXPECT_NE(face->RenderGlyph(GetGlyph(*face, U'l'), 0, large, place), large);
    // A glyph the font does not have gives null, even though there is an image to draw into.
    EXPECT_FALSE(face->RenderGlyph(1000000, 0, large, place));
}

TEST_F(FreeTypeFaceTest, DrawsOutlinesAlsoWhereTheFontHasBitmaps) {
    FontFile font(SystemFonts + "NotoSans-Regular.ttf");
    const Ref<FreeTypeFace> plain = Open(font);
    const uint32_t glyph = GetGlyph(*plain, U'H');
    // The first face was made from a copy of the bytes, so it stays without bitmaps.
    AddBitmaps(font, glyph);
    const Ref<FreeTypeFace> withBitmaps = Open(font);
    // Makes sure that FreeType has accepted the handmade tables; otherwise the comparison below
    // would prove nothing.
    ASSERT_EQ(withBitmaps->GetFreeTypeFace()->num_fixed_sizes, 1);
    FreeTypeFace::GlyphPlace places[2];
    // 12 pixels is the very size the bitmaps are made for, where FreeType would prefer them by
    // default.
    plain->SetPixelSize(12);
    withBitmaps->SetPixelSize(12);
    const Ref<Image> expected = plain->RenderGlyph(glyph, 0, nullptr, places[0]);
    const Ref<Image> drawn = withBitmaps->RenderGlyph(glyph, 0, nullptr, places[1]);
    EXPECT_TRUE(std::ranges::equal(drawn->GetPixels(), expected->GetPixels()));
}

TEST_F(FreeTypeFaceTest, NamedStylesSetTheAxesOfBothLibraries) {
    FontFile font = GetSmallFont();
    AddVariations(font);
    const Ref<FreeTypeFace> face = Open(font);
    ASSERT_EQ(face->GetAxes().size(), 2u);
    // Case does not matter, and "Semi" finds "SemiBold" by its beginning. "Bold" is not taken for
    // "ExtraBold" or "SemiBold", which come before it. "Huge" is cut to the 900 of the axis.
    // "Zart" is found as the only name of its style, but "Fett" is not, because that style goes by
    // "Bold"; like other unknown names it gives the default, 400.
    const struct {
        String style;
        float weight;
    } cases[] = {{U"Bold", 700}, {U"bold", 700}, {U"Semi", 600},      {U"Regular", 400}, {U"Huge", 900},
                 {U"Zart", 200}, {U"Fett", 400}, {U"Condensed", 400}, {U"", 700},        {nullptr, 400}};
    for (const auto& [style, weight] : cases)
        EXPECT_EQ(face->GetStyleAxes(style)[0].value, weight) << style.ToStdString();

    face->SetAxes(face->GetStyleAxes(U"Bold"));
    // The axis ends at 72, so that is what both libraries must get. The weight set before has to
    // survive this call.
    face->SetOpticalSize(100);
    EXPECT_EQ(face->GetAxes()[0].value, 700);
    EXPECT_EQ(face->GetAxes()[1].value, 72);
    // FreeType is asked directly, because the face could report axes that it never passed on. Its
    // values have 16 bits of fraction.
    FT_Fixed drawn[2] = {};
    ASSERT_EQ(FT_Get_Var_Design_Coordinates(face->GetFreeTypeFace(), 2, drawn), 0);
    EXPECT_EQ(drawn[0], 700 << 16);
    EXPECT_EQ(drawn[1], 72 << 16);
    unsigned count = 0;
    const int* const shaped = hb_font_get_var_coords_normalized(face->GetHarfBuzzFont(), &count);
    ASSERT_EQ(count, 2u);
    // HarfBuzz scales the way from the default to the maximum to 16384: (700 - 400) / (900 - 400)
    // is 0.6. The optical size is at its maximum and gives the full 16384.
    EXPECT_NEAR(shaped[0], 0.6 * 16384, 1);
    EXPECT_EQ(shaped[1], 16384);
    EXPECT_EQ(hb_font_get_ptem(face->GetHarfBuzzFont()), 72);

    // Without axes the result is empty, so a caller must not take its first element unasked.
    EXPECT_TRUE(Open("NotoSans-Regular.ttf")->GetStyleAxes(U"Bold").empty());
}

TEST_F(FreeTypeFaceTest, FacesComeAndGoOnAnyThread) {
    FontFile font = GetSmallFont();
    AddVariations(font);
    // Shared by the threads and kept until they are joined, while each face belongs to one thread.
    const Blob bytes = MakeBlob(font.GetBytes());
    const auto work = [&] {
        for (int i = 0; i < 50; ++i) {
            // Making and dropping a face changes the FreeType library they have in common, which
            // FreeType does not guard itself, so the face's code has to take care of it.
            const Ref<FreeTypeFace> face = FreeTypeFace::CreateFromBlob(bytes.get(), U"Shared");
            face->SetAxes(face->GetStyleAxes(U"Bold"));
            FreeTypeFace::GlyphPlace place;
            face->SetPixelSize(12);
            EXPECT_TRUE(face->RenderGlyph(5, 0, nullptr, place));
        }
    };
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back(work);
    for (std::thread& thread : threads)
        thread.join();
}

/// Run it with --gtest_repeat=1000 for other damages each time.
TEST_F(FreeTypeFaceTest, DamagedFontsAreRefusedOrUsable) {
    // Keeps its state between repetitions in one process, so each goes on with new damages. The
    // seed is the default one, so the first run is the same each time.
    static std::mt19937 random;
    const LanguageTag language = MakeLanguage("th");
    FontFile variable(SystemFonts + "NotoSansThai-Regular.ttf");
    AddVariations(variable);
    AddBitmaps(variable, 5);
    variable.tables["meta"] = MakeMeta({{"dlng", "Thai"}});
    // Has variations, bitmaps and language records on top of the real tables, so that damage can
    // reach the code for each of them.
    const std::string good = variable.GetBytes();
    int opened = 0;
    for (int i = 0; i < 100; ++i) {
        std::string bytes = good;
        // A quarter of the fonts are cut off at a random length. The others keep their length and
        // get 5, 10 or 15 random bytes.
        if (i % 4 == 0)
            bytes.resize(random() % bytes.size());
        // Most numbers that matter stand at the beginnings of the tables.
        for (int damages = i % 4 * 5; damages > 0; --damages) {
            const auto table = std::next(variable.tables.begin(), random() % variable.tables.size());
            // Looks for the table in the undamaged bytes, as earlier damage could have changed its
            // contents. The position also holds for the copy, which has the same length here.
            const size_t begin = good.find(table->second);
            bytes[begin + random() % std::min<size_t>(table->second.size(), 200)] =
                static_cast<char>(random());
        }
        const Ref<FreeTypeFace> face = FreeTypeFace::CreateFromBlob(MakeBlob(bytes).get(), U"Damaged");
        // Refusing a damaged font is a good result. One that is accepted must get through
        // everything below without a crash; what it draws is not checked.
        if (!face)
            continue;
        ++opened;
        face->Finish();
        face->SetAxes(face->GetStyleAxes(U"Bold"));
        face->SetPixelSize(12);
        FreeTypeFace::GlyphPlace place;
        for (uint32_t glyph = 0; glyph < 20; ++glyph)
            face->RenderGlyph(glyph, 16, nullptr, place);
        const auto list = Types::MakeRef<FontList>();
        // May add nothing if the damaged font has no characters left, so shaping must cope with an
        // empty list as well.
        list->Add(face, 1);
        Types::Collections::ValBuffer<ShapedRun> runs;
        Shaper().ShapeParagraph({String::FromUtf8("ผู้ใหญ่ ABC"), 48, 12, 12, &language, list}, runs);
    }
    // If each font were refused, the steps after opening would have gone untested.
    EXPECT_GT(opened, 0);
}
