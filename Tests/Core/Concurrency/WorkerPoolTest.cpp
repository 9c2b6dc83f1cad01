/*
 * Tests the job queue and the parallel loops of the pool, with and without worker threads. A job
 * is posted with a counter, and waiting on that counter returns when its jobs have run or been
 * dropped. The pool is shared by the whole process, so the fixture stops it after each test. To
 * make the state of the queue predictable, some tests first block the workers with jobs that end
 * on command.
 */
#include "Core/Concurrency/WorkerPool.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <thread>
#include <vector>

using namespace Core::Concurrency;

namespace {

class WorkerPool : public testing::Test {
protected:
    // Also runs after a failed ASSERT, so no workers are left over for the next test. Stopping
    // must be harmless when none were started.
    void TearDown() override { StopWorkers(); }
};

/// Keeps every worker busy until it goes.
class BusyWorkers {
public:
    // Posts one blocking job per worker. A worker cannot leave its job before the end, so as many
    // begun jobs as workers means that each worker holds exactly one and the queue is empty again.
    BusyWorkers() {
        for (uint32_t i = 0; i < GetWorkerCount(); i++)
            PostJob(&pending_, [this] {
                begun_++;
                end_.wait(false);
            });
        while (begun_ < GetWorkerCount())
            std::this_thread::yield();
    }
    // The jobs use members of this object, so they have to be finished before it goes.
    ~BusyWorkers() {
        End();
        WaitForJobs(pending_);
    }
    // May be called early and again by the destructor. The flag is set before the notification, so
    // a job that starts to wait later returns at once.
    void End() {
        end_ = true;
        end_.notify_all();
    }

private:
    std::atomic<uint32_t> begun_ = 0;
    std::atomic<bool> end_ = false;
    uint32_t pending_ = 0;
};

} // namespace

TEST_F(WorkerPool, WithoutWorkersJobsRunAtOnce) {
    const std::thread::id self = std::this_thread::get_id();
    std::thread::id ran;
    uint32_t pending = 0;
    // The checks follow without a wait: the job must have run on this thread, and been counted
    // off, before PostJob returns.
    PostJob(&pending, [&] { ran = std::this_thread::get_id(); });
    EXPECT_EQ(ran, self);
    EXPECT_EQ(pending, 0u);
    WaitForJobs(pending);

    // A plain integer will do, because without workers the loop stays on this thread. The indices
    // 0 to 99 add up to 4950.
    uint32_t sum = 0;
    ParallelFor(100, [&](uint32_t index) { sum += index; });
    EXPECT_EQ(sum, 4950u);
}

TEST_F(WorkerPool, EachIndexRunsOnce) {
    StartWorkers(4);
    EXPECT_EQ(GetWorkerCount(), 4u);
    for (const uint32_t count : {0u, 1u, 2u, 1000u}) {
        // The widths include 0, and 100 exceeds both the four workers and the smaller counts.
        for (const uint32_t width : {0u, 1u, 3u, 100u}) {
            std::vector<std::atomic<int>> calls(count);
            ParallelFor(
                count, [&](uint32_t index) { calls[index]++; }, width);
            for (const std::atomic<int>& each : calls)
                EXPECT_EQ(each, 1);
        }
    }
}

TEST_F(WorkerPool, NestedLoopsFinish) {
    const char* const wanted = std::getenv("ROUNDS"); // For long runs by hand.
    const int rounds = wanted ? std::atoi(wanted) : 200;
    for (const uint32_t workers : {1u, 2u, 24u}) {
        StartWorkers(workers);
        for (int round = 0; round < rounds; round++) {
            std::atomic<uint32_t> calls = 0;
            // Each of the 5 outer indices runs an inner loop of 7, so 35 calls are due. Outer
            // loops occupy threads while they wait for inner ones, which would hang if waiting
            // needed a free worker.
            const auto countSeven = [&](uint32_t) {
                ParallelFor(
                    7, [&](uint32_t) { calls++; }, 3);
            };
            // The width runs from 2 to 6, thus below and above the count of 5.
            ParallelFor(5, countSeven, 2 + round % 5);
            ASSERT_EQ(calls, 35u);
        }
        StopWorkers();
    }
}

TEST_F(WorkerPool, AJobMayWaitForItsOwnJobs) {
    StartWorkers(1);
    uint32_t outer = 0;
    bool ran = false;
    // The outer job may hold the only worker while it waits, so waiting has to get the inner job
    // done rather than just sleep. Its counter lives on the stack of the job, which is another
    // reason to wait.
    PostJob(&outer, [&] {
        uint32_t inner = 0;
        PostJob(&inner, [&] { ran = true; });
        WaitForJobs(inner);
    });
    WaitForJobs(outer);
    EXPECT_TRUE(ran);
}

TEST_F(WorkerPool, APosterWaitsForRoom) {
    StartWorkers(2);
    std::atomic<int> posted = 0;
    std::atomic<int> ran = 0;
    uint32_t pending = 0;
    std::thread poster;
    {
        const BusyWorkers busy;
        poster = std::thread([&] {
            for (; posted < 100; posted++)
                PostJob(&pending, [&] { ran++; });
        });
        // The count goes up after PostJob returns. With both workers busy 48 jobs fit into the
        // queue, and the 49th call blocks; the pause gives a wrong 49th time to show up.
        while (posted < 48)
            std::this_thread::yield();
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        EXPECT_EQ(posted, 48);
    }
    // The end of the block above has freed the workers, which make room for the remaining 52 jobs.
    // Joining comes first, so that nothing is posted after the wait.
    poster.join();
    WaitForJobs(pending);
    EXPECT_EQ(ran, 100);
}

TEST_F(WorkerPool, StoppingDropsQueuedJobs) {
    StartWorkers(2);
    uint32_t pending = 0;
    int ran = 0;
    std::thread stopper;
    {
        BusyWorkers busy;
        for (int i = 0; i < 48; i++)
            PostJob(&pending, [&] { ran++; });
        // Stopping has to wait for the blocked jobs, so it needs a thread of its own while this
        // one releases them.
        stopper = std::thread(StopWorkers);
        // The worker count falls to 0 while the jobs are still blocked. Releasing them earlier
        // would let the workers go on to queued jobs before they learn of the stop.
        while (GetWorkerCount() > 0)
            std::this_thread::yield();
        busy.End();
        stopper.join();
    }
    // Returns only if dropped jobs are counted off as well. The same counter then serves the
    // restarted pool.
    WaitForJobs(pending);
    EXPECT_EQ(ran, 0);

    StartWorkers(1);
    PostJob(&pending, [&] { ran++; });
    WaitForJobs(pending);
    EXPECT_EQ(ran, 1);
}
