/*
 * Places a flat plot symbol with its unit number at the position of an object, and writes that
 * position as coordinate text. GetSymbolMatrix joins view plane, size, plot offset and position;
 * GetBounds applies it to both the plot symbol and the texts, while EmitGeometry works out its
 * points without a view. Serialize and Deserialize must walk through the record in the same order,
 * for which they share the field lists with Clone.
 */
#include "Model/Base/Scenery/Symbol.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Bodies/GeometrySink.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Scenery/OldLocation.h"
#include "Model/Plots/PlotStyle.h"

#include <cmath>

namespace Model::Base {

using Core::Types::Format;
using Core::Types::String;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

namespace Since {
constexpr uint32_t StoredValues = 240000005;
constexpr uint32_t Scale = 240000009;
constexpr uint32_t Coordinates = 2019000007;
constexpr uint32_t Precision = 2019001001;
constexpr uint32_t Style = 2020000015;
constexpr uint32_t Unit = 2022000010;
constexpr uint32_t AllStyles = 2023000012;
} // namespace Since

/// Between the plot symbol and the style of the coordinates, and behind it.
void ListLabelFields(const auto& fields) {
    // A field added here reaches clone, writer and reader at once, and needs a version to keep
    // older records readable.
    fields.Since(Since::Scale, &Symbol::scale);
    fields(&Symbol::labelText);
    fields.Since(Since::Coordinates, &Symbol::showCoordinate);
    fields.Since(Since::Precision, &Symbol::coordinatePrecision);
    fields.Since(Since::Unit, &Symbol::coordinateUnit);
}

// A list of their own, because a location can stand before them in the record.
void ListStoredValues(const auto& fields) {
    fields.Since(Since::StoredValues, &Symbol::storedValueA, &Symbol::storedValueB);
}

} // namespace

Symbol::Symbol(Project* project) : Object(Kind::Symbol, OnPlots::Fixed, project, TypeValue::Symbol) {
    label.Store(std::make_unique<SymbolAnnotation>(*this));
}

String Symbol::GetCoordinateText() const {
    const auto [x, y, z] = GetTransformation().GetTranslation();
    const auto format = [this](float length) {
        return FormatLength(length, coordinatePrecision.Get(), coordinateUnit.Get());
    };
    // The side words replace the sign, so lengths are taken without it. At x = -3 and z = 2,
    // StageSides gives SR 3 DS 2 and HouseSides HL 3 DS 2, apart from how FormatLength writes the
    // lengths. Zero counts as SL, HR and DS.
    const auto formatSides = [&, x = x, z = z](const String& xSide) {
        return Format(U"{0} {1} {2} {3}", xSide, format(std::abs(x)), z >= 0 ? U"DS" : U"US",
                      format(std::abs(z)));
    };
    switch (coordinateStyle.Get()) {
    case CoordinateStyles::XZ:
        return Format(U"X {0} Z{1}", format(x), format(z));
    case CoordinateStyles::StageSides:
        return formatSides(x >= 0 ? U"SL" : U"SR");
    case CoordinateStyles::HouseSides:
        return formatSides(x >= 0 ? U"HR" : U"HL");
    case CoordinateStyles::XY:
        return Format(U"X {0} Y{1}", format(x), format(y));
    case CoordinateStyles::YZ:
        return Format(U"Y {0} Z {1}", format(y), format(z));
    case CoordinateStyles::X:
        return Format(U"X {0}", format(x));
    case CoordinateStyles::Y:
        return Format(U"Y {0}", format(y));
    case CoordinateStyles::Z:
        return Format(U"Z {0}", format(z));
    // XYZ ends here, as does any value that has no case above.
    default:
        return Format(U"X {0} Y {1} Z {2}", format(x), format(y), format(z));
    }
}

// Geometry

const Matrix4f& Symbol::GetViewPlane(PlotView view) {
    // These turn the flat drawing into the plane of the view: Front takes its point {1, 2, 0} to
    // {1, -2, 0}, Section takes it to {0, -2, -1}. Any other view, None included, gets Top.
    static constexpr Matrix4f Top{{1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1}};
    static constexpr Matrix4f Front{{1, 0, 0, 0, 0, -1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1}};
    static constexpr Matrix4f Section{{0, 0, -1, 0, 0, -1, 0, 0, -1, 0, 0, 0, 0, 0, 0, 1}};
    return view == PlotView::Front ? Front : view == PlotView::Section ? Section : Top;
}

Matrix4f Symbol::GetSymbolMatrix(PlotView view, BoundsMode mode, const Plots::PlotStyle* style,
                                 const Scene* scene, bool usePlotOffsets) const {
    // Only the position of the object counts, so the symbol doesn't turn with it. Without a view,
    // neither size nor offset applies.
    const Matrix4f position = Matrix4f::CreateTranslation(GetTransformation(scene).GetTranslation());
    if (view == PlotView::None)
        return GetViewPlane(view) * position;
    const bool isPlot = mode == BoundsMode::Plot;
    // On a plot, a scale of 2 under a style factor of 1.5 gives 3; elsewhere the factor is left
    // out and it stays 2.
    const float size = scale.Get() * (isPlot && style ? style->scaleFactor.Get() : 1);
    const Matrix4f scaling{{size, 0, 0, 0, 0, size, 0, 0, 0, 0, size, 0, 0, 0, 0, 1}};
    // Applied from left to right: the offset comes after the scaling, so it isn't enlarged along
    // with the symbol.
    return GetViewPlane(view) * scaling * (isPlot && usePlotOffsets ? GetPlotOffset(view) : Matrix4f()) *
           position;
}

LabelDrawing Symbol::GetTexts(const BoundsRequest& request) const {
    if (!plotSymbol.Get() || !plotSymbol->fixtureShowInstrumentNumber.Get() || unit.Get().IsNullOrEmpty())
        return {};
    const float size = scale.Get() * (request.style ? request.style->scaleFactor.Get() : 1);
    // Turns away zero, negative sizes and NaN before the division below.
    if (!(size > 0))
        return {};
    // On a plot the symbol's matrix enlarges the text, so its height is divided by the size
    // beforehand: a text size of 0.3 with scale 2 and factor 1.5 gives 0.1, which ends up as 0.3
    // again.
    LabelDrawing drawing{
        .textHeight =
            (request.style ? request.style->objectTextSize.Get() : Plots::PlotStyle::DefaultTextSize) / size};
    drawing.AddText(request.metrics, unit.Get(), {0, -plotSymbol->fixtureInstrumentNumberY.Get()});
    return drawing;
}

Extent Symbol::GetBounds(const BoundsRequest& request) const {
    if (!plotSymbol.Get())
        return {};
    const Matrix4f matrix = GetSymbolMatrix(request.view, request.mode, request.style) * request.matrix;
    Extent bounds = plotSymbol->GetBounds(0, matrix);
    bounds.Include(GetTexts(request).GetBounds(matrix));
    return bounds;
}

void Symbol::EmitGeometry(GeometrySink& sink) const {
    constexpr uint32_t OpenLine = 1;
    if (!plotSymbol.Get())
        return;
    // Lays the drawing flat at height 0, with its y running against z. A point {500, 200} with
    // drawing scale 0.001, offset 0 and scale 2 becomes {1, 0, -0.4}.
    const auto getPoint = [this](const Core::Types::Composite::Vector2f& point) {
        const float drawingScale = plotSymbol->scale.Get();
        return Vector3f{drawingScale * point.x, 0, -(plotSymbol->offset.Get() + drawingScale * point.y)} *
               scale.Get();
    };
    for (const PlotSymbol::Shape& shape : plotSymbol->GetShapes()) {
        // Shapes of other types give no lines. Each point joins the one before it, so three points
        // give two lines, and a single point gives none.
        for (uint32_t i = 1; shape.type == OpenLine && i < shape.outline.GetCount(); ++i)
            sink.AddLine(getPoint(shape.outline[i - 1]), getPoint(shape.outline[i]));
    }
}

// As an object

bool Symbol::IsFoundByLocation() const {
    constexpr uint32_t Outlet = 22003;
    const uint32_t number = plotSymbol.Get() ? plotSymbol->number : 0;
    return number == Outlet || number == PlotSymbol::RiggingPointNumber;
}

void Symbol::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    Object::PropertyChanged(propertyId, flags);
    // The scale goes into bounds and geometry, so a new one is also announced as a new drawing.
    if (IsAttached() && propertyId == ScaleId)
        PropertyChanged(DrawingChanged, flags);
}

void Symbol::SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) {
    if (cascade)
        label->SetSelected(context, state, false);
    Object::SetSelected(context, state, cascade);
}

std::unique_ptr<Object> Symbol::Clone(Project& project) const {
    auto clone = std::make_unique<Symbol>(&project);
    clone->CopyFrom(*this, CopyContent | CopyState);
    if (plotSymbol.Get())
        clone->plotSymbol.Store(plotSymbol->Clone(&project));
    const auto fields = CopyFields(*this, *clone);
    ListLabelFields(fields);
    // Named here because they are in neither list: the writer may have to replace the style, and
    // the text has its place between the style and the location.
    fields(&Symbol::coordinateStyle, &Symbol::storedText);
    ListStoredValues(fields);
    clone->label->CopyFrom(*label.Get(), CopyContent | CopyState);
    return clone;
}

void Symbol::VisitParts(Visitor& visitor) {
    visitor.VisitObject(*label.Get());
}

void Symbol::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitSymbol(*this);
}

void Symbol::AcceptParts(ProjectVisitor& visitor) {
    if (visitor.scope == ProjectVisitor::Scope::Everything && Matches(visitor.filterMode) && plotSymbol.Get())
        visitor.VisitPlotSymbol(*plotSymbol.Get());
    if (visitor.scope != ProjectVisitor::Scope::Nothing)
        label->Accept(visitor);
}

// Records

void Symbol::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    label->Serialize(context, writer);
    // The reader takes a plot symbol from every record, so leaving it out would shift all that
    // follows.
    if (plotSymbol.Get())
        plotSymbol->Serialize(context, writer);
    else // The record has no mark for none.
        PlotSymbol(nullptr).Serialize(context, writer);
    const auto fields = WriteFields(context, writer, *this);
    ListLabelFields(fields);
    if (context.version >= Since::Style) {
        // Before 2023000012, HouseSides is the highest style that may be written. One above it
        // goes out as XYZ to version 2022000010, but as itself to 2023000012; the object keeps its
        // own choice.
        const bool isKnown =
            context.version >= Since::AllStyles || coordinateStyle.Get() <= CoordinateStyles::HouseSides;
        writer.Write<CoordinateStyles>(isKnown ? coordinateStyle.Get() : CoordinateStyles::XYZ);
    }
    fields.Since(Since::StoredValues, &Symbol::storedText);
    // Has to stay between the text and the stored values, where the reader looks for it under the
    // same condition.
    if (HasLocationInOwnRecord(context.version))
        WriteProperty(writer, location);
    ListStoredValues(fields);
}

std::unique_ptr<Object> Symbol::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, Project& project) {
    auto symbol = std::make_unique<Symbol>(&project);
    symbol->DeserializeFields(context, reader);
    symbol->label->Deserialize(context, reader);
    symbol->plotSymbol.Store(PlotSymbol::Deserialize(context, reader, &project));
    const auto fields = ReadFields(context, reader, *symbol);
    ListLabelFields(fields);
    fields.Since(Since::Style, &Symbol::coordinateStyle);
    fields.Since(Since::StoredValues, &Symbol::storedText);
    if (HasLocationInOwnRecord(context.version))
        ReadProperty(reader, symbol->location);
    ListStoredValues(fields);
    return CompleteRecord<Object>(context, reader, std::move(symbol));
}

std::unique_ptr<Object> Symbol::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& block, Project& project) {
    if (block.GetName() != U"Symbol")
        return nullptr;
    auto symbol = std::make_unique<Symbol>(&project);
    symbol->DeserializeFields(context, block);
    const Core::IO::BlockTree* drawing = block.FindChild(U"PlotSymbol");
    // Two layouts are read: a PlotSymbol block, or a block named Symbol whose first child is the
    // drawing. That child can have another name, so its name is handed on.
    if (!drawing) {
        const Core::IO::BlockTree* const holder = block.FindChild(U"Symbol");
        drawing = holder ? holder->GetChildren().GetFirst() : nullptr;
    }
    if (drawing)
        symbol->plotSymbol.Store(
            PlotSymbol::DeserializeBlockTree(context, *drawing, &project, drawing->GetName()));
    // A plot symbol is required here, so a missing one is a failure. Reading still goes on, and
    // null is returned at the end.
    if (!symbol->plotSymbol.Get())
        context.SetFailure({});
    ReadProperty(context, block, U"Annotation", symbol->labelText);
    symbol->label->DeserializeTransformations(context, block, U"UnitAnnotation");
    return context.IsFailed() ? nullptr : std::move(symbol);
}

} // namespace Model::Base
