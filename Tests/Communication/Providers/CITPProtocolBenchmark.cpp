#include "Communication/Providers/CITP/QVEXMessages.h"

#include <benchmark/benchmark.h>

namespace Communication::Providers::CITPProtocol {
namespace {

/// A list without its fixtures. How many it announces makes no difference.
void RefuseFixtures(benchmark::State& state) {
    const auto count = static_cast<uint16_t>(state.range(0));
    const uint8_t list[] = {0, static_cast<uint8_t>(count), static_cast<uint8_t>(count >> 8)};
    for (auto _ : state) {
        Core::IO::MemoryStreamReader reader(list);
        benchmark::DoNotOptimize(Decode<QVEX_FixtureList>(reader));
    }
}
BENCHMARK(RefuseFixtures)->Arg(2)->Arg(65535);

} // namespace
} // namespace Communication::Providers::CITPProtocol
