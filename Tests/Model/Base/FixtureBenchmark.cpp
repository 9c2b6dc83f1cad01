/*
 * Measures how long a universe takes to pass a change of all its levels to the fixtures patched to
 * it. The project is built once, outside the timed loop, which only fills in new levels and sets
 * them.
 */
#include "Model/Base/Project/Project.h"
#include "TestFixture.h"

#include <benchmark/benchmark.h>

namespace Model::Base {
namespace {

/// 32 fixtures of 16 channels fill one universe, and every level changes: at most 0.1 ms.
void DecodeAFullUniverse(benchmark::State& state) {
    const std::unique_ptr<Project> project = Project::Create();
    DmxUniverse& universe = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
    FixtureControllerMode mode;
    // Eight emitters here and eight other types below make 16 parameters, one for each channel,
    // which matches the step of 16 between the fixtures.
    for (uint32_t i = 0; i < 8; ++i)
        mode.parameters.push_back(MakeParameter(RealTime::ControlRequest::Emitter1 + i, 80));
    for (const uint32_t type : {50, 51, 52, 53, 4, 5, 6, 8})
        mode.parameters.push_back(MakeParameter(type));
    for (uint16_t channel = 0; channel < 512; channel += 16) {
        auto fixture = std::make_unique<TestFixture>(project.get());
        auto controller = std::make_unique<FixtureController>(*fixture);
        controller->patch.universe.Set(&universe, false);
        controller->patch.channel.Store(channel);
        controller->modes = {mode};
        controller->activeMode.Store(0);
        fixture->controllers.AppendWithoutUndo(std::move(controller));
        project->objects.Append(std::move(fixture));
    }
    DmxUniverse::Levels levels{};
    for (auto _ : state) {
        // Each run must differ from the one before, or there would be no change to decode. The sum
        // is a temporary, so fill doesn't read an element that it overwrites.
        levels.fill(levels[0] + 1);
        universe.SetLevels(levels, DmxUniverse::Mask().set());
    }
}
BENCHMARK(DecodeAFullUniverse);

} // namespace
} // namespace Model::Base
