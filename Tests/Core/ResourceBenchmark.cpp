/*
 * Measures how long it takes to index a pack of 2000 files and to find one item in it. Both
 * benchmarks share one pack in memory, built on first use before the timed loop.
 */
#include "Core/Resource.h"

#include "AsBytes.h"
#include "Packer/Pack.h"
#include "TemporaryFolder.h"

#include <benchmark/benchmark.h>

using namespace Core;

static const std::string& LargePack() {
    // The folder is deleted as soon as the pack is built, since the string holds all the content.
    static const std::string pack = [] {
        const TemporaryFolder folder;
        std::filesystem::create_directory(folder / "Images");
        for (int i = 0; i < 2000; ++i)
            folder.Write("Images/SomePicture" + std::to_string(i) + ".png", std::to_string(i));
        return MakePack({folder.GetPath()});
    }();
    return pack;
}

static void IndexPackOf2000Items(benchmark::State& state) {
    const auto pack = AsBytes(LargePack());
    for (auto _ : state) {
        // Has to be paired with Shutdown, because initializing twice in a row aborts.
        Resource::Initialize(pack);
        Resource::Shutdown();
    }
}
BENCHMARK(IndexPackOf2000Items)->Unit(benchmark::kMicrosecond);

static void FindItem(benchmark::State& state) {
    Resource::Initialize(AsBytes(LargePack()));
    for (auto _ : state)
        benchmark::DoNotOptimize(Resource::Find("Images/SomePicture1234.png"));
    Resource::Shutdown();
}
BENCHMARK(FindItem);
