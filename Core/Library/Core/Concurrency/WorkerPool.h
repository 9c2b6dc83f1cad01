#pragma once

#include <cstdint>
#include <functional>

/// One pool of worker threads for the whole process. Without workers (before the start and after the stop)
/// every job runs at once on the thread that posts it.
namespace Core::Concurrency {

using Job = std::function<void()>;

/// Starts this many workers; 0 stands for one for each processor, 24 at most.
void StartWorkers(uint32_t count = 0);

/// Waits for the jobs at hand. Jobs still queued are dropped, and nobody waits for them any longer.
void StopWorkers();

uint32_t GetWorkerCount();

/// At least 1.
uint32_t GetPhysicalCoreCount();

/// Queues a job. It is counted in `pending` (may be null) until it has run; that counter belongs to the pool
/// as long as jobs name it, and only WaitForJobs may read it. Waits while the queue is full. A worker that
/// posts while the others are busy runs the job itself.
void PostJob(uint32_t* pending, Job job);

/// Returns when no job is left that names the counter. Those that no worker has begun run on this thread, so
/// a job may wait for jobs of its own.
void WaitForJobs(uint32_t& pending);

/// Calls function(index) once for each index below `count`, in any order, on this thread and on the pool, and
/// returns when all calls have. At most `width` threads take part; 0 stands for one for each physical core.
void ParallelFor(uint32_t count, const std::function<void(uint32_t index)>& function, uint32_t width = 0);

} // namespace Core::Concurrency
