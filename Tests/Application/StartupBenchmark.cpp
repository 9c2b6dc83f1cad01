#include "Application/Trelvan.h"
#include "Assets/Pack.h"
#include "Platform/Clock.h"

#include <benchmark/benchmark.h>

using Application::Trelvan;

namespace {

/// Everything before the window but the built-in resources, which have a benchmark of their own.
void Startup(benchmark::State& state) {
    for (auto _ : state) {
        const uint64_t begin = Platform::Nanoseconds();
        Trelvan::Startup(Assets::Pack(), nullptr);
        const uint64_t started = Platform::Nanoseconds();
        benchmark::DoNotOptimize(Model::Base::ModelResources::Create());
        const uint64_t resources = Platform::Nanoseconds() - started;
        Trelvan::Shutdown();
        state.SetIterationTime(static_cast<double>(started - begin - resources) * 1e-9);
    }
}

} // namespace

BENCHMARK(Startup)->UseManualTime()->Unit(benchmark::kMillisecond);
