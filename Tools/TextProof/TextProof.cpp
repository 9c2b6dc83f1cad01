// Shows how texts in the views come out on this machine.
//
//   TextProof                       prints the four font lists
//   TextProof picture.png [text]    draws a line at several sizes, with the text cursor at every index: up in
//                                   red for text from left to right, down in blue for the other direction
#include "Assets/Pack.h"
#include "Core/FontDataCache.h"
#include "Core/Resource.h"
#include "Core/Shaper.h"
#include "Platform/SystemFonts.h"

#include <algorithm>
#include <cstdio>
#include <string>

#include <ft2build.h>
#include FT_FREETYPE_H

using namespace Core;
using Types::Ref;
using Types::String;
using Runs = Types::Collections::ValBuffer<ShapedRun>;

namespace {

// Hebrew between Latin text, with digits, a percent sign and brackets around the borders, so that
// one line needs runs of both directions. It is used when no text is given.
constexpr const char* MixedLine =
    "Stage \u05d1\u05de\u05d4 12 \u05d0\u05d5\u05e8 (48%) office 3\u05de\u05f3 fi";
// Shaping works in quarter pixels: advances, offsets and caret positions all have to be divided by
// this before they address a pixel.
constexpr int32_t UnitsPerPixel = 4;

/// The file that a face of a system list comes from. The cache knows it by its bytes.
std::string FindFile(const FreeTypeFace& face, bool bold, FontDataCache& cache) {
    // The first file whose loaded data equals the face's bytes wins. A face that matches no system
    // file is shown by its own name instead.
    for (const Platform::SystemFont& font : Platform::FindSystemFonts(bold))
        if (cache.Load(font.path) == face.GetBytes())
            return font.path;
    return face.GetName().ToStdString();
}

void PrintList(const char* name, const Ref<FontList>& list, bool bold, FontDataCache& cache) {
    std::printf("%s, %s\n", name, bold ? "bold" : "regular");
    for (const auto& item : list->GetItems()) {
        const FT_Face face = item->GetFace().GetFreeTypeFace();
        // The string from FindFile lives until this statement ends, so its c_str() stays valid
        // while printf reads it.
        std::printf("  %-26s %-12s %5.2f %6u characters  %s\n", face->family_name, face->style_name,
                    static_cast<double>(item->GetScale()), item->CountCharacters(),
                    FindFile(item->GetFace(), bold, cache).c_str());
    }
}

void PrintLists() {
    // The system lists and FindFile share this cache, since files are matched by the bytes it
    // hands out.
    FontDataCache cache;
    for (const bool bold : {false, true})
        PrintList("pack", FontList::CreatePackList(bold), bold, cache);
    for (const bool bold : {false, true})
        PrintList("system", FontList::CreateSystemList(cache, bold), bold, cache);
}

/// White paper on which things darken what is there.
class Paper {
public:
    Paper(uint32_t width, uint32_t height)
        : image_(Imaging::Image::Create(Types::Uuid::Create(), width, height, Imaging::Alpha::Opaque,
                                        Imaging::PixelFormat::Bgra8)) {
        std::ranges::fill(image_->GetPixels(), 0xFFFFFFFF);
    }

    /// Takes the part of each colour that `ink` has away.
    void Darken(int32_t x, int32_t y, uint32_t coverage, uint32_t ink) {
        // Glyphs and cursors may reach over the edge; what lies outside is dropped here, so
        // callers needn't clip.
        if (x < 0 || y < 0 || x >= static_cast<int32_t>(image_->GetWidth()) ||
            y >= static_cast<int32_t>(image_->GetHeight()))
            return;
        uint32_t& pixel =
            image_->GetPixels()[static_cast<size_t>(y) * image_->GetWidth() + static_cast<size_t>(x)];
        for (const int shift : {0, 8, 16}) {
            // With full ink, coverage 128 takes 128 from a white channel and leaves 127; a second
            // pass takes 63 and leaves 64. At most the whole channel is taken, so the subtraction
            // never borrows from the next one, and 255 * 255 * 255 still fits 32 bits.
            const uint32_t taken = (pixel >> shift & 0xFF) * (ink >> shift & 0xFF) * coverage / (255 * 255);
            pixel -= taken << shift;
        }
    }

    void DrawLine(int32_t x, int32_t top, int32_t bottom, uint32_t ink) {
        for (int32_t y = top; y < bottom; ++y)
            Darken(x, y, 255, ink);
    }

    bool Save(const char* path) const { return image_->SaveToFile(String::FromUtf8(path)); }

private:
    Ref<Imaging::Image> image_;
};

void DrawRuns(const Runs& runs, int32_t left, int32_t baseline, Paper& paper) {
    Ref<Imaging::Image> image;
    // The pen runs on from one run to the next, so the runs have to come in the order in which
    // they stand from left to right.
    int32_t pen = left * UnitsPerPixel;
    for (const ShapedRun& run : runs) {
        FreeTypeFace& face = run.font->GetFace();
        face.SetPixelSize(run.pixelSize);
        face.SetOpticalSize(run.opticalSize);
        for (const ShapedGlyph& glyph : run.glyphs) {
            const int32_t x = pen + glyph.xOffset;
            FreeTypeFace::GlyphPlace place;
            // The whole pixels of x place the image, and the rest goes to the renderer in 64ths: x
            // = 37 is pixel 9 and a shift of 16.
            image = face.RenderGlyph(glyph.id, x % UnitsPerPixel * 64 / UnitsPerPixel, image, place);
            // Offsets and bearings count upwards but rows count downwards, hence the subtractions.
            // Without an image nothing is drawn, yet the pen still advances.
            for (int32_t row = 0; image && row < place.size.y; ++row)
                for (int32_t column = 0; column < place.size.x; ++column)
                    paper.Darken(x / UnitsPerPixel + place.bearing.x + column,
                                 baseline - glyph.yOffset / UnitsPerPixel - place.bearing.y + row,
                                 image->GetPixels()[static_cast<size_t>(row) * image->GetWidth() +
                                                    static_cast<size_t>(column)] &
                                     0xFF,
                                 0xFFFFFF);
            pen += glyph.xAdvance;
        }
    }
}

void DrawCarets(const Runs& runs, uint32_t length, int32_t left, int32_t baseline, int32_t size,
                Paper& paper) {
    // The index equal to the length counts too: it is the cursor behind the last character.
    for (uint32_t i = 0; i <= length; ++i) {
        const CaretPositions caret = Shaper::GetCaretPositions(runs, i);
        // An index can have a position for each direction, so both are tested. The ink names what
        // is taken away: 0x00FFFF leaves red, 0xFFFF00 leaves blue, and where both lines cross the
        // pixel turns black.
        if (caret.hasLeftToRight)
            paper.DrawLine(left + caret.leftToRightX / UnitsPerPixel, baseline - size * 5 / 4, baseline,
                           0x00FFFF);
        if (caret.hasRightToLeft)
            paper.DrawLine(left + caret.rightToLeftX / UnitsPerPixel, baseline - size, baseline + size / 3,
                           0xFFFF00);
    }
}

/// Each size once plain and once with the cursors.
bool DrawPicture(const char* path, const String& text) {
    constexpr int32_t Margin = 8;
    const auto language = LanguageTag::Parse(U"en", LanguageTag::FourLetters::Language);
    FontDataCache cache;
    const Ref<FontList> fonts = FontList::CreateSystemList(cache, false);
    // The width allows 32 pixels, the largest size, for each unit of the text's length. The last
    // baseline is at 188 and its cursors end at 198, within the height of 240.
    Paper paper(32 * text.GetLength(), 240);
    int32_t baseline = Margin;
    Shaper shaper;
    for (const int32_t size : {12, 16, 32}) {
        Runs runs;
        const auto pixels = static_cast<uint32_t>(size);
        // For size 16 the shaper gets 64 quarter pixels, along with 16 as the pixel size and the
        // optical size.
        shaper.ShapeParagraph(
            {text, pixels * UnitsPerPixel, pixels, static_cast<float>(size), &language, fonts}, runs);
        for (const bool withCarets : {false, true}) {
            // Both passes draw the same runs, one line apart: size 12 lands on baselines 26 and
            // 44, size 16 on 68 and 92.
            baseline += size * 3 / 2;
            DrawRuns(runs, Margin, baseline, paper);
            if (withCarets)
                DrawCarets(runs, text.GetLength(), Margin, baseline, size, paper);
        }
    }
    return paper.Save(path);
}

} // namespace

int main(int count, char** arguments) {
    // Faces need the library, so it starts first; if that fails, the pack isn't opened.
    if (!FreeTypeFace::StartLibrary() || !Resource::Initialize(Assets::Pack()))
        return 1;
    bool isDone = true;
    if (count > 1)
        isDone = DrawPicture(arguments[1], String::FromUtf8(count > 2 ? arguments[2] : MixedLine));
    else
        PrintLists();
    // The lists and caches are locals of the functions above, so they are gone before the library
    // stops.
    FreeTypeFace::StopLibrary();
    return isDone ? 0 : 1;
}
