/*
 * Draws the rigging plan of the demo on a layer of its own and supplies rows with measures,
 * symbols, report items and snappers. AddPlan first collects the existing layers in a filter set
 * and only then creates the plan layer, so the first view leaves the plan out. It expects at least
 * four views, a filter set and the show's layers to be there already. AddRiggingPoint serves both
 * the plan and the row of symbols.
 */
#include "Core/Types/StringFormatter.h"
#include "DemoProject/Builder.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Snapper.h"
#include "Model/Base/Scenery/Symbol.h"
#include "Model/Plots/PlotStyle.h"

#include <cmath>
#include <initializer_list>

using namespace Model::Base;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using MeasureType = Measure::MeasureType;
using Model::Plots::PlotStyle;

namespace {

/// A cross in a circle.
Symbol& AddRiggingPoint(Builder& builder, const Vector3f& place) {
    PlotSymbol::Shape circle{1, {}};
    // The step is a sixteenth of a full turn. Seventeen points are needed, because the last one,
    // at 16 steps, falls on the first and closes the circle.
    for (int i = 0; i <= 16; ++i) {
        const float angle = static_cast<float>(i) * 0.3926991f;
        circle.outline.Add({0.1f * std::cos(angle), 0.1f * std::sin(angle)});
    }
    PlotSymbol::Shape across{1, {}}, along{1, {}};
    // Each pass adds one end to both lines. They reach 0.15 from the centre, so they stick out of
    // the circle of radius 0.1 by 0.05.
    for (const float end : {-0.15f, 0.15f}) {
        across.outline.Add({end, 0});
        along.outline.Add({0, end});
    }
    auto drawing = std::make_unique<PlotSymbol>(builder.project.get(), PlotSymbol::RiggingPointNumber);
    drawing->libraryIdentity = builder.Identify(*drawing).GetIdentity();
    drawing->name.Store(U"Rigging Point");
    drawing->fixtureShowInstrumentNumber.Store(false);
    drawing->SetShapes({circle, across, along});
    auto& point = builder.AddObject<Symbol>();
    // The symbol takes over the drawing, and the local pointer is null from here on, so the
    // drawing has to be complete by now.
    point.plotSymbol.Set(std::move(drawing), false);
    point.SetTransformation(Matrix4f::CreateTranslation(place), false);
    return point;
}

/// What riggers need to know. The first view shows the show alone.
void AddPlan(Builder& builder) {
    Project& project = *builder.project;
    FilterSet& show = builder.AddNamed(project.filterSets, U"Show");
    // Runs before the layer Plan exists, and that alone keeps the plan out of this set.
    for (const Layer* const layer : project.layers)
        show.AddLayer(*layer, false);
    project.views.At(0)->layerSet.Set(&show, false);
    Layer& plan = builder.AddNamed(project.layers, U"Plan");
    plan.paperColor.Set(Core::Types::Color(0xFF0050A0), false);
    plan.paperSecondColor.Set(plan.paperColor.Get(), false);
    // Index 0 must be a filter set from before this method; in a project without any, it would be
    // Show, and the plan would appear in the first view after all.
    project.filterSets.At(0)->AddLayer(plan, false);

    // Lamps hang before each other there.
    auto& elevation = builder.AddNamed(project.plotStyles, U"Elevation");
    // The loop goes over pointers to members, which works because the six flags have the same
    // type: a braced list allows only one.
    for (const auto flag :
         {&PlotStyle::lightingFixtureFocus, &PlotStyle::lightingFixtureSlotFrames,
          &PlotStyle::lightingFixtureSlotFramesAlternate, &PlotStyle::lightingFixtureChannel,
          &PlotStyle::lightingFixturePatch, &PlotStyle::lightingFixtureCircuit})
        (elevation.*flag).Store(false);
    for (const uint32_t view : {2, 3})
        project.views.At(view)->plotStyle.Set(&elevation, false);

    // Remembers where the new objects begin, so that the loop at the end moves these to the plan
    // layer and leaves the earlier ones where they are.
    const uint32_t first = project.objects.GetCount();
    builder.AddMeasure(MeasureType::Distance, {{-3, 1, 1}, {3, 1, 1}});
    // Four points make three segments of 0.7, 4.9 and 0.6. Hiding labels 0 and 2 leaves the one on
    // the long drop.
    Measure& cable = builder.AddMeasure(MeasureType::Cable,
                                        {{4.6f, 5, 3}, {5.3f, 5, 3}, {5.3f, 0.1f, 3}, {5.9f, 0.1f, 3}});
    for (const uint32_t segment : {0, 2}) // Each says the same.
        cable.labels.At(segment)->shown.Set(false, false);
    cable.cableType.Set(U"16 A", false);
    cable.cableStart.Set(U"Front", false);
    cable.cableEnd.Set(U"Dimmer", false);
    uint32_t number = 0;
    for (const float z : {-2.5f, 3.0f}) {
        for (const float x : {-3.0f, 3.0f}) {
            // The rear points, at z = -2.5, are 6.2 high and the front ones, at z = 3, are 5 high.
            // The inner loop runs over x, so R1 and R2 are at the rear and R3 and R4 at the front,
            // left before right.
            Symbol& point = AddRiggingPoint(builder, {x, z < 0 ? 6.2f : 5, z});
            point.unit.Set(Core::Types::Format(U"R{0}", ++number), false);
            point.showCoordinate.Set(true, false);
            point.coordinateStyle.Set(Symbol::CoordinateStyles::Y, false);
            // Seen from the side, lamps hang below it.
            point.label->plotSectionTransformation.Set(Matrix4f::CreateTranslation(0, 0, -0.6f), false);
        }
    }
    auto& hazer = builder.AddObject<ReportItem>();
    hazer.modelName.Set(U"Hazer", false);
    hazer.channelCount.Set(4, false);
    hazer.SetTransformation(Matrix4f::CreateTranslation(-3.6f, 0, -2), false);
    // The count is read after the last addition, so anything added to the plan has to go above
    // this loop to land on its layer.
    for (uint32_t i = first; i < project.objects.GetCount(); ++i)
        project.objects.At(i)->layer.Set(&plan, false);
}

void AddMeasures(Builder& builder) {
    builder.AddMeasure(MeasureType::Distance, {{0, 0, 0}, {3, 0, 0}});
    // Legs of 3 and 1 give a running total of 4, so cumulative and single lengths can be told
    // apart at the second leg.
    Measure& chain = builder.AddMeasure(MeasureType::Distance, {{0, 0, 0}, {3, 0, 0}, {3, 1, 0}});
    chain.cumulative.Set(true, false);
    chain.measurementUnit.Set(MeasurementUnits::Feet, false);
    builder.AddMeasure(MeasureType::Angle, {{1, 0, 0}, {0, 1, 0}});
    builder.AddMeasure(MeasureType::Line, {{0, 0, 0}, {2, 1, 0}})
        .lineStyle.Set(Object::LineStyles::MixedDashes, false);
    builder.AddMeasure(MeasureType::Scale, {{0, 0, 0}, {5, 0, 0}})
        .alignment.Set(Object::Alignments::Centre, false);
    builder.AddMeasure(MeasureType::Cable, {{0, 0, 0}, {2, 2, 0}}).cableExtra.Set(1.5f, false);
}

void AddSymbols(Builder& builder) {
    // Goes through the styles by number, which relies on their values being contiguous from 0 with
    // Z as the last. A style added after Z would be left out.
    for (uint32_t style = 0; style <= static_cast<uint32_t>(Symbol::CoordinateStyles::Z); ++style) {
        Symbol& symbol = AddRiggingPoint(builder, {1, 0, 0});
        symbol.coordinateStyle.Set(static_cast<Symbol::CoordinateStyles>(style), false);
        symbol.showCoordinate.Set(true, false);
        symbol.storedText.Set(U"kept", false);
    }
}

void AddReportItems(Builder& builder) {
    auto& item = builder.AddObject<ReportItem>();
    item.section.Set(ReportItem::Sections::Third, false);
    item.multiplier.Set(3, false);
    item.extraText.Set(U"spare", false);
    item.location.Set(U"Store", false);
    item.patch.universe.Set(builder.project->universes.At(0), false);
}

void AddSnappers(Builder& builder) {
    // As with the coordinate styles, this counts on Ring being the last of a gapless series.
    for (uint32_t type = 0; type <= static_cast<uint32_t>(Snapper::SnapperType::Ring); ++type) {
        auto& snapper = builder.AddObject<Snapper>();
        snapper.snapperType = static_cast<Snapper::SnapperType>(type);
        // The second handle is used for every type, so a snapper must have one as soon as it is
        // created.
        snapper.secondHandle->SetTransformation(Matrix4f::CreateTranslation(2, 0, 0), false);
        snapper.match.Set(U"Chair", false);
    }
}

} // namespace

const Theme Plan{
    .addToDemo = AddPlan,
    .rows = {{"measures",
              {230000013, 2021000013, 2021000014, 2022000010, 2022000012, 2022000014},
              AddMeasures},
             {"symbols",
              {240000005, 240000009, 2019000007, 2019000016, 2019001001, 2020000015, 2022000020, 2023000012},
              AddSymbols},
             {"reports", {240000002, 240000015, 2023000007, 2024000017}, AddReportItems},
             {"snappers", {2020000010, 2020000012, 2022000001, 2024000023}, AddSnappers}},
};
