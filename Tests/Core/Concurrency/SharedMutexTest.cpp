/*
 * Sets threads against one mutex to check that a writer is alone, that a thread holding the
 * exclusive lock can take it again, and that steady readers cannot keep a writer out. The results
 * are judged after the threads are joined.
 */
#include "Core/Concurrency/SharedMutex.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

using namespace Core::Concurrency;

TEST(SharedMutex, WritersAreAloneAndMayLockAgain) {
    SharedMutex mutex;
    // Deliberately not atomic: only the mutex guards it. Four writers, 2000 rounds and two
    // increments make 16,000.
    int value = 0;
    std::vector<std::thread> threads;
    std::atomic<int> oddReads = 0;
    for (int i = 0; i < 4; i++) {
        threads.emplace_back([&] {
            for (int round = 0; round < 2000; round++) {
                const ExclusiveGuard guard(mutex);
                value++;
                // A lock that is not recursive would block its own thread here. Between the two
                // increments the value is odd, which a reader sees only if it gets in beside a
                // writer.
                const ExclusiveGuard again(mutex);
                value++;
            }
        });
        threads.emplace_back([&] {
            for (int round = 0; round < 2000; round++) {
                const SharedGuard guard(mutex);
                oddReads += value % 2;
            }
        });
    }
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(value, 16'000);
    EXPECT_EQ(oddReads, 0);
}

TEST(SharedMutex, AWriterGetsThroughAStreamOfReaders) {
    SharedMutex mutex;
    std::atomic<bool> written = false;
    std::vector<std::thread> readers;
    // Eight readers of 2 ms each overlap, so the mutex is hardly ever without one. They stop only
    // once the writer has got in and set the flag.
    for (int i = 0; i < 8; i++) {
        readers.emplace_back([&] {
            while (!written) {
                const SharedGuard guard(mutex);
                std::this_thread::sleep_for(std::chrono::milliseconds(2));
            }
        });
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    mutex.LockExclusive();
    written = true;
    mutex.UnlockExclusive();
    for (std::thread& reader : readers)
        reader.join();
}
