/*
 * Draws one page of icons, overlapping squares and lines to check how the primitive buffers
 * render. The ground of the right half is drawn first, because all that follows has to lie on it.
 * Icons at three sizes and the layered squares then share a buffer, and the lines get one of their
 * own. DrawIcons returns the bottom of its block, which DrawPrimitives hands on as the top of the
 * next, while the squares and lines stand at fixed places in a band below the icons.
 */
#include "Gallery/DrawnPage.h"

#include <numbers>

namespace Gallery {
namespace {

using Core::Imaging::Image;
using UI::Gx::Ref;
using UI::Support::DrawingState;
using UI::Support::PrimitiveBlending;
using UI::Support::PrimitiveBuffer;
using UI::Support::Vector3f;

constexpr int Width = 1400;
constexpr int IconsHeight = 470;
// The lower 200 are the band for lines and layers, so their coordinates start from IconsHeight. If
// the icons need more rows, raising IconsHeight moves the band along.
constexpr int Height = IconsHeight + 200;

/// Pictures have twice the pixels of the size at which they are shown; these two have other factors.
float GetFactor(const UI::Gx::RenderImages& images, const Ref<Image>& icon) {
    // An icon of 64 pixels gets 0.5 and is 32 wide at factor 1, or 48 at factor 1.5. The icon is
    // recognised by comparing references, not by its size.
    return icon == images.liveInformationIcons ? 1 : icon == images.dot ? 0.4f : 0.5f;
}

/// All of them in a size, on black and on white, tinted as in the program. Gives the bottom.
float DrawIcons(const DrawnPage& page, PrimitiveBuffer& buffer, float factor, float top) {
    const UI::Gx::RenderImages& images = page.resources.images;
    const Ref<Image> icons[] = {images.navigationPan,
                                images.navigationOrtho,
                                images.navigationZoom,
                                images.viewOptions,
                                images.viewRecord,
                                images.selectionChange,
                                images.selectionControl,
                                images.selectionInformation,
                                images.selectionModify,
                                images.selectionDrag,
                                images.selectionExit,
                                images.selectionInsertionPoint,
                                images.paperOff,
                                images.paperOn,
                                images.focusPlaneOff,
                                images.focusPlaneGrid,
                                images.focusPlaneSolid,
                                images.focusPlaneHeatmap,
                                images.cameraWidget,
                                images.reportItemWidget,
                                images.smokeWidget,
                                images.environmentImageWidget,
                                images.focusPlaneWidget,
                                images.reflectionPlaneWidget,
                                images.roundPlate,
                                images.semiRoundLeftPlate,
                                images.semiRoundRightPlate,
                                images.key,
                                images.dot,
                                images.liveInformationIcons};
    DrawingState state = page.GetState();
    state.blending = PrimitiveBlending::Alpha;
    state.color = 0xFF00BF74;
    float left = 6;
    for (const Ref<Image>& icon : icons) {
        const float scale = GetFactor(images, icon) * factor;
        const float width = static_cast<float>(icon->GetWidth()) * scale;
        const float height = static_cast<float>(icon->GetHeight()) * scale;
        // Wraps at the middle of the page, not at its edge, since each icon is drawn a second time
        // 700 further right. A row that fits the left half thus fits the right half too.
        if (left + width > Width / 2) {
            left = 6;
            // Rows have a fixed pitch, 36 at factor 1 and 72 at factor 2, whatever the height of
            // the icons in them.
            top += 36 * factor;
        }
        state.texture = icon.Get();
        buffer.AddRectangle(state, left, top, width, height);
        buffer.AddRectangle(state, left + Width / 2, top, width, height);
        left += width + 4;
    }
    // The loop moves top only when a row is full, so the height of the last row is added here.
    return top + 36 * factor;
}

void DrawLines(const DrawnPage& page, PrimitiveBuffer& buffer) {
    DrawingState state = page.GetState();
    state.color = 0xFFFFFFFF;
    const Vector3f centre{100, IconsHeight + 100, 0};
    for (int i = 0; i < 20; ++i) { // a fan of all widths from 1 to 5
        // Steps of 18 degrees. Widths repeat after five lines, which is a quarter turn, so each
        // width appears in four directions at right angles to each other.
        const float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / 20;
        // Line widths are multiplied by the page's scale here, whereas the coordinates are passed
        // on as they are.
        state.lineWidth = static_cast<float>(1 + i % 5) * page.scale;
        buffer.AddLine(state, centre, centre + Vector3f{std::cos(angle), std::sin(angle), 0} * 90);
    }
    // Widths 1, 5 and 9, at x = 220, 320 and 420. The triangle repeats its first point as the
    // fourth, because a strip joins only successive points.
    for (int i = 0; i < 3; ++i) { // corners close
        state.lineWidth = static_cast<float>(1 + 4 * i) * page.scale;
        const int x = 220 + 100 * i;
        buffer.AddRectangleOutline(state, {x, IconsHeight + 20, x + 70, IconsHeight + 80, true});
        const float left = static_cast<float>(x);
        const Vector3f triangle[] = {{left, IconsHeight + 180, 0},
                                     {left + 35, IconsHeight + 110, 0},
                                     {left + 70, IconsHeight + 180, 0},
                                     {left, IconsHeight + 180, 0}};
        buffer.AddLineStrip(state, triangle);
    }
    state.lineWidth = 2 * page.scale;
    for (int i = 0; i < 4; ++i) {
        const float top = IconsHeight + 30 + 20 * static_cast<float>(i);
        // The first length grows from 4 to 16 in steps of 4 and the second stays 4.
        buffer.AddDashedLine(state, {540, top, 0}, {740, top, 0}, 4 + 4 * static_cast<float>(i), 4);
    }
}

/// Blue lies over red, and the green that was added last is below both.
void DrawLayers(const DrawnPage& page, PrimitiveBuffer& buffer) {
    DrawingState state = page.GetState();
    // The squares are 90 wide and shifted by 20, so each covers much of its neighbour. They are
    // added from the highest layer down: if the layer were ignored, the green one would end up on
    // top.
    const auto add = [&](uint32_t layer, uint32_t color, float x, float y) {
        state.layer = layer;
        state.color = color;
        buffer.AddRectangle(state, 800 + x, IconsHeight + 30 + y, 90, 90);
    };
    add(3, 0xFF3060FF, 40, 40);
    add(2, 0xFFFF3030, 20, 20);
    add(1, 0xFF00BF74, 0, 0);
}

void DrawPrimitives(const DrawnPage& page) {
    PrimitiveBuffer buffer(false);
    DrawingState ground = page.GetState();
    buffer.AddRectangle(ground, Width / 2, 0, Width / 2, IconsHeight);
    page.Draw(buffer);
    float top = 6;
    // Starts 6 from the upper edge and leaves 6 between the blocks of two sizes.
    for (const float factor : {1.0f, 1.5f, 2.0f})
        top = DrawIcons(page, buffer, factor, top) + 6;
    DrawLayers(page, buffer);
    page.Draw(buffer, false);
    PrimitiveBuffer lines(true);
    DrawLines(page, lines);
    page.Draw(lines, false);
}

const AddPage primitives{{.name = "primitives", .size = {Width, Height}, .draw = DrawPrimitives}};

} // namespace
} // namespace Gallery
