#pragma once

#include "Core/FontList.h"
#include "Core/FreeTypeFace.h"
#include "Core/Types/String.h"
#include "UI/Support/Primitives/GlyphRenderer.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <unordered_map>

namespace UI::Support {

/// Draws texts into a primitive buffer: each letter is rasterised once, into a page that stays, and then
/// costs two triangles. For the thread that draws.
///
/// Lengths are pixels of the font times the scale. A text's position is the left top corner of its line.
class PrimitiveFont : public Core::ReferenceCounted {
public:
    using String = Core::Types::String;
    template <typename T>
    using Ref = Core::Types::Ref<T>;

    /// As a width.
    static constexpr float Unlimited = std::numeric_limits<float>::infinity();

    /// Lines of this height, each character from the face of the list that has it. Null without any face.
    static Ref<PrimitiveFont> Create(const Ref<Core::FontList>& fonts, int32_t pixelHeight);
    /// For glyphs that are shaped already. The size counts pixels for each em.
    static Ref<PrimitiveFont> CreateWithFace(const Ref<Core::FreeTypeFace>& face, int32_t pixelSize,
                                             float opticalSize);

    /// Of the characters that fit into the width, blanks at the end included.
    float MeasureText(const String& text, float scale, float maxWidth = Unlimited);

    // These draw the characters that fit into the width, and return how far the last visible one reaches.

    float DrawText(PrimitiveBuffer& buffer, const DrawingState& state, const String& text, Vector2f position,
                   float scale, float maxWidth = Unlimited);
    /// Ends at the position.
    float DrawRightAlignedText(PrimitiveBuffer& buffer, const DrawingState& state, const String& text,
                               Vector2f position, float scale, float maxWidth = Unlimited);
    /// Has its middle at the position. Flipped, it reads upright from the other side.
    float DrawCenteredText(PrimitiveBuffer& buffer, const DrawingState& state, const String& text,
                           Vector2f position, float scale, float maxWidth = Unlimited, bool flipped = false);
    /// With `truncate`, a text that doesn't fit ends in "..".
    float DrawTruncatedText(PrimitiveBuffer& buffer, const DrawingState& state, const String& text,
                            Vector2f position, float scale, float maxWidth, bool truncate = true);

    /// One glyph of a shaped text. The origin lies on the baseline; the pen is at so many 64ths of a pixel
    /// from there.
    void DrawGlyphIndex(PrimitiveBuffer& buffer, const DrawingState& state, uint32_t glyph, int32_t pen,
                        Vector2f origin, float scale);

    /// Of a line, or of the em for a font of a single face.
    int32_t GetPixelSize() const { return pixelSize_; }

private:
    /// A column of a page: as high as the line, with a margin around the ink.
    struct Glyph {
        Ref<Core::Imaging::Image> page; ///< null without ink
        int32_t column = 0;
        int32_t width = 0;
        int32_t offset = 0; ///< from the pen
        int32_t advance = 0;
    };

    /// The characters at the beginning of a text for which there is room.
    struct Fitting {
        uint32_t count = 0;
        int32_t width = 0;
    };

    PrimitiveFont(std::unique_ptr<GlyphRenderer> renderer, int32_t pixelSize);

    Fitting Fit(const String& text, float scale, float maxWidth);
    String Cut(const String& text, float scale, float maxWidth);
    const Glyph& GetGlyph(char32_t code);
    const Glyph& GetShapedGlyph(uint32_t glyph, int32_t shift);
    Glyph AddToPage(const GlyphPicture& picture);
    void AddGlyph(PrimitiveBuffer& buffer, DrawingState& state, const Glyph& glyph, int32_t pen, int32_t top);

    std::unique_ptr<GlyphRenderer> renderer_;
    int32_t pixelSize_;
    GlyphPicture picture_; ///< the latest
    Ref<Core::Imaging::Image> page_;
    int32_t usedColumns_ = 0;
    std::unordered_map<char32_t, Glyph> glyphs_;
    std::unordered_map<uint64_t, Glyph> shapedGlyphs_; ///< by the shift in the high half, and the glyph
};

} // namespace UI::Support
