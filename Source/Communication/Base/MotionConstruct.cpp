/*
 * Enters a moving thing in its manager's list, passes its transformations on to its handlers, and
 * cuts them off when it goes. List changes are told to the manager's handlers afterwards.
 */
#include "Communication/Base/MotionConstruct.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/Provider.h"

#include <cstring>

namespace Communication::Base {

using Core::CriticalSectionGuard;

void MotionConstruct::Register() {
    CommunicationManager& manager = provider_.GetManager();
    manager.motionConstructs_.Add(*this);
    manager.Tell(&CommunicationManagerHandler::HandleMotionConstructsChanged);
}

void MotionConstruct::Unregister() {
    CommunicationManager& manager = provider_.GetManager();
    {
        // The list's lock is taken before the construct's own; keep this order, or two threads may
        // block each other.
        const CriticalSectionGuard registryGuard(manager.motionConstructs_.lock);
        const CriticalSectionGuard guard(lock_);
        for (MotionConstructHandler* const handler : handlers_)
            handler->HandleMotionConstructGone();
        handlers_.Clear();
        manager.motionConstructs_.Remove(*this);
    }
    manager.Tell(&CommunicationManagerHandler::HandleMotionConstructsChanged);
}

void MotionConstruct::SetTransformation(const Matrix4f& transformation) {
    const CriticalSectionGuard guard(lock_);
    // Compares bits, not numbers: 0 and -0 differ, while the same NaN again is no change. The
    // first transformation always gets through, as there is none to compare with.
    if (transformation_ && std::memcmp(&transformation, &*transformation_, sizeof transformation) == 0)
        return;
    transformation_ = transformation;
    for (MotionConstructHandler* const handler : handlers_)
        handler->HandleTransformationChanged(transformation, isAbsolute_);
}

} // namespace Communication::Base
