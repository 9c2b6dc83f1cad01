#include "Communication/Providers/NetworkProvider.h"

#include "Communication/Base/CommunicationManager.h"

namespace Communication::Providers {

Base::Provider::Status NetworkProvider::GetStatus() const {
    if (!isRunning_)
        return Status::NotInitialized;
    return GetManager().GetFirewallMonitor().IsBlocked() ? Status::MaybeBlocked : Status::Working;
}

bool NetworkProvider::StartThread() {
    eventManager_ = Core::EventManager::Create(GetName());
    return eventManager_ != nullptr;
}

void NetworkProvider::StopThread() {
    eventManager_ = nullptr;
    isRunning_ = false;
}

} // namespace Communication::Providers
