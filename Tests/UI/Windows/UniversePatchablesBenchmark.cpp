// What it takes to mark the selected devices of a full universe, when so many objects are selected.
#include "UI/Windows/Universes/UniversePatchables.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/TestFixture.h"

#include <benchmark/benchmark.h>

using namespace Model::Base;

namespace {

// Only CountSelected is timed; building the project and collecting the devices come before the
// loop.
void MarkSelected(benchmark::State& state) {
    const std::unique_ptr<Project> project = Project::Create();
    DmxUniverse& universe =
        *project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
    for (int64_t i = 0; i < state.range(0); ++i) {
        auto fixture = std::make_unique<TestFixture>(project.get());
        auto controller = std::make_unique<FixtureController>(*fixture);
        // The first 512 devices take one channel address each, and the others have no universe.
        // They are selected all the same, so the selection grows with the argument while the
        // number of patched devices stays at 512.
        controller->patch.universe.Store(i < 512 ? &universe : nullptr);
        controller->patch.channel.Store(static_cast<uint16_t>(i));
        fixture->controllers.AppendWithoutUndo(std::move(controller));
        fixture->selected.Store(true);
        project->objects.AppendWithoutUndo(std::move(fixture));
    }
    UI::Windows::UniversePatchables patchables;
    // Has to follow the filling of the project, since it gathers the devices that are counted
    // below.
    patchables.Collect(*project, &universe);
    for ([[maybe_unused]] auto _ : state)
        patchables.CountSelected();
}
BENCHMARK(MarkSelected)->Arg(5'000)->Arg(10'000)->Unit(benchmark::kMicrosecond);

} // namespace
