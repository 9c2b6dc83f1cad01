// What lamps cost in a frame before anything is drawn with their light.
#include "Core/Concurrency/WorkerPool.h"
#include "HandLamp.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/ProductRenderer.h"
#include "UI/Gx/Scene/BodyRenderer.h"

#include <benchmark/benchmark.h>

#include <chrono>

using namespace UI::Gx;

namespace {

using Parameters = HandLamp::Parameters;

// A renderer with a row of lamps, one unit apart at a height of 6. The workers start before the
// first lamp is made and stop before the members are destroyed. The constructor ends with an
// update, so what only new lamps cost is not in the measured times.
class Rig : public ProductRenderer {
public:
    explicit Rig(int64_t count) {
        Core::Concurrency::StartWorkers();
        for (int64_t i = 0; i < count; ++i)
            lamps.push_back(std::make_unique<HandLamp>(
                *project, *lights, HandLamp::MakeLens(0.15f),
                Core::Types::Composite::Matrix4f::CreateTranslation(static_cast<float>(i), 6, 0)));
        Update();
    }
    ~Rig() { Core::Concurrency::StopWorkers(); }

    void Update() {
        lights->Update(128, false);
        // Waiting for the device puts its drawing into the measured time, and not only the
        // recording of commands.
        renderer->GetAdapter().GetDevice().Finish();
    }

    // The order of these members matters: they are built from top to bottom, and the caches, the
    // bodies and the lights take references to what stands above them. They are destroyed the
    // other way round, beginning with the lights.
    const std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    const std::unique_ptr<TextureCache> textures = std::make_unique<TextureCache>(*renderer);
    const std::unique_ptr<MaterialCache> materials = std::make_unique<MaterialCache>(*renderer, *textures);
    const std::unique_ptr<BodyRenderer> bodies = std::make_unique<BodyRenderer>(*resources, *materials);
    std::vector<std::unique_ptr<HandLamp>> lamps;
    const std::unique_ptr<LightSources> lights =
        std::make_unique<LightSources>(*resources, *textures, *bodies);
};

/// The least of several times in milliseconds: others can only make it longer.
template <typename Function>
double Measure(Function function) {
    // Larger than any time to be expected, so that the first round replaces it.
    double least = 1e9;
    for (int i = 0; i < 20; ++i) {
        const auto start = std::chrono::steady_clock::now();
        function();
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        least = std::min(least, time.count());
    }
    return least;
}

/// Nothing changes: to find that out takes little more than to look at every lamp.
void StillLamps(benchmark::State& state) {
    Rig rig(state.range(0));
    // Each lamp has its own element, so the workers write side by side without a lock.
    std::vector<HandLamp::LightBeam::RealTimeState> copies(rig.lamps.size());
    for ([[maybe_unused]] auto _ : state) {
        // This calls the lights directly and not Rig::Update, so there is no wait for the device
        // in it.
        state.counters["update, ms"] = Measure([&] { rig.lights->Update(128, false); });
        state.counters["copies, ms"] = Measure([&] {
            Core::Concurrency::ParallelFor(static_cast<uint32_t>(copies.size()), [&](uint32_t i) {
                rig.lamps[i]->GetBeam().beam.CopyRealTimeState(copies[i]);
            });
        });
    }
}

/// A picture is drawn anew for each: opening, gobo and levels.
void TurningGobos(benchmark::State& state) {
    Rig rig(state.range(0));
    const auto image =
        Core::Imaging::Image::Create(Core::Types::Uuid::Create(), 512, 512, Core::Imaging::Alpha::Present,
                                     Core::Imaging::PixelFormat::Bgra8);
    Parameters::Slot gobo;
    gobo.kind = Parameters::Slot::Kind::Gobo;
    gobo.image = Model::Base::ImageStoredImage::Create(image, nullptr);
    float angle = 0;
    // The angle grows with each call, as a repeated one would leave nothing to draw and the time
    // would say nothing.
    const auto turn = [&] {
        ++angle;
        for (const auto& lamp : rig.lamps)
            lamp->Set([&](Parameters& parameters) {
                parameters.wheels.resize(1);
                parameters.wheels[0].current = gobo;
                parameters.wheels[0].rotation = angle;
            });
        rig.Update();
    };
    // Runs once untimed, so that work for the first use of the gobo doesn't count.
    turn();

    // The gobo alone
    const Ref<TextureHandle> target = rig.renderer->CreateTexture(
        {.flags = TextureFlags::Target, .format = TextureFormat::Rg11B10F, .width = 512, .height = 512}, {});
    const auto drawGobo = [&] {
        CommandBuffer& buffer = rig.renderer->AcquireCommandBuffer();
        {
            // The block ends the encoder's life before the buffer is committed.
            RenderPassDescriptor pass;
            pass.colors[0].texture = target;
            RenderCommandEncoder encoder(buffer, pass);
            // Takes the corners of the target from -1 to 1 to places from 0 to 1 and turns y over:
            // (-1, 1) becomes (0, 0), and (1, -1) becomes (1, 1).
            const float toPicture[16] = {0.5f, 0, 0, 0, 0, -0.5f, 0, 0, 0, 0, 1, 0, 0.5f, 0.5f, 0, 1};
            encoder.state.vertexProgram =
                rig.resources->programCache.GetProgram({.name = "ApertureTextureQuadVS"});
            encoder.state.fragmentProgram = rig.resources->programCache.GetProgram(
                {.kind = ProgramKind::Fragment, .name = "ApertureTextureFS"});
            encoder.state.vertexParametersA = encoder.AddParameters(toPicture, sizeof(toPicture));
            // This call is part of the measured function, so its cost is in the time of the gobo.
            encoder.state.textures[0] = rig.textures->CreateTextureFromImageData(encoder, *image, true);
            encoder.Draw(Primitive::TriangleStrip, 4, 0);
        }
        buffer.Commit();
        rig.renderer->GetAdapter().GetDevice().Finish();
    };
    drawGobo();
    for ([[maybe_unused]] auto _ : state) {
        // This is the time for all lamps together, while the gobo alone is drawn once. The two
        // compare directly only with one lamp.
        state.counters["pictures, ms"] = Measure(turn);
        state.counters["a gobo alone, ms"] = Measure(drawGobo);
    }
}

} // namespace

// One iteration is enough, since Measure repeats its function 20 times. The results are the
// counters, as the benchmark's own time covers all those rounds together.
BENCHMARK(StillLamps)->Arg(1000)->Arg(2000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(TurningGobos)->Arg(1)->Arg(20)->Iterations(1)->Unit(benchmark::kMillisecond);
