#include "Model/Base/Scenery/UnitAnnotation.h"

#include "Model/Base/Scenery/TextMetrics.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;

String UnitAnnotation::GetText() const {
    return annotatedObject.Get() ? annotatedObject.Get()->unit.Get() : String();
}

bool UnitAnnotation::IsInStyle(const Plots::PlotStyle& style) const {
    return style.objectAnnotations.Get();
}

Extent UnitAnnotation::GetLabelBounds(const BoundsRequest& request, const Matrix4f& label) const {
    if (request.style && !IsInStyle(*request.style))
        return {};
    const String text = GetText();
    if (text.IsNullOrEmpty())
        return {};
    const float textHeight = request.style ? request.style->objectTextSize.Get() : 0.086f;
    const float textWidth = request.metrics ? request.metrics->MeasureText(text) : 0;
    const float x = (textWidth / 2 + GetLayout().horizontalMargin) * textHeight;
    const float y = (0.5f + GetLayout().verticalMargin) * textHeight;
    Extent bounds;
    for (const float cornerY : {-y, y}) {
        bounds.Include(label.TransformPoint({-x, cornerY, 0}));
        bounds.Include(label.TransformPoint({x, cornerY, 0}));
    }
    return bounds;
}

} // namespace Model::Base
