#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace Model::Base {
namespace {

using Core::Types::Ref;

/// In the plane x = 0, turned by this angle in degrees. Two triangles a cell.
Ref<BodyModel> MakeWall(int64_t degrees, uint32_t rows, uint32_t columns) {
    BodyModelBuilder builder;
    builder.transform = true;
    builder.pointMatrix = Core::Types::Composite::Matrix4f::CreateRotationY(
        static_cast<float>(degrees) * Core::Types::Composite::StoredDegree);
    builder.AddSubdividedQuad({}, {0, 10, 0}, {0, 0, 20}, columns, rows);
    return builder.GetModel().Clone(nullptr);
}

/// 200,000 triangles at 0 degrees take at most 1.5 times as long as at 30, and 400,000 at most 2.3 times as
/// long as 200,000.
void RefineTheEdgesOfAWall(benchmark::State& state) {
    const Ref<BodyModel> wall = MakeWall(state.range(0), 250, static_cast<uint32_t>(state.range(1) / 500));
    for (auto _ : state)
        wall->RefineEdges(20, false);
    state.counters["triangles"] = wall->GetFaceCount();
}
BENCHMARK(RefineTheEdgesOfAWall)
    ->ArgNames({"degrees", "triangles"})
    ->Args({0, 200000})
    ->Args({30, 200000})
    ->Args({0, 400000})
    ->Unit(benchmark::kMillisecond);

/// What the next one is measured by: a model of a million corners.
void CopyAMesh(benchmark::State& state) {
    const Ref<BodyModel> wall = MakeWall(30, 250, 667);
    for (auto _ : state)
        benchmark::DoNotOptimize(wall->Clone(nullptr));
}
BENCHMARK(CopyAMesh)->Unit(benchmark::kMillisecond);

void FinishAMesh(benchmark::State& state) {
    const Ref<BodyModel> wall = MakeWall(30, 250, 667);
    for (auto _ : state)
        wall->Finish();
}
BENCHMARK(FinishAMesh)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Model::Base
