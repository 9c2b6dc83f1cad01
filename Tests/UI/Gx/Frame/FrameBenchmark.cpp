// What a lit frame costs over its full-screen passes alone.
#include "DefaultConfiguration.h"
#include "Model/Base/Project/Project.h"
#include "Stopwatch.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/ProductRenderer.h"
#include "UI/Gx/StraightOpenGl.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

#include <dlfcn.h>

namespace {

bool measuresDraws = false;
double nanosecondsAlone = 0;

double Measure(const std::function<void()>& draw) {
    // Waits for work queued earlier, which would otherwise be counted in. The second glFinish
    // keeps the clock running until this draw is done.
    glFinish();
    const uint64_t start = Platform::Nanoseconds();
    draw();
    glFinish();
    return static_cast<double>(Platform::Nanoseconds() - start);
}

} // namespace

/// Stands before the library's own function. While passes are measured, each full-screen draw runs once more,
/// alone: the same program with the same textures into the same target.
extern "C" void glDrawArraysInstanced(GLenum mode, GLint first, GLsizei count, GLsizei instances) {
    // RTLD_NEXT finds the definition that follows this one in the search order; a plain call by
    // name would come back here without end. The lookup runs once.
    static const auto draw =
        reinterpret_cast<PFNGLDRAWARRAYSINSTANCEDPROC>(dlsym(RTLD_NEXT, "glDrawArraysInstanced"));
    draw(mode, first, count, instances);
    // Three vertices make the single triangle of a full-screen pass, so draws with other counts
    // aren't repeated.
    if (!measuresDraws || count != 3)
        return;
    nanosecondsAlone += Measure([&] { draw(mode, first, count, instances); });
}

using namespace UI::Gx;

namespace {

void LitFrames(benchmark::State& state) {
    const DefaultConfiguration configuration;
    const ProductRenderer product;
    const auto project = Model::Base::Project::Create();
    ViewportRenderer viewport(*project, *product.resources);
    ViewState view(configuration, {0, 0, 1280, 720});
    view.style = RenderStyle::Live;
    view.live = true;
    view.options = {.quality = 2, .adaptive = false};
    const CameraViewParameters camera{
        .eye = {0, 3, 6}, .ambientStrength = 1, .ambientColor = {1, 1, 1}, .bloom = 1};
    const Ref<TextureHandle> target = product.renderer->CreateTexture(
        {.flags = TextureFlags::Target, .format = TextureFormat::Bgra8Srgb, .width = 1280, .height = 720},
        {});
    std::vector<double> frames;
    std::vector<double> alone;
    for ([[maybe_unused]] auto _ : state) {
        // The whole frame is timed while the switch is still off, so that repeated draws don't
        // lengthen it. A second frame then adds up its passes, starting from zero.
        frames.push_back(Measure([&] { viewport.Render(target, view, camera); }));
        nanosecondsAlone = 0;
        measuresDraws = true;
        viewport.Render(target, view, camera);
        measuresDraws = false;
        alone.push_back(nanosecondsAlone);
    }
    // Medians keep single slow frames out. With 12 ms for a frame and 10 ms for its passes the
    // ratio is 1.2; ratio_allowed is only reported beside it, not compared here.
    const double frame = GetMedian(frames);
    const double passes = GetMedian(alone);
    state.counters["frame_ms"] = frame * 1e-6;
    state.counters["passes_ms"] = passes * 1e-6;
    state.counters["ratio"] = frame / passes;
    state.counters["ratio_allowed"] = 1.5;
}

} // namespace

// An odd count leaves one middle sample for the median.
BENCHMARK(LitFrames)->Iterations(31)->Unit(benchmark::kMillisecond);
