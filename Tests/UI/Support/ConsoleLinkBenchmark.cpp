/*
 * Measures what it costs the main thread to follow a lighting console. Show builds a project of
 * patched fixtures, a desk that drives their universe, and the link, which has handled its first
 * messages before the clock starts. The benchmarks then let the desk select channels, or edit a
 * fixture, and time the HandleMessages that follows.
 */
#include "UI/Support/Console/ConsoleLink.h"

#include "DemoProject/Builder.h"
#include "Desk.h"
#include "FrameBetween.h"
#include "LiveSources.h"
#include "Model/Base/TestFixture.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "UI/Support/Console/ProjectCoordinator.h"

#include <benchmark/benchmark.h>

namespace UI::Support {
namespace {

using namespace Model::Base;

/// Fixtures on one universe that a console drives.
class Show {
public:
    explicit Show(int64_t fixtureCount = 10'000, bool synchronizesPatch = false)
        : link(*manager_, *project_, coordinator, true, synchronizesPatch, nullptr) {
        auto universe = std::make_unique<DmxUniverse>(project_.get());
        universe->patchBase.Store(1);
        for (uint32_t i = 1; i <= fixtureCount; ++i) {
            auto fixture = std::make_unique<TestFixture>(project_.get());
            fixture->channel.Store(i);
            auto controller = std::make_unique<FixtureController>(*fixture);
            // The universe keeps its address when the project takes it over below, so these
            // patches stay valid.
            controller->patch.universe.Set(universe.get(), false);
            fixture->controllers.AppendWithoutUndo(std::move(controller));
            project_->objects.AppendWithoutUndo(std::move(fixture));
        }
        project_->universes.AppendWithoutUndo(std::move(universe));
        // This has to come after the universe is in the project and before the link handles
        // messages, since the link chooses its console by the universes that the project follows.
        project_->ReconnectUniverses();
        link.HandleMessages();
    }

private:
    // The order of the members matters: the desk is built from the manager and the universe, the
    // link from the manager, the project and the coordinator. As the last one, the link is
    // destroyed first.
    const LiveManager manager_{std::array{TestProvider::Create}};
    TestUniverse universe_{*manager_->GetProviders().front(), 1};
    std::unique_ptr<Project> project_ = Project::Create();

public:
    Object& GetFixture() { return *project_->objects.At(0); }

    Desk desk{*manager_, universe_->GetIdentity()};
    ProjectCoordinator coordinator;
    ConsoleLink link;
};

/// However often the list names the same channel.
void Select(benchmark::State& state) {
    Show show;
    const UserSession::Channels channels(static_cast<size_t>(state.range(0)), 1);
    for (auto _ : state) {
        state.PauseTiming(); // It happens on the console's thread.
        show.desk.Select(channels);
        state.ResumeTiming();
        show.link.HandleMessages();
    }
}
BENCHMARK(Select)->Arg(1)->Arg(65535)->Unit(benchmark::kMicrosecond);

/// The main thread's part of a frame in which so many complete selections have come.
void FollowFlood(benchmark::State& state) {
    Show show;
    uint16_t first = 0;
    for (auto _ : state) {
        state.PauseTiming();
        for (int64_t i = 0; i < state.range(0); ++i) {
            UserSession::Channels channels;
            // It runs from 1 to 9000 and starts over, so the highest channel is 9000 + 99 = 9099,
            // which the 10,000 fixtures still have. As it lives outside the loop, each selection
            // differs from the one before.
            first = static_cast<uint16_t>(first % 9'000 + 1);
            for (uint16_t channel = 0; channel < 100; ++channel)
                channels.push_back(static_cast<uint16_t>(first + channel));
            show.desk.Select(channels);
        }
        state.ResumeTiming();
        show.link.HandleMessages();
    }
}
BENCHMARK(FollowFlood)->Arg(1)->Arg(17)->Unit(benchmark::kMicrosecond);

/// What one edit costs where the patch is synchronized, among so many fixtures.
void ReportPatch(benchmark::State& state) {
    Show show(state.range(0), true);
    FrameBetween frame;
    for (auto _ : state) {
        frame.Draw(state);
        show.GetFixture().note.Set(U"Spare", false);
        show.link.HandleMessages();
    }
}
BENCHMARK(ReportPatch)->Arg(2'500)->Arg(10'000)->Unit(benchmark::kMicrosecond);

} // namespace
} // namespace UI::Support
