#include "Core/Types/Composite/Sphere.h"

#include <benchmark/benchmark.h>

#include <random>

using namespace Core::Types::Composite;

/// The time must grow with the number of points, not with its square.
static void SmallestSphere(benchmark::State& state) {
    std::mt19937 random;
    std::uniform_real_distribution<float> distribution(-10, 10);
    Core::Types::Collections::ValBuffer<Vector3f> points;
    for (int64_t i = 0; i < state.range(0); ++i)
        points.Add({distribution(random), distribution(random), distribution(random)});
    for (auto _ : state)
        benchmark::DoNotOptimize(Sphere::FromPointsMinimal(points));
}
BENCHMARK(SmallestSphere)->Arg(100'000)->Arg(1'000'000)->Unit(benchmark::kMillisecond);
