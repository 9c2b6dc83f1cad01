/*
 * Times the building of all model resources from the real asset pack, with the core resources set
 * up once before the loop and shut down after it.
 */
#include "Model/Base/Resources/ModelResources.h"

#include "Assets/Pack.h"
#include "Core/Resource.h"

#include <benchmark/benchmark.h>

/// Part of each start of the program.
static void CreateModelResources(benchmark::State& state) {
    Core::Resource::Initialize(Assets::Pack());
    for (auto _ : state) {
        if (!Model::Base::ModelResources::Create())
            state.SkipWithError("the asset pack is not complete");
    }
    Core::Resource::Shutdown();
}
BENCHMARK(CreateModelResources)->Unit(benchmark::kMillisecond);
