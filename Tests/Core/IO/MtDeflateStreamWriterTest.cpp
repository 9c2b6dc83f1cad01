/*
 * Checks that MtDeflateStreamWriter, which packs chunks of data on the worker pool, writes one
 * valid zlib stream whatever the number of workers. Pack starts the workers, feeds the writer, and
 * stops them once the writer is gone; the result is compared byte by byte or unpacked again. The
 * last test covers a sink that fails and a writer that is never finished.
 */
#include "Core/IO/MtDeflateStreamWriter.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/IO/InflateStreamReader.h"
#include "StreamFixtures.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::IO;

namespace {

constexpr size_t Chunk = 1024 * 1024;

std::string Pack(const std::string& data, uint32_t workers) {
    // With 0 no pool is started, and the writer has to get the work done without one.
    if (workers > 0)
        Concurrency::StartWorkers(workers);
    LimitedWriter sink(SIZE_MAX, 16'384);
    {
        MtDeflateStreamWriter writer(sink, 3);
        // Pieces of 700'000 bytes don't divide a chunk evenly, so writes run across the borders of
        // chunks.
        for (size_t at = 0; at < data.size(); at += 700'000)
            writer.Write(data.data() + at,
                         static_cast<uint32_t>(std::min<size_t>(700'000, data.size() - at)));
        // The position counts the bytes taken in, not the packed ones.
        EXPECT_EQ(writer.GetPosition(), data.size());
        writer.Finish();
        EXPECT_FALSE(writer.IsFailed());
    }
    Concurrency::StopWorkers();
    return sink.GetData();
}

} // namespace

TEST(MtDeflateStreamWriter, WritesTheSameStreamWithAnyNumberOfWorkers) {
    const std::string data = MakeData(12 * Chunk + 12'345); // More than there are chunks in work at once.
    const std::string packed = Pack(data, 0);
    EXPECT_LT(packed.size(), data.size() * 9 / 10);
    EXPECT_EQ(packed, Pack(data, 1));
    EXPECT_EQ(packed, Pack(data, 8));

    SmallReader source(packed, true, 16'384);
    InflateStreamReader reader(source);
    EXPECT_TRUE(ReadAll(reader) == data);
    EXPECT_FALSE(reader.IsFailed()); // The checksum at the end fits, too.
}

TEST(MtDeflateStreamWriter, HandlesTheBordersOfChunks) {
    // An empty stream still has the two header bytes, an empty last block (3, 0) and the checksum
    // of no data, which is 1 with its highest byte first.
    EXPECT_EQ(Pack("", 2), Bytes("\x78\x9C\3\0\0\0\0\1"));
    for (const size_t size : {Chunk - 1, Chunk, Chunk + 1, 2 * Chunk}) {
        const std::string data = MakeData(size);
        SmallReader source(Pack(data, 2), true, 16'384);
        InflateStreamReader reader(source);
        EXPECT_TRUE(ReadAll(reader) == data) << size;
        EXPECT_FALSE(reader.IsFailed()) << size;
    }
}

TEST(MtDeflateStreamWriter, FailsWithItsSink) {
    Concurrency::StartWorkers(4);
    const std::string data = MakeData(10 * Chunk);
    for (const size_t limit : {size_t{0}, Chunk}) {
        LimitedWriter sink(limit, 1);
        MtDeflateStreamWriter writer(sink, 3);
        writer.Write(data.data(), static_cast<uint32_t>(data.size()));
        writer.Finish();
        EXPECT_TRUE(writer.IsFailed());
        EXPECT_LE(sink.GetData().size(), limit);
    }
    LimitedWriter sink;
    {
        MtDeflateStreamWriter abandoned(sink, 3);
        // There is no Finish here. The inner scope destroys the writer while chunks may still be
        // in work, and before the sink and the workers go.
        abandoned.Write(data.data(), static_cast<uint32_t>(data.size()));
    }
    Concurrency::StopWorkers();
}
