/*
 * Draws one test text at four sizes, plus a row of coloured words, on four panels of 500 by 230
 * that form a grid of two by two. DrawTexts collects backgrounds and glyphs in separate buffers,
 * while DrawLines appends to the glyph buffer for the panel it is given. The backgrounds go to the
 * page first, so the text lies over them.
 */
#include "Gallery/DrawnPage.h"

#include <cmath>

namespace Gallery {
namespace {

using UI::Support::DrawingState;
using UI::Support::PrimitiveBuffer;

constexpr int Width = 500;
constexpr int Height = 230;

/// The bar below each line has the width that was measured.
void DrawLines(const DrawnPage& page, PrimitiveBuffer& buffer, float left, float top,
               Core::Types::Color color) {
    UI::Support::PrimitiveFont& font = *page.resources.regularFont;
    DrawingState state = page.GetState();
    state.color = color;
    for (const float size : {10.0f, 13.0f, 18.0f, 32.0f}) {
        const Core::Types::String text = U"0123456789 HAMBURG jgÅß Φως 照明";
        const float scale = size / static_cast<float>(font.GetPixelSize());
        font.DrawText(buffer, state, text, {left, top}, scale);
        buffer.AddRectangle(state, left, top + size + 3, font.MeasureText(text, scale), 1);
        // From a start of 10 within the panel the lines fall at 10, 40, 73 and 111, and the
        // coloured words at 163.
        top += size + 20;
    }
    // In other colours, a hint over the stage among them
    const uint32_t colors[] = {0xFFFF3030, 0xFF00BF74, 0xFF4060FF, 0xFF808080,
                               0x80000000 | color.value % 0x1000000};
    // The last colour keeps the low 24 bits of the panel's text colour under an alpha of 0x80:
    // 0xFFFFFFFF gives 0x80FFFFFF.
    for (const uint32_t other : colors) {
        state.color = other;
        left += font.DrawText(buffer, state, U"Moving head ", {left, top}, 13.0f / 128) + 8;
    }
}

void DrawTexts(const DrawnPage& page) {
    constexpr struct {
        uint32_t ground;
        uint32_t text;
    } Panels[] = {
        {0xFF000000, 0xFFFFFFFF},
        {0xFFFFFFFF, 0xFF000000},
        {0xFFB0A8E0, 0xFFFFFFFF}, // a lit stage
        {0xFFC8C8C8, 0xFF000000},
    };
    PrimitiveBuffer grounds(false);
    PrimitiveBuffer texts(false);
    float index = 0;
    for (const auto& [ground, text] : Panels) {
        // Indices 0 to 3 give the corners (0, 0), (500, 0), (0, 230) and (500, 230).
        const float left = std::fmod(index, 2.0f) * Width;
        const float top = std::floor(index / 2) * Height;
        DrawingState state = page.GetState();
        state.color = ground;
        grounds.AddRectangle(state, left, top, Width, Height);
        DrawLines(page, texts, left + 10, top + 10, text);
        ++index;
    }
    page.Draw(grounds);
    page.Draw(texts, false);
}

const AddPage text{{.name = "text", .size = {2 * Width, 2 * Height}, .draw = DrawTexts}};

} // namespace
} // namespace Gallery
