#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

/// One line of text. What doesn't fit ends in "..".
class GxUiLabel : public GxUiWindow {
public:
    using String = Core::Types::String;
    enum class Alignment : uint8_t { Left, Right, Centred };

    explicit GxUiLabel(GxUiWindow& parent, const String& text = {}, Alignment alignment = Alignment::Left)
        : GxUiWindow(parent, Plain), text(text), alignment(alignment) {}

    /// As high as a line, and as wide as its parent likes.
    Vector2i GetPreferredSize() const override;
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    String text;
    Alignment alignment;
    float intensity = 1; ///< less than 1 dims it

protected:
    void DrawLine(const GxUiRenderContext& context, DrawingState state, Core::Types::Color color) const;
    /// Pixels for one of the font.
    float GetFontScale(const PrimitiveFont& font) const;
    /// Where the line begins, so that it stands in the middle.
    float GetLineTop(const PrimitiveFont& font) const;
};

} // namespace UI::Support
