/*
 * Measures how long it takes to work out which commands a large selection allows and to extend a
 * selection by each property. CreateArena builds the project once per benchmark, outside the timed
 * loop, and Select then replaces its selection. SelectAll changes the selection that it measures,
 * so it has to restore the start before each pass with the clock stopped.
 */
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/Selection/SelectAllOperation.h"
#include "Model/Operations/Selection/SelectionOperationMask.h"

#include <benchmark/benchmark.h>

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::Composite::Matrix4f;

/// An arena in which each tenth object is a lamp, with 500 trusses under the roof. Nothing hangs on them.
std::unique_ptr<Project> CreateArena(int64_t objectCount) {
    Builder builder;
    Project& project = *builder.project;
    // Fills rows of 100 places: i = 250 gives x = 50 and z = 2, as the division drops the
    // remainder.
    const auto getPlace = [](int64_t i, float height) {
        return Matrix4f::CreateTranslation(static_cast<float>(i % 100), height, static_cast<float>(i / 100));
    };
    for (int i = 0; i < 500; ++i) {
        auto& truss = builder.AddObject<Truss>();
        truss.type.Set(TrussShape::Type::FourChords, false);
        truss.sectionLength.Set(3, false);
        // Steps of 4 with trusses 3 long leave gaps of 1 in a row, so no two are joined. At a
        // height of 20 they are far above the objects at 1.
        truss.SetTransformation(getPlace(4 * i, 20), false);
    }
    auto& layer = builder.AddNamed(project.layers, U"Arena");
    for (int64_t i = 0; i < objectCount; ++i) {
        std::unique_ptr<Object> object;
        if (i % 10 == 0)
            object = SampleFixtures::CreateMovingHead(builder);
        else
            object = std::make_unique<Static>(&project);
        // Layer and place are set before the object is handed over, because the pointer is empty
        // after the move.
        object->layer.Set(&layer, false);
        object->SetTransformation(getPlace(i, 1), false);
        project.objects.AppendWithoutUndo(std::move(object));
    }
    return builder.Finish();
}

void Select(Project& project, const std::function<bool(const Object&)>& isWanted) {
    // Held until the visitor has been through the whole project. Objects that aren't wanted are
    // deselected, so nothing remains of an earlier selection.
    const DocumentWriteTransactionLock transaction(&project);
    Selection::ObjectVisitor([&](Object& object) {
        object.SetSelected(transaction, isWanted(object), false);
    }).VisitProject(project);
}

/// At most 100 ms for 10,000 objects.
void MaskOfEverything(benchmark::State& state) {
    const std::unique_ptr<Project> project = CreateArena(state.range());
    Select(*project, [](const Object& object) { return object.GetKind() != Object::Kind::Truss; });
    for (auto _ : state)
        benchmark::DoNotOptimize(SelectionOperationMask(*project, {}));
}
BENCHMARK(MaskOfEverything)->Arg(10000)->Unit(benchmark::kMillisecond);

/// From the first object of each kind. At most 2.3 times as long for twice as many objects.
void SelectAll(benchmark::State& state) {
    const std::unique_ptr<Project> project = CreateArena(state.range(1));
    const auto property = static_cast<SelectAllOperation::By>(state.range(0));
    for (auto _ : state) {
        state.PauseTiming();
        uint32_t selectedKinds = 0;
        // True for the first object of each kind only: exchange returns the bits seen before and
        // adds the new one. A kind with the value 3 has the bit 8, which is missing at first and
        // present from then on. This needs values below 32.
        Select(*project, [&selectedKinds](const Object& object) {
            const uint32_t kind = 1u << static_cast<uint32_t>(object.GetKind());
            return !(std::exchange(selectedKinds, selectedKinds | kind) & kind);
        });
        state.ResumeTiming();
        SelectAllOperation::Run(*project, property, [](const Object&) { return true; });
    }
}
// The range includes both ends, so it covers the properties up to FixtureGroup. One added behind
// it would not be measured.
BENCHMARK(SelectAll)
    ->ArgsProduct({benchmark::CreateDenseRange(0, static_cast<int>(SelectAllOperation::By::FixtureGroup), 1),
                   {5000, 10000}})
    ->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Model::Operations
