/*
 * Measures how long a large generated project takes to open, and relates that to the time zlib
 * alone needs to inflate the same content. OpenProject saves a file of the wanted version, takes
 * the inflation time as its yardstick, then opens and closes the project in each round. The
 * results leave as counters beside the usual time.
 */
#include "Model/Base/Project/ProjectFile.h"

#include "Core/Concurrency/WorkerPool.h"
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

// The context carries the version, which decides the format of the bytes.
Bytes GetFile(uint32_t objects, uint32_t heads, uint32_t version) {
    ProjectSerializationContext context(version);
    return ProjectFileWriter::GetBytes(*DemoProjects::CreateLarge(objects, heads), context);
}

/// The packed part of a file of the newest version.
Bytes GetPacked(const Bytes& file) {
    // This walks over what stands before the packed data: four bytes, the tree of the header, five
    // more bytes, then a string and a byte. It fits the layout of the newest version only.
    Core::IO::MemoryStreamReader reader(file.GetData(), file.GetCount());
    reader.Seek(4, true);
    Core::IO::BlockTree::Deserialize(reader);
    reader.Seek(5, false);
    Core::IO::CrcStreamReader checked(reader);
    checked.ReadString();
    checked.Read<uint8_t>();
    Bytes packed;
    // The packed part can't be longer than the file, so the buffer starts at that size and is cut
    // to what was really read.
    packed.SetCount(file.GetCount());
    packed.SetCount(checked.ReadSome(packed.GetData(), packed.GetCount()));
    return packed;
}

double GetMilliseconds(std::chrono::steady_clock::duration time) {
    return std::chrono::duration<double, std::milli>(time).count();
}

/// One call of zlib for all of the project: what opening is compared with. The fastest of several.
double MeasureInflation(const Bytes& packed) {
    Bytes body;
    body.SetCount(64 * 1024 * 1024);
    auto best = std::chrono::steady_clock::duration::max();
    for (int i = 0; i < 10; ++i) {
        const auto start = std::chrono::steady_clock::now();
        // zlib takes the room in the buffer through this variable and puts the inflated length
        // into it, so it is set again for each call.
        uLongf size = body.GetCount();
        uncompress(body.GetData(), &size, packed.GetData(), packed.GetCount());
        best = std::min(best, std::chrono::steady_clock::now() - start);
    }
    return GetMilliseconds(best);
}

/// Opening takes at most so many times as long as to inflate the file. Counts how long closing takes, too,
/// and how much memory the project needs.
void OpenProject(benchmark::State& state) {
    const TemporaryFolder folder;
    const String name = String::FromUtf8(folder / "a.tvp");
    const auto objects = static_cast<uint32_t>(state.range(0));
    const auto heads = static_cast<uint32_t>(state.range(1));
    ProjectFileWriter::Save(name, GetFile(objects, heads, static_cast<uint32_t>(state.range(2))));
    // The yardstick comes from a file of the newest version even if an older one is opened,
    // because GetPacked knows only that layout.
    const double inflation =
        MeasureInflation(GetPacked(GetFile(objects, heads, ProjectStream::NewestVersion)));
    // The workers start after the inflation was measured and run while projects are opened.
    Core::Concurrency::StartWorkers();
    double opening = 1e9;
    double closing = 1e9;
    size_t memory = 0;
    for (auto _ : state) {
        ProjectError error;
        // This is the number of bytes that malloc has handed out. The difference is taken while
        // the project is still alive, so it has to come before the project is released.
        const size_t before = mallinfo2().uordblks;
        const auto start = std::chrono::steady_clock::now();
        std::unique_ptr<Project> project = ProjectFile::Open(name, error);
        const auto end = std::chrono::steady_clock::now();
        // Measuring the memory and closing the project stay out of the benchmark's own time.
        state.PauseTiming();
        if (!project)
            state.SkipWithError("not opened");
        memory = mallinfo2().uordblks - before;
        opening = std::min(opening, GetMilliseconds(end - start));
        const auto closingStart = std::chrono::steady_clock::now();
        project = nullptr;
        closing = std::min(closing, GetMilliseconds(std::chrono::steady_clock::now() - closingStart));
        state.ResumeTiming();
    }
    Core::Concurrency::StopWorkers();
    state.counters["by_inflation"] = opening / inflation;
    // Projects with heads may take 10 times as long as the inflation, others 3 times. Both numbers
    // are only reported; nothing here compares them.
    state.counters["by_inflation_allowed"] = heads ? 10 : 3;
    state.counters["closing_ms"] = closing;
    state.counters["memory"] = static_cast<double>(memory);
}
// Real time is used because work done by the workers doesn't show in the CPU time of the
// benchmark's own thread.
BENCHMARK(OpenProject)
    ->ArgNames({"objects", "heads", "version"})
    ->Args({9000, 0, 2024000024})
    ->Args({18000, 0, 2024000024})
    ->Args({9000, 0, 2024000003})
    ->Args({18000, 0, 2024000003})
    ->Args({0, 900, 2024000024})
    ->Args({0, 1800, 2024000024})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

} // namespace
} // namespace Model::Base
