#pragma once

#include "Core/Shaper.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

/// One line of text in any mixture of scripts, its caret and its selection. The text begins at an offset from
/// the left edge of its rectangle; letters that don't lie in it as a whole are left out.
class GxUiTextBlock {
public:
    using String = Core::Types::String;

    explicit GxUiTextBlock(GxUiSpace& space) : space_(space) {}

    /// The size is that of the line, for 96 DPI.
    void SetText(const String& text, int32_t size);
    int32_t GetWidth() const;
    /// Where the caret stands before a character, from the start of the text.
    int32_t GetCaretPosition(uint32_t index) const;

    // In the colour of the state

    void Draw(PrimitiveBuffer& buffer, const DrawingState& state, const Rectangle& rectangle,
              int32_t offset) const;
    /// From the left edge. A text that is too long ends in "..".
    void DrawFitted(PrimitiveBuffer& buffer, const DrawingState& state, const Rectangle& rectangle) const;
    void DrawCaret(PrimitiveBuffer& buffer, const DrawingState& state, const Rectangle& rectangle,
                   int32_t offset, uint32_t index) const;
    /// So many characters from the start on; a negative number: before it.
    void DrawSelection(PrimitiveBuffer& buffer, const DrawingState& state, const Rectangle& rectangle,
                       int32_t offset, uint32_t start, int32_t length) const;

private:
    /// Of the line. Labels have theirs at the same height.
    int32_t GetTop(const Rectangle& rectangle) const {
        return rectangle.top + (rectangle.GetHeight() - lineHeight_) / 2;
    }

    GxUiSpace& space_;
    Core::Types::Collections::ValBuffer<Core::ShapedRun> runs_;
    int32_t size_ = 0;      ///< of the line, for 96 DPI
    int32_t pixelSize_ = 0; ///< of the em
    int32_t lineHeight_ = 0;
    int32_t baseline_ = 0; ///< below the top of the line
};

} // namespace UI::Support
