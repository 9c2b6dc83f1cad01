#include "Communication/Providers/NetworkProvider.h"

#include "Communication/Base/CommunicationManager.h"

namespace Communication::Providers {

Base::Provider::Status NetworkProvider::GetStatus() const {
    if (!isRunning_)
        return Status::NotInitialized;
    return GetManager().GetFirewallMonitor().IsBlocked() ? Status::MaybeBlocked : Status::Working;
}

bool NetworkProvider::StartAgain() {
    if (isRunning_ && !HasInterfaceCome())
        return false;
    isStartingAgain_ = true;
    Cleanup(); // It may be halfway there.
    static_cast<void>(Initialize());
    isStartingAgain_ = false;
    return isRunning_;
}

bool NetworkProvider::StartThread() {
    if (!isStartingAgain_)
        CopySettings();
    eventManager_ = Core::EventManager::Create(GetName());
    return eventManager_ != nullptr;
}

void NetworkProvider::StopThread() {
    eventManager_ = nullptr;
    isRunning_ = false;
}

void NetworkProvider::LogStart(Core::LogLevel level, const String& source, const String& message) const {
    if (!isStartingAgain_)
        Core::Log(level, source, message);
}

} // namespace Communication::Providers
