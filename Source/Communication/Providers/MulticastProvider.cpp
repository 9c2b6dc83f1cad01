#include "Communication/Providers/MulticastProvider.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

MulticastProvider::MulticastProvider(Base::CommunicationManager& manager, String name,
                                     std::vector<Timer> timers)
    : NetworkProvider(manager, std::move(name)),
      interface_(Core::GetPhrase(U"Communication", U"Interface"), 0), timers_(std::move(timers)) {
    PopulateInterfacesProperty(interface_);
}

void MulticastProvider::LoadSettings(const Core::Preferences& preferences) {
    LoadInterface(interface_, preferences);
}

void MulticastProvider::SaveSettings(Core::Preferences& preferences) const {
    SaveInterface(interface_, preferences);
}

std::vector<Core::Types::Property*> MulticastProvider::GetSettingsProperties() {
    PopulateInterfacesProperty(interface_);
    return {&interface_};
}

bool MulticastProvider::Initialize() {
    if (!StartThread())
        return false;
    interfaceIndex_ = network_.index;
    mayListen_ = true;
    isRunning_ = ListenToGroups();
    if (!isRunning_) {
        CloseSockets();
        LogStart(Core::LogLevel::Information,
                 Core::Types::Format(U"Communication::Providers::{0}::Initialize()", GetName()),
                 U"Failed to initialize networking");
    }
    for (const Timer& timer : timers_)
        eventManager_->AddTimer(this, timer.id, timer.period);
    return true;
}

void MulticastProvider::Cleanup() {
    if (!eventManager_)
        return;
    for (const Timer& timer : timers_)
        eventManager_->RemoveTimer(this, timer.id);
    CloseSockets();
    DropSources();
    StopThread();
}

/// A socket that leaves unicasts to others has the group's address as its own.
bool MulticastProvider::Listen(uint32_t group, uint16_t port, Unicasts unicasts) {
    std::list<Core::Networking::UDPSocket> socket(1);
    if (!socket.front().Open(*eventManager_, this, port, unicasts == Unicasts::Taken ? 0 : group) ||
        !socket.front().JoinMulticastGroup(group, interfaceIndex_))
        return false;
    const std::lock_guard lock(socketsMutex_);
    if (!mayListen_)
        return false;
    sockets_.splice(sockets_.end(), socket);
    return true;
}

/// The lock is given back first: closing waits for handlers that may want it.
void MulticastProvider::CloseSockets() {
    std::list<Core::Networking::UDPSocket> sockets;
    {
        const std::lock_guard lock(socketsMutex_);
        mayListen_ = false;
        sockets.swap(sockets_);
    }
}

void MulticastProvider::OnDatagram(Core::Networking::UDPSocket&, uint32_t sender, uint16_t,
                                   const uint8_t* data, uint32_t length) {
    GetManager().GetFirewallMonitor().OnIncomingTraffic();
    HandlePacket(data, length, sender);
}

} // namespace Communication::Providers
