/*
 * Holds the thread and the status that network links share, and chooses the interfaces they listen
 * on. `StartAgain` runs the heir's `Cleanup` and `Initialize` with a flag set; under it,
 * `StartThread` leaves the copied settings alone and `LogStart` is silent.
 */
#include "Communication/Providers/NetworkProvider.h"

#include "Communication/Base/CommunicationManager.h"

#include <algorithm>

namespace Communication::Providers {

using Core::Networking::Network;

Base::Provider::Status NetworkProvider::GetStatus() const {
    if (!isRunning_)
        return Status::NotInitialized;
    return GetManager().GetFirewallMonitor().IsBlocked() ? Status::MaybeBlocked : Status::Working;
}

bool NetworkProvider::StartAgain() {
    if (isRunning_)
        return false;
    isStartingAgain_ = true;
    Cleanup(); // It may be halfway there.
    static_cast<void>(Initialize());
    isStartingAgain_ = false;
    return isRunning_;
}

std::vector<Base::Provider::Interface> NetworkProvider::GetNetworks(int32_t choice) {
    std::vector<Interface> networks = Network::GetHostInterfaces();
    // The user's choice is taken as it is, even when it is loopback or marked as having no
    // multicast.
    const auto chosen = std::ranges::find(networks, choice, GetChoice);
    if (chosen != networks.end())
        return {*chosen};
    const auto isLoopback = [](const Interface& each) { return each.index == Network::LoopbackIndex; };
    // Loopback is spared here whatever its mark, and goes below if another is left: with two
    // usable others, those two remain; alone, it stays.
    std::erase_if(networks, [&](const Interface& each) { return each.noMulticast && !isLoopback(each); });
    if (networks.size() > 1)
        std::erase_if(networks, isLoopback);
    return networks;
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
