/*
 * Turns texts and shaped glyph indices into textured rectangles. Drawing looks a glyph up in one
 * of two caches; on a miss the renderer fills the shared picture, its pixels are copied into the
 * current page, and the cache keeps their place. Pages fill from left to right and are one line
 * high. A full page is replaced by a new one, while older glyphs still hold theirs. Even measuring
 * can change the caches, the picture and the page, so calls on one font must not overlap.
 */
#include "UI/Support/Primitives/PrimitiveFont.h"

#include "Core/VisualText.h"
#include "UI/Support/Primitives/FreeTypeGlyphRenderer.h"
#include "UI/Support/Primitives/WindowsGlyphRenderer.h"

#include <algorithm>

namespace UI::Support {
namespace {

using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::String;

constexpr int32_t PageWidth = 8192;
/// Between glyphs and in the pages, which are white everywhere: only their alpha tells letters from ground.
constexpr uint32_t Ground = 0x00FFFFFF;

/// Moves the origin to the position and enlarges what is drawn there.
void PlaceOrigin(DrawingState& state, Vector2f position, float scale) {
    // Local coordinates are scaled first and then moved, so the position itself isn't scaled. At
    // position (10, 20) with scale 0.5, the local point (3, 2) lands at (11.5, 21) of the incoming
    // state.
    Matrix4f place = Matrix4f::CreateTranslation(position.x, position.y, 0);
    place.m[0] = place.m[5] = scale;
    state.transform.PreMultiply(place);
    state.blending = PrimitiveBlending::Alpha;
    state.colorMode = ColorMode::Text;
}

} // namespace

Ref<PrimitiveFont> PrimitiveFont::Create(const Ref<Core::FontList>& fonts, int32_t pixelHeight) {
    if (!fonts || fonts->GetItems().empty() || pixelHeight <= 0)
        return nullptr;
    const Ref<PrimitiveFont> font(
        new PrimitiveFont(std::make_unique<WindowsGlyphRenderer>(fonts, pixelHeight), pixelHeight));
    // Renders printable ASCII in advance, so that later lookups of these characters find them in
    // the cache. Others are rendered when first measured or drawn.
    for (char32_t code = U' '; code <= U'~'; ++code)
        font->GetGlyph(code);
    return font;
}

Ref<PrimitiveFont> PrimitiveFont::CreateWithFace(const Ref<Core::FreeTypeFace>& face, int32_t pixelSize,
                                                 float opticalSize) {
    return new PrimitiveFont(std::make_unique<FreeTypeGlyphRenderer>(face, pixelSize, opticalSize),
                             pixelSize);
}

PrimitiveFont::PrimitiveFont(std::unique_ptr<GlyphRenderer> renderer, int32_t pixelSize)
    : renderer_(std::move(renderer)), pixelSize_(pixelSize) {}

float PrimitiveFont::MeasureText(const String& text, float scale, float maxWidth) {
    return static_cast<float>(Fit(Core::JoinLetters(text), scale, maxWidth).width) * scale;
}

// Adds up advances in whole font pixels and scales the sum only for the comparison, so rounding
// doesn't pile up. With advances 10, 12 and 9, scale 0.5 and room for 11, the sums are 5, 11 and
// 15.5: two characters fit, with a width of 22. Unlimited is infinity, which no sum exceeds.
PrimitiveFont::Fitting PrimitiveFont::Fit(const String& text, float scale, float maxWidth) {
    Fitting fitting;
    for (const char32_t code : text.GetView()) {
        const int32_t next = fitting.width + GetGlyph(code).advance;
        if (static_cast<float>(next) * scale > maxWidth)
            break;
        fitting.width = next;
        ++fitting.count;
    }
    return fitting;
}

String PrimitiveFont::Cut(const String& text, float scale, float maxWidth) {
    return text.Substring(0, Fit(text, scale, maxWidth).count);
}

float PrimitiveFont::DrawText(PrimitiveBuffer& buffer, const DrawingState& state, const String& text,
                              Vector2f position, float scale, float maxWidth) {
    DrawingState placed = state;
    PlaceOrigin(placed, position, scale);
    // Right-to-left text is cut while still in reading order, and put into visual order
    // afterwards. The other way round, the cut would take away the beginning of the text instead
    // of its end.
    const String seen = Core::HasRightToLeft(text)
                            ? Core::GetVisualOrder(Cut(Core::JoinLetters(text), scale, maxWidth))
                            : text;
    int32_t pen = 0;
    int32_t end = 0;
    for (const char32_t code : seen.GetView()) {
        const Glyph& glyph = GetGlyph(code);
        const int32_t next = pen + glyph.advance;
        if (static_cast<float>(next) * scale > maxWidth)
            break;
        AddGlyph(buffer, placed, glyph, pen, 0);
        pen = next;
        // Blanks move the pen but not the end, so trailing ones don't count in the result, unlike
        // in MeasureText.
        if (code != U' ')
            end = pen;
    }
    return static_cast<float>(end) * scale;
}

float PrimitiveFont::DrawRightAlignedText(PrimitiveBuffer& buffer, const DrawingState& state,
                                          const String& text, Vector2f position, float scale,
                                          float maxWidth) {
    // The limit has to be the same in both calls, or the drawn part would not end at the position.
    // A width of 40 at x = 100 starts at 60.
    const float width = MeasureText(text, scale, maxWidth);
    return DrawText(buffer, state, text, {position.x - width, position.y}, scale, maxWidth);
}

float PrimitiveFont::DrawCenteredText(PrimitiveBuffer& buffer, const DrawingState& state, const String& text,
                                      Vector2f position, float scale, float maxWidth, bool flipped) {
    DrawingState moved = state;
    moved.transform.PreMultiply(Matrix4f::CreateTranslation(position.x, position.y, 0));
    if (flipped) { // by half a turn about the middle of the line
        // Maps (x, y) to (-x, height - y), with the height of the scaled line. At 128 pixels and
        // scale 0.5, y = 0 becomes 64 and 64 becomes 0, so the line covers the same strip as
        // before.
        Matrix4f turn;
        turn.m[0] = turn.m[5] = -1;
        turn.m[13] = static_cast<float>(pixelSize_) * scale;
        moved.transform.PreMultiply(turn);
    }
    const float width = MeasureText(text, scale, maxWidth);
    return DrawText(buffer, moved, text, {-width / 2, 0}, scale, maxWidth);
}

float PrimitiveFont::DrawTruncatedText(PrimitiveBuffer& buffer, const DrawingState& state, const String& text,
                                       Vector2f position, float scale, float maxWidth, bool truncate) {
    if (!truncate || MeasureText(text, scale) < maxWidth)
        return DrawText(buffer, state, text, position, scale, maxWidth);
    const String dots = U"..";
    // Room that is left beside the dots: 92 of 100 if they take 8. Where not even the dots fit, it
    // is 0, and the limit given to DrawText cuts the dots as well.
    const float room = std::max(maxWidth - MeasureText(dots, scale), 0.0f);
    return DrawText(buffer, state, Cut(text, scale, room).TrimEnd() + dots, position, scale, maxWidth);
}

void PrimitiveFont::DrawGlyphIndex(PrimitiveBuffer& buffer, const DrawingState& state, uint32_t glyph,
                                   int32_t pen, Vector2f origin, float scale) {
    DrawingState placed = state;
    PlaceOrigin(placed, origin, scale);
    // Undoes the scale that PlaceOrigin applies, still in 64ths. Pen 100 at scale 0.5 gives 200: 3
    // whole pixels and a shift of 8. For a negative place, the shift stays within 0 to 63 and the
    // whole pixels round down: -1 gives pixel -1 and shift 63.
    const auto place = static_cast<int32_t>(static_cast<float>(pen) / scale);
    AddGlyph(buffer, placed, GetShapedGlyph(glyph, place & 63), place >> 6, -renderer_->GetBaseline());
}

void PrimitiveFont::AddGlyph(PrimitiveBuffer& buffer, DrawingState& state, const Glyph& glyph, int32_t pen,
                             int32_t top) {
    // Without a page there is nothing to draw, but the caller still moves its pen by the advance.
    if (!glyph.page)
        return;
    const int32_t height = renderer_->GetLineHeight();
    state.texture = glyph.page.Get();
    // Takes the column over the full line height. The vertical place of the ink is already part of
    // the page, so all glyphs of a line share one top.
    buffer.AddTexturedRectangle(state, {pen + glyph.offset, top, glyph.width, height},
                                {glyph.column, 0, glyph.width, height});
}

const PrimitiveFont::Glyph& PrimitiveFont::GetGlyph(char32_t code) {
    // A character that can't be rendered keeps its empty entry, with no page and no advance, and
    // isn't tried again. References into the map stay valid when it grows.
    const auto [entry, isNew] = glyphs_.try_emplace(code);
    if (isNew && renderer_->RenderCodePoint(code, picture_))
        entry->second = AddToPage(picture_);
    return entry->second;
}

const PrimitiveFont::Glyph& PrimitiveFont::GetShapedGlyph(uint32_t glyph, int32_t shift) {
    // The same glyph at another shift is another picture, hence the joint key: shift 8 and glyph 5
    // give 0x800000005.
    const auto [entry, isNew] = shapedGlyphs_.try_emplace(static_cast<uint64_t>(shift) << 32 | glyph);
    if (isNew && renderer_->RenderGlyphIndex(glyph, shift, picture_))
        entry->second = AddToPage(picture_);
    return entry->second;
}

/// Letters are mostly drawn smaller than they are here, and then a pixel of the screen mixes many of the
/// page. So the margin lets the edge of a letter fade out, and the gap keeps its neighbour away.
PrimitiveFont::Glyph PrimitiveFont::AddToPage(const GlyphPicture& picture) {
    // At 128 pixels the gap is 16 and the margin 8; below 40 pixels they stay at 4 and 2. Ink 50
    // wide then makes a glyph 66 wide at 128 pixels, and the next one begins 82 columns further
    // on.
    const int32_t gap = std::max(pixelSize_ / 8, 4);
    const int32_t margin = gap / 2;
    const int32_t height = renderer_->GetLineHeight();
    Glyph glyph;
    glyph.advance = picture.advance;
    const int32_t width = picture.size.x + 2 * margin;
    if (picture.size.x <= 0 || picture.size.y <= 0 || width > PageWidth)
        return glyph;
    // The last gap may push the used columns past the page's end. The difference is then negative,
    // and a new page begins.
    if (!page_ || width > PageWidth - usedColumns_) {
        page_ = Image::Create(Core::Types::Uuid::Create(), PageWidth, static_cast<uint32_t>(height),
                              Core::Imaging::Alpha::Present, Core::Imaging::PixelFormat::Bgra8);
        usedColumns_ = 0;
        if (!page_)
            return glyph;
        std::ranges::fill(page_->GetPixels(), Ground);
    }

    const std::span<const uint32_t> source = std::as_const(*picture.image).GetPixels();
    const std::span<uint32_t> page = page_->GetPixels();
    // Rows above or below the line are dropped, as the page has no place for them.
    const int32_t bottom = std::min(picture.offset.y + picture.size.y, height);
    for (int32_t row = std::max(picture.offset.y, 0); row < bottom; ++row) {
        const uint32_t* const coverage =
            &source[size_t{picture.image->GetWidth()} * static_cast<size_t>(row - picture.offset.y)];
        // Keeps the alpha of the source and makes the colour white, like the ground around it.
        std::transform(
            coverage, coverage + picture.size.x,
            &page[static_cast<size_t>(row) * PageWidth + static_cast<size_t>(usedColumns_ + margin)],
            [](uint32_t value) { return value | Ground; });
    }
    page_->MarkChanged();
    glyph.page = page_;
    glyph.column = usedColumns_;
    glyph.width = width;
    glyph.offset = picture.offset.x - margin;
    usedColumns_ += width + gap;
    return glyph;
}

} // namespace UI::Support
