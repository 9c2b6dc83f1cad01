// What the pane adds to setting many lamps: one step of a slider is to take at most 1.5 times as long as its
// requests alone, new levels 1.5 times as long as reading the lamps alone, and a selection of twice as many
// lamps at most 2.3 times as long.
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "UI/Gx/ProductRenderer.h"
#include "UI/Support/ControlPane/PaneWindow.h"
#include "UI/Support/Widgets/GxUiSlider.h"

#include <benchmark/benchmark.h>

using namespace Model::Base;
using namespace UI::Support;
using Core::Types::MakeRef;

namespace {

/// Selected heads, 46 to a universe.
struct Rig : ProductRenderer {
    // A head gets 11 channels, so 46 of them take 506 of the 512 in a universe: the last one
    // starts at 45 * 11 + 1 = 496. A rig of 1000 heads has 22 universes. The pane is made after
    // all heads are selected, so it meets them in one go.
    explicit Rig(int64_t count) {
        for (int64_t i = 0; i < count; ++i) {
            if (i % HeadsInUniverse == 0)
                builder.Add(builder.project->universes);
            auto head = SampleFixtures::CreateMovingHead(builder);
            SampleFixtures::Patch(*head, static_cast<uint16_t>(i % HeadsInUniverse * 11 + 1));
            head->controllers.At(0)->patch.universe.Store(builder.project->universes.GetLast());
            head->selected.Store(true);
            heads.push_back(head.get());
            builder.project->objects.AppendWithoutUndo(std::move(head));
        }
        pane = MakeRef<ControlPane::PaneWindow>(*space, *builder.project, coordinator,
                                                *builder.AddView({0, 0, 10}, {}).camera.Get());
        pane->SetArea(Rectangle::FromSize({0, 0}, {1000, 500}));
        pane->SetOpen(true);
    }

    static constexpr int64_t HeadsInUniverse = 46;

    // The pane comes last, as it is built from the space, the project and the coordinator, and so
    // it is destroyed before them.
    Builder builder;
    std::vector<LightingFixture*> heads;
    ProjectCoordinator coordinator;
    const Ref<GxUiSpace> space = MakeRef<GxUiSpace>(Core::Windows::WindowHandle(), *resources, nullptr);
    Ref<ControlPane::PaneWindow> pane;
};

void DragDimmer(benchmark::State& state) {
    Rig rig(1000);
    // Looks down the first column until it meets a slider, which is the dimmer, as the check at
    // the end relies on.
    GxUiSlider* slider = nullptr;
    for (int32_t y = rig.pane->GetBounds().top; !slider; ++y)
        slider = dynamic_cast<GxUiSlider*>(rig.space->FindWindowAt({140, y}));
    const int32_t middle = slider->GetHeight() / 2;
    // The button stays down, so the moves in the loop are steps of one drag.
    slider->OnMouse(MouseKind::LeftDown, {2, middle}, {}, 0);
    int32_t way = 0;
    for ([[maybe_unused]] auto _ : state) {
        // Takes turns between 60 and 0, so that each step brings a new value and sends its
        // requests.
        way = 60 - way;
        slider->OnMouse(MouseKind::Move, {2 + way, middle}, {}, 0);
    }
    // Makes sure that the drag has reached the last head; otherwise the time would be that of
    // doing nothing. After a step back to 0 the heads are rightly dark, and there is nothing to
    // check.
    if (rig.heads.back()->GetFeatureValue(Fixture::DimmerFeature, 0).value_or(0) == 0 && way != 0)
        state.SkipWithError("the heads are dark");
}

void RequestDimmersAlone(benchmark::State& state) {
    Rig rig(1000);
    float value = 0;
    for ([[maybe_unused]] auto _ : state) {
        // Takes turns between 0.25 and 0, for the same reason as in DragDimmer. The requests of
        // all heads are gathered in one buffer and delivered together.
        value = 0.25f - value;
        DmxUniverseFeedbackBuffer levels;
        for (LightingFixture* const head : rig.heads)
            head->RequestFeature(Fixture::DimmerFeature, 0, value, false, &levels);
        rig.coordinator.DeliverLevels(levels);
    }
}

void FollowLevels(benchmark::State& state) {
    Rig rig(1000);
    for ([[maybe_unused]] auto _ : state) {
        // Makes the levels count as changed before each call, although none of them differs.
        ++rig.builder.project->levelChanges;
        rig.pane->FollowLevels();
    }
}

/// All that the wells of a moving head show.
void ReadLampsAlone(benchmark::State& state) {
    Rig rig(1000);
    // Eight features of 1000 heads, so 8000 values in each pass. Without DoNotOptimize the
    // compiler could leave out reads whose results nobody uses.
    for ([[maybe_unused]] auto _ : state)
        for (const uint32_t feature :
             {Fixture::DimmerFeature, Fixture::WheelFrameFeature, Fixture::CyanFlagFeature,
              Fixture::MagentaFlagFeature, Fixture::YellowFlagFeature, Fixture::PanFeature,
              Fixture::TiltFeature, Fixture::ZoomFeature})
            for (const LightingFixture* const head : rig.heads)
                benchmark::DoNotOptimize(head->GetFeatureValue(feature, 0));
}

void SelectHeads(benchmark::State& state) {
    // Only the number of heads differs between the two runs, so their ratio shows whether the work
    // grows faster than the selection.
    Rig rig(state.range(0));
    for ([[maybe_unused]] auto _ : state)
        rig.pane->FollowSelection();
}

// The limits compare neighbours in this list: DragDimmer with RequestDimmersAlone, FollowLevels
// with ReadLampsAlone, and SelectHeads with itself at 5000 and 10000.
BENCHMARK(DragDimmer)->Unit(benchmark::kMicrosecond);
BENCHMARK(RequestDimmersAlone)->Unit(benchmark::kMicrosecond);
BENCHMARK(FollowLevels)->Unit(benchmark::kMicrosecond);
BENCHMARK(ReadLampsAlone)->Unit(benchmark::kMicrosecond);
BENCHMARK(SelectHeads)->Arg(5000)->Arg(10000)->Unit(benchmark::kMillisecond);

} // namespace
