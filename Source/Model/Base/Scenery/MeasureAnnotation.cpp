/*
 * Turns the current values of a measure into a label's text and finds where that text stands on
 * plans. GetText takes a stored text for the ends of a cable or has GetValueText build one for a
 * segment. GetDrawing lays the text out around an anchor, which GetPlotPlacement supplies. The
 * label keeps no text of its own, so ReferencedItemPropertyChanged has to pass on what changes in
 * the measure.
 */
#include "Model/Base/Scenery/MeasureAnnotation.h"

#include "Core/Types/Composite/Angles.h"
#include "Core/Types/Expression.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/TextMetrics.h"
#include "Model/Plots/PlotStyle.h"

#include <cmath>

namespace Model::Base {

using Core::Types::Format;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Core::Types::Expression::FormatValue;
using MeasureType = Measure::MeasureType;
using ValueKind = Core::Types::Expression::Kind;

MeasureAnnotation::MeasureAnnotation(Measure& measure, Place place)
    : Annotation(TypeValue::MeasureAnnotation, measure, {.index = 1}), measure_(measure), place_(place) {}

String MeasureAnnotation::GetText() const {
    if (place_ != Place::Segment)
        return place_ == Place::Start ? measure_.cableStart.Get() : measure_.cableEnd.Get();
    const uint32_t segment = measure_.labels.IndexOf(this);
    // With three handles there are segments 0 and 1, so a third label, at index 2, gets no text.
    return measure_.HasSegment(segment) ? GetValueText(segment) : String();
}

String MeasureAnnotation::GetValueText(uint32_t segment) const {
    String text = measure_.unit.Get();
    const auto add = [&text](const String& part, const String& separator) {
        // The separator goes in front of a part only where something precedes it, so a measure
        // without a unit starts with its value.
        text = text.IsNullOrEmpty() ? part : text + separator + part;
    };
    switch (measure_.measureType) {
    case MeasureType::Distance:
        // Segment 2 runs from handle 2 to handle 3; a cumulative measure counts it from handle 0
        // to handle 3.
        add(FormatLength(measure_.GetLength(measure_.cumulative.Get() ? 0 : segment, segment + 1),
                         measure_.measurementPrecision.Get(), measure_.measurementUnit.Get()),
            U" ");
        break;
    case MeasureType::Angle: {
        const Vector3f origin = measure_.GetTransformation().GetTranslation();
        const float angle = (measure_.handles.At(0)->GetPosition() - origin)
                                .AngleTo(measure_.handles.At(1)->GetPosition() - origin);
        // Rounded to thousandths of a degree: 89.99996 becomes 90.
        const float degrees =
            std::round(angle / Core::Types::Composite::StoredDegree * 1000) / 1000; // 90, not 90.0.
        add(FormatValue(degrees, ValueKind::Angle, false, true), U" ");
        break;
    }
    case MeasureType::Cable:
        if (measure_.showCableType.Get() && !measure_.cableType.Get().IsNullOrEmpty())
            add(measure_.cableType.Get(), U", ");
        add(FormatValue(measure_.GetCableLength(), ValueKind::Length, true, true), U", ");
        break;
    default:
        break;
    }
    return text;
}

// The label at the end belongs to the last segment: with four handles, 4 - 2 = 2, from handle 2 to
// handle 3. With fewer than two handles the subtraction wraps round to a huge index, which
// HasSegment turns down, so callers ask it before they use the result.
uint32_t MeasureAnnotation::GetSegment() const {
    return place_ == Place::Segment ? measure_.labels.IndexOf(this)
           : place_ == Place::Start ? 0
                                    : measure_.handles.GetCount() - 2;
}

Vector3f MeasureAnnotation::GetTextDirection(const Scene* scene) const {
    const uint32_t segment = GetSegment();
    if (measure_.measureType == MeasureType::Angle || !measure_.HasSegment(segment))
        return {};
    return measure_.handles.At(segment + 1)->GetPosition(scene) -
           measure_.handles.At(segment)->GetPosition(scene);
}

Matrix4f MeasureAnnotation::GetPlotPlacement(PlotView view, const Scene* scene) const {
    const Matrix4f placement = Annotation::GetPlotPlacement(view, scene);
    const auto& handles = measure_.handles;
    const uint32_t segment = GetSegment();
    if (measure_.measureType == MeasureType::Angle || !measure_.HasSegment(segment))
        return placement;
    // Handles at x = 2 and x = 6 put a segment's label at 4; for a measure at x = 1 that is a
    // shift of 3, applied after the rest of the placement.
    const Vector3f anchor =
        place_ == Place::Start ? handles.At(0)->GetPosition(scene)
        : place_ == Place::End
            ? handles.GetLast()->GetPosition(scene)
            : (handles.At(segment)->GetPosition(scene) + handles.At(segment + 1)->GetPosition(scene)) * 0.5f;
    return placement *
           Matrix4f::CreateTranslation(anchor - measure_.GetTransformation(scene).GetTranslation());
}

LabelDrawing MeasureAnnotation::GetDrawing(const BoundsRequest& request) const {
    LabelDrawing drawing;
    const String text = GetText();
    if (text.IsNullOrEmpty() || (request.style && !request.style->objectAnnotationsAlternate.Get()))
        return drawing;
    const float height =
        request.style ? request.style->symbolTextSize.Get() : Plots::PlotStyle::DefaultTextSize;
    // The measured width is scaled by the text height. Without metrics it counts as 0, and offsets
    // below lose that part.
    const float width = request.metrics ? request.metrics->MeasureText(text) * height : 0;
    const float markerSize = Handle::GetMarkerSize(request.style);
    Vector2f middle{0, height / 2};
    switch (measure_.measureType) {
    case MeasureType::Angle:
        middle.x = width / 2;
        break;
    case MeasureType::Scale:
        // Below the marker: at height 1 and marker size 0.4 the middle is at 0.5 - 0.2 - 1.15 =
        // -0.85, so the text's upper edge is 0.15 below the marker's lower one.
        middle.y -= markerSize / 2 + 1.15f * height;
        break;
    case MeasureType::Cable: // What stands at the ends lies outside of the run.
        if (place_ == Place::Segment)
            break;
        // With width 2 and marker size 0.5 the middle is 0.1 + 1 = 1.1 away, so the start label
        // reaches from -2.1 to -0.1.
        middle.x = (0.2f * markerSize + width / 2) * (place_ == Place::Start ? -1.0f : 1.0f);
        middle.y -= markerSize / 2;
        break;
    default:
        break;
    }
    drawing.textHeight = height;
    drawing.AddText(request.metrics, text, middle);
    return drawing;
}

void MeasureAnnotation::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                                      ChangeFlags flags) {
    Annotation::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    if (!IsAttached() || &referencedNode != &measure_)
        return;
    // What enters the text has to be listed here, or labels go on showing the old value. A moved
    // handle changes the length and the anchor alike.
    switch (propertyId) {
    case UnitId:
    case Measure::HandleMoved:
    case Measure::ShowCableTypeId:
    case Measure::MeasurementPrecisionId:
    case Measure::MeasurementUnitId:
    case Measure::CumulativeId:
    case Measure::CableTypeId:
    case Measure::CableExtraId:
    case Measure::CableRoundingId:
    case Measure::CableStartId:
    case Measure::CableEndId:
        PropertyChanged(PlotAppearanceChanged, flags);
        PropertyChanged(TextChanged, flags);
        break;
    }
}

} // namespace Model::Base
