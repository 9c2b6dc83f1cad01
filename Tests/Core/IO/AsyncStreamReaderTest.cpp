/*
 * Runs known data through an AsyncStreamReader, which reads its source on a thread of its own, and
 * compares what comes out. Each reader is declared after its source and so is destroyed first,
 * while the source that its thread may be reading still exists.
 */
#include "Core/IO/AsyncStreamReader.h"

#include "StreamFixtures.h"

#include <gtest/gtest.h>

#include <pthread.h>

using namespace Core::IO;

TEST(AsyncStreamReader, DeliversWhatTheSourceHas) {
    for (const size_t size : {0, 1, 262'144, 262'145, 10'000'000}) { // The last one goes round the ring.
        const std::string data = MakeData(size);
        for (const uint32_t step : {1'000u, 1'000'000u}) {
            SmallReader source(data, true, 16'384);
            AsyncStreamReader reader(source);
            // EXPECT_TRUE around the comparison keeps a mismatch from printing megabytes.
            EXPECT_TRUE(ReadAll(reader, step) == data) << size;
            EXPECT_EQ(reader.GetRemaining(), 0);
            EXPECT_FALSE(reader.IsFailed());
            // Reaching the end is no failure. Reading past it is one, and gives 0.
            EXPECT_EQ(reader.Read<uint8_t>(), 0);
            EXPECT_TRUE(reader.IsFailed());
        }
    }
}

TEST(AsyncStreamReader, EndsWhereItsSourceFails) {
    const std::string data = MakeData(1'000'000);
    SmallReader source(data, true, 16'384);
    source.FailAfter(300'000);
    AsyncStreamReader reader(source);
    // The 37'856 bytes between 262'144 and the failure at 300'000 are not delivered.
    EXPECT_TRUE(ReadAll(reader) == data.substr(0, 262'144));
    EXPECT_TRUE(reader.IsFailed());
}

TEST(AsyncStreamReader, CanBeLeftAtAnyTime) {
    const std::string data = MakeData(5'000'000);
    for (const uint32_t size : {0u, 10u, 1'000'000u}) {
        SmallReader source(data, true, 16'384);
        AsyncStreamReader reader(source);
        // Nothing is compared here: the test passes if the destructor returns while the source
        // still has data.
        reader.Read(nullptr, size);
    }
}

TEST(AsyncStreamReader, FailsWithoutAThread) {
    pthread_attr_t usual, impossible;
    pthread_getattr_default_np(&usual);
    pthread_attr_init(&impossible);
    // A default stack of 64 TiB makes the start of a thread fail. The usual default comes back
    // before the checks, so that later tests get their threads.
    pthread_attr_setstacksize(&impossible, size_t{1} << 46);
    pthread_setattr_default_np(&impossible);
    SmallReader source("data");
    AsyncStreamReader reader(source);
    pthread_setattr_default_np(&usual);
    EXPECT_EQ(ReadAll(reader), "");
    EXPECT_TRUE(reader.IsFailed());
}
