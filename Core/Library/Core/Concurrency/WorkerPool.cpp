/*
 * Runs jobs on threads that take from one bounded queue, with a single mutex for the shared state.
 * PostJob queues a job and counts it in the caller's counter, or runs it at once when QueueJob
 * declines; FinishJob lowers the counter after the job has gone, and WaitForJobs runs queued jobs
 * of its counter until that reaches 0. ParallelFor builds on both. StopWorkers empties the queue
 * through FinishJob too, so that waiters are released.
 */
#include "Core/Concurrency/WorkerPool.h"

#include "Core/Thread.h"
#include "Platform/Threads.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace Core::Concurrency {

namespace {

constexpr uint32_t MostWorkers = 24;

struct QueuedJob {
    uint32_t* pending = nullptr;
    Job job;
};

/// A ring of fixed size, oldest first.
class JobQueue {
public:
    bool IsEmpty() const { return count_ == 0; }
    bool IsFull() const { return count_ == ring_.size(); }
    uint32_t GetCount() const { return count_; }

    void Add(QueuedJob job) { At(count_++) = std::move(job); }

    /// The jobs before it move up.
    QueuedJob Take(uint32_t index) {
        // Taking job 2 of A B C D moves B to place 2 and A to place 1; the head then steps over
        // the free place 0, and D stays where it is.
        QueuedJob job = std::move(At(index));
        for (; index > 0; index--)
            At(index) = std::move(At(index - 1));
        first_ = (first_ + 1) % ring_.size();
        count_--;
        return job;
    }

    /// The oldest job that names the counter, or the count when there is none.
    uint32_t Find(const uint32_t* pending) {
        uint32_t index = 0;
        while (index < count_ && At(index).pending != pending)
            index++;
        return index;
    }

private:
    QueuedJob& At(uint32_t index) { return ring_[(first_ + index) % ring_.size()]; }

    std::array<QueuedJob, 48> ring_;
    uint32_t first_ = 0;
    uint32_t count_ = 0;
};

class WorkerThread : public Thread {
public:
    WorkerThread() : Thread(U"Concurrency Worker Thread") {}
    ~WorkerThread() override { Join(); }

protected:
    void Run() override;
};

/// The mutex guards everything here and every pending counter.
struct Pool {
    std::mutex mutex;
    std::condition_variable work;     ///< A job was queued, or the workers stop.
    std::condition_variable progress; ///< The queue is no longer full, or a counter has reached 0.
    std::vector<std::unique_ptr<WorkerThread>> workers;
    JobQueue queue;
    bool stopping = false;
};

/// Never destroyed: workers may still wait here while the process ends.
Pool& GetPool() {
    static Pool& pool = *new Pool;
    return pool;
}

thread_local bool isWorker = false;

QueuedJob TakeJob(Pool& pool, uint32_t index) {
    if (pool.queue.IsFull())
        pool.progress.notify_all();
    return pool.queue.Take(index);
}

/// Gives the lock back while the job runs and goes.
void FinishJob(Pool& pool, std::unique_lock<std::mutex>& lock, QueuedJob queued, bool run) {
    lock.unlock();
    if (run)
        queued.job();
    // The job goes before its counter falls, as it may refer to things that the waiter destroys
    // once it returns, and without the lock, as its destructor may post jobs.
    queued.job = nullptr;
    lock.lock();
    if (queued.pending && --*queued.pending == 0)
        pool.progress.notify_all();
}

void WorkerThread::Run() {
    isWorker = true;
    Pool& pool = GetPool();
    std::unique_lock lock(pool.mutex);
    for (;;) {
        pool.work.wait(lock, [&] { return pool.stopping || !pool.queue.IsEmpty(); });
        if (pool.stopping)
            return;
        FinishJob(pool, lock, TakeJob(pool, 0), true);
    }
}

/// False when the caller has to run the job itself.
bool QueueJob(uint32_t* pending, Job& job) {
    Pool& pool = GetPool();
    std::unique_lock lock(pool.mutex);
    // With 4 workers, a worker queues its job while at most 3 wait, and runs it itself from 4 on.
    if (isWorker && pool.queue.GetCount() >= pool.workers.size())
        return false;
    pool.progress.wait(lock, [&] { return !pool.queue.IsFull() || pool.workers.empty(); });
    if (pool.workers.empty())
        return false;
    if (pending)
        ++*pending;
    pool.queue.Add({pending, std::move(job)});
    pool.work.notify_one();
    return true;
}

} // namespace

void StartWorkers(uint32_t count) {
    Pool& pool = GetPool();
    const std::lock_guard lock(pool.mutex);
    if (count == 0)
        count = std::min(Platform::LogicalProcessorCount(), MostWorkers);
    while (pool.workers.size() < count) {
        auto worker = std::make_unique<WorkerThread>();
        if (!worker->Start())
            return;
        pool.workers.push_back(std::move(worker));
    }
}

void StopWorkers() {
    Pool& pool = GetPool();
    std::unique_lock lock(pool.mutex);
    // With the list empty, QueueJob declines from here on, so posters that wait for room wake and
    // run their jobs themselves.
    auto workers = std::exchange(pool.workers, {});
    pool.stopping = true;
    pool.work.notify_all();
    pool.progress.notify_all();
    while (!pool.queue.IsEmpty())
        FinishJob(pool, lock, TakeJob(pool, 0), false);
    // The workers need the mutex to see `stopping` and leave, so joining them with the lock held
    // would never end.
    lock.unlock();
    workers.clear();
    lock.lock();
    pool.stopping = false;
}

uint32_t GetWorkerCount() {
    Pool& pool = GetPool();
    const std::lock_guard lock(pool.mutex);
    return static_cast<uint32_t>(pool.workers.size());
}

uint32_t GetPhysicalCoreCount() {
    static const uint32_t count = Platform::PhysicalCoreCount();
    return count;
}

void PostJob(uint32_t* pending, Job job) {
    if (!QueueJob(pending, job))
        job();
}

void WaitForJobs(uint32_t& pending) {
    Pool& pool = GetPool();
    std::unique_lock lock(pool.mutex);
    while (pending > 0) {
        // A thread sleeps here only when its remaining jobs are already running elsewhere.
        const uint32_t index = pool.queue.Find(&pending);
        if (index < pool.queue.GetCount())
            FinishJob(pool, lock, TakeJob(pool, index), true);
        else
            pool.progress.wait(lock);
    }
}

void ParallelFor(uint32_t count, const std::function<void(uint32_t)>& function, uint32_t width) {
    // Each thread draws one index too many before it ends; 64 bits keep that from wrapping to 0
    // when `count` is close to the limit of 32.
    std::atomic<uint64_t> next = 0;
    const auto runRange = [&] {
        for (uint64_t index = next++; index < count; index = next++)
            function(static_cast<uint32_t>(index));
    };
    const uint32_t threads = std::min(width > 0 ? width : GetPhysicalCoreCount(), count);
    uint32_t pending = 0;
    for (uint32_t helper = 1; helper < threads; helper++)
        PostJob(&pending, std::ref(runRange));
    runRange();
    WaitForJobs(pending);
}

} // namespace Core::Concurrency
