/*
 * Shapes a text once into glyph runs, then measures and draws it, its caret and its selection from
 * those runs. SetText must come first, and again when the scale changes, because the pixel sizes
 * are fixed there. Advances and pens count quarters of a pixel, while offsets, rectangles and
 * results are whole pixels. Drawing and selection walk the runs in the same order with the same
 * pen, which keeps bars and glyphs aligned.
 */
#include "UI/Support/Widgets/GxUiTextBlock.h"

#include <algorithm>

namespace UI::Support {
namespace {

/// Positions come in parts of a pixel.
constexpr int32_t Parts = 4;

void DrawBar(PrimitiveBuffer& buffer, const DrawingState& state, int32_t left, int32_t top, int32_t width,
             int32_t height) {
    buffer.AddRectangle(state, static_cast<float>(left), static_cast<float>(top), static_cast<float>(width),
                        static_cast<float>(height));
}

} // namespace

void GxUiTextBlock::SetText(const String& text, int32_t size) {
    const Ref<Core::FontList>& fonts = space_.GetResources().fontLists[0];
    // The first font alone sets the line, so fallback fonts in the text do not shift the baseline.
    // The list must not be empty.
    const auto [ascent, descent] = fonts->GetItems().front()->GetFace().GetLineMetrics();
    const float lineHeight = ascent + descent;
    size_ = size;
    // `size` is the height of the line, not of the font. With an ascent of 0.9 and a descent of
    // 0.3, 16 at scale 1 gives 13.33, so the font gets 13 pixels and the baseline lies at 12.
    const float pixelSize = static_cast<float>(size) * space_.GetScale() / lineHeight;
    pixelSize_ = static_cast<int32_t>(pixelSize + 0.5f);
    lineHeight_ = space_.Scale(size);
    baseline_ = static_cast<int32_t>(pixelSize * ascent + 0.5f);
    runs_.Clear();
    // The font scale is what makes advances come in quarters: 13 pixels are passed as 52.
    Core::Shaper().ShapeParagraph({.text = text,
                                   .fontScale = static_cast<uint32_t>(Parts * pixelSize_),
                                   .pixelSize = static_cast<uint32_t>(pixelSize_),
                                   .opticalSize = static_cast<float>(pixelSize_),
                                   .language = &space_.GetLanguage(),
                                   .fonts = fonts},
                                  runs_);
}

int32_t GxUiTextBlock::GetWidth() const {
    int32_t width = 0;
    for (const Core::ShapedRun& run : runs_)
        for (const Core::ShapedGlyph& glyph : run.glyphs)
            width += glyph.xAdvance;
    // Rounded up, so a partly used pixel counts: 41 parts give 11 pixels.
    return std::max((width + Parts - 1) / Parts, 0);
}

int32_t GxUiTextBlock::GetCaretPosition(uint32_t index) const {
    const Core::CaretPositions positions = Core::Shaper::GetCaretPositions(runs_, index);
    // Where both directions meet, an index can have two places; the left-to-right one is
    // preferred.
    return (positions.hasLeftToRight ? positions.leftToRightX : positions.rightToLeftX) / Parts;
}

void GxUiTextBlock::Draw(PrimitiveBuffer& buffer, const DrawingState& state, const Rectangle& rectangle,
                         int32_t offset) const {
    const int32_t baseline = GetTop(rectangle) + baseline_;
    int32_t pen = offset * Parts;
    for (const Core::ShapedRun& run : runs_) {
        // Looked up for each run, as runs can differ in face and size.
        const Ref<PrimitiveFont> font =
            space_.GetResources().GetFreeTypeFont(&run.font->GetFace(), run.pixelSize, run.opticalSize);
        for (const Core::ShapedGlyph& glyph : run.glyphs) {
            const int32_t x = pen + glyph.xOffset;
            pen += glyph.xAdvance;
            // A glyph that does not fit is left out whole, not clipped. In a width of 10, one that
            // ends at part 40 is drawn, one that ends at 41 is not. The pen has moved on either
            // way, so later glyphs keep their places.
            if (x >= 0 && (pen - 1) / Parts < rectangle.GetWidth())
                font->DrawGlyphIndex(buffer, state, glyph.id, x * 64 / Parts,
                                     {static_cast<float>(rectangle.left),
                                      static_cast<float>(baseline - glyph.yOffset / Parts)},
                                     1);
        }
    }
}

void GxUiTextBlock::DrawFitted(PrimitiveBuffer& buffer, const DrawingState& state,
                               const Rectangle& rectangle) const {
    if (GetWidth() <= rectangle.GetWidth())
        return Draw(buffer, state, rectangle, 0);
    GxUiTextBlock dots(space_);
    dots.SetText(U"..", size_);
    // With a width of 50 and dots of 6, the text gets 44 pixels and the dots start there. Draw
    // drops the glyphs that would run into them.
    const int32_t room = std::max(rectangle.GetWidth() - dots.GetWidth(), 0);
    dots.Draw(buffer, state, rectangle, room);
    Draw(buffer, state, Rectangle::FromSize({rectangle.left, rectangle.top}, {room, rectangle.GetHeight()}),
         0);
}

void GxUiTextBlock::DrawCaret(PrimitiveBuffer& buffer, const DrawingState& state, const Rectangle& rectangle,
                              int32_t offset, uint32_t index) const {
    const int32_t width = space_.GetLineWidth();
    // At the end of a text that fills the width, the caret is pulled back inside: 99 for a width
    // of 100 and a line of 1.
    const int32_t place = std::min(offset + GetCaretPosition(index), rectangle.GetWidth() - width);
    DrawBar(buffer, state, rectangle.left + place, GetTop(rectangle), width, lineHeight_);
}

void GxUiTextBlock::DrawSelection(PrimitiveBuffer& buffer, const DrawingState& state,
                                  const Rectangle& rectangle, int32_t offset, uint32_t start,
                                  int32_t length) const {
    // A negative length selects backwards: start 5 with length -2 covers 3 and 4, as `end` is
    // exclusive.
    const int32_t first = static_cast<int32_t>(start) + std::min(length, 0);
    const int32_t end = static_cast<int32_t>(start) + std::max(length, 0);
    const int32_t top = GetTop(rectangle);
    int32_t pen = offset * Parts;
    for (const Core::ShapedRun& run : runs_) {
        for (const Core::ShapedGlyph& glyph : run.glyphs) {
            // Both edges come from the same pen, so a bar begins where the one before it ended,
            // without a gap.
            const int32_t left = std::max(pen / Parts, 0);
            pen += glyph.xAdvance;
            const int32_t right = std::min(pen / Parts, rectangle.GetWidth());
            const auto cluster = static_cast<int32_t>(glyph.cluster);
            // Compared by place in the text, not on screen, so in mixed directions one selection
            // may show as separate bars. Glyphs without visible width get none.
            if (cluster >= first && cluster < end && left < right)
                DrawBar(buffer, state, rectangle.left + left, top, right - left, lineHeight_);
        }
    }
}

} // namespace UI::Support
