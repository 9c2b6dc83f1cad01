/*
 * Two benchmarks share projects whose universes are filled with identical fixtures. One sets all
 * levels of a single universe; the other plays recorded frames to many fixtures, with records that
 * either match them or match none. Everything is built before the timed loops, and both loops
 * alternate or advance the levels so that each run has real changes to apply.
 */
#include "Model/Base/Project/Project.h"
#include "Model/Base/TestFixture.h"
#include "Model/Operations/Fixtures/PlaySnapshotOperationContext.h"

#include <benchmark/benchmark.h>

namespace Model::Base {
namespace {

/// On 16 channels.
FixtureControllerMode MakeMode() {
    FixtureControllerMode mode;
    // Records of a snapshot name the mode by this identity, so it must be set before the mode is
    // copied into the controllers.
    mode.identity = Core::Types::Uuid::Create();
    for (uint32_t i = 0; i < 8; ++i)
        mode.parameters.push_back(MakeParameter(RealTime::ControlRequest::Emitter1 + i, 80));
    for (const uint32_t type : {50, 51, 52, 53, 4, 5, 6, 8})
        mode.parameters.push_back(MakeParameter(type));
    return mode;
}

/// Full of fixtures: 32 of them.
DmxUniverse& AddUniverse(Project& project, const FixtureControllerMode& mode) {
    DmxUniverse& universe = *project.universes.Append(std::make_unique<DmxUniverse>(&project));
    // Fixtures start at 0, 16, 32 and so on up to 496, so their channels fill the universe without
    // overlap.
    for (uint16_t channel = 0; channel < 512; channel += 16) {
        auto fixture = std::make_unique<TestFixture>(&project);
        auto controller = std::make_unique<FixtureController>(*fixture);
        controller->patch.universe.Set(&universe, false);
        controller->patch.channel.Store(channel);
        controller->modes = {mode};
        controller->activeMode.Store(0);
        fixture->controllers.AppendWithoutUndo(std::move(controller));
        project.objects.Append(std::move(fixture));
    }
    return universe;
}

/// Every level of a universe changes: at most 0.1 ms.
void DecodeAFullUniverse(benchmark::State& state) {
    const std::unique_ptr<Project> project = Project::Create();
    DmxUniverse& universe = AddUniverse(*project, MakeMode());
    DmxUniverse::Levels levels{};
    for (auto _ : state) {
        levels.fill(levels[0] + 1);
        universe.SetLevels(levels, DmxUniverse::Mask().set());
    }
}
BENCHMARK(DecodeAFullUniverse);

/// A frame that changes every level of so many fixtures: less than 4 ms for 1,000, and for 2,000 at most 2.2
/// times as long. One that was recorded for others takes no longer.
void PlayASnapshotFrame(benchmark::State& state) {
    const std::unique_ptr<Project> project = Project::Create();
    const FixtureControllerMode mode = MakeMode();
    // Universes are added whole, so the count is rounded up to a multiple of 32: 1,000 becomes
    // 1,024 and 2,000 becomes 2,016.
    while (project->objects.GetCount() < state.range(0))
        AddUniverse(*project, mode);
    Snapshot snapshot(project.get());
    // Two frames with different levels, since playing the same one again would change nothing.
    for (const uint8_t level : {50, 200}) {
        Snapshot::Frame& frame = snapshot.frames.emplace_back();
        for (const Object* const fixture : project->objects) {
            Snapshot::Bytes levels;
            levels.SetCount(16);
            std::ranges::fill(levels, level);
            // A new identity belongs to no fixture in the project, so each lookup for such a
            // record fails. The number and size of the records stay the same, which keeps the two
            // cases comparable.
            frame.dmxLevelsRecords.push_back(
                {state.range(1) ? Core::Types::Uuid::Create() : fixture->GetIdentity(), mode.identity,
                 levels});
        }
    }
    Operations::PlaySnapshotOperationContext playback(*project);
    // The counter goes up before the remainder is taken, so the frames are played in the order 1,
    // 0, 1, 0.
    for (uint32_t frame = 0; auto _ : state)
        playback.ApplyFrame(snapshot, ++frame % 2);
}
BENCHMARK(PlayASnapshotFrame)
    ->ArgNames({"fixtures", "ofOthers"})
    ->ArgsProduct({{1000, 2000}, {false, true}})
    ->Unit(benchmark::kMicrosecond);

} // namespace
} // namespace Model::Base
