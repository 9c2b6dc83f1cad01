#include "Gallery/DrawnPage.h"

namespace Gallery {
namespace {

using UI::Support::DrawingState;
using UI::Support::PrimitiveBuffer;

constexpr int Width = 500;
constexpr int Height = 230;

/// The bar below each line has the width that was measured.
void DrawLines(const DrawnPage& page, PrimitiveBuffer& buffer, float left, Core::Types::Color color) {
    UI::Support::PrimitiveFont& font = *page.resources.regularFont;
    DrawingState state = page.GetState();
    state.color = color;
    float top = 10;
    for (const float size : {10.0f, 13.0f, 18.0f, 32.0f}) {
        const Core::Types::String text = U"0123456789 HAMBURG jgÅß Φως 照明";
        const float scale = size / static_cast<float>(font.GetPixelSize());
        font.DrawText(buffer, state, text, {left, top}, scale);
        buffer.AddRectangle(state, left, top + size + 3, font.MeasureText(text, scale), 1);
        top += size + 20;
    }
    // In other colours, a hint over the stage among them
    const uint32_t colors[] = {0xFFFF3030, 0xFF00BF74, 0xFF4060FF, 0xFF808080,
                               0x80000000 | color.value % 0x1000000};
    for (const uint32_t other : colors) {
        state.color = other;
        left += font.DrawText(buffer, state, U"Moving head ", {left, top}, 13.0f / 128) + 8;
    }
}

void DrawTexts(const DrawnPage& page) {
    PrimitiveBuffer buffer(false);
    DrawingState ground = page.GetState();
    buffer.AddRectangle(ground, Width, 0, Width, Height);
    page.Draw(buffer);
    DrawLines(page, buffer, 10, 0xFFFFFFFF);
    DrawLines(page, buffer, Width + 10, 0xFF000000);
    page.Draw(buffer, false);
}

const AddPage text{{.name = "text", .size = {2 * Width, Height}, .draw = DrawTexts}};

} // namespace
} // namespace Gallery
