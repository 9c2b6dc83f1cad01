/*
 * Composes the label of a symbol and announces when it has to be drawn anew. GetDrawing stacks at
 * most two boxes, a hexagon with the coordinates and then a rectangle with the result of GetText.
 * Changes of the symbol arrive in ReferencedItemPropertyChanged, which passes on those that affect
 * either box as changes of the label itself.
 */
#include "Model/Base/Scenery/SymbolAnnotation.h"

#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Symbol.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

SymbolAnnotation::SymbolAnnotation(Symbol& symbol)
    : Annotation(TypeValue::SymbolAnnotation, symbol,
                 {.index = 1, .size = 1.5f, .style = 1, .horizontalMargin = 0.11f, .verticalMargin = 0.23f}),
      symbol_(symbol) {}

String SymbolAnnotation::GetText() const {
    const PlotSymbol* const drawing = symbol_.plotSymbol.Get();
    const bool isNumberDrawn = drawing && drawing->fixtureShowInstrumentNumber.Get();
    const String& text = symbol_.labelText.Get();
    // An empty text becomes a null one here, because GetDrawing tests only for null and would
    // otherwise stack an empty rectangle.
    if (isNumberDrawn || symbol_.unit.Get().IsNullOrEmpty())
        return text.IsNullOrEmpty() ? String() : text;
    return text.IsNullOrEmpty() ? symbol_.unit.Get() : symbol_.unit.Get() + U", " + text;
}

Vector3f SymbolAnnotation::GetAnchorOffset(const Plots::PlotStyle* style) const {
    const PlotSymbol* const drawing = symbol_.plotSymbol.Get();
    // A symbol of scale 2 in a style with factor 0.5 has its anchor at the unscaled highest point.
    // Without a plot symbol the anchor stays at the origin.
    const float size = symbol_.scale.Get() * (style ? style->scaleFactor.Get() : 1);
    return {0, drawing ? drawing->GetHighestPoint() * size : 0, 0};
}

LabelDrawing SymbolAnnotation::GetDrawing(const BoundsRequest& request) const {
    LabelDrawing drawing{.textHeight = GetTextHeight(request.style), .tail = Vector2f()};
    if (request.style && !request.style->symbolAnnotations.Get())
        return drawing;
    if (symbol_.showCoordinate.Get()) {
        const String text = symbol_.GetCoordinateText();
        drawing.Stack(LabelDrawing::Frame::Hexagon, text,
                      MeasureLabel(request.metrics, text, drawing.textHeight));
    }
    const String text = GetText();
    if (!text.IsNull())
        drawing.Stack(LabelDrawing::Frame::Rectangle, text,
                      MeasureBox(request.metrics, text, drawing.textHeight));
    return drawing;
}

void SymbolAnnotation::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                                     ChangeFlags flags) {
    Annotation::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    if (!IsAttached() || &referencedNode != &symbol_)
        return;
    const bool isInText =
        propertyId == UnitId || propertyId == Symbol::PlotSymbolId || propertyId == Symbol::LabelTextId;
    // LabelId has the same value as CoordinateUnitId, so a change reported under it counts as one
    // of the coordinates.
    const bool isInCoordinates = propertyId == TransformationId || Symbol::IsCoordinateId(propertyId);
    if (!isInText && !isInCoordinates)
        return;
    PropertyChanged(PlotAppearanceChanged, flags);
    PropertyChanged(isInText ? TextChanged : CoordinatesChanged, flags);
}

} // namespace Model::Base
