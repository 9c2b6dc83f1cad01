/*
 * Draws a snap that has already been found: first its guide lines, then three images on top of
 * each other that make up a magnet at its joint. Points come in world coordinates and go through
 * toScreen. A guide line is left out unless both of its ends have a place on the screen, and the
 * magnet if its joint has none.
 */
#include "UI/Support/View/SnapIndicator.h"

#include "Core/Types/PackedColor.h"

#include <cmath>

namespace UI::Support {

using Core::Types::Color;

// The middle of an odd width belongs on half a pixel. With a width of 1, 10.2 becomes 10.5 and the
// line covers 10 to 11; with 2 it becomes 10 and the line covers 9 to 11.
Vector2f SnapIndicator::Align(Vector2f place, int32_t lineWidth) {
    const float middle = lineWidth % 2 ? 0.5f : 0;
    return {std::round(place.x - middle) + middle, std::round(place.y - middle) + middle};
}

void SnapIndicator::Draw(const GxUiWindow& widget, const GxUiRenderContext& context, DrawingState state,
                         const SnapOrchestrator::Snap& snap, const ToScreen& toScreen, Color color) {
    const GxUiSpace& space = widget.GetSpace();
    state.color = MakeOpaque(color);
    state.blending = PrimitiveBlending::Alpha;
    const int32_t width = space.GetLineWidth();
    for (const auto& [start, end] : snap.guideLines) {
        const std::optional<Vector2f> from = toScreen(start);
        const std::optional<Vector2f> to = toScreen(end);
        if (from && to)
            context.buffer.AddThickLine(state, Align(*from, width), Align(*to, width),
                                        static_cast<float>(width));
    }

    const std::optional<Vector2f> joint = snap.joint ? toScreen(*snap.joint) : std::nullopt;
    if (!joint)
        return;
    constexpr float Size = 28;
    // Taken off the joint below, so that this spot of the image lies on the joint instead of its
    // corner.
    constexpr float Tip = 18.76f; ///< from the left and from the top
    const float scale = space.GetScale();
    const Gx::RenderImages& images = context.resources.images;
    for (const auto& [image, tint] : {std::pair(images.snapMagnetBend.Get(), state.color),
                                      {images.snapFlash.Get(), state.color},
                                      {images.snapMagnetEdges.Get(), Color(0xFFFFFFFF)}}) {
        state.texture = image;
        state.color = tint;
        context.buffer.AddRectangle(state, std::round(joint->x - Tip * scale),
                                    std::round(joint->y - Tip * scale), std::round(Size * scale),
                                    std::round(Size * scale));
        ++state.layer;
    }
}

} // namespace UI::Support
