/*
 * Runs the life of a link that listens to multicast groups. `Initialize` starts the thread, lets
 * the heir open its groups through `Listen`, and adds the timers; `Cleanup` undoes this in an
 * order that leaves nothing running on what is gone. In between, datagrams go to `HandlePacket`
 * and timers to `HandleTimer`, except the one that tells the sockets about changed networks.
 */
#include "Communication/Providers/MulticastProvider.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

namespace {

constexpr int NetworkTimer = 1;

} // namespace

MulticastProvider::MulticastProvider(Base::CommunicationManager& manager, String name,
                                     std::vector<Timer> timers)
    : NetworkProvider(manager, std::move(name)),
      interface_(Core::GetPhrase(U"Communication", U"Interface"), 0), timers_(std::move(timers)) {
    // `OnTimer` keeps this id for itself, so the timers of heirs need others.
    timers_.push_back({NetworkTimer, NetworkPeriod});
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
    isRunning_ = ListenToGroups();
    if (!isRunning_) {
        // Some groups may have been opened before one failed.
        listeners_.clear();
        LogStart(Core::LogLevel::Information,
                 Core::Types::Format(U"Communication::Providers::{0}::Initialize()", GetName()),
                 U"Failed to initialize networking");
    }
    for (const Timer& timer : timers_)
        eventManager_->AddTimer(this, timer.id, timer.period);
    return true;
}

/// When the timers are gone, so is the last packet that found it running, and nobody listens to further
/// groups.
void MulticastProvider::Cleanup() {
    // There is nothing to undo after an earlier `Cleanup` or when the thread didn't start, so the
    // destructor can call it in any case.
    if (!eventManager_)
        return;
    isRunning_ = false;
    for (const Timer& timer : timers_)
        eventManager_->RemoveTimer(this, timer.id);
    // Sockets go before the sources, or a late packet could bring new ones. The thread that serves
    // both is stopped last.
    listeners_.clear();
    DropSources();
    StopThread();
}

/// A socket that leaves unicasts to others has the group's address as its own.
bool MulticastProvider::Listen(uint32_t group, uint16_t port, Unicasts unicasts) {
    // A list doesn't move its elements, so open sockets stay where they are when further groups
    // are added.
    Core::Networking::UDPSocket& socket = listeners_.emplace_back(group).socket;
    if (socket.Open(*eventManager_, this, port, unicasts == Unicasts::Taken ? 0 : group) &&
        socket.SetGroups({&group, 1}, GetNetworks(interfaceChoice_)))
        return true;
    listeners_.pop_back();
    return false;
}

void MulticastProvider::OnTimer(int id) {
    if (id != NetworkTimer)
        return HandleTimer(id);
    const std::vector<Interface> networks = GetNetworks(interfaceChoice_);
    for (Listener& listener : listeners_)
        listener.socket.SetGroups({&listener.group, 1}, networks);
}

void MulticastProvider::OnDatagram(Core::Networking::UDPSocket&, uint32_t sender, uint16_t,
                                   const uint8_t* data, uint32_t length) {
    // Comes before the content is looked at, so a packet that the heir rejects still shows that
    // traffic gets through.
    GetManager().GetFirewallMonitor().OnIncomingTraffic();
    HandlePacket(data, length, sender);
}

} // namespace Communication::Providers
