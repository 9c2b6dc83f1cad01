/*
 * Announces the program on the network, accepts consoles over TCP or a serial port, and connects
 * to media servers that announce themselves. Each of them gets a `CITPSession` in `sessions_`, to
 * which datagrams are passed on by sender. The listener works with `eventManager_`, the datagrams
 * and both timers with `mediaEventManager_`, and serial devices call in under the driver's lock.
 * `lock_` guards the list and is taken after the driver's lock. `Initialize` takes devices only
 * when all else is set up, and `Cleanup` stops what brings new sessions before it ends the old
 * ones.
 */
#include "Communication/Providers/CITP/CITP.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/CITP/QVEXMessages.h"
#include "Core/Clock.h"
#include "Core/Log.h"
#include "Core/Networking/IPv4Address.h"
#include "Core/Networking/Network.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Platform/Clock.h"
#include "Platform/Machine.h"
#include "Platform/Threads.h"

#include <set>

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

// Both are above the largest `int32_t`, so the setting holds them as negative numbers;
// `CopySettings` turns them back into the same bits.
constexpr int32_t UsualGroup = static_cast<int32_t>(0xE00000B4);
constexpr int32_t StandardGroup = static_cast<int32_t>(0xEFE000B4);

// A format's index is what the setting holds and saves, so a changed order would change the
// meaning of saved files. The default, 2, is 360p JPEG.
const Core::Types::String VideoFormats[] = {U"120p RGB8", U"240p JPEG", U"360p JPEG",
                                            U"480p JPEG", U"720p JPEG", U"1080p JPEG"};

constexpr int NetworkTimer = 101;
constexpr int PeerTimer = 102;
constexpr uint32_t PeerPeriod = 1000; ///< ms

constexpr uint64_t TimeToAnswer = 100'000'000; ///< ns
/// A device that has sent more without a message is something else.
constexpr size_t MostNoise = 65536;

/// Stricter than for a console that is known already.
bool IsFromConsole(const Header& header) {
    // Noise may look like a header by chance. So the size must be below 262,144 bytes and the
    // message undivided: one in several parts isn't taken as the first sign of a console.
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
      videoFormatSetting_(GetPhrase(U"Communication", U"CITPVideoFormat"), 2, this), port_(port) {
    PopulateInterfacesProperty(interfaceSetting_);
    groupSetting_.AddAlternative(GetPhrase(U"Communication", U"CITPMulticastAddressLegacyRecommended"),
                                 UsualGroup);
    groupSetting_.AddAlternative(GetPhrase(U"Communication", U"CITPMulticastAddressStandard"), StandardGroup);
    for (int32_t i = 0; i < static_cast<int32_t>(std::size(VideoFormats)); ++i)
        videoFormatSetting_.AddAlternative(VideoFormats[i], i);
}

void CITP::LoadSettings(const Core::Preferences& preferences) {
    LoadInterface(interfaceSetting_, preferences);
    groupSetting_.LoadFrom(preferences, GroupKey);
    videoFormatSetting_.LoadFrom(preferences, VideoFormatKey);
    videoFormat_ = videoFormatSetting_.GetValue();
    // Number 0 isn't read; the names in the file start with `Key1`.
    for (size_t number = 1; number < keys_.size(); ++number)
        preferences.ReadBinary(Format(U"Key{0}", number), keys_[number]);
}

/// The keys stay in the file as the user has put them there.
void CITP::SaveSettings(Core::Preferences& preferences) const {
    if (!areSettingsChanged_)
        return;
    SaveInterface(interfaceSetting_, preferences);
    groupSetting_.SaveTo(preferences, GroupKey);
    videoFormatSetting_.SaveTo(preferences, VideoFormatKey);
}

std::vector<Core::Types::Property*> CITP::GetSettingsProperties() {
    PopulateInterfacesProperty(interfaceSetting_);
    return {&interfaceSetting_, &groupSetting_, &videoFormatSetting_};
}

void CITP::PropertyChanged(Core::Types::Property&) {
    areSettingsChanged_ = true;
    // Sessions can see a new format at once through this atomic copy, while interface and group
    // wait for `CopySettings`.
    videoFormat_ = videoFormatSetting_.GetValue();
}

void CITP::CopySettings() {
    interfaceChoice_ = interfaceSetting_.GetValue();
    group_ = static_cast<uint32_t>(groupSetting_.GetValue());
}

bool CITP::Initialize() {
    if (!StartThread())
        return false;
    mediaEventManager_ = Core::EventManager::Create(U"CITP Media");
    if (!mediaEventManager_) {
        StopThread();
        return false;
    }
    // This needs both event managers, one for each socket. It runs before the timers exist, so
    // that `UpdateNetworks` is never on two threads.
    UpdateNetworks(); // From now on consoles may connect.
    // This is no reason to return false, since `NetworkTimer` tries again.
    if (!isRunning_)
        Log(U"Initialize", U"Failed to initialize networking");
    mediaEventManager_->AddTimer(this, NetworkTimer, NetworkPeriod);
    mediaEventManager_->AddTimer(this, PeerTimer, PeerPeriod);
    // Devices offered before this were turned down, but the driver offers them again while they
    // have had no owner.
    const CriticalSectionGuard guard(GetManager().GetVCPDriver().lock);
    takesDevices_ = true;
    return true;
}

void CITP::Cleanup() {
    if (!eventManager_)
        return;
    // The timers go first: `UpdateNetworks` would open the closed sockets again, and `ConnectTo`
    // would add sessions.
    for (const int timer : {NetworkTimer, PeerTimer})
        mediaEventManager_->RemoveTimer(this, timer);
    discovery_.Close();
    listener_.Close(); // Nobody connects any more.
    {
        // While this is held, no device can bring a new session. The sessions end outside `lock_`,
        // and an `EndSession` that comes meanwhile finds the list empty and returns.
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
    // Sessions were made from these peers, so they had to end before.
    peers_.Clear();
    mediaEventManager_ = nullptr;
    StopThread();
}

bool CITP::IsReceiving() const {
    const CriticalSectionGuard guard(lock_);
    return !sessions_.empty() || !peers_.IsEmpty();
}

void CITP::UpdateNetworks() {
    const std::vector<Interface> networks = GetNetworks(interfaceChoice_);
    UpdatePeerName(networks.empty() ? Interface() : networks.front());
    // Each step runs only when the one before has worked, and an open socket stays open, so a
    // later call repeats just what failed. The groups are set each time, because the networks may
    // have changed. Port 0 lets the system choose a free port, which is then announced.
    isRunning_ = (listener_.IsOpen() || listener_.Listen(*eventManager_, this, 0)) &&
                 (discovery_.IsOpen() || discovery_.Open(*mediaEventManager_, this, port_)) &&
                 discovery_.SetGroups({&group_, 1}, networks);
    listeningPort_ = listener_.GetLocalPort();
    if (isRunning_)
        Announce(networks);
}

/// The first address on a network stays in the name, since others know the program by it.
void CITP::UpdatePeerName(const Interface& network) {
    const std::lock_guard lock(peerNameMutex_);
    if (hasLastingName_)
        return;
    const uint32_t address = network.addresses.empty() ? 0 : network.addresses.front().address;
    peerName_ = Format(U"Trelvan @ {0} ({1})", String::FromUtf8(Platform::GetComputerName()),
                       Core::Networking::FormatIPv4Address(address));
    hasLastingName_ = address != 0 && network.index != Network::LoopbackIndex;
}

String CITP::GetPeerName() const {
    const std::lock_guard lock(peerNameMutex_);
    return peerName_;
}

void CITP::OnTimer(int id) {
    if (id == NetworkTimer)
        UpdateNetworks();
    else
        peers_.Serve(Core::GetMilliseconds(), [this](CITPPeer& peer) { return ConnectTo(peer); });
}

/// Consoles connect to where it comes from, and may reach only one subnet. Where several interfaces lead into
/// it, all announce one address, and stay with it while it is there. So no console connects twice.
void CITP::Announce(const std::vector<Interface>& networks) {
    const Core::IO::Buffer message =
        Encode(PINF_PeerLocation{listeningPort_, U"Visualizer", GetPeerName(), U"Running"});
    if (message.GetLength() == 0)
        return;
    std::map<Subnet, uint32_t> addresses;
    for (const Interface& network : networks) {
        for (const auto& [address, mask] : network.addresses) {
            const Subnet subnet(address & mask, mask);
            uint32_t& announced = addresses[subnet];
            if (announced == 0 || address == addresses_[subnet])
                announced = address;
        }
    }
    addresses_ = addresses;
    // Interfaces 2 and 3 in one subnet both send, each with the same announced address. An
    // interface with two addresses in that subnet sends only once, since the set drops the second
    // entry.
    std::set<Platform::Origin> origins;
    for (const Interface& network : networks) {
        for (const auto& [address, mask] : network.addresses)
            origins.insert({network.index, addresses_[{address & mask, mask}]});
    }
    for (const Platform::Origin& origin : origins)
        discovery_.Send(group_, port_, message.GetData(), message.GetLength(), origin);
}

void CITP::OnDatagram(UDPSocket&, uint32_t sender, uint16_t senderPort, const uint8_t* data,
                      uint32_t length) {
    GetManager().GetFirewallMonitor().OnIncomingTraffic();
    Core::IO::MemoryStreamReader reader(std::span(data, length));
    const std::optional<CITPRequest> request = CITPRequest::Read(reader);
    // A datagram must hold exactly one message: 100 bytes whose header says 90 or 110 are dropped.
    if (!request || request->size != length)
        return;
    if (request->Is<PINF_PeerLocation>()) {
        if (const auto message = Decode<PINF_PeerLocation>(reader))
            HandlePeerLocation(*message, sender, senderPort);
    } else if (request->Is<MSEX_StreamFrame2>()) {
        if (const auto message = Decode<MSEX_StreamFrame2>(reader))
            HandlePicture(*message, sender);
    } else if (request->Is<QVEX_LaserFeedFrame>()) {
        if (auto message = Decode<QVEX_LaserFeedFrame>(reader))
            HandleLaserFrame(*message, sender);
    } else if (request->layer == MSEX) {
        HandleMediaMessage({data, length}, sender, senderPort);
    }
}

/// One that gives no port can't be connected to.
void CITP::HandlePeerLocation(const PINF_PeerLocation& message, uint32_t sender, uint16_t senderPort) {
    // Nothing connects here; that is left to `PeerTimer`. The sender's port is kept besides the
    // listening port, so that `HandleMediaMessage` can tell servers on one computer apart.
    if (CITPPeer::IsMediaServer(message.type) && message.listeningPort != 0)
        peers_.Update({.type = message.type,
                       .address = sender,
                       .listeningPort = message.listeningPort,
                       .port = senderPort,
                       .name = CleanText(message.name)},
                      Core::GetMilliseconds());
}

/// Any computer can send pictures in the name of a server, so they must come from its own.
void CITP::HandlePicture(const MSEX_StreamFrame2& message, uint32_t sender) {
    if (message.mediaServer.IsNil())
        return;
    for (CITPSession* const session : FindMediaSessions(sender)) {
        if (session->GetMediaServer().GetUuid() == message.mediaServer) {
            session->GetMediaServer().Handle(message.frame);
            return;
        }
    }
}

/// The same goes for lasers. Their sessions end on another thread, so this needs the lock to the end.
void CITP::HandleLaserFrame(QVEX_LaserFeedFrame& message, uint32_t sender) {
    const CriticalSectionGuard guard(lock_);
    const auto found = std::ranges::find_if(sessions_, [&](const std::unique_ptr<CITPSession>& session) {
        return session->GetAddress() == sender && session->GetLaserController().HasSource(message.source);
    });
    if (found != sessions_.end())
        (*found)->GetLaserController().Handle(message);
}

/// Several servers may run on one computer. One that announces itself from this port gets it alone.
void CITP::HandleMediaMessage(std::span<const uint8_t> message, uint32_t sender, uint16_t senderPort) {
    std::vector<CITPSession*> sessions = FindMediaSessions(sender);
    const auto hasPort = [=](const CITPSession* session) { return session->GetPeer()->port == senderPort; };
    // Say servers on one computer announced themselves from ports 5000 and 5001. A message from
    // 5001 goes to the second alone, but one from 6000 fits neither and goes to both.
    if (std::ranges::any_of(sessions, hasPort))
        std::erase_if(sessions, std::not_fn(hasPort));
    for (CITPSession* const session : sessions)
        session->HandleCITPMessage(message);
}

/// The sessions end on this same thread, so they stay without the lock.
std::vector<CITPSession*> CITP::FindMediaSessions(uint32_t address) {
    std::vector<CITPSession*> found;
    const CriticalSectionGuard guard(lock_);
    for (const std::unique_ptr<CITPSession>& session : sessions_) {
        if (session->GetPeer() && session->GetAddress() == address)
            found.push_back(session.get());
    }
    return found;
}

/// Its events come on this same thread, so it may wait for its place in the list.
bool CITP::ConnectTo(CITPPeer& peer) {
    auto session = std::make_unique<CITPSession>(*this, peer);
    // One that can't connect never enters the list and is deleted on return.
    if (!session->Connect())
        return false;
    const CriticalSectionGuard guard(lock_);
    sessions_.push_back(std::move(session));
    return true;
}

TCPSocket::Handler* CITP::OnAcceptConnection(TCPSocket&, TCPSocket& connection) {
    GetManager().GetFirewallMonitor().OnIncomingTraffic();
    const CriticalSectionGuard guard(lock_);
    // Media servers have a peer and don't count, but consoles on USB do. At 64 the new connection
    // gets no session. The lock is held until the session is added, so the count stays true;
    // `AddSession` enters it a second time on the same thread.
    const auto consoles = std::ranges::count(sessions_, nullptr, &CITPSession::GetPeer);
    return static_cast<size_t>(consoles) < MostConsoles ? &AddSession(connection.GetPeerAddress()) : nullptr;
}

template <typename Peer>
CITPSession& CITP::AddSession(Peer&& peer) {
    const CriticalSectionGuard guard(lock_);
    const String name = Format(U"CITP Session {0}", sessions_.size() + 1);
    // The list holds pointers, so the reference stays good when the vector grows, but only until
    // the session ends.
    return *sessions_.emplace_back(std::make_unique<CITPSession>(*this, name, peer));
}

void CITP::EndSession(const CITPSession& session) {
    // Whoever takes the session out of the list ends it. `End` and the deletion come after the
    // lock is free, and the caller must not touch the session afterwards.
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
    const Core::IO::Buffer greeting = Encode(PINF_PeerName{GetPeerName()});
    device.Write({greeting.GetData(), greeting.GetLength()});
    // The device has 100 ms to answer. The driver's lock is held meanwhile, so the answer is read
    // only at a later tick of the device.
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
    // The search starts at the first byte each time, since nothing is taken out. If a header may
    // begin at 100 and 105 bytes are there, neither branch below applies, and the next call sees
    // the same bytes with more behind them. After more than 65,536 bytes of noise the device is
    // given up.
    const size_t noise = FindHeader(received, IsFromConsole);
    if (received.size() - noise >= sizeof(Header)) {
        Log(U"HandleDataRead",
            Format(U"VCP device {0} transmitted valid data after {1} bytes - acquiring ownership",
                   device.GetNumber(), received.size()));
        // CITP leaves before the session takes over, so that only one of them reads the device.
        // The session gets all that has arrived at once, with the noise still in front.
        device.RemoveHandler(*this);
        AddSession(device).HandleDataRead(device, received);
    } else if (noise > MostNoise) {
        Log(U"HandleDataRead", Format(U"VCP device {0} transmitted too much invalid data, abandoning device",
                                      device.GetNumber()));
        // Another provider may still take the device. If nobody has by the next offer, CITP
        // becomes its handler again.
        device.RemoveHandler(*this);
    }
}

void CITP::HandleReadError(VCPDevice& device) {
    // This comes only while CITP is still a handler, which it stops being when it hands the device
    // to a session.
    Log(U"HandleReadError", Format(U"VCP device {0} read error occured.", device.GetNumber()));
    device.RemoveHandler(*this);
}

} // namespace Communication::Providers
