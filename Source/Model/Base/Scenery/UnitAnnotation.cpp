/*
 * Draws the label of an object as a single box around its text. GetDrawing asks the virtual
 * GetText and IsInStyle, so a subclass that overrides either changes the result without drawing
 * anything itself.
 */
#include "Model/Base/Scenery/UnitAnnotation.h"

#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::String;

String UnitAnnotation::GetText() const {
    return annotatedObject.Get() ? annotatedObject.Get()->unit.Get() : String();
}

bool UnitAnnotation::IsInStyle(const Plots::PlotStyle& style) const {
    return style.objectAnnotations.Get();
}

LabelDrawing UnitAnnotation::GetDrawing(const BoundsRequest& request) const {
    LabelDrawing drawing;
    const String text = GetText();
    // Without a style, only a missing text suppresses the box.
    if (text.IsNullOrEmpty() || (request.style && !IsInStyle(*request.style)))
        return drawing;
    drawing.textHeight = GetTextHeight(request.style);
    drawing.boxes.push_back(
        {LabelDrawing::Frame::Rectangle, {text}, {}, MeasureBox(request.metrics, text, drawing.textHeight)});
    return drawing;
}

} // namespace Model::Base
