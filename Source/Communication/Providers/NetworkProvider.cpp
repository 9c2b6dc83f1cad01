#include "Communication/Providers/NetworkProvider.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Networking/Network.h"

#include <algorithm>
#include <utility>

namespace Communication::Providers {

Base::Provider::Status NetworkProvider::GetStatus() const {
    if (!isRunning_)
        return Status::NotInitialized;
    return GetManager().GetFirewallMonitor().IsBlocked() ? Status::MaybeBlocked : Status::Working;
}

bool NetworkProvider::StartAgain() {
    const bool wasRunning = isRunning_;
    if (!ChooseNetwork() && wasRunning)
        return false;
    isStartingAgain_ = true;
    Cleanup(); // It may be halfway there.
    static_cast<void>(Initialize());
    isStartingAgain_ = false;
    return isRunning_ && !wasRunning;
}

/// Where the user hasn't chosen one that is connected, a link stays with the network over which it heard
/// something last. Only when the system's first one has come since then, a silent link tries the two in turn.
bool NetworkProvider::FollowNetwork(int32_t choice) {
    const bool hasHeard = hasHeard_.exchange(false);
    if (hasHeard) {
        lastHeardOver_ = network_;
        networksThen_.clear();
        for (const auto& interface : Core::Networking::Network::GetHostInterfaces())
            networksThen_.push_back(interface.index);
    }
    Interface next = FindSelectedInterface(choice);
    const bool isChosen = choice != 0 && next.choice == choice;
    if (lastHeardOver_ && !isChosen) {
        const Interface last =
            lastHeardOver_->index == 0 ? Interface() : FindSelectedInterface(lastHeardOver_->choice);
        const bool isNew = std::ranges::find(networksThen_, next.index) == networksThen_.end();
        if (hasHeard || !isNew || network_.index != last.index)
            next = last;
    }
    return std::exchange(network_, next).index != next.index;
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
    hasHeard_ = false; // What came last came over the network that is left.
}

void NetworkProvider::LogStart(Core::LogLevel level, const String& source, const String& message) const {
    if (!isStartingAgain_)
        Core::Log(level, source, message);
}

} // namespace Communication::Providers
