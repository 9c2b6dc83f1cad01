/*
 * Draws on a canvas over a plain array of pixels and checks the array afterwards. The fixture
 * loads the fonts once for its tests and gives each test a fresh white picture of 400 by 100 at 96
 * DPI. Helpers read the pixels back: one by one, by counting a colour, or as the rectangle around
 * whatever was drawn. Text is mostly compared with other text drawn by the same canvas, so few
 * results depend on exact glyphs.
 */
#include "Platform/Drawing/Canvas.h"

#include "Platform/Drawing/Fonts.h"
#include "Platform/Drawing/Theme.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

using namespace Platform::Drawing;

namespace {

// A file that can't be opened gives an empty vector and no error here.
std::vector<uint8_t> ReadFont(const std::string& name) {
    std::ifstream file("/usr/share/fonts/truetype/noto/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

/// The faces of the product, from the package that the build takes them from.
class CanvasTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        ASSERT_TRUE(SetFonts(ReadFont("NotoSans-Regular.ttf"), ReadFont("NotoSans-Bold.ttf")));
    }

    // Drops the top byte, so colours compare as plain RGB. The place isn't checked against the
    // size of the picture.
    uint32_t At(int x, int y) const { return data_[static_cast<size_t>(y * Width + x)] & 0xFFFFFF; }

    // Right and bottom are exclusive, as in the shapes that are drawn.
    int Count(const Rect& rect, Color color) const {
        int count = 0;
        for (int y = rect.top; y < rect.bottom; ++y)
            for (int x = rect.left; x < rect.right; ++x)
                count += At(x, y) == color;
        return count;
    }

    /// What is not white any more.
    Rect Inked() const {
        // Starts inside out, so that the first inked pixel sets all four sides. A blank picture
        // returns it like that, with left beyond right.
        Rect inked{Width, Height, 0, 0};
        for (int y = 0; y < Height; ++y) {
            for (int x = 0; x < Width; ++x) {
                if (At(x, y) != 0xFFFFFF) {
                    inked = {std::min(inked.left, x), std::min(inked.top, y), std::max(inked.right, x + 1),
                             std::max(inked.bottom, y + 1)};
                }
            }
        }
        return inked;
    }

    static constexpr int Width = 400;
    static constexpr int Height = 100;
    // The order of these members matters: the canvas draws through a pointer into this vector.
    // Tests may refill it but must not resize it.
    std::vector<uint32_t> data_ = std::vector<uint32_t>(Width * Height, 0xFFFFFFFF);
    Pixels pixels_{data_.data(), Width, Height, Width};
    Canvas canvas_{pixels_, 96};
};

} // namespace

TEST_F(CanvasTest, LinesOfTextHaveTheHeightThatLayoutsCountOn) {
    // Heights are whole pixels: 17 * 1.5 = 25.5 becomes 26 at 144 DPI.
    const std::pair<int, int> heights[] = {{96, 17}, {144, 26}, {192, 34}};
    for (const auto& [dpi, height] : heights) {
        Canvas canvas(dpi);
        EXPECT_EQ(canvas.LineHeight(), height) << dpi;
        EXPECT_EQ(canvas.Measure("Text").height, height) << dpi;
    }
    // The fonts are shared by the tests here, so a rejected font must leave the earlier ones in
    // use.
    EXPECT_FALSE(SetFonts(std::vector<uint8_t>(1000, 7), {}));
    EXPECT_EQ(Canvas(96).LineHeight(), 17) << "a broken font changes nothing";
}

TEST_F(CanvasTest, ShapesStayInsideTheirRectangle) {
    canvas_.Fill({10, 10, 20, 15}, 0xFF0000);
    // The fill covers 10 * 5 pixels, the frame 10 * 10 less the 8 * 8 inside it. Counting the
    // whole picture as well shows that nothing was drawn outside.
    EXPECT_EQ(Count({0, 0, Width, Height}, 0xFF0000), 50);
    canvas_.Frame({30, 10, 40, 20}, 0x0000FF);
    EXPECT_EQ(Count({30, 10, 40, 20}, 0x0000FF), 36);
    EXPECT_EQ(Count({0, 0, Width, Height}, 0x0000FF), 36);

    Canvas(pixels_, 192).Line({50, 50}, {60, 50}, 0x00FF00);
    EXPECT_EQ(Count({50, 50, 60, 52}, 0x00FF00), 20) << "two pixels thick at 192 DPI";
    EXPECT_EQ(Count({0, 0, Width, Height}, 0x00FF00), 20);

    canvas_.Save();
    canvas_.Clip({100, 10, 110, 20});
    canvas_.Save();
    canvas_.Move({100, 0});
    canvas_.Clip({5, 0, 50, 50});
    // The bounds are in moved coordinates: the first clip becomes {0, 10, 10, 20} there, and the
    // second cuts it off at 5 on the left. That leaves 5 * 10 = 50 pixels for the fill.
    EXPECT_EQ(canvas_.ClipBounds(), (Rect{5, 10, 10, 20}));
    canvas_.Fill({-100, 0, 300, 100}, 0x123456);
    canvas_.Restore();
    canvas_.Restore();
    EXPECT_EQ(Count({0, 0, Width, Height}, 0x123456), 50);
}

TEST_F(CanvasTest, TextStandsWhereItsStyleSays) {
    const Rect rect{100, 20, 300, 60};
    const Size size = canvas_.Measure("Hill");
    // Wipes the picture first, or the ink of the previous style would count too.
    const auto draw = [&](uint32_t style) {
        std::ranges::fill(data_, 0xFFFFFFFF);
        canvas_.Text("Hill", rect, style);
        return Inked();
    };
    const Rect left = draw(TextOneLine);
    // The bottom is at most 37: the top at 20 plus a line of 17.
    EXPECT_TRUE(left.left >= 100 && left.left <= 102 && left.top >= 20 && left.bottom <= 37);
    const Rect right = draw(TextOneLine | TextRight);
    EXPECT_EQ(right, left.Moved({200 - size.width, 0}));
    const Rect centred = draw(TextOneLine | TextMiddle | TextCentred);
    // The free height is 40 - 17 = 23, of which half, rounded down, is 11.
    EXPECT_EQ(centred, left.Moved({(200 - size.width) / 2, 11}));
    EXPECT_EQ(draw(TextOneLine | TextMiddle), left.Moved({0, 11}));
}

TEST_F(CanvasTest, TooLongTextEndsAtAWordOrWraps) {
    const std::string text = "Spotlight over the stage";
    // Leaves room for part of the last word, so a cut at the last letter that fits would differ
    // from the cut at a word that is expected.
    const int width = canvas_.Measure("Spotlight over the st").width;
    canvas_.Text(text, {0, 0, width, 20}, TextOneLine | TextEllipsis);
    const std::vector<uint32_t> cut = data_;
    std::ranges::fill(data_, 0xFFFFFFFF);
    canvas_.Text("Spotlight over the…", {0, 0, width, 20}, TextOneLine);
    EXPECT_EQ(cut, data_);

    const Size wrapped = canvas_.MeasureWrapped(text, width);
    // Two lines of 17; the three lines below make 51.
    EXPECT_EQ(wrapped.height, 34);
    EXPECT_LE(wrapped.width, width);
    EXPECT_EQ(canvas_.MeasureWrapped("one\ntwo\nthree", 300).height, 51);

    const auto draw = [&](const std::string& words, Size room, uint32_t style) {
        std::ranges::fill(data_, 0xFFFFFFFF);
        canvas_.Text(words, Rect::At({}, room), TextWordWrap | style);
        return data_;
    };
    // In a room of just the measured size nothing may be cut, so asking for an ellipsis must not
    // change a pixel. The second text runs from right to left.
    for (const std::string& fitting : {text, std::string("מסך ראשי עם שם ארוך מאוד")}) {
        const Size room = canvas_.MeasureWrapped(fitting, 100);
        EXPECT_EQ(draw(fitting, room, TextEllipsis), draw(fitting, room, 0)) << fitting;
    }
    const std::string longer = text + " and all that stands on it";
    // 40 pixels hold two lines of 17 and the upper 6 of a third. With an ellipsis the text has to
    // end with the second line instead.
    draw(longer, {width, 40}, 0);
    EXPECT_GT(Inked().bottom, 34) << "The third line is cut.";
    draw(longer, {width, 40}, TextEllipsis);
    EXPECT_LE(Inked().bottom, 34);
    // A text without blanks has to break inside the word to stay within the width.
    EXPECT_LE(canvas_.MeasureWrapped("/a/path/without/any/blank/that/has/to/break/somewhere", 100).width,
              100);
    EXPECT_EQ(canvas_.Measure(""), Size{});
}

TEST_F(CanvasTest, PlacesInALineAreFoundBothWays) {
    const std::string text = "aé漢z";
    // Indices count bytes of UTF-8, and these are where characters begin or end: the four take 1,
    // 2, 3 and 1 bytes. Places outside the text lead to its nearest end.
    for (const size_t index : {0, 1, 3, 6, 7})
        EXPECT_EQ(canvas_.IndexAt(text, canvas_.OffsetOf(text, index)), index);
    EXPECT_EQ(canvas_.IndexAt(text, 1000), 7U);
    EXPECT_EQ(canvas_.IndexAt(text, -5), 0U);
    EXPECT_EQ(canvas_.OffsetOf(text, 7), canvas_.Measure(text).width);
}

TEST_F(CanvasTest, PicturesAreBlendedAndScaled) {
    // Red with no opacity: any red after blending means that alpha was ignored.
    std::vector<uint32_t> picture(20 * 20, 0x00FF0000);          // unseen
    std::fill(picture.begin() + 200, picture.end(), 0x80000000); // half black below
    const Pixels source{picture.data(), 20, 20, 20};
    canvas_.Draw(source, true, {10, 10, 20, 20});
    // Halved in size, the unseen part covers rows 10 to 14. The last is left out, as scaling may
    // mix it with the dark half.
    EXPECT_EQ(Count({10, 10, 20, 14}, 0xFFFFFF), 40);
    // White under black of opacity 128 of 255 leaves 127.
    EXPECT_NEAR(static_cast<int>(At(15, 18) & 0xFF), 127, 1);
    EXPECT_EQ(At(15, 20), 0xFFFFFFU);
    canvas_.Draw(source, false, {30, 10, 50, 30});
    // Without blending the alpha is ignored, and the red shows.
    EXPECT_EQ(At(30, 10), 0xFF0000U);
    canvas_.Draw(Pixels{}, true, {0, 0, 10, 10}); // nothing
}
