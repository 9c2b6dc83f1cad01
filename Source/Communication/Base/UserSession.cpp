#include "Communication/Base/UserSession.h"

namespace Communication::Base {

bool UserSession::SetHandler(UserSessionHandler* handler, const String& showName) {
    {
        const Core::CriticalSectionGuard guard(lock_);
        if (handler && (handler_ || isOver_))
            return false;
        handler_ = handler;
    }
    SendShowState(handler, handler ? showName : String());
    return true;
}

void UserSession::DismissHandler() {
    const Core::CriticalSectionGuard guard(lock_);
    isOver_ = true;
    if (handler_)
        handler_->HandleSessionGone(*this);
    handler_ = nullptr;
}

} // namespace Communication::Base
