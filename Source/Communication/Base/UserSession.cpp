#include "Communication/Base/UserSession.h"

namespace Communication::Base {

bool UserSession::SetHandler(UserSessionHandler* handler, const String& showName) {
    {
        const Core::CriticalSectionGuard guard(lock_);
        if (handler_ && handler)
            return false;
        handler_ = handler;
    }
    SendShowState(handler, handler ? showName : String());
    return true;
}

} // namespace Communication::Base
