#pragma once

#include "Model/RealTime/MechanicalHandler.h"

namespace Model::RealTime {

/// Holds a handler from the first request that needs it to the end of the scope. All requests share one time.
class MechanicalHandlerLock {
public:
    MechanicalHandlerLock() = default;
    explicit MechanicalHandlerLock(const MechanicalHandler& handler) { Acquire(handler); }
    MechanicalHandlerLock(const MechanicalHandlerLock&) = delete;
    MechanicalHandlerLock& operator=(const MechanicalHandlerLock&) = delete;
    ~MechanicalHandlerLock() { Release(); }

    /// Does nothing when the lock holds a handler already.
    void Acquire(const MechanicalHandler& handler);
    void Release();

    /// Of the moment when the lock was taken.
    uint32_t GetTime() const { return time_; }

private:
    const MechanicalHandler* handler_ = nullptr;
    uint32_t time_ = 0;
};

} // namespace Model::RealTime
