#pragma once

#include "Core/FontList.h"
#include "UI/Support/Primitives/GlyphRenderer.h"

namespace UI::Support {

/// The characters of a list of faces: those that its first face lacks come from the one that serves them
/// best. All stand on one baseline.
class WindowsGlyphRenderer : public GlyphRenderer {
public:
    /// Lines of the first face get this height. The list is not empty.
    WindowsGlyphRenderer(Core::Types::Ref<Core::FontList> fonts, int32_t lineHeight);

    bool RenderCodePoint(char32_t code, GlyphPicture& picture) override;
    /// Which face an index is for nobody knows here.
    bool RenderGlyphIndex(uint32_t, int32_t, GlyphPicture&) override { return false; }

private:
    Core::Types::Ref<Core::FontList> fonts_;
    float emSize_; ///< pixels
    Core::LanguageTag language_;
};

} // namespace UI::Support
