#include "Communication/Providers/NetworkProvider.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Networking/Network.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace Communication::Providers {

Base::Provider::Status NetworkProvider::GetStatus() const {
    if (!isMoving_ && !isRunning_)
        return Status::NotInitialized;
    return GetManager().GetFirewallMonitor().IsBlocked() ? Status::MaybeBlocked : Status::Working;
}

bool NetworkProvider::StartAgain() {
    const bool wasRunning = isRunning_;
    if (!ChooseNetwork() && wasRunning)
        return false;
    isStartingAgain_ = true;
    isMoving_ = wasRunning;
    Cleanup(); // It may be halfway there.
    static_cast<void>(Initialize());
    isMoving_ = false;
    isStartingAgain_ = false;
    return isRunning_ && !wasRunning;
}

/// An adapter that was unplugged and plugged in again has the same name, but another index.
bool NetworkProvider::FollowNetwork(int32_t choice, bool isHearing) {
    std::vector<Interface> networks = Core::Networking::Network::GetHostInterfaces();
    auto next = std::ranges::find(networks, choice, GetChoice);
    if (next == networks.end() && isHearing) {
        next = std::ranges::find(networks, network_.name, &Interface::name);
        if (next == networks.end())
            return false;
    }
    if (next == networks.end()) {
        std::erase_if(networks, std::mem_fn(&Interface::noMulticast));
        next = std::ranges::upper_bound(networks, network_.index, {}, &Interface::index);
        if (next == networks.end())
            next = networks.begin();
    }
    const Interface last = std::exchange(network_, next == networks.end() ? Interface() : *next);
    return network_.index != last.index;
}

bool NetworkProvider::StartThread() {
    if (!isStartingAgain_) {
        CopySettings();
        ChooseNetwork();
    }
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
