#include "UI/Support/Primitives/GlyphRenderer.h"

namespace UI::Support {

bool GlyphRenderer::Render(Core::FreeTypeFace& face, uint32_t glyph, int32_t shift,
                           GlyphPicture& picture) const {
    Core::FreeTypeFace::GlyphPlace place;
    const auto image = face.RenderGlyph(glyph, shift, picture.image, place);
    if (!image)
        return false;
    picture = {image, place.size, {place.bearing.x, baseline_ - place.bearing.y}, place.advance};
    return true;
}

} // namespace UI::Support
