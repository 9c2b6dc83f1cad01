#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"
#include "UI/Windows/Universes/UniverseViewMetrics.h"

namespace UI::Windows {

/// Draws lines of text in universe views, each in the middle of its place's height. One that doesn't fit ends
/// in "..".
class UniverseViewText {
public:
    using String = Core::Types::String;
    using Rectangle = Support::Rectangle;

    UniverseViewText(const Support::GxUiRenderContext& context, const Support::DrawingState& state,
                     const UniverseViewMetrics& metrics);

    void DrawLeft(const String& text, const Rectangle& place) const;
    void DrawCentred(const String& text, const Rectangle& place) const;
    void DrawRight(const String& text, const Rectangle& place) const;
    int32_t Measure(const String& text) const;

private:
    /// So much of the room that the text leaves free is at its left.
    void Draw(const String& text, const Rectangle& place, float share) const;

    const Support::GxUiRenderContext& context_;
    Support::DrawingState state_;
    const int32_t height_;
    const float scale_; ///< From the letters of the font.
};

} // namespace UI::Windows
