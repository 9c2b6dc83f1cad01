// What thousands of bodies cost, in a frame and when a project is opened.
#include "Core/Concurrency/WorkerPool.h"
#include "DefaultConfiguration.h"
#include "GBuffer.h"
#include "Stopwatch.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/ProductRenderer.h"
#include "UI/Gx/Scene/BodyRenderer.h"
#include "UI/Gx/TestProp.h"
#include "UI/Gx/View/CameraViewParameters.h"

#include <benchmark/benchmark.h>

using namespace UI::Gx;

namespace {

// Puts a project, a view and a body renderer with its caches together, so that a benchmark can
// call each step of a frame by itself.
class Scene : public ProductRenderer {
public:
    Scene() {
        view.style = RenderStyle::Live;
        view.phase = DrawPhase::GBuffer;
        view.SetUpView({.eye = {0, 60, 120}, .target = {}, .fieldOfView = 60});
    }

    // The prop belongs to the project; the renderer gets the addresses of its parts, so they are
    // taken after it has been appended.
    void AddProp(const Core::Types::Ref<const Model::Base::BodyModel>& mesh, float x, float z) {
        auto prop = std::make_unique<TestProp>(*project, mesh);
        prop->transformation.Store(Model::Base::At(x, 0, z));
        auto& added = static_cast<TestProp&>(*project->objects.AppendWithoutUndo(std::move(prop)));
        bodies->AddInstance({.object = &added, .body = &added.body, .material = &added.material});
    }

    // The order of these members matters: the view is made from the configuration, the materials
    // from the textures and the bodies from the materials, and they go in reverse.
    const DefaultConfiguration configuration;
    ViewState view{configuration, {0, 0, 1280, 720}};
    const std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    const std::unique_ptr<TextureCache> textures = std::make_unique<TextureCache>(*renderer);
    const std::unique_ptr<MaterialCache> materials = std::make_unique<MaterialCache>(*renderer, *textures);
    const std::unique_ptr<BodyRenderer> bodies = std::make_unique<BodyRenderer>(*resources, *materials);
};

/// Frames in which nothing has changed: to prepare and record one is to take no longer than to draw it.
void Bodies(benchmark::State& state) {
    Scene scene;
    const auto count = static_cast<int>(state.range(0));
    for (int i = 0; i < count; ++i) {
        // A hundred sizes from 0.3 to 0.795, one for each column, so 10,000 bodies have 100
        // different shapes.
        const float size = 0.3f + 0.005f * static_cast<float>(i % 100);
        // The grid has 100 by 100 places. With 20,000 bodies, number 10,000 is at (-50, -50)
        // again, just like number 0.
        scene.AddProp(MakeBox(size, size, size), static_cast<float>(i % 100 - 50),
                      static_cast<float>(i / 100 % 100 - 50));
    }
    const GBuffer target(*scene.renderer, 1280, 720);
    // Processor time of this thread leaves out waiting; the drawing below is mostly waiting and
    // needs the wall clock.
    Stopwatch recording(CLOCK_THREAD_CPUTIME_ID);
    Stopwatch drawing(CLOCK_MONOTONIC);
    for ([[maybe_unused]] auto _ : state) {
        CommandBuffer& buffer = scene.renderer->AcquireCommandBuffer();
        recording.Measure([&] {
            scene.bodies->Update();
            // The encoder ends with this lambda, before the buffer is committed.
            RenderCommandEncoder encoder(buffer, target.pass);
            scene.bodies->Upload(encoder);
            const RenderCommandEncoder::View eye{scene.view.view, scene.view.projection};
            encoder.SetViews({&eye, 1});
            scene.bodies->Draw(encoder, scene.view);
        });
        drawing.Measure([&] {
            buffer.Commit();
            scene.renderer->GetAdapter().GetDevice().Finish();
        });
    }
    state.counters["recording, ms"] = recording.GetMedian();
    state.counters["drawing, ms"] = drawing.GetMedian();
}

/// A thousand different meshes of a thousand triangles each, as a project that is opened brings them.
void NewMeshes(benchmark::State& state) {
    const Scene scene;
    std::vector<Core::Types::Ref<const Model::Base::BodyModel>> meshes;
    for (int i = 0; i < 1000; ++i) {
        Model::Base::BodyModelBuilder builder;
        // 20 by 25 fields of two triangles make the thousand. The growing edge keeps the meshes
        // different, or the cache could share them.
        builder.AddSubdividedQuad({}, {0, 0, 1.0f + static_cast<float>(i)}, {1, 0, 0}, 20, 25);
        meshes.push_back(builder.Finish());
    }
    const auto threads = static_cast<uint32_t>(state.range(0));
    if (threads > 1)
        Core::Concurrency::StartWorkers(threads - 1); // This one helps.
    for ([[maybe_unused]] auto _ : state) {
        // A new cache for each round, or the later rounds would find the bodies already built.
        BodyGpuDataCache cache(*scene.renderer);
        std::vector<BodyGpuDataCache::Entry> bodies;
        for (const auto& mesh : meshes)
            bodies.push_back(cache.RequestBody(*mesh, false));
        cache.BuildBodies();
    }
    Core::Concurrency::StopWorkers();
}

} // namespace

BENCHMARK(Bodies)->Arg(10000)->Arg(20000)->Iterations(30)->Unit(benchmark::kMillisecond);
// Real time, because the work of the other threads is missing from the processor time of this one.
BENCHMARK(NewMeshes)->Arg(1)->Arg(8)->UseRealTime()->Iterations(5)->Unit(benchmark::kMillisecond);
