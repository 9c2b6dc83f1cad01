#include "UI/Support/Primitives/FreeTypeGlyphRenderer.h"

#include <cmath>

namespace UI::Support {
namespace {

int32_t RoundUp(float ems, int32_t pixelSize) {
    return static_cast<int32_t>(std::ceil(ems * static_cast<float>(pixelSize)));
}

} // namespace

FreeTypeGlyphRenderer::FreeTypeGlyphRenderer(Core::Types::Ref<Core::FreeTypeFace> face, int32_t pixelSize,
                                             float opticalSize)
    : GlyphRenderer(RoundUp(face->GetLineMetrics().ascent, pixelSize) +
                        RoundUp(face->GetLineMetrics().descent, pixelSize),
                    RoundUp(face->GetLineMetrics().ascent, pixelSize)),
      face_(std::move(face)), pixelSize_(pixelSize), opticalSize_(opticalSize) {}

bool FreeTypeGlyphRenderer::RenderCodePoint(char32_t code, GlyphPicture& picture) {
    return RenderGlyphIndex(face_->FindGlyph(code), 0, picture);
}

bool FreeTypeGlyphRenderer::RenderGlyphIndex(uint32_t glyph, int32_t shift, GlyphPicture& picture) {
    face_->SetOpticalSize(opticalSize_);
    face_->SetPixelSize(pixelSize_);
    return Render(*face_, glyph, shift, picture);
}

} // namespace UI::Support
