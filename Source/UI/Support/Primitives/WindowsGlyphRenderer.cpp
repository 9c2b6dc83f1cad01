/*
 * Renders characters from a list of faces at a size derived from the line height. The constructor
 * works out em size and baseline from the first face; RenderCodePoint then picks a face for each
 * character, sets its size and hands over to the base class.
 */
#include "UI/Support/Primitives/WindowsGlyphRenderer.h"

#include "Core/Locale.h"
#include "Core/Shaper.h"

#include <cmath>

namespace UI::Support {
namespace {

using Core::FontList;
using Core::LanguageTag;

Core::FreeTypeFace::LineMetrics GetLineMetrics(const FontList& fonts) {
    return fonts.GetItems().front()->GetFace().GetLineMetrics();
}

// The metrics count in ems. With ascent 0.9 and descent 0.3, a line of 120 pixels gives an em of
// 100, and the baseline lies at 90.
float GetEmSize(const FontList& fonts, int32_t lineHeight) {
    const auto [ascent, descent] = GetLineMetrics(fonts);
    return static_cast<float>(lineHeight) / (ascent + descent);
}

} // namespace

// The base class reads the list before it is moved into the member; the em size is initialised
// after the move and so has to use the member.
WindowsGlyphRenderer::WindowsGlyphRenderer(Core::Types::Ref<FontList> fonts, int32_t lineHeight)
    : GlyphRenderer(lineHeight, static_cast<int32_t>(std::lround(GetLineMetrics(*fonts).ascent *
                                                                 GetEmSize(*fonts, lineHeight)))),
      fonts_(std::move(fonts)), emSize_(GetEmSize(*fonts_, lineHeight)),
      language_(LanguageTag::Parse(Core::GetLocaleInfoString(Core::LocaleInformation::Language),
                                   LanguageTag::FourLetters::Language)) {}

bool WindowsGlyphRenderer::RenderCodePoint(char32_t code, GlyphPicture& picture) {
    if (code < U' ') // line ends and tabs
        return false;
    const Core::FontListItem* item = fonts_->GetItems().front().get();
    if (!item->Covers(code))
        item = fonts_->FindFaceForCharacter(Core::GetScript(code), language_, code);
    Core::FreeTypeFace& face = item->GetFace();
    // The size is set before each rendering, since the item's own scale makes it differ from face
    // to face.
    const float size = emSize_ * item->GetScale();
    face.SetOpticalSize(size);
    face.SetPixelSize(static_cast<int32_t>(std::lround(size)));
    return Render(face, face.FindGlyph(code), 0, picture);
}

} // namespace UI::Support
