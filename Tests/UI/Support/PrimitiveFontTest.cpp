/*
 * Checks the letters that a font renders into its pages and the quads that it puts into a buffer
 * for them. A test draws a text, GetLetters turns the triangles back into letters with their place
 * in the page and in the view, and SumInk adds up the opacity found there. Since a letter has its
 * own columns in a page, the column also serves to tell which letter was drawn. The buffer is
 * shared by the drawing calls of a test and has to be cleared between those that are looked at
 * separately.
 */
#include "UI/Support/Primitives/PrimitiveFont.h"

#include "Core/FontFixture.h"
#include "Core/Shaper.h"
#include "UI/Support/Primitives/PrimitiveFontTextMetrics.h"

#include <algorithm>
#include <cmath>
#include <set>

using namespace UI::Support;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::String;

namespace {

constexpr int32_t Size = 128;

/// A letter as it lies in the buffer.
struct Letter {
    // Not owned. It is the texture that the batch points to.
    const Image* page;
    int32_t column; ///< of the page
    int32_t width;
    float left; ///< in the view
    float right;
    float top;

    // Goes over the full height of the page, which is right only because letters lie side by side
    // and never one above another. The ink is the alpha in the top byte.
    uint64_t SumInk() const {
        uint64_t sum = 0;
        for (uint32_t row = 0; row < page->GetHeight(); ++row)
            for (int32_t i = column; i < column + width; ++i)
                sum += page->GetPixels()[row * page->GetWidth() + static_cast<uint32_t>(i)] >> 24;
        return sum;
    }
};

std::vector<Letter> GetLetters(PrimitiveBuffer& buffer) {
    std::vector<Letter> letters;
    for (const PrimitiveBuffer::Batch& batch : buffer.GetTriangles().batches) {
        EXPECT_EQ(batch.colorMode, ColorMode::Text);
        EXPECT_EQ(batch.blending, PrimitiveBlending::Alpha);
        // Two triangles make a letter, so the step is 2. The corners are the same vertices as for
        // any rectangle of the buffer.
        for (uint32_t i = batch.first; i < batch.first + batch.count; i += 2) {
            const auto& leftTop = buffer.GetTriangles().records[i].vertices[0];
            const auto& rightBottom = buffer.GetTriangles().records[i + 1].vertices[1];
            const auto toColumn = [&](float u) {
                // Rounded and not cut off, because a coordinate multiplied by the page width may
                // come out just below the whole column.
                return static_cast<int32_t>(std::lround(u * static_cast<float>(batch.texture->GetWidth())));
            };
            const int32_t column = toColumn(leftTop.coordinate.x);
            letters.push_back({batch.texture, column, toColumn(rightBottom.coordinate.x) - column,
                               leftTop.position.x, rightBottom.position.x, leftTop.position.y});
        }
    }
    return letters;
}

class PrimitiveFontTest : public FontFixture {
protected:
    Ref<PrimitiveFont> CreateFont(bool bold = false) {
        return PrimitiveFont::Create(Core::FontList::CreatePackList(bold), Size);
    }

    std::vector<Letter> Draw(PrimitiveFont& font, const String& text) {
        // Without this the letters of the previous text would be returned as well.
        buffer_.Clear();
        font.DrawText(buffer_, {}, text, {}, 1);
        return GetLetters(buffer_);
    }

    PrimitiveBuffer buffer_{false};
};

TEST_F(PrimitiveFontTest, LettersLieApartOnOneWhitePage) {
    String ascii = U"";
    // From ! to ~ there are 94 characters. The blank before them is left out.
    for (char32_t code = U'!'; code <= U'~'; ++code)
        ascii.Append(String::FromUtf32(&code, 1));
    for (const bool bold : {false, true}) {
        const auto font = CreateFont(bold);
        std::vector<Letter> letters = Draw(*font, ascii);
        ASSERT_EQ(letters.size(), ascii.GetLength());
        // The page need not be filled in the order of the text, so neighbours are found by
        // sorting.
        std::ranges::sort(letters, {}, &Letter::column);
        for (size_t i = 1; i < letters.size(); ++i) {
            EXPECT_EQ(letters[i].page, letters[0].page);
            // At least 128 / 8 = 16 columns stay free between two letters.
            EXPECT_GE(letters[i].column, letters[i - 1].column + letters[i - 1].width + Size / 8);
        }
        // The ink of all letters is all the ink there is, and nothing else has a colour.
        uint64_t ink = 0;
        for (const uint32_t pixel : letters[0].page->GetPixels()) {
            ASSERT_EQ(pixel & 0xFFFFFF, 0xFFFFFFu);
            ink += pixel >> 24;
        }
        // Ink outside the letters would leave a rest, and columns counted twice would make the
        // unsigned sum wrap round. Only an exact division gives zero.
        for (const Letter& letter : letters)
            ink -= letter.SumInk();
        EXPECT_EQ(ink, 0u);
    }
}

/// Letters reach out of their place to the left ("j"), come from other faces, or follow on a second page.
TEST_F(PrimitiveFontTest, NoLetterIsCut) {
    // The order matters: the first font sets the line height for all, the others step in for
    // characters that it lacks.
    const auto fonts =
        MakeList({"NotoSans-Regular.ttf", "NotoSansThai-Regular.ttf", "NotoSansMath-Regular.ttf"});
    const auto font = PrimitiveFont::Create(fonts, Size);
    String many = U"jÅgΩж\u0E0D\u221E";
    for (char32_t code = 0x2200; code < 0x2280; ++code) // mathematical signs, more than a page holds
        many.Append(String::FromUtf32(&code, 1));
    const std::vector<Letter> letters = Draw(*font, many);
    ASSERT_EQ(letters.size(), many.GetLength());

    std::set<const Image*> pages;
    for (uint32_t i = 0; i < many.GetLength(); ++i) {
        pages.insert(letters[i].page);
        // Renders the same glyph once more, directly from the face. Equal sums of ink then show
        // that the page holds the whole letter.
        const auto* const item = fonts->FindFaceForCharacter(Core::GetScript(many[i]), {}, many[i]);
        Core::FreeTypeFace& face = item->GetFace();
        const auto [ascent, descent] = fonts->GetItems()[0]->GetFace().GetLineMetrics();
        // The size follows the line height of the first font, even for a glyph from another one.
        // If ascent and descent came to 1.6, the size would be 128 / 1.6 = 80. It has to be set
        // before the glyph is rendered.
        face.SetPixelSize(static_cast<int32_t>(std::lround(Size / (ascent + descent))));
        Core::FreeTypeFace::GlyphPlace place;
        const auto image = face.RenderGlyph(face.FindGlyph(many[i]), 0, nullptr, place);
        uint64_t ink = 0;
        for (const uint32_t pixel : std::as_const(*image).GetPixels())
            ink += pixel >> 24;
        EXPECT_EQ(letters[i].SumInk(), ink) << "character " << static_cast<uint32_t>(many[i]);
    }
    EXPECT_GT(pages.size(), 1u);
    // Letters already rendered must stay intact when further pages are begun.
    EXPECT_EQ(Draw(*font, U"j")[0].SumInk(), letters[0].SumInk());
}

TEST_F(PrimitiveFontTest, WidthsAreMeasuredAndKept) {
    const auto font = CreateFont();
    const auto measure = [&](const String& text, float width = PrimitiveFont::Unlimited) {
        return font->MeasureText(text, 0.5f, width);
    };
    const auto draw = [&](const String& text, float width = PrimitiveFont::Unlimited) {
        return font->DrawText(buffer_, {}, text, {}, 0.5f, width);
    };
    const float letter = measure(U"H");
    const float blank = measure(U" ");
    EXPECT_EQ(measure(U" HH "), 2 * letter + 2 * blank);
    // Measuring counts the blank at the end, while drawing returns the width only up to the last
    // letter. The blank in front counts in both.
    EXPECT_EQ(draw(U" HH "), 2 * letter + blank);
    EXPECT_EQ(measure(nullptr), 0);
    EXPECT_EQ(PrimitiveFontTextMetrics(font, 0.5f).MeasureText(U"HH"), 2 * letter);
    EXPECT_EQ(measure(U"H\nH"), 2 * letter); // there is a single line

    // A limit that is met exactly still lets the letter in. One unit less drops the whole letter,
    // as the next checks show.
    EXPECT_EQ(measure(U"HHH", 2 * letter), 2 * letter);
    EXPECT_EQ(draw(U"HHH", 3 * letter - 1), 2 * letter);
    EXPECT_EQ(draw(U"HHH", letter - 1), 0);
    EXPECT_EQ(draw(U"HHH", -1), 0);
}

TEST_F(PrimitiveFontTest, LongTextsEndInDots) {
    const auto font = CreateFont();
    const String text = U"HHHHHHHH";
    const float full = font->MeasureText(text, 1);
    const float dots = font->MeasureText(U"..", 1);
    const auto draw = [&](float width) {
        buffer_.Clear();
        const float drawn = font->DrawTruncatedText(buffer_, {}, text, {}, 1, width);
        // The dots count as well, and a negative width is treated as zero.
        EXPECT_LE(drawn, std::max(width, 0.0f));
        return GetLetters(buffer_).size();
    };
    EXPECT_EQ(draw(full + 1), 8u);
    // Unlike in DrawText, the text has to be narrower than the limit. At exactly its own width it
    // already loses a letter to the dots.
    EXPECT_EQ(draw(full), 9u); // seven and two dots
    // Half the text is four letters, and the rest of the room takes the two dots, which makes six.
    EXPECT_EQ(draw(full / 2 + dots), 6u);
    EXPECT_EQ(draw(dots), 2u);
    EXPECT_EQ(draw(dots - 1), 1u); // a single dot
    EXPECT_EQ(draw(0), 0u);
    EXPECT_EQ(draw(-1), 0u);
}

/// The beginning stays, which is at the right.
TEST_F(PrimitiveFontTest, HebrewIsReadFromTheRight) {
    const auto font =
        PrimitiveFont::Create(MakeList({"NotoSans-Regular.ttf", "NotoSansHebrew-Regular.ttf"}), Size);
    const String text = U"\u05D0\u05D1\u05D2\u05D3";
    // Gives the letters in the order of the buffer, by their columns in the page, and clears the
    // buffer for the next drawing.
    const auto getColumns = [&] {
        std::vector<int32_t> columns;
        for (const Letter& letter : GetLetters(buffer_))
            columns.push_back(letter.column);
        buffer_.Clear();
        return columns;
    };
    font->DrawText(buffer_, {}, text, {}, 1);
    const std::vector<int32_t> whole = getColumns();
    ASSERT_EQ(whole.size(), 4u);
    // The first character of the text comes last in the buffer, as the letters are put there from
    // left to right.
    EXPECT_EQ(Draw(*font, text.Substring(0, 1))[0].column, whole[3]);
    buffer_.Clear();
    font->DrawText(buffer_, {}, text, {}, 1, font->MeasureText(text.Substring(0, 3), 1));
    // There is room for three letters, so the one at the far left goes, which is the last to be
    // read.
    EXPECT_EQ(getColumns(), std::vector(whole.begin() + 1, whole.end()));
    // The full width is already too little for this method, so it is sure to put dots. They stand
    // at the left, where the text breaks off.
    font->DrawTruncatedText(buffer_, {}, text, {}, 1, font->MeasureText(text, 1));
    const std::vector<int32_t> cut = getColumns();
    EXPECT_EQ(cut[0], cut[1]); // the dots
    EXPECT_EQ(cut.back(), whole.back());
}

TEST_F(PrimitiveFontTest, TextsStandWhereTheyAreAligned) {
    const auto font = CreateFont();
    const float width = font->MeasureText(U"HH", 1);
    const auto getMiddle = [&] {
        const std::vector<Letter> letters = GetLetters(buffer_);
        buffer_.Clear();
        // From the left of the first letter to the right of the last one. Clearing the buffer
        // keeps the next alignment apart from this one.
        return (letters.front().left + letters.back().right) / 2;
    };
    font->DrawText(buffer_, {}, U"HH", {300, 50}, 1);
    // Reads the buffer directly, because getMiddle below still needs what is in it.
    EXPECT_EQ(GetLetters(buffer_)[0].top, 50);
    EXPECT_NEAR(getMiddle(), 300 + width / 2, 1);
    font->DrawRightAlignedText(buffer_, {}, U"HH", {300, 50}, 1);
    EXPECT_NEAR(getMiddle(), 300 - width / 2, 1);
    font->DrawCenteredText(buffer_, {}, U"HH", {300, 50}, 1);
    EXPECT_NEAR(getMiddle(), 300, 1);

    // Flipped, the line keeps its box and begins at the other end of it.
    font->DrawCenteredText(buffer_, {}, U"HH", {300, 50}, 0.5f, PrimitiveFont::Unlimited, true);
    const std::vector<Letter> letters = GetLetters(buffer_);
    EXPECT_GT(letters[0].left, letters[1].left);
    // At half size the line is 64 high, so the corner that is normally at the top now lies at 50 +
    // 64 = 114.
    EXPECT_EQ(letters[0].top, 50 + Size / 2);
}

TEST_F(PrimitiveFontTest, ShapedGlyphsStandOnTheBaseline) {
    const auto face = Open("NotoSans-Regular.ttf");
    const auto font = PrimitiveFont::CreateWithFace(face, 20, 20);
    const uint32_t glyph = face->FindGlyph(U'H');
    // The pen counts in 64ths of a pixel: 64 * 5 + 32 is 5.5 pixels and -32 is half a pixel to the
    // left.
    for (const int32_t pen : {0, 64 * 5 + 32, -32}) {
        buffer_.Clear();
        font->DrawGlyphIndex(buffer_, {}, glyph, pen, {100, 40}, 1);
        const std::vector<Letter> letters = GetLetters(buffer_);
        ASSERT_EQ(letters.size(), 1u);
        const Letter& letter = letters[0];
        // The lowest ink lies right above the baseline, and its middle where the pen says.
        int32_t bottom = 0;
        double weight = 0;
        for (uint32_t row = 0; row < letter.page->GetHeight(); ++row)
            for (int32_t i = 0; i < letter.width; ++i) {
                const uint32_t ink = letter.page->GetPixels()[row * letter.page->GetWidth() +
                                                              static_cast<uint32_t>(letter.column + i)] >>
                                     24;
                // Ends as one past the last row with ink, which is the lower edge of the letter.
                bottom = ink ? static_cast<int32_t>(row) + 1 : bottom;
                // Each column weighs in at its centre, hence the 0.5. Divided by all the ink, this
                // gives the middle of the letter.
                weight += ink * (i + 0.5);
            }
        EXPECT_EQ(letter.top + static_cast<float>(bottom), 40);
        // Measured at a scale of 0.5, the width is half the advance at scale 1. That is where the
        // middle of the even-sided H is expected.
        EXPECT_NEAR(letter.left + weight / static_cast<double>(letter.SumInk()),
                    100 + pen / 64.0 + font->MeasureText(U"H", 0.5f), 0.6);
    }
}

// Without fonts or without a size the result is empty, so callers have to test it before they
// draw.
TEST_F(PrimitiveFontTest, NothingComesOfNothing) {
    EXPECT_FALSE(PrimitiveFont::Create(nullptr, Size));
    EXPECT_FALSE(PrimitiveFont::Create(Core::Types::MakeRef<Core::FontList>(), Size));
    EXPECT_FALSE(PrimitiveFont::Create(Core::FontList::CreatePackList(false), 0));
}

} // namespace
