/*
 * Measures how much processor time RunAtFixedRate needs to hold 60 calls a second when the calls
 * do nothing.
 */
#include "Core/Thread.h"

#include "Platform/Clock.h"
#include "Waiting.h"

#include <benchmark/benchmark.h>

namespace {

/// Ten seconds of empty frames. "processors" is what keeping the pace takes.
void KeepPace(benchmark::State& state) {
    const double processor = ProcessorSeconds();
    const uint64_t begin = Platform::Nanoseconds();
    int calls = 0;
    // The 601st call returns false. As the first comes at once, that makes 600 periods of 1/60 s.
    for ([[maybe_unused]] auto _ : state)
        Core::RunAtFixedRate(60, [&] { return ++calls % 601 != 0; });
    const double seconds = static_cast<double>(Platform::Nanoseconds() - begin) / 1e9;
    state.counters["periods"] = calls - 1;
    state.counters["seconds"] = seconds;
    state.counters["processors"] = (ProcessorSeconds() - processor) / seconds;
}
// One iteration already lasts the full ten seconds.
BENCHMARK(KeepPace)->Iterations(1);

} // namespace
