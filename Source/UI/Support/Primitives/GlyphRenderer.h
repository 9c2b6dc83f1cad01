#pragma once

#include "Core/FreeTypeFace.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Vector2i.h"
#include "Core/Types/Ref.h"

#include <cstdint>

namespace UI::Support {

/// What a font gives for a character.
struct GlyphPicture {
    Core::Types::Ref<Core::Imaging::Image> image; ///< the coverage in all bytes of a pixel; used again
    Core::Types::Composite::Vector2i size;        ///< in the left top corner of the image
    Core::Types::Composite::Vector2i offset;      ///< of that corner, from the pen at the top of the line
    int32_t advance = 0;                          ///< of the pen
};

/// Where a font has its glyphs from. False, and the picture left alone, for what it can't draw.
class GlyphRenderer {
public:
    virtual ~GlyphRenderer() = default;

    virtual bool RenderCodePoint(char32_t code, GlyphPicture& picture) = 0;
    /// Shifted right by 64ths of a pixel.
    virtual bool RenderGlyphIndex(uint32_t glyph, int32_t shift, GlyphPicture& picture) = 0;

    int32_t GetLineHeight() const { return lineHeight_; }
    /// Below the top of the line.
    int32_t GetBaseline() const { return baseline_; }

protected:
    GlyphRenderer(int32_t lineHeight, int32_t baseline) : lineHeight_(lineHeight), baseline_(baseline) {}

    /// The face has its size already.
    bool Render(Core::FreeTypeFace& face, uint32_t glyph, int32_t shift, GlyphPicture& picture) const;

private:
    int32_t lineHeight_;
    int32_t baseline_;
};

} // namespace UI::Support
