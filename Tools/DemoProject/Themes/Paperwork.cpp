/*
 * Fills a project with two linked plots, one of them carrying a row of different items, and with
 * the report that one item shows. AddItem places an item and AddPaperwork then gives it its
 * content. The project must already have a scene, a plot style and a drawing logo, since the items
 * refer to the first of each or to the logo itself.
 */
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "DemoProject/Theme.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotFrame.h"
#include "Model/Plots/PlotImage.h"
#include "Model/Plots/PlotLayerKey.h"
#include "Model/Plots/PlotReferenceGrid.h"
#include "Model/Plots/PlotReport.h"
#include "Model/Plots/PlotSymbolKey.h"
#include "Model/Plots/PlotText.h"
#include "Model/Plots/PlotView.h"

using namespace Model::Base;
namespace Plots = Model::Plots;
using Model::Reports::Report;
using Model::Reports::ReportTable;

namespace {

/// The one that old projects came with, and which they called nothing but a report of equipment.
Report& AddReport(Builder& builder) {
    ProjectDeserializationContext context;
    // The block holds nothing but its name, so what the report contains comes from the
    // deserializer.
    const auto block = Core::Types::MakeRef<Core::IO::BlockTree>(U"EquipmentReport");
    Project& project = *builder.project;
    Report& report = builder.Identify(
        *project.reports.AppendWithoutUndo(Report::DeserializeBlockTree(context, *block, &project)));
    report.name.Store(U"Equipment");
    // Tables and columns come from the deserializer and not from the builder, so they have to be
    // given their identities one by one. Sorting columns are a list of their own.
    for (ReportTable* const table : report.tables) {
        builder.Identify(*table);
        for (auto* const column : table->columns)
            builder.Identify(*column);
        for (auto* const column : table->sortingColumns)
            builder.Identify(*column);
    }
    return report;
}

/// To the right of the last one.
template <typename T>
T& AddItem(Builder& builder, Plots::Plot& plot) {
    // Taken before the item is added, so the first item sits at x = 0.01 and the fourth, with a
    // count of 3, at 0.13. The step equals the width of 0.04, so neighbours touch without
    // overlapping.
    const float count = static_cast<float>(plot.items.GetCount());
    const uint32_t zOrder = plot.GetNextZOrder();
    T& item = builder.Add<Plots::PlotItem, T>(plot.items);
    item.position.Store({0.01f + 0.04f * count, 0.01f});
    item.size.Store({0.04f, 0.03f});
    item.zOrder.Store(zOrder);
    return item;
}

/// Every kind of item.
void AddPaperwork(Builder& builder) {
    Project& project = *builder.project;
    project.objects.AppendWithoutUndo(SampleFixtures::CreateWashLight(builder));
    FilterSet& paper = builder.AddNamed(project.filterSets, U"Paper");
    Plots::Plot& plot = builder.AddNamed(project.plots, U"Plan");
    builder.AddNamed(project.plots, U"Section").linkedPlot.Store(&plot);

    auto& view = AddItem<Plots::PlotView>(builder, plot);
    // The camera comes into being with the view, so the builder has not identified it yet.
    builder.Identify(*view.camera.Get());
    view.title.Store(U"From above");
    view.grid.Store(true);
    view.layerSet.Store(&paper);
    view.scene.Store(project.scenes.At(0));
    view.plotStyle.Store(project.plotStyles.At(0));
    AddItem<Plots::PlotImage>(builder, plot).image.Store(project.drawingLogo.Get());
    AddItem<Plots::PlotText>(builder, plot).text.Store(U"#Notes\nNo smoking");
    AddItem<Plots::PlotLayerKey>(builder, plot).layerSet.Store(&paper);
    auto& symbols = AddItem<Plots::PlotSymbolKey>(builder, plot);
    symbols.layerSet.Set(nullptr, true); // Counts the symbols of the whole project.
    // This has to come after the null, so that the key ends up with the filter set Paper.
    symbols.layerSet.Store(&paper);
    AddItem<Plots::PlotFrame>(builder, plot);
    AddItem<Plots::PlotReport>(builder, plot).report.Store(&AddReport(builder));
    AddItem<Plots::PlotReferenceGrid>(builder, plot);
}

} // namespace

const Theme Paperwork{
    .rows = {{"paperwork",
              {// Plots
               230000017, 240000007, 240000013, 2021000001, 2021000003, 2021000004, 2021000005, 2021000028,
               2023000004, 2024000011, 2024000015,
               // Reports
               2020000003, 2020000005, 2021000022, 2021000023, 2021000024, 2021000025, 2022000008, 2022000012,
               2023000001, 2024000006, 2024000009, 2024000014, 2024000017},
              AddPaperwork}},
};
