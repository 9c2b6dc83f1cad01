/*
 * Checks text controls that take a new text again and again against the drawing functions that
 * look at the whole text at once. The fixture builds a random text and edits it between rounds;
 * the same text then goes to both sides, and widths, offsets, pixels or line breaks have to agree
 * exactly. The parameter seeds the generator, so a failing sequence of edits can be repeated.
 */
#include "Platform/Controls/LongLine.h"
#include "Platform/Controls/WrappedText.h"
#include "Platform/Drawing/TextBreaks.h"

#include <gtest/gtest.h>

#include <random>

namespace Platform::Controls {

namespace {

using Drawing::Canvas;
using Drawing::Font;

/// Random edits of long texts. Most have one script only; others get letters that turn the text, too.
class LongTextTest : public testing::TestWithParam<int> {
protected:
    size_t Random(size_t below) { return random_() % below; }

    std::string Words(size_t count) {
        static const std::vector<std::string> Words = {
            "truss ", "AVATAR ", "To ",    "(left) ", "e\u0301te\u0301 ",
            "über ",  "12 ",     "fi",     "  ",      "a-b ",
            "\n",     "Wo",      "\t",     "\"x\" ",  "mmmmmmmmmmmmmmmmmmmmmmmmmmm",
            "свет ",  "שלום ",   "(עולם) "};
        // Parameters 3 and 7 draw from all 18 entries, the others from the first 15. The Cyrillic
        // and Hebrew entries must therefore stay the last three.
        const size_t known = GetParam() % 4 == 3 ? Words.size() : Words.size() - 3;
        std::string text;
        while (count-- > 0)
            text += Words[Random(known)];
        return text;
    }

    size_t Place() {
        size_t place = Random(text_.size() + 1);
        // Bytes of the form 10xxxxxx continue a UTF-8 character, so the place moves on to the next
        // beginning or the end of the text.
        while (place < text_.size() && (text_[place] & 0xC0) == 0x80)
            ++place;
        return place;
    }

    void Edit() {
        const size_t from = Place();
        // Two of three edits only insert. The others remove up to 599 bytes, a distance that may
        // end inside a character, which is why the end is moved on below.
        const size_t to = Random(3) ? from : std::max(from, std::min(Place(), from + Random(600)));
        size_t end = to;
        while (end < text_.size() && (text_[end] & 0xC0) == 0x80)
            ++end;
        text_.replace(from, end - from, Words(Random(8) ? Random(3) : Random(300)));
    }

    /// 400 pixels of a line, from the offset on.
    template <typename Paint>
    std::vector<uint32_t> Picture(int offset, Paint paint) {
        std::vector<uint32_t> data(400 * 20, 0xFFFFFFFF);
        Canvas canvas({data.data(), 400, 20, 400}, 96);
        canvas.Move({-offset, 0});
        paint(canvas);
        return data;
    }

    std::mt19937 random_{static_cast<uint32_t>(GetParam())};
    // Has to stay behind random_: members are initialised in the order of their declaration, and
    // Words already draws numbers.
    std::string text_ = Words(800);
};

TEST_P(LongTextTest, PartsOfALineStandWhereTheWholeLineHasThem) {
    Canvas canvas(96);
    LongLine line;
    for (int i = 0; i < 15; ++i) {
        line.Set(text_, canvas);
        ASSERT_EQ(line.Width(), canvas.Measure(text_).width);
        for (int j = 0; j < 4; ++j) {
            const size_t index = Place();
            ASSERT_EQ(line.OffsetOf(index, canvas), canvas.OffsetOf(text_, index)) << index;
            // The 20 extra pixels also try offsets behind the end of the line.
            const int offset = static_cast<int>(Random(static_cast<size_t>(line.Width() + 20)));
            ASSERT_EQ(line.IndexAt(offset, canvas), canvas.IndexAt(text_, offset)) << offset;
            const auto whole = [&](Canvas& target) { target.Text(text_, Drawing::Point{}); };
            ASSERT_EQ(Picture(offset, [&](Canvas& target) { line.Paint(target); }), Picture(offset, whole));
        }
        Edit();
    }
}

TEST_P(LongTextTest, LinesBeginWhereTheWholeTextHasThem) {
    const Font font;
    const int width = 60 + static_cast<int>(Random(400));
    WrappedText wrapped;
    for (int i = 0; i < 15; ++i) {
        wrapped.Set(text_, font, width);
        ASSERT_EQ(wrapped.Lines(), Drawing::FindLines(text_, font, width)) << i;
        Edit();
    }
}

INSTANTIATE_TEST_SUITE_P(Random, LongTextTest, testing::Range(0, 8));

} // namespace

} // namespace Platform::Controls
