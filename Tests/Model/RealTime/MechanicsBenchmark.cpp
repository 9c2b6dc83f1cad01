/*
 * Measures the time and the memory allocations of frames, and the time to build colour tables.
 * Tick uses bare handlers and MoveHeads whole fixtures from a sample project; both set everything
 * up, let the manager run once, and only then count and measure. MakeColorimetry builds the same
 * light source again and again with a growing number of emitters.
 */
#include "AllocationCounter.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "TestMechanics.h"

#include <benchmark/benchmark.h>

#include <list>

namespace Model::RealTime {
namespace {

/// One frame with fixtures that rest (0) or turn their heads without end (1).
void Tick(benchmark::State& state) {
    TestManager manager;
    MechanicalDefinition definition;
    definition.cells.resize(1);
    definition.emitters.resize(1);
    definition.emitters[0].flags = MechanicalColorimetry::EmitterDefinition::Rgb;
    definition.wheels.resize(2);
    definition.heads.resize(1);
    // Handlers register with the manager when they are made, so they must stay at one address; a
    // list never moves its elements.
    std::list<TestHandler> fixtures;
    for (int i = 0; i < 2000; ++i) {
        TestHandler& fixture = fixtures.emplace_back(manager, definition);
        if (state.range(0) != 0)
            fixture.ApplyControlNow({ControlRequest::PanMode, ControlRequest::Spin, 0, 0, 1, 1, false}, 0);
    }
    // Brings the first frames, so that their allocations are not counted.
    manager.Run(10, 1);
    const AllocationCounter allocations;
    for (auto _ : state)
        manager.Run(1);
    // A sum over all iterations, not a value for one frame.
    state.counters["allocations"] = static_cast<double>(allocations.GetCount());
}
BENCHMARK(Tick)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

/// One frame in which 200 whole lamps turn their heads: parts, beams, and all who hear of it.
void MoveHeads(benchmark::State& state) {
    // Declared before the builder, so it outlives the project and its fixtures.
    TestManager manager;
    Builder builder;
    for (int i = 0; i < 200; ++i) {
        Base::Object& head = *builder.project->objects.Append(SampleFixtures::CreateMovingHead(builder));
        static_cast<Base::LightingFixture&>(head).ApplyControlNow(
            {ControlRequest::PanMode, ControlRequest::Spin, 0, 0, 1, 1, false}, 0);
    }
    manager.Run(10, 1);
    const AllocationCounter allocations;
    for (auto _ : state)
        manager.Run(1);
    state.counters["allocations"] = static_cast<double>(allocations.GetCount());
}
BENCHMARK(MoveHeads)->Unit(benchmark::kMillisecond);

/// The table set of a light source with many colours.
void MakeColorimetry(benchmark::State& state) {
    MechanicalColorimetry::EmitterDefinition emitters;
    emitters.flags = static_cast<uint16_t>(state.range(0));
    // Only the run with flags 63 has bits for these two; 14 and 15 stop at the first four.
    emitters.emitters[4] = {0.57f, 0.42f, 0.5f};
    emitters.emitters[5] = {0.17f, 0.02f, 0.03f};
    for (auto _ : state) {
        const MechanicalColorimetry colorimetry(emitters);
        // Handing the address over makes the compiler treat the tables as used, so it can't drop
        // the work.
        const MechanicalColorimetry* result = &colorimetry;
        benchmark::DoNotOptimize(result);
    }
}
BENCHMARK(MakeColorimetry)->Arg(14)->Arg(15)->Arg(63)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Model::RealTime
