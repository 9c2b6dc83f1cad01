/*
 * Measures packing with one thread against packing with workers, and unpacking with and without an
 * AsyncStreamReader that reads ahead. All of them share the same 64 MB, made once by GetData. For
 * unpacking, a first run without extra work finds out how long the consumer has to be busy with
 * each piece; the measured runs then use that time.
 */
#include "Core/Concurrency/WorkerPool.h"
#include "Core/IO/AsyncStreamReader.h"
#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/IO/MtDeflateStreamWriter.h"
#include "Platform/Clock.h"
#include "StreamFixtures.h"

#include <benchmark/benchmark.h>

using namespace Core;
using namespace Core::IO;

namespace {

const std::string& GetData() {
    static const std::string data = MakeData(64'000'000);
    return data;
}

template <typename Writer>
void Pack(Buffer& packed) {
    MemoryStreamWriter sink(packed);
    Writer writer(sink, 3);
    writer.Write(GetData().data(), static_cast<uint32_t>(GetData().size()));
    writer.Finish();
}

template <typename Writer>
void Packing(benchmark::State& state) {
    // Makes the data now, as the first call would otherwise fall into the measured loop.
    GetData();
    Concurrency::StartWorkers();
    for (auto _ : state) {
        Buffer packed;
        Pack<Writer>(packed);
    }
    Concurrency::StopWorkers();
    // Counts the bytes before packing, so the rates of the two writers can be compared directly.
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * GetData().size()));
}

/// Reads everything in pieces and works on each for so many nanoseconds. Returns the time it took.
uint64_t Consume(StreamReader& reader, uint64_t work) {
    const uint64_t begin = Platform::Nanoseconds();
    char piece[64 * 1024];
    while (reader.ReadSome(piece, sizeof(piece)) > 0) {
        const uint64_t start = Platform::Nanoseconds();
        // Waits by spinning, because a sleep could last much longer than the few microseconds
        // wanted.
        while (Platform::Nanoseconds() < start + work)
            ;
    }
    return Platform::Nanoseconds() - begin;
}

/// A consumer that is as slow as the unpacking itself.
template <bool IsAhead>
void Unpacking(benchmark::State& state) {
    Buffer packed;
    Pack<DeflateStreamWriter>(packed);
    // Builds a new chain of readers for each run, since a stream can be consumed only once. Both
    // branches share the source and the unpacking; only the reader on top differs.
    const auto read = [&](bool isAhead, uint64_t work) {
        MemoryStreamReader source(packed.GetData(), packed.GetLength());
        InflateStreamReader unpacked(source);
        if (!isAhead)
            return Consume(unpacked, work);
        AsyncStreamReader ahead(unpacked);
        return Consume(ahead, work);
    };
    // 64'000'000 bytes are 976 whole pieces of 64 KiB, so an unpacking time of 97.6 ms would give
    // 100 microseconds of work per piece. Without reading ahead a run then takes about twice the
    // unpacking time; with it the two halves can overlap.
    const uint64_t work = read(false, 0) / (GetData().size() / (64 * 1024));
    for (auto _ : state)
        read(IsAhead, work);
}

} // namespace

// Real time is what counts: the CPU time of the calling thread would leave out what the other
// threads do.
BENCHMARK(Packing<DeflateStreamWriter>)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Packing<MtDeflateStreamWriter>)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Unpacking<false>)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Unpacking<true>)->UseRealTime()->Unit(benchmark::kMillisecond);
