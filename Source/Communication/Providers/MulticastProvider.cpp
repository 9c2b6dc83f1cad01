#include "Communication/Providers/MulticastProvider.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Log.h"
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
    interface_.LoadFrom(preferences, U"MulticastInterface");
}

void MulticastProvider::SaveSettings(Core::Preferences& preferences) const {
    interface_.SaveTo(preferences, U"MulticastInterface");
}

bool MulticastProvider::Initialize() {
    if (!StartThread())
        return false;
    isRunning_ = socket_.Open(*eventManager_, this, GetPort()) &&
                 JoinGroups(FindSelectedInterface(interface_.GetValue()).index);
    if (!isRunning_) {
        socket_.Close();
        Core::Log(Core::LogLevel::Information,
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
    socket_.Close();
    DropSources();
    StopThread();
}

void MulticastProvider::OnDatagram(Core::Networking::UDPSocket&, uint32_t sender, uint16_t,
                                   const uint8_t* data, uint32_t length) {
    GetManager().GetFirewallMonitor().OnIncomingTraffic();
    HandlePacket(data, length, sender);
}

} // namespace Communication::Providers
