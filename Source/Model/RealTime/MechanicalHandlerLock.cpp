#include "Model/RealTime/MechanicalHandlerLock.h"

namespace Model::RealTime {

void MechanicalHandlerLock::Acquire(const MechanicalHandler& handler) {
    if (handler_)
        return;
    handler_ = &handler;
    time_ = handler.GetCurrentTime();
    handler.lock_.Enter();
}

void MechanicalHandlerLock::Release() {
    if (const MechanicalHandler* const handler = std::exchange(handler_, nullptr))
        handler->lock_.Leave();
}

} // namespace Model::RealTime
