/*
 * Collects the boxes of a label and works out their bounds. AddText places a box freely, Stack
 * puts it below the last one, whichever of the two added that. The text height must be set before,
 * as both use it.
 */
#include "Model/Base/Scenery/LabelDrawing.h"

#include "Model/Base/Scenery/TextMetrics.h"

namespace Model::Base {

using Core::Types::Composite::Extent;

void LabelDrawing::AddText(const TextMetrics* metrics, const String& text, const Vector2f& middle) {
    const float width = metrics ? metrics->MeasureText(text) * textHeight : 0;
    boxes.push_back({Frame::None, {text}, middle, {width, textHeight}});
}

void LabelDrawing::Stack(Frame frame, const String& text, const Vector2f& size, const Vector2f& foot) {
    // With a text height of 0.2 and a last box 0.4 high around y = 1, the top is 1 + 0.2 + 0.09 =
    // 1.29.
    const float top =
        boxes.empty() ? foot.y : boxes.back().middle.y + boxes.back().size.y / 2 + 0.45f * textHeight;
    boxes.push_back({frame, {text}, {foot.x, top + size.y / 2}, size});
}

Extent LabelDrawing::GetBounds(const Core::Types::Composite::Matrix4f& matrix) const {
    Extent bounds;
    for (const Box& box : boxes) {
        // All four corners are taken, as the matrix may turn the box.
        for (const float x : {-0.5f, 0.5f}) {
            for (const float y : {-0.5f, 0.5f})
                bounds.Include(
                    matrix.TransformPoint({box.middle.x + x * box.size.x, box.middle.y + y * box.size.y, 0}));
        }
    }
    return bounds;
}

} // namespace Model::Base
