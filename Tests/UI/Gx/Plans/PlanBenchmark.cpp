// What a plan of thousands of lamps costs.
#include "AllocationCounter.h"
#include "Core/FontList.h"
#include "Core/Types/StringFormatter.h"
#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "GBuffer.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Stopwatch.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/ProductRenderer.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

#include <benchmark/benchmark.h>

#include <cmath>

using namespace UI::Gx;
using Core::Types::Composite::Matrix4f;
using Model::Base::LightingFixture;
using Model::Base::PlotSymbol;

namespace {

// Lamp i gets an outline with i % 20 + 3 corners, so there are 20 shapes, from 3 to 22 corners.
constexpr int Symbols = 20;

/// Lamps in rows, half a metre apart, with all that a label can say.
std::unique_ptr<Model::Base::Project> CreatePlan(int count) {
    Builder builder;
    builder.AddNamed(builder.project->universes, U"Stage");
    const std::unique_ptr<LightingFixture> sample = SampleFixtures::CreateWashLight(builder);
    for (int i = 0; i < count; ++i) {
        auto& lamp = static_cast<LightingFixture&>(
            *builder.project->objects.AppendWithoutUndo(sample->Clone(*builder.project)));
        PlotSymbol::Shape outline{1, {}};
        // The last corner repeats the first at 360 degrees and closes the outline: a triangle gets
        // 4 points.
        for (int corner = 0; corner <= i % Symbols + 3; ++corner) {
            const float angle = static_cast<float>(corner) * 6.2831853f / static_cast<float>(i % Symbols + 3);
            outline.outline.Add({0.15f * std::cos(angle), 0.15f * std::sin(angle)});
        }
        // Each lamp has a symbol object of its own, even where shapes are equal. The number of
        // geometries reported at the end shows how many the scene keeps for them.
        auto symbol = std::make_unique<PlotSymbol>(builder.project.get());
        symbol->SetShapes({outline});
        lamp.plotSymbol.Set(std::move(symbol), false);
        lamp.plotSymbolUse.Set(PlotSymbol::ProjectionUsages::TopView, false);
        lamp.unit.Set(Core::Types::Format(U"{0}", i), false);
        lamp.channel.Set(static_cast<uint32_t>(i + 1), false);
        // A row holds 100 lamps, from -25 to 24.5. 5,000 lamps fill 50 rows and 10,000 fill 100,
        // so the plan grows in depth and not in density.
        lamp.SetTransformation(Matrix4f::CreateTranslation(0.5f * static_cast<float>(i % 100 - 50), 5,
                                                           0.5f * static_cast<float>(i / 100 - 50)),
                               false);
    }
    return builder.Finish();
}

/// The top view, recorded again and again while nothing changes. 10,000 lamps may take 2.2 times as long as
/// 5,000, and no frame allocates anything.
void PlansOfLamps(benchmark::State& state) {
    const DefaultConfiguration configuration;
    const ProductRenderer product;
    const std::unique_ptr<Model::Base::Project> project = CreatePlan(static_cast<int>(state.range(0)));
    ProjectRenderer& scene = ProjectRenderer::Get(*project, *product.resources);
    ViewState view(configuration, {0, 0, 1280, 720});
    view.style = RenderStyle::Plot;
    view.direction = Model::Base::ViewDirection::Top;
    view.SetUpView({.eye = {0, 80, 0}, .target = {}});
    const GBuffer target(*product.renderer, 1280, 720);

    // Counts the processor time of this thread, so waiting for the graphics device isn't part of
    // it.
    Stopwatch recording(CLOCK_THREAD_CPUTIME_ID);
    uint64_t allocations = 0;
    for ([[maybe_unused]] auto _ : state) {
        CommandBuffer& buffer = product.renderer->AcquireCommandBuffer();
        // Starts after the command buffer was acquired and is read before the commit, so neither
        // of these counts. Preparing and recording do.
        const AllocationCounter counter;
        scene.BeginRealTimeFrame(true);
        scene.Prepare(&buffer, {});
        recording.Measure([&] {
            // The encoder lives inside the measured block, so its construction and its end are
            // measured as well.
            RenderCommandEncoder encoder(buffer, target.pass);
            const RenderCommandEncoder::View eye{view.view, view.projection};
            encoder.SetViews({&eye, 1});
            for (const DrawPhase phase :
                 {DrawPhase::PlotShadow, DrawPhase::Opaque, DrawPhase::Transparent, DrawPhase::Billboards}) {
                view.phase = phase;
                scene.Draw(encoder, view);
            }
        });
        // Overwritten in each round, so the last frame is reported, when whatever the first ones
        // had to set up is already there.
        allocations = counter.GetCount();
        buffer.Commit();
        // Waits until the device is done, so that frames don't pile up. The time per iteration
        // that the benchmark library reports includes this, unlike the median of the recording.
        product.renderer->GetAdapter().GetDevice().Finish();
    }
    state.counters["recording, ms"] = recording.GetMedian();
    state.counters["allocations"] = static_cast<double>(allocations);
    state.counters["geometries"] = static_cast<double>(scene.GetPlotSymbols().GetGeometryCount());
}

BENCHMARK(PlansOfLamps)->Arg(5000)->Arg(10000)->Iterations(20)->Unit(benchmark::kMillisecond);

} // namespace
