#include "Communication/Providers/CITP/CITP.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Log.h"
#include "Core/Networking/IPv4Address.h"
#include "Core/Networking/Network.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Platform/Clock.h"
#include "Platform/Machine.h"
#include "Platform/Threads.h"

namespace Communication::Providers {

using namespace CITPProtocol;

using Base::VCPDevice;
using Core::CriticalSectionGuard;
using Core::GetPhrase;
using Core::Networking::Network;
using Core::Networking::TCPSocket;
using Core::Networking::UDPSocket;
using Core::Types::Format;

namespace {

constexpr char32_t GroupKey[] = U"MulticastAddress";
constexpr char32_t VideoFormatKey[] = U"VideoFormat";

constexpr int32_t UsualGroup = static_cast<int32_t>(0xE00000B4);
constexpr int32_t StandardGroup = static_cast<int32_t>(0xEFE000B4);

const Core::Types::String VideoFormats[] = {U"120p RGB8", U"240p JPEG", U"360p JPEG",
                                            U"480p JPEG", U"720p JPEG", U"1080p JPEG"};

constexpr uint32_t LoopbackAddress = 0x7F000001;

constexpr int AnnouncementTimer = 101;
constexpr uint32_t AnnouncementPeriod = 1000; ///< ms
constexpr int NetworkTimer = 102;
constexpr uint32_t NetworkPeriod = 5000;

constexpr uint64_t TimeToAnswer = 100'000'000; ///< ns
/// A device that has sent more without a message is something else.
constexpr size_t MostNoise = 65536;

/// Stricter than for a console that is known already.
bool IsFromConsole(const Header& header) {
    return header.IsValid() && header.messageSize < 0x40000 && header.partCount == 1 && header.part == 0;
}

void Log(const String& operation, const String& text) {
    Core::Log(Core::LogLevel::Information, Format(U"Communication::Providers::CITP::{0}()", operation), text);
}

} // namespace

CITP::CITP(Base::CommunicationManager& manager, uint16_t port)
    : NetworkProvider(manager, U"CITP"),
      interfaceSetting_(GetPhrase(U"Communication", U"Interface"), 0, this),
      groupSetting_(GetPhrase(U"Communication", U"MulticastIPAddress"), UsualGroup, this),
      videoFormat_(GetPhrase(U"Communication", U"CITPVideoFormat"), 2, this), port_(port) {
    PopulateInterfacesProperty(interfaceSetting_);
    groupSetting_.AddAlternative(GetPhrase(U"Communication", U"CITPMulticastAddressLegacyRecommended"),
                                 UsualGroup);
    groupSetting_.AddAlternative(GetPhrase(U"Communication", U"CITPMulticastAddressStandard"), StandardGroup);
    for (int32_t i = 0; i < static_cast<int32_t>(std::size(VideoFormats)); ++i)
        videoFormat_.AddAlternative(VideoFormats[i], i);
}

void CITP::LoadSettings(const Core::Preferences& preferences) {
    LoadInterface(interfaceSetting_, preferences);
    groupSetting_.LoadFrom(preferences, GroupKey);
    videoFormat_.LoadFrom(preferences, VideoFormatKey);
    for (size_t number = 1; number < keys_.size(); ++number)
        preferences.ReadBinary(Format(U"Key{0}", number), keys_[number]);
}

/// The keys stay in the file as the user has put them there.
void CITP::SaveSettings(Core::Preferences& preferences) const {
    if (!areSettingsChanged_)
        return;
    SaveInterface(interfaceSetting_, preferences);
    groupSetting_.SaveTo(preferences, GroupKey);
    videoFormat_.SaveTo(preferences, VideoFormatKey);
}

std::vector<Core::Types::Property*> CITP::GetSettingsProperties() {
    return {&interfaceSetting_, &groupSetting_, &videoFormat_};
}

void CITP::CopySettings() {
    interfaceChoice_ = interfaceSetting_.GetValue();
    group_ = static_cast<uint32_t>(groupSetting_.GetValue());
}

bool CITP::Initialize() {
    if (!StartThread())
        return false;
    if (peerName_.IsNull())
        peerName_ = Format(U"Trelvan @ {0} ({1})", String::FromUtf8(Platform::GetComputerName()),
                           Core::Networking::FormatIPv4Address(ChooseInterface().address));
    UpdateNetwork(); // From now on consoles may connect.
    if (!isRunning_)
        Log(U"Initialize", U"Failed to initialize networking");
    eventManager_->AddTimer(this, AnnouncementTimer, AnnouncementPeriod);
    eventManager_->AddTimer(this, NetworkTimer, NetworkPeriod);
    const CriticalSectionGuard guard(GetManager().GetVCPDriver().lock);
    takesDevices_ = true;
    return true;
}

void CITP::Cleanup() {
    if (!eventManager_)
        return;
    eventManager_->RemoveTimer(this, AnnouncementTimer);
    eventManager_->RemoveTimer(this, NetworkTimer);
    discovery_.Close();
    listener_.Close(); // Nobody connects any more.
    interface_ = {};
    {
        const CriticalSectionGuard guard(GetManager().GetVCPDriver().lock);
        takesDevices_ = false;
        std::vector<std::unique_ptr<CITPSession>> sessions;
        {
            const CriticalSectionGuard sessionsGuard(lock_);
            sessions.swap(sessions_);
        }
        for (const std::unique_ptr<CITPSession>& session : sessions)
            session->End();
    }
    StopThread();
}

bool CITP::IsReceiving() const {
    const CriticalSectionGuard guard(lock_);
    return !sessions_.empty();
}

/// The system is never asked to choose: it can't where no route leads anywhere, as in many show networks.
Base::Provider::Interface CITP::ChooseInterface() const {
    const Interface selected = FindSelectedInterface(interfaceChoice_);
    if (selected.index != 0)
        return selected;
    for (const Network::HostInterface& interface : Network::GetHostInterfaces()) {
        if (interface.address == LoopbackAddress)
            return {interface.index, interface.displayText, interface.address};
    }
    return {};
}

void CITP::UpdateNetwork() {
    const Interface interface = ChooseInterface();
    if (isRunning_ && interface == interface_)
        return;
    if (isRunning_)
        discovery_.LeaveMulticastGroup(group_, interface_.index);
    interface_ = interface;
    isRunning_ = interface.index != 0 && (listener_.IsOpen() || listener_.Listen(*eventManager_, this, 0)) &&
                 (discovery_.IsOpen() || discovery_.Open(*eventManager_, this, port_)) &&
                 discovery_.SetMulticastInterface(interface.index, interface.address) &&
                 discovery_.JoinMulticastGroup(group_, interface.index);
}

void CITP::OnTimer(int id) {
    if (id == NetworkTimer)
        UpdateNetwork();
    else if (isRunning_)
        Announce();
}

void CITP::Announce() {
    const Core::IO::Buffer message =
        Encode(PINF_PeerLocation{listener_.GetLocalPort(), U"Visualizer", peerName_, U"Running"});
    if (message.GetLength() > 0)
        discovery_.Send(group_, port_, message.GetData(), message.GetLength());
}

void CITP::OnDatagram(UDPSocket&, uint32_t, uint16_t, const uint8_t*, uint32_t) {
    GetManager().GetFirewallMonitor().OnIncomingTraffic();
}

TCPSocket::Handler* CITP::OnAcceptConnection(TCPSocket&, TCPSocket& connection) {
    GetManager().GetFirewallMonitor().OnIncomingTraffic();
    const CriticalSectionGuard guard(lock_);
    return sessions_.size() < MostSessions ? &AddSession(connection.GetPeerAddress()) : nullptr;
}

template <typename Peer>
CITPSession& CITP::AddSession(Peer&& peer) {
    const CriticalSectionGuard guard(lock_);
    const String name = Format(U"CITP Session {0}", sessions_.size() + 1);
    return *sessions_.emplace_back(std::make_unique<CITPSession>(*this, name, peer));
}

void CITP::EndSession(const CITPSession& session) {
    std::unique_ptr<CITPSession> ending;
    {
        const CriticalSectionGuard guard(lock_);
        const auto found = std::ranges::find(sessions_, &session, &std::unique_ptr<CITPSession>::get);
        if (found == sessions_.end())
            return;
        ending = std::move(*found);
        sessions_.erase(found);
    }
    ending->End();
}

void CITP::HandleUniverseChanged(Base::Universe& universe, uint8_t flags) {
    const CITPSource source = CITPSource::Find(universe);
    if (source.protocol == CITPSource::Protocol::None)
        return;
    const CriticalSectionGuard guard(lock_);
    for (const std::unique_ptr<CITPSession>& session : sessions_)
        session->GetUniverses().Follow(universe, source, flags);
}

void CITP::HandleVCPDeviceDetected(VCPDevice& device) {
    if (!takesDevices_)
        return;
    device.AddHandler(*this);
    Log(U"HandleVCPDeviceDetected",
        Format(U"Sending CITP/PINF/PNam message to VCP device {0} and awaiting response",
               device.GetNumber()));
    const Core::IO::Buffer greeting = Encode(PINF_PeerName{peerName_});
    device.Write({greeting.GetData(), greeting.GetLength()});
    Platform::SleepUntil(Platform::Nanoseconds() + TimeToAnswer);
}

/// Takes nothing out: the device may be another provider's.
void CITP::HandleDataRead(VCPDevice& device, std::vector<uint8_t>& received) {
    if (!takesDevices_) {
        device.RemoveHandler(*this);
        return;
    }
    if (device.HasOwner()) {
        Log(U"HandleDataRead",
            Format(U"VCP device {0} ownership taken already taken, abandoning device", device.GetNumber()));
        device.RemoveHandler(*this);
        return;
    }
    const size_t noise = FindHeader(received, IsFromConsole);
    if (received.size() - noise >= sizeof(Header)) {
        Log(U"HandleDataRead",
            Format(U"VCP device {0} transmitted valid data after {1} bytes - acquiring ownership",
                   device.GetNumber(), received.size()));
        device.RemoveHandler(*this);
        AddSession(device).HandleDataRead(device, received);
    } else if (noise > MostNoise) {
        Log(U"HandleDataRead", Format(U"VCP device {0} transmitted too much invalid data, abandoning device",
                                      device.GetNumber()));
        device.RemoveHandler(*this);
    }
}

void CITP::HandleReadError(VCPDevice& device) {
    Log(U"HandleReadError", Format(U"VCP device {0} read error occured.", device.GetNumber()));
    device.RemoveHandler(*this);
}

} // namespace Communication::Providers
