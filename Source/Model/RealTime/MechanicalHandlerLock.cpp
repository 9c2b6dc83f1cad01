/*
 * Takes a handler's lock for a scope, remembering one time for its requests.
 */
#include "Model/RealTime/MechanicalHandlerLock.h"

namespace Model::RealTime {

void MechanicalHandlerLock::Acquire(const MechanicalHandler& handler) {
    if (handler_)
        return;
    handler.StartIfDue();
    handler_ = &handler;
    time_ = handler.GetCurrentTime();
    handler.lock_.lock();
}

void MechanicalHandlerLock::Release() {
    // Clearing the pointer here keeps a second release from unlocking twice.
    if (const MechanicalHandler* const handler = std::exchange(handler_, nullptr))
        handler->lock_.unlock();
}

} // namespace Model::RealTime
