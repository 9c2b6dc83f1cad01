#include "Model/Base/Fixtures/FixtureAnnotation.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/TextMetrics.h"
#include "Model/Plots/PlotStyle.h"

#include <algorithm>
#include <vector>

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Plots::PlotStyle;

namespace {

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

/// The boxes around the texts of one label.
class Boxes {
public:
    Boxes(const Annotation::Layout& layout, const Object::BoundsRequest& request, const Matrix4f& label)
        : textHeight(request.style ? request.style->objectTextSize.Get() : 0.086f), layout_(layout),
          request_(request), label_(label) {}

    bool IsShown(const Plots::PlotStyle::Property<bool> PlotStyle::*flag) const {
        return !request_.style || (request_.style->*flag).Get();
    }
    /// With both margins.
    float GetWidth(const String& text) const {
        const float width = request_.metrics ? request_.metrics->MeasureText(text) : 0;
        return (width + 2 * layout_.horizontalMargin) * textHeight;
    }
    float GetHeight(size_t lineCount = 1) const {
        return (static_cast<float>(lineCount) + 2 * layout_.verticalMargin) * textHeight;
    }
    /// On a point of the label's plane.
    void Add(const Vector2f& foot, float width, float height) {
        for (const float x : {foot.x - width / 2, foot.x + width / 2}) {
            bounds.Include(label_.TransformPoint({x, foot.y, 0}));
            bounds.Include(label_.TransformPoint({x, foot.y + height, 0}));
        }
    }

    const float textHeight;
    Extent bounds;

private:
    const Annotation::Layout& layout_;
    const Object::BoundsRequest& request_;
    const Matrix4f& label_;
};

void AddEquipment(Boxes& boxes, const Fixture::AnnotationData& data, const Vector3f& anchor) {
    std::vector<String> lines;
    if (boxes.IsShown(&PlotStyle::lightingFixtureFocus) && !data.focus.IsNullOrEmpty())
        lines.push_back(data.focus);
    if (boxes.IsShown(&PlotStyle::lightingFixtureSlotFrames))
        lines.insert(lines.end(), data.filters.begin(), data.filters.end());
    if (boxes.IsShown(&PlotStyle::lightingFixtureSlotFramesAlternate))
        lines.insert(lines.end(), data.gobos.begin(), data.gobos.end());
    if (lines.empty())
        return;
    float width = 0;
    for (const String& line : lines)
        width = std::max(width, boxes.GetWidth(line));
    const float height = boxes.GetHeight(lines.size());
    boxes.Add({anchor.x, anchor.y - height}, width, height);
}

void AddUnit(Boxes& boxes, const Fixture& fixture) {
    const String& unit = fixture.unit.Get();
    if (!boxes.IsShown(&PlotStyle::lightingFixtureUnit) || unit.IsNullOrEmpty())
        return;
    const PlotSymbol* const symbol = fixture.plotSymbol.Get();
    const float centre = symbol ? -symbol->fixtureInstrumentNumberY.Get() : 0;
    const float height = boxes.GetHeight();
    boxes.Add({0, centre - height / 2}, boxes.GetWidth(unit), height);
}

void AddAddresses(Boxes& boxes, const FixtureAnnotation& annotation, const Object::BoundsRequest& request,
                  const Fixture::AnnotationData& data, const Vector3f& anchor) {
    Vector2f foot{anchor.x, anchor.y};
    const auto add = [&](bool isShown, const String& text, float width, float height) {
        if (!isShown || text.IsNullOrEmpty())
            return;
        if (foot.y != anchor.y)
            foot.y += 0.45f * boxes.textHeight; // The line to the one below.
        boxes.Add(foot, width, height);
        foot.y += height;
    };
    const Vector2f circuit = annotation.MeasureLabel(request.metrics, data.circuit, boxes.textHeight);
    add(boxes.IsShown(&PlotStyle::lightingFixtureCircuit), data.circuit, circuit.x, circuit.y);
    add(boxes.IsShown(&PlotStyle::lightingFixturePatch), data.patch, boxes.GetWidth(data.patch),
        boxes.GetHeight());
    const float circle = std::max(boxes.GetWidth(data.channel), boxes.GetWidth({}) + boxes.textHeight);
    add(boxes.IsShown(&PlotStyle::lightingFixtureChannel), data.channel, circle, circle);
}

} // namespace

FixtureAnnotation::FixtureAnnotation(Fixture& fixture, Index index)
    : Annotation(TypeValue::FixtureAnnotation, fixture, MakeLayout(index)), fixture_(fixture) {}

Matrix4f FixtureAnnotation::GetPlotPlacement(PlotView view, const Scene* scene) const {
    return GetLayout().index == Addresses ? Matrix4f() : fixture_.GetPlotViewRotation(view, scene);
}

Matrix4f FixtureAnnotation::GetDrawnPlacement(PlotView view, const Scene* scene) const {
    return fixture_.GetPlotViewRotation(view, scene);
}

Extent FixtureAnnotation::GetLabelBounds(const BoundsRequest& request, const Matrix4f& label) const {
    Boxes boxes(GetLayout(), request, label);
    // Where the label would be if the user hadn't moved it.
    Matrix4f toLabel = GetViewPlane(request.view) * GetPlotPlacement(request.view) *
                       Matrix4f::CreateTranslation(fixture_.GetTransformation().GetTranslation());
    toLabel.Invert();
    const float scale = (request.style ? request.style->scaleFactor.Get() : 1) * fixture_.plotScale.Get();
    switch (GetLayout().index) {
    case Equipment:
        AddEquipment(boxes, fixture_.GetAnnotationData(),
                     fixture_.GetLabelAnchor(request.view, toLabel) * scale);
        break;
    case Unit:
        AddUnit(boxes, fixture_);
        break;
    case Addresses:
        AddAddresses(boxes, *this, request, fixture_.GetAnnotationData(),
                     fixture_.GetSymbolLabelAnchor(request.view, toLabel) * scale);
        break;
    }
    return boxes.bounds;
}

void FixtureAnnotation::ResetPlotTransformation(PlotSpace space, bool undo) {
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
    if (!IsAttached() || &referencedNode != &fixture_ || !IsShownByLabels(propertyId))
        return;
    PropertyChanged(PlotAppearanceChanged, flags);
    PropertyChanged(ContentChanged, flags);
}

} // namespace Model::Base
