/*
 * Draws single lines of text at one scale, which the constructor derives from the wanted height
 * and the font's pixel size. The three public ways to draw differ only in the share of free room
 * that they hand to Draw.
 */
#include "UI/Windows/Universes/UniverseViewText.h"

#include <cmath>

namespace UI::Windows {

UniverseViewText::UniverseViewText(const Support::GxUiRenderContext& context,
                                   const Support::DrawingState& state, const UniverseViewMetrics& metrics)
    : context_(context), state_(state), height_(metrics.textSize),
      scale_(static_cast<float>(height_) / static_cast<float>(context.font.GetPixelSize())) {
    // This is a copy, so the caller's drawing state keeps its colour.
    state_.color = UniverseViewMetrics::TextColor;
}

int32_t UniverseViewText::Measure(const String& text) const {
    // Rounded up, so that a place of this width isn't a fraction too narrow.
    return static_cast<int32_t>(std::ceil(context_.font.MeasureText(text, scale_)));
}

void UniverseViewText::Draw(const String& text, const Rectangle& place, float share) const {
    if (text.IsNullOrEmpty())
        return;
    const auto width = static_cast<float>(place.GetWidth());
    const float free = width - context_.font.MeasureText(text, scale_);
    // In a place of 100, a text of 60 with a share of 0.5 starts 20 from the left. One that is too
    // wide has negative room, which counts as 0: it starts at the left edge and is cut at its end.
    const float left = static_cast<float>(place.left) + std::max(free, 0.0f) * share;
    const auto top = static_cast<float>(place.top + (place.GetHeight() - height_) / 2);
    context_.font.DrawTruncatedText(context_.buffer, state_, text, {left, top}, scale_, width);
}

void UniverseViewText::DrawLeft(const String& text, const Rectangle& place) const {
    Draw(text, place, 0);
}

void UniverseViewText::DrawCentred(const String& text, const Rectangle& place) const {
    Draw(text, place, 0.5f);
}

void UniverseViewText::DrawRight(const String& text, const Rectangle& place) const {
    Draw(text, place, 1);
}

} // namespace UI::Windows
