/*
 * Compares the processor counts with the affinity mask that the system reports, first for the
 * test's thread and then for one that is limited to a single processor.
 */
#include "Platform/Threads.h"

#include <gtest/gtest.h>

#include <thread>

#include <sched.h>

using namespace Platform;

TEST(Threads, CountsTheProcessorsThatItMayUse) {
    cpu_set_t allowed;
    ASSERT_EQ(sched_getaffinity(0, sizeof allowed, &allowed), 0);
    EXPECT_EQ(LogicalProcessorCount(), static_cast<uint32_t>(CPU_COUNT(&allowed)));
    EXPECT_GE(PhysicalCoreCount(), 1u);
    EXPECT_LE(PhysicalCoreCount(), LogicalProcessorCount());

    std::thread([] { // The limit is the thread's own.
        cpu_set_t one;
        CPU_ZERO(&one);
        // The processor that the thread runs on right now is one that it may use, so the request
        // isn't refused for that.
        CPU_SET(sched_getcpu(), &one);
        ASSERT_EQ(sched_setaffinity(0, sizeof one, &one), 0);
        EXPECT_EQ(LogicalProcessorCount(), 1u);
        EXPECT_EQ(PhysicalCoreCount(), 1u);
    })
        .join();
}
