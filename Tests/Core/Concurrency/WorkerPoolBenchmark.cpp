#include "Core/Concurrency/WorkerPool.h"

#include "Platform/Clock.h"

#include <benchmark/benchmark.h>

using namespace Core::Concurrency;

namespace {

void Compute(uint32_t index) {
    double value = index;
    for (int i = 0; i < 4'000; i++)
        value = value * 1.0000001 + 0.5;
    benchmark::DoNotOptimize(value);
}

/// A loop over about 10 ms of work, plain and on the pool. "perCore" is how much faster the pool is, for each
/// core.
void SpreadLoop(benchmark::State& state) {
    constexpr uint32_t Count = 1000;
    StartWorkers();
    uint64_t plain = 0;
    uint64_t parallel = 0;
    for ([[maybe_unused]] auto _ : state) {
        const uint64_t begin = Platform::Nanoseconds();
        for (uint32_t index = 0; index < Count; index++)
            Compute(index);
        const uint64_t middle = Platform::Nanoseconds();
        ParallelFor(Count, Compute);
        parallel += Platform::Nanoseconds() - middle;
        plain += middle - begin;
    }
    StopWorkers();
    const double cores = GetPhysicalCoreCount();
    state.counters["plainMs"] = static_cast<double>(plain) / 1e6 / static_cast<double>(state.iterations());
    state.counters["cores"] = cores;
    state.counters["perCore"] = static_cast<double>(plain) / static_cast<double>(parallel) / cores;
}
BENCHMARK(SpreadLoop);

} // namespace
