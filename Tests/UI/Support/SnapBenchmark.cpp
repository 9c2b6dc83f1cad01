// What it takes to find out to what a point or an object snaps, next to a walk that only measures all
// objects.
#include "FrameBetween.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/Placement/GetExtentOperation.h"
#include "UI/Support/View/SnapOrchestrator.h"

#include <benchmark/benchmark.h>

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using UI::Support::SnapOrchestrator;

namespace {

/// Boxes of 10 cm, one to a square metre. The view is so near that the point reaches lines, but no corner.
struct Field {
    // The boxes share one stored model, built once before the loop. They fill a grid 100 wide, row
    // by row: box 250 comes to x = 250 % 100 - 50 = 0 and y = 250 / 100 - 50 = -48, since the
    // integer division drops the rest.
    explicit Field(int64_t count) {
        BodyModelBuilder builder;
        builder.AddBox({0.1f, 0.1f, 0.1f});
        const auto model = StoredBodyModel::Share(builder.Finish(), project->bodyModelStore.Get());
        for (int64_t i = 0; i < count; ++i) {
            auto box = std::make_unique<Static>(project.get());
            box->body->model.Store(model);
            box->SetTransformation(Matrix4f::CreateTranslation(static_cast<float>(i % 100) - 50,
                                                               static_cast<float>(i / 100) - 50, 0),
                                   false);
            project->objects.Append(std::move(box));
        }
    }

    // Members are initialised before the body of the constructor runs, so the constructor can
    // already fill the project.
    const std::unique_ptr<Project> project = Project::Create();
    const SnapOrchestrator::View view{.bounds = {.matrix = Matrix4f::CreateTranslation(0, 0, -10)},
                                      .size = {17.8f, 10}};
};

void MeasureObjects(benchmark::State& state) {
    const Field field(state.range(0));
    FrameBetween frame;
    for ([[maybe_unused]] auto _ : state) {
        frame.Draw(state);
        // Made anew in each round, so that no extent is carried over from the round before.
        Model::Operations::GetExtentOperation operation(field.view.bounds, 0);
        operation.VisitProject(*field.project);
        Core::Types::Composite::Extent extent = operation.GetExtent();
        // Nothing reads the result, so without this the compiler could drop the walk that is to be
        // measured.
        benchmark::DoNotOptimize(extent);
    }
}

// The point has x = 0.5, halfway between two columns of boxes and 0.45 m from the nearest upright
// edges at 0.05 and 0.95.
void SnapPoint(benchmark::State& state) {
    const Field field(state.range(0));
    FrameBetween frame;
    for ([[maybe_unused]] auto _ : state) {
        frame.Draw(state);
        benchmark::DoNotOptimize(
            SnapOrchestrator::SnapPoint(*field.project, field.view, {0.5f, 0.01f, 0}, {}));
    }
}

/// One truss among many.
void SnapTruss(benchmark::State& state) {
    const std::unique_ptr<Project> project = Project::Create();
    const auto add = [&](float x, float z) -> Truss& {
        auto& truss = static_cast<Truss&>(*project->objects.Append(std::make_unique<Truss>(project.get())));
        truss.type.Set(TrussShape::Type::FourChords, false);
        truss.SetTransformation(Matrix4f::CreateTranslation(x, 0, z), false);
        return truss;
    };
    // Starts at 1 because the selected truss below is the last of the count. Columns are 3 m apart
    // and rows 1 m deep: truss 250 stands at x = 150, z = 2.
    for (int64_t i = 1; i < state.range(0); ++i)
        add(static_cast<float>(i % 100) * 3, static_cast<float>(i / 100));
    // Stands 0.1 m behind the row at z = 10, between the columns at x = 48 and x = 51. The
    // correction found for it is not applied, so each round starts from the same place.
    add(50.1f, 10.1f).selected.Set(true, false);
    const SnapOrchestrator::View view{.bounds = {.matrix = Matrix4f::CreateTranslation(0, 0, -10)},
                                      .size = {178, 100}};
    FrameBetween frame;
    for ([[maybe_unused]] auto _ : state) {
        frame.Draw(state);
        benchmark::DoNotOptimize(SnapOrchestrator::SnapObjects(*project, view, FilterMode::Selected));
    }
}

// The argument arrives as state.range(0). Two counts, one twice the other, show how the time grows
// with the number of objects.
BENCHMARK(MeasureObjects)->Arg(5000)->Arg(10000)->Unit(benchmark::kMicrosecond);
BENCHMARK(SnapPoint)->Arg(5000)->Arg(10000)->Unit(benchmark::kMicrosecond);
BENCHMARK(SnapTruss)->Arg(5000)->Arg(10000)->Unit(benchmark::kMicrosecond);

} // namespace
