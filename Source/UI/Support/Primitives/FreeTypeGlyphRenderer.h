#pragma once

#include "Core/FreeTypeFace.h"
#include "UI/Support/Primitives/GlyphRenderer.h"

namespace UI::Support {

/// The glyphs of a single face.
class FreeTypeGlyphRenderer : public GlyphRenderer {
public:
    /// Pixels for each em, and the size that the strokes are made for.
    FreeTypeGlyphRenderer(Core::Types::Ref<Core::FreeTypeFace> face, int32_t pixelSize, float opticalSize);

    bool RenderCodePoint(char32_t code, GlyphPicture& picture) override;
    bool RenderGlyphIndex(uint32_t glyph, int32_t shift, GlyphPicture& picture) override;

private:
    Core::Types::Ref<Core::FreeTypeFace> face_;
    int32_t pixelSize_;
    float opticalSize_;
};

} // namespace UI::Support
