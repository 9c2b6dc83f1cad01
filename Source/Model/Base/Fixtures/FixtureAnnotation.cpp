/*
 * Turns what a fixture says of itself into the boxes of one label on a plan. The index given at
 * construction fixes the layout and decides which of three drawing paths GetDrawing takes. Each
 * path reads the fixture's current data, filters it by the plot style's switches and places the
 * boxes around the fixture's anchor or origin. The class adds no state but a reference to the
 * fixture, so a change of the fixture reaches the labels as a notification, passed on from
 * ReferencedItemPropertyChanged.
 */
#include "Model/Base/Fixtures/FixtureAnnotation.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Plots/PlotStyle.h"

#include <algorithm>
#include <vector>

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Plots::PlotStyle;

namespace {

// Addresses gets twice the margins of the other two kinds. DrawAddresses multiplies the horizontal
// one by the text height, so it is a fraction of that height and not a length on the plan.
Annotation::Layout MakeLayout(FixtureAnnotation::Index index) {
    const bool isAddresses = index == FixtureAnnotation::Addresses;
    return {.index = index,
            .size = 1.55f,
            .style = isAddresses,
            .horizontalMargin = isAddresses ? 0.23f : 0.115f,
            .verticalMargin = isAddresses ? 0.11f : 0.055f};
}

/// What a fixture says of itself that its labels show.
bool IsShownByLabels(uint32_t propertyId) {
    // Must cover what the Draw methods read: a property that is missing here changes without the
    // labels announcing it.
    switch (propertyId) {
    case Object::UnitId:
    case Fixture::ChannelId:
    case Fixture::CircuitId:
    case Fixture::PlotSymbolId:
    case Fixture::PatchTextChanged:
    case LightingFixture::FrontMountId:
    case LightingFixture::YokeId:
    case LightingFixture::ExternalAccessoryId:
    case LightingFixture::PlotSymbolUseId:
    case LightingFixture::PlotSymbolFocusId:
    case LightingFixture::SymbolLabelsChanged:
    case LightingFixture::HostSymbolChanged:
    case LightingFixture::SlotFramesChanged:
        return true;
    default:
        return false;
    }
}

// Without a style everything is shown. The switch comes as a pointer to member, so that callers
// can name it before knowing whether there is a style to read it from.
bool IsShown(const PlotStyle* style, const PlotStyle::Property<bool> PlotStyle::*flag) {
    return !style || (style->*flag).Get();
}

} // namespace

FixtureAnnotation::FixtureAnnotation(Fixture& fixture, Index index)
    : Annotation(TypeValue::FixtureAnnotation, fixture, MakeLayout(index)), fixture_(fixture) {}

Matrix4f FixtureAnnotation::GetPlotPlacement(PlotView view, const Scene* scene) const {
    return fixture_.GetPlotViewRotation(view, scene);
}

LabelDrawing FixtureAnnotation::GetDrawing(const BoundsRequest& request) const {
    // The height has to be set first, because all three paths measure their texts with it.
    LabelDrawing drawing{.textHeight = GetTextHeight(request.style)};
    switch (GetLayout().index) {
    case Equipment:
        DrawEquipment(drawing, request);
        break;
    case Unit:
        DrawUnit(drawing, request);
        break;
    case Addresses:
        DrawAddresses(drawing, request);
        break;
    }
    return drawing;
}

LabelDrawing::Frame FixtureAnnotation::GetFrame(LabelDrawing::Frame frame) const {
    // Only the outline goes. The callers measure their boxes on their own, so a plain label takes
    // the same room as a framed one.
    return style.Get() == Styles::Plain ? LabelDrawing::Frame::None : frame;
}

float FixtureAnnotation::GetScale(const BoundsRequest& request) const {
    // Anchors are multiplied by this. A fixture that is not drawn as a symbol keeps its places
    // unscaled.
    return fixture_.IsDrawnAsSymbol(request.view) ? fixture_.GetSymbolScale(request.style) : 1;
}

Matrix4f FixtureAnnotation::GetToPlane(const BoundsRequest& request) const {
    Matrix4f toPlane = GetOriginalLabelPlane(request.view, request.style);
    toPlane.Invert();
    return toPlane;
}

void FixtureAnnotation::DrawEquipment(LabelDrawing& drawing, const BoundsRequest& request) const {
    const Fixture::AnnotationData data = fixture_.GetAnnotationData();
    std::vector<String> lines;
    // The order of these steps is the order of the lines from the focus on; each group has its own
    // switch.
    if (IsShown(request.style, &PlotStyle::lightingFixtureFocus) && !data.focus.IsNullOrEmpty())
        lines.push_back(data.focus);
    if (IsShown(request.style, &PlotStyle::lightingFixtureSlotFrames))
        lines.insert(lines.end(), data.filters.begin(), data.filters.end());
    if (IsShown(request.style, &PlotStyle::lightingFixtureSlotFramesAlternate))
        lines.insert(lines.end(), data.gobos.begin(), data.gobos.end());
    // Besides avoiding an empty box, this protects the size below: lines.size() - 1 is unsigned
    // and would wrap around at zero.
    if (lines.empty())
        return;
    Vector2f size;
    for (const String& line : lines) {
        const Vector2f box = MeasureBox(request.metrics, line, drawing.textHeight);
        // The width grows to that of the widest line, while the height stays that of a single box,
        // margins included.
        size = {std::max(size.x, box.x), box.y};
    }
    // Each further line adds only its text height, so the margins count once. With a box height of
    // 2 and a text height of 1.5, three lines give 2 + 2 * 1.5 = 5.
    size.y += static_cast<float>(lines.size() - 1) * drawing.textHeight;
    const Vector3f foot = fixture_.GetLabelAnchor(request.view, GetToPlane(request)) * GetScale(request);
    // Half the height is taken off to hang the box below the anchor: with foot.y at -10 and a
    // height of 5 its middle is at -12.5 and its upper edge at -10.
    drawing.boxes.push_back(
        {GetFrame(LabelDrawing::Frame::Rectangle), std::move(lines), {foot.x, foot.y - size.y / 2}, size});
}

void FixtureAnnotation::DrawUnit(LabelDrawing& drawing, const BoundsRequest& request) const {
    const String& unit = fixture_.unit.Get();
    if (!IsShown(request.style, &PlotStyle::lightingFixtureUnit) || unit.IsNullOrEmpty())
        return;
    const PlotSymbol* const symbol = fixture_.plotSymbol.Get();
    // The symbol stores the distance with the opposite sign: 3 at a scale of 2 becomes -6. Without
    // a symbol the number sits at the origin.
    const float y = symbol ? -symbol->fixtureInstrumentNumberY.Get() * GetScale(request) : 0;
    drawing.boxes.push_back({GetFrame(LabelDrawing::Frame::Rectangle),
                             {unit},
                             {0, y},
                             MeasureBox(request.metrics, unit, drawing.textHeight)});
}

void FixtureAnnotation::DrawAddresses(LabelDrawing& drawing, const BoundsRequest& request) const {
    using Frame = LabelDrawing::Frame;
    const Fixture::AnnotationData data = fixture_.GetAnnotationData();
    const Vector3f anchor =
        fixture_.GetSymbolLabelAnchor(request.view, GetToPlane(request)) * GetScale(request);
    // A text that is hidden or empty is never stacked and so leaves no gap. The order of the calls
    // below is the order in the stack.
    const auto add = [&](const PlotStyle::Property<bool> PlotStyle::*flag, Frame frame, const String& text,
                         const Vector2f& size) {
        if (IsShown(request.style, flag) && !text.IsNullOrEmpty())
            drawing.Stack(GetFrame(frame), text, size, {anchor.x, anchor.y});
    };
    const float height = drawing.textHeight;
    add(&PlotStyle::lightingFixtureCircuit, Frame::Hexagon, data.circuit,
        MeasureLabel(request.metrics, data.circuit, height));
    add(&PlotStyle::lightingFixturePatch, Frame::Rectangle, data.patch,
        MeasureBox(request.metrics, data.patch, height));
    // A short channel text would make a tiny circle, so the diameter is at least the text height
    // plus both margins: 1 + 2 * 0.23 = 1.46 times the height, or 2.92 for a height of 2.
    const float circle = std::max(MeasureBox(request.metrics, data.channel, height).x,
                                  (1 + 2 * GetLayout().horizontalMargin) * height);
    add(&PlotStyle::lightingFixtureChannel, Frame::Circle, data.channel, {circle, circle});
    const PlotSymbol* const symbol = fixture_.plotSymbol.Get();
    // Steps back from the anchor by the gap that was left for the label, scaled like the anchor
    // itself. A fixture without a symbol is treated as if its labels were above.
    const Vector3f edge = anchor - PlotSymbol::GetLabelGap(symbol ? symbol->fixtureTailPosition.Get()
                                                                  : PlotSymbol::AnnotationPosition::Above) *
                                       GetScale(request);
    drawing.tail = {edge.x, edge.y};
}

void FixtureAnnotation::ResetPlotTransformation(PlotSpace space, bool undo) {
    // Only the addresses go back to the base class's default; the other two kinds take over the
    // fixture's own transformation in that space.
    if (GetLayout().index == Addresses) {
        Annotation::ResetPlotTransformation(space, undo);
        return;
    }
    if (DocumentProperty<Matrix4f>* const offset = FindPlotTransformation(space))
        offset->Set(fixture_.FindPlotTransformation(space)->Get(), undo);
}

void FixtureAnnotation::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                                      ChangeFlags flags) {
    Annotation::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    // The base class has seen the notification by now. Changes of other referenced nodes, or of
    // properties that no label shows, end here.
    if (!IsAttached() || &referencedNode != &fixture_ || !IsShownByLabels(propertyId))
        return;
    PropertyChanged(PlotAppearanceChanged, flags);
    PropertyChanged(ContentChanged, flags);
}

} // namespace Model::Base
