/*
 * Checks which characters a font list knows and which face it picks for a character or a language.
 * Most faces are built in memory: a small font gets a new character map and, where needed,
 * metadata that names its languages. A list asks its own faces first, then its fallback list. The
 * last test covers the lists made from the fonts of the system, and the cache that loads their
 * files.
 */
#include "Core/FontList.h"

#include "Core/FontDataCache.h"
#include "Core/IO/MemoryStreamReader.h"
#include "FontFile.h"
#include "FontFixture.h"

#include <cstring>

using namespace Core;
using Types::Ref;
using Types::String;

namespace {

class FontListTest : public FontFixture {
protected:
    /// A font with these characters and no languages.
    static Ref<FreeTypeFace> MakeFace(const std::string& groups, int format = 12) {
        // Only the character map is replaced, so the rest of the font stays valid. An empty
        // `groups` leaves a font without characters.
        FontFile font(SystemFonts + "NotoSansOgham-Regular.ttf");
        font.SetCharacters(groups, format);
        return FreeTypeFace::CreateFromBlob(MakeBlob(font.GetBytes()).get(), U"Test");
    }

    static void SetLanguages(FreeTypeFace& face, const char* metadata) {
        IO::MemoryStreamReader reader(metadata, static_cast<uint32_t>(strlen(metadata)));
        face.LoadMetadata(reader);
    }

    // One group of a character map, both ends included; its first glyph is 1.
    static std::string Group(uint32_t first, uint32_t last) { return U32(first) + U32(last) + U32(1); }

    static constexpr LanguageTag::Script Latin{'l', 'a', 't', 'n'};
    const LanguageTag english = LanguageTag::Parse(U"en", LanguageTag::FourLetters::Language);
};

} // namespace

TEST_F(FontListTest, KnowsTheCharactersOfItsFaces) {
    // The ranges lie on both sides of 0x8000 and beyond 16 bits, where tables split into pages
    // tend to go wrong. They hold 10, 6 and 2 characters, 18 together.
    FontList list;
    list.Add(MakeFace(Group('A', 'J') + Group(0x7FFE, 0x8003) + Group(0x20000, 0x20001)), 1);
    // Neither a face without characters nor a null one gets an item, so a single one is left.
    list.Add(MakeFace(""), 1);
    list.Add(nullptr, 1);
    ASSERT_EQ(list.GetItems().size(), 1u);
    const FontListItem& item = *list.GetItems()[0];
    for (const uint32_t code : {0x41, 0x4A, 0x7FFE, 0x7FFF, 0x8000, 0x8003, 0x20000, 0x20001})
        EXPECT_TRUE(item.Covers(code)) << code;
    // Mostly the direct neighbours of the ranges, then 0 and values at and beyond the end of
    // Unicode, which must not lead outside the item's data.
    for (const uint32_t code :
         {0u, 0x40u, 0x4Bu, 0x7FFDu, 0x8004u, 0x1FFFFu, 0x20002u, 0x10FFFFu, 0xFFFFFFFFu})
        EXPECT_FALSE(item.Covers(code)) << code;
    EXPECT_EQ(item.CountCharacters(), 18u);
}

TEST_F(FontListTest, CharactersEndWithUnicodeHoweverFarADamagedMapGoes) {
    FontList list;
    // Format 13 gives one glyph to a whole group, so a range this long needs no more glyphs than
    // the font has. Counting from 1 and stopping at 0x10FFFF leaves 0x10FFFF characters.
    list.Add(MakeFace(Group(1, 0xFFFFFFFF), 13), 1);
    EXPECT_EQ(list.GetItems()[0]->CountCharacters(), 0x10FFFFu);
}

TEST_F(FontListTest, FindsTheFaceThatServesBest) {
    const auto fallback = Types::MakeRef<FontList>();
    fallback->Add(MakeFace(Group('A', 'C')), 1);
    FontList list(fallback);
    // An empty list without a fallback finds nothing; with one, it passes the question on.
    EXPECT_EQ(FontList().FindFaceForCharacter(Latin, english, 'A'), nullptr);
    EXPECT_EQ(list.FindFaceForCharacter(Latin, english, 'A'), fallback->GetItems()[0].get());
    EXPECT_EQ(list.FindFaceForCharacter(Latin, english, 'Z'), nullptr);

    // Items 0 to 3 have no language, German, English and English. They cover A and B but not C,
    // which only the fallback has.
    for (const char* languages :
         {"", "languages: \"de_Latn\"", "languages: \"en_Latn\"", "languages: \"en_Latn\""}) {
        const Ref<FreeTypeFace> face = MakeFace(Group('A', 'B'));
        SetLanguages(*face, languages);
        list.Add(face, 1);
    }
    const auto items = list.GetItems();
    const LanguageTag german = LanguageTag::Parse(U"de", LanguageTag::FourLetters::Language);
    const LanguageTag french = LanguageTag::Parse(U"fr", LanguageTag::FourLetters::Language);
    // Items 2 and 3 serve equally well, so the earlier one wins.
    EXPECT_EQ(list.FindFaceForCharacter(Latin, english, 'A'), items[2].get());
    EXPECT_EQ(list.FindFaceForCharacter(Latin, german, 'A'), items[1].get());
    // No face names French, so the first that has the character is taken.
    EXPECT_EQ(list.FindFaceForCharacter(Latin, french, 'A'), items[0].get());
    EXPECT_EQ(list.FindFaceForCharacter(Latin, english, 'C'), fallback->GetItems()[0].get());
    // Nobody has Z. Now that the list has faces of its own, it gives its first one rather than
    // null as above.
    EXPECT_EQ(list.FindFaceForCharacter(Latin, english, 'Z'), items[0].get());
    EXPECT_EQ(list.FindFaceForLanguage(Latin, german), items[1].get());
    // A search by language has no such last resort.
    EXPECT_EQ(list.FindFaceForLanguage(Latin, french), nullptr);
}

TEST_F(FontListTest, SystemListsBeginWithTheProgramsFaceAndHoldEachFileOnce) {
    // Shared by both lists, so files they have in common need loading only once.
    FontDataCache cache;
    for (const bool bold : {false, true}) {
        const Ref<FontList> list = FontList::CreateSystemList(cache, bold);
        ASSERT_TRUE(list);
        const auto items = list->GetItems();
        EXPECT_EQ(items[0]->GetFace().GetName().ToStdString(),
                  bold ? "Fonts/NotoSans-Bold.ttf" : "Fonts/NotoSans-Regular.ttf");
        EXPECT_GT(items.size(), 1u);
        EXPECT_LE(items.size(), 40u);
        // Compares the bytes of each pair, as the same file could be found under two names.
        for (size_t i = 0; i < items.size(); ++i)
            for (size_t j = 0; j < i; ++j)
                EXPECT_FALSE(HaveSameBytes(items[i]->GetFace().GetBytes(), items[j]->GetFace().GetBytes()));
    }
    const std::string file = SystemFonts + "NotoSansThai-Regular.ttf";
    // The second call returns the same object as the first, not another copy of the file.
    EXPECT_EQ(cache.Load(file), cache.Load(file));
    EXPECT_EQ(cache.Load("/missing"), nullptr);

    // Without resources the program's own face is missing, and with it the whole list. They are
    // started again afterwards, so that the destructor of the fixture has something to shut down.
    Resource::Shutdown();
    EXPECT_FALSE(FontList::CreateSystemList(cache, false));
    EXPECT_TRUE(Resource::Initialize(Assets::Pack()));
}
