#include "Core/Resource.h"

#include "Packer/Pack.h"
#include "TemporaryFolder.h"

#include <benchmark/benchmark.h>

#include <atomic>
#include <cstdlib>
#include <new>

using namespace Core;

static std::atomic<uint64_t> allocations;

void* operator new(size_t size) {
    ++allocations;
    return std::malloc(size);
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}

static const std::string& LargePack() {
    static const std::string pack = [] {
        const TemporaryFolder folder;
        std::filesystem::create_directory(folder / "Images");
        for (int i = 0; i < 2000; ++i)
            folder.Write("Images/SomePicture" + std::to_string(i) + ".png", std::to_string(i));
        return MakePack({folder.GetPath()});
    }();
    return pack;
}

static std::span<const uint8_t> Bytes(const std::string& text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

static void IndexPackOf2000Items(benchmark::State& state) {
    const auto pack = Bytes(LargePack());
    for (auto _ : state) {
        Resource::Initialize(pack);
        Resource::Shutdown();
    }
}
BENCHMARK(IndexPackOf2000Items)->Unit(benchmark::kMicrosecond);

static void FindItem(benchmark::State& state) {
    Resource::Initialize(Bytes(LargePack()));
    const uint64_t before = allocations;
    for (auto _ : state)
        benchmark::DoNotOptimize(Resource::Find("Images/SomePicture1234.png"));
    state.counters["allocations"] = static_cast<double>(allocations - before);
    Resource::Shutdown();
}
BENCHMARK(FindItem);
