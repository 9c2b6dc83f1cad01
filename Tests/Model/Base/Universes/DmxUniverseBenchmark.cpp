/*
 * Measures how long a project needs to mix a new frame into 200 universes that all listen to one
 * source; making and sending the levels is left out of the time.
 */
#include "LiveSources.h"
#include "Model/Base/Project/Project.h"

#include <benchmark/benchmark.h>

namespace Model::Base {
namespace {

/// A frame in which 200 universes have received a change, and nothing is patched: less than 1 ms.
void MixReceivedLevels(benchmark::State& state) {
    const LiveManager::Manager::CreateProvider providers[] = {&TestProvider::Create};
    const LiveManager manager(providers);
    const TestUniverse source(*manager->GetProviders()[0], 1);
    const std::unique_ptr<Project> project = Project::Create();
    for (int i = 0; i < 200; ++i)
        project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
    for (DmxUniverse* const universe : project->universes)
        universe->BindExternalUniverse(source->GetIdentity(), nullptr);
    DmxUniverse::Levels levels{};
    for (auto _ : state) {
        state.PauseTiming();
        // Each round must send other levels than the last, or there would be nothing to take.
        // After 255 the byte wraps to 0, which is a change as well.
        levels.fill(levels[0] + 1);
        source->SetChannels(0, levels, false);
        state.ResumeTiming();
        project->TakeReceivedLevels();
    }
}
BENCHMARK(MixReceivedLevels)->Unit(benchmark::kMicrosecond);

} // namespace
} // namespace Model::Base
