#pragma once

#include "Core/FontList.h"
#include "Core/FreeTypeFace.h"
#include "Core/Types/String.h"
#include "UI/Support/Widgets/PrimitiveBuffer.h"

#include <cstdint>
#include <memory>
#include <unordered_map>

namespace UI::Support {

class GlyphRenderer;

/// Draws texts into a primitive buffer: each letter is rasterised once, into a page that stays, and then
/// costs two triangles. For the thread that draws.
///
/// Lengths are pixels of the font times the scale. A text's position is the left top corner of its line.
class PrimitiveFont : public Core::ReferenceCounted {
public:
    using String = Core::Types::String;
    template <typename T>
    using Ref = Core::Types::Ref<T>;

    static constexpr float Unlimited = -1;

    /// Lines of this height, each character from the face of the list that has it. Null without any face.
    static Ref<PrimitiveFont> Create(Ref<Core::FontList> fonts, int32_t pixelHeight);
    /// For glyphs that are shaped already. The size counts pixels for each em.
    static Ref<PrimitiveFont> CreateWithFace(Ref<Core::FreeTypeFace> face, int32_t pixelSize,
                                             float opticalSize);
    ~PrimitiveFont() override;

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
    /// With `truncate`, a text that is too long ends in "..".
    float DrawTruncatedText(PrimitiveBuffer& buffer, const DrawingState& state, const String& text,
                            Vector2f position, float scale, float maxWidth, bool truncate = true);

    /// One glyph of a shaped text; the pen counts 64ths of a pixel from the origin.
    void DrawGlyphIndex(PrimitiveBuffer& buffer, const DrawingState& state, uint32_t glyph, int32_t pen,
                        Vector2f origin, float scale);

    /// Of a line, or of the em for a font of a single face.
    int32_t GetPixelSize() const { return pixelSize_; }

private:
    PrimitiveFont(std::unique_ptr<GlyphRenderer> renderer, int32_t pixelSize);

    std::unique_ptr<GlyphRenderer> renderer_;
    int32_t pixelSize_;
};

} // namespace UI::Support
