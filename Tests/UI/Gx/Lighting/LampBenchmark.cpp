// What lamps cost: on surfaces, and in haze. Whole frames are measured, and those without lamps taken away.
#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "HandLamps.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Platform/Clock.h"
#include "Stopwatch.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/ProductRenderer.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

#include <benchmark/benchmark.h>

#include <algorithm>

using namespace UI::Gx;
using Core::Types::Composite::Matrix4f;

namespace {

/// Lamps in a row before a wall. Their beams cross.
class Stage {
public:
    // The floor has its top at height 0, and the wall its front at z = -4. The viewport is made
    // last, when the project is complete.
    Stage(RenderResources& resources, int lamps, bool isHazy) : resources_(resources) {
        builder_.AddBox({0, -0.5f, 0}, {40, 1, 20});
        builder_.AddBox({0, 5, -4.5f}, {40, 10, 1});
        if (isHazy)
            builder_.AddObject<Model::Base::Smoke>().width.Set(30, false);
        // Centres the row: 8 lamps get the places -3.5 to 3.5. Without lamps the loop does
        // nothing, which leaves the bare stage that is subtracted later.
        for (int i = 0; i < lamps; ++i)
            AddLamp(static_cast<float>(i) - static_cast<float>(lamps - 1) / 2);
        viewport_ = std::make_unique<ViewportRenderer>(*builder_.project, resources);
        view_.style = RenderStyle::Live;
        view_.live = true;
    }

    /// In milliseconds.
    double Draw(int quality, uint32_t width, uint32_t height, float fillStrength = 0) {
        Renderer& renderer = resources_.GetRenderer();
        const Ref<TextureHandle> target =
            renderer.CreateTexture({.flags = TextureFlags::Target | TextureFlags::ShaderReadable,
                                    .format = TextureFormat::Bgra8Srgb,
                                    .width = width,
                                    .height = height},
                                   {});
        view_.options = {.quality = quality, .adaptive = false};
        view_.pixels = view_.unscaled = {0, 0, static_cast<int32_t>(width), static_cast<int32_t>(height)};
        // Started only now, so that creating the target is not counted.
        const uint64_t start = Platform::Nanoseconds();
        viewport_->Render(target, view_,
                          {.eye = {0, 2, 12}, .target = {0, 2, 0}, .fillStrength = fillStrength, .bloom = 0});
        std::array<uint8_t, 4> pixel;
        // The texel can't arrive before the frame is finished. Without this, the clock would stop
        // once the commands are handed over, while the graphics card is still at work.
        benchmark::DoNotOptimize(renderer.ReadTexture(*target, pixel, 0, 0, 1, 1));
        return static_cast<double>(Platform::Nanoseconds() - start) * 1e-6;
    }

private:
    void AddLamp(float place) {
        // The two halves of the row lean opposite ways, by 0.4 radians, which makes the beams
        // cross.
        const Matrix4f matrix = Matrix4f::CreateRotation({0, 0, 1}, place > 0 ? 0.4f : -0.4f) *
                                Matrix4f::CreateTranslation(0.6f * place, 6, 0);
        lamps_.Add(*builder_.project, ProjectRenderer::Get(*builder_.project, resources_).GetLights(),
                   HandLamps::MakeLens(0, 0.15f, 0.15f), matrix, 20, 12'000);
    }

    RenderResources& resources_;
    // Declared before the builder, and so destroyed after it: the project goes first, then the
    // lamps.
    HandLamps lamps_;
    Builder builder_;
    const DefaultConfiguration configuration_;
    std::unique_ptr<ViewportRenderer> viewport_;
    // Its initializer reads the configuration, which must therefore be declared further up.
    ViewState view_{configuration_, {0, 0, 1280, 720}};
};

void Lamps(benchmark::State& state) {
    const ProductRenderer product;
    Stage dark(*product.resources, 0, false);
    Stage eight(*product.resources, 8, false);
    Stage twelve(*product.resources, 12, false);
    Stage sixteen(*product.resources, 16, false);
    Stage hazy(*product.resources, 12, true);
    const std::array stages{&dark, &eight, &twelve, &sixteen, &hazy};
    std::array<std::vector<double>, 5> times;
    std::vector<double> filled;
    for ([[maybe_unused]] auto _ : state) {
        // Takes turns between the stages, so that a machine that slows down or warms up affects
        // them all alike.
        for (size_t i = 0; i < stages.size(); ++i)
            times[i].push_back(stages[i]->Draw(2, 1280, 720));
        filled.push_back(hazy.Draw(2, 1280, 720, 1));
    }
    std::array<double, 5> medians;
    // Medians, so that a few slow frames, such as the first ones, hardly count.
    std::ranges::transform(times, medians.begin(), GetMedian);
    const auto [none, light8, light12, light16, haze] = medians;
    state.counters["eight_ms"] = light8 - none;
    // Twice the lamps should cost about twice as much. If 8 lamps add 1 ms to the bare stage, 16
    // may add 2.2 ms.
    state.counters["sixteen_by_eight"] = (light16 - none) / (light8 - none);
    state.counters["sixteen_by_eight_allowed"] = 2.2;
    // The same hazy stage with and without fill light, so nothing else is in the difference.
    state.counters["fill_ms"] = GetMedian(filled) - haze;
    // Both parts belong to 12 lamps. With 2 ms for the bare stage, 4 ms with lamps and 7 ms with
    // haze, this is (7 - 4) / (4 - 2) = 1.5.
    state.counters["haze_by_surfaces"] = (haze - light12) / (light12 - none);
    state.counters["haze_by_surfaces_allowed"] = 1.5;
    // Not measured: the first frame at a new quality or size may have to set things up. The large
    // size below gets such a frame, too.
    hazy.Draw(5, 1280, 720);
    const double small = hazy.Draw(5, 1280, 720);
    hazy.Draw(5, 3840, 2160);
    // The large picture has 9 times the pixels, so 10 leaves little for anything that grows faster
    // than they do.
    state.counters["large_still_by_small"] = hazy.Draw(5, 3840, 2160) / small;
    state.counters["large_still_by_small_allowed"] = 10;
}

} // namespace

// Each iteration draws six frames, so the time reported for it is their sum; the counters tell
// what matters.
BENCHMARK(Lamps)->Iterations(15)->Unit(benchmark::kMillisecond);
