#pragma once

#include "Core/Types/String.h"

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>
#include <thread>

namespace Core {

/// A thread of the program. A subclass gives it something to run, and joins it before its own fields go.
class Thread {
public:
    explicit Thread(Types::String name) : name_(std::move(name)) {}
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;
    virtual ~Thread() { Join(); }

    /// Returns once the new thread has run `Initialise`, with its result; false when there is no thread.
    bool Start();

    /// Waits for the thread to end. Nothing when none runs. The main thread serves others meanwhile (see
    /// MainThread.h).
    void Join();

protected:
    /// On the new thread, before `Start` returns. With false the thread ends.
    virtual bool Initialise() { return true; }
    virtual void Run() = 0;

private:
    Types::String name_;
    std::thread thread_;
    std::mutex mutex_; ///< guards what follows
    std::condition_variable ended_;
    bool running_ = false;
};

/// Calls the function so many times a second, at once for the first time, until it returns false. Each call
/// begins one period after the one before; a late one is followed at once by the next, and lost ones are not
/// made up.
void RunAtFixedRate(uint32_t callsPerSecond, std::function<bool()> function);

} // namespace Core
