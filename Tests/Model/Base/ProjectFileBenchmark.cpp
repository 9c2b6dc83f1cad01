/*
 * Measures how long a large demo project takes to open from disk, against the time zlib alone
 * needs to inflate the same kind of content. Both benchmarks build their file in memory before the
 * timed loop, so generating and writing it is not counted. Opening also reports the closing time
 * and the memory held as counters of their own.
 */
#include "Model/Base/Project/ProjectFile.h"

#include "Core/IO/CrcStreamReader.h"
#include "Core/IO/MemoryStreamReader.h"
#include "DemoProject/DemoProjects.h"
#include "Model/Base/Project/Project.h"
#include "ProjectFileWriter.h"
#include "TemporaryFolder.h"

#include <benchmark/benchmark.h>

#include <chrono>

#include <malloc.h>
#include <zlib.h>

namespace Model::Base {
namespace {

using Core::Types::String;
using Bytes = ProjectFileWriter::Bytes;

Bytes GetFile(uint32_t planes, uint32_t version) {
    ProjectSerializationContext context(version);
    return ProjectFileWriter::GetBytes(*DemoProjects::CreateLarge(planes), context);
}

/// The packed part of a file of the newest version.
Bytes GetPacked(const Bytes& file) {
    // The reads must follow the layout of the file: 4 bytes, a block tree, 5 bytes, then a string
    // and one byte through the checking reader. What is left is the packed data.
    Core::IO::MemoryStreamReader reader(file.GetData(), file.GetCount());
    reader.Seek(4, true);
    Core::IO::BlockTree::Deserialize(reader);
    reader.Seek(5, false);
    Core::IO::CrcStreamReader checked(reader);
    checked.ReadString();
    checked.Read<uint8_t>();
    Bytes packed;
    // The whole file's size is an upper bound for the packed part; the second SetCount cuts the
    // buffer to what was really read.
    packed.SetCount(file.GetCount());
    packed.SetCount(checked.ReadSome(packed.GetData(), packed.GetCount()));
    return packed;
}

uint32_t Inflate(const Bytes& packed, Bytes& body) {
    // For uncompress, size is the room in the body on entry and the number of bytes written on
    // return, so the body must be sized beforehand.
    uLongf size = body.GetCount();
    uncompress(body.GetData(), &size, packed.GetData(), packed.GetCount());
    return static_cast<uint32_t>(size);
}

/// One call of zlib for all of it: what opening is compared with.
void InflateProject(benchmark::State& state) {
    const Bytes packed =
        GetPacked(GetFile(static_cast<uint32_t>(state.range(0)), ProjectStream::NewestVersion));
    Bytes body;
    // Allocated once outside the loop, so that the timing covers inflating and not the allocation.
    body.SetCount(64 * 1024 * 1024);
    uint32_t size = 0;
    for (auto _ : state)
        size = Inflate(packed, body);
    state.counters["bytes"] = size;
}
BENCHMARK(InflateProject)->Arg(9000)->Unit(benchmark::kMillisecond);

/// Counts how long closing takes, and how much memory the project needs.
void OpenProject(benchmark::State& state) {
    const TemporaryFolder folder;
    const String name = String::FromUtf8(folder / "a.tvp");
    ProjectFileWriter::Save(
        name, GetFile(static_cast<uint32_t>(state.range(0)), static_cast<uint32_t>(state.range(1))));
    double closing = 0;
    size_t memory = 0;
    for (auto _ : state) {
        ProjectError error;
        const size_t before = mallinfo2().uordblks;
        std::unique_ptr<Project> project = ProjectFile::Open(name, error);
        // Measuring memory and closing the project happen with the timer stopped; otherwise they
        // would count as opening.
        state.PauseTiming();
        if (!project)
            state.SkipWithError("not opened");
        // The growth of malloc's bytes in use across Open, while the project is still alive. The
        // counter shows the last iteration, not an average.
        memory = mallinfo2().uordblks - before;
        const auto start = std::chrono::steady_clock::now();
        project = nullptr;
        closing +=
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
        state.ResumeTiming();
    }
    // The sum is divided by the iterations: 30 ms over 10 of them is reported as 3.
    state.counters["closing_ms"] = benchmark::Counter(closing, benchmark::Counter::kAvgIterations);
    state.counters["memory"] = static_cast<double>(memory);
}
// Each pair is the number of planes and the file version. Doubling the planes shows how the cost
// grows within one version.
BENCHMARK(OpenProject)
    ->Args({9000, 2024000024})
    ->Args({18000, 2024000024})
    ->Args({9000, 2024000003})
    ->Args({18000, 2024000003})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

} // namespace
} // namespace Model::Base
