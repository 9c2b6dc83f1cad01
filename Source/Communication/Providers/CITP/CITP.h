#pragma once

#include "Communication/Providers/CITP/CITPSession.h"
#include "Communication/Providers/NetworkProvider.h"
#include "Core/Networking/UDPSocket.h"
#include "Core/Types/AlternativesProperty.h"

#include <map>
#include <mutex>

namespace Communication::Providers {

/// Consoles that find the program by themselves. It announces itself on the network, and they connect to it;
/// or they are plugged in on USB. And media servers: they announce themselves, and the program connects to
/// them.
///
/// Whoever connects and gives a name is a console: the protocol knows no proof. So all that a peer may cost
/// has a limit.
///
/// To decode a picture takes as long as to read hundreds of levels, so media servers have a thread of their
/// own. On it come also all datagrams.
class CITP : public NetworkProvider,
             private Core::EventManager::TimerHandler,
             private Core::Networking::TCPSocket::Handler,
             private Core::Networking::UDPSocket::Handler,
             private Base::VCPDevice::Handler,
             private Core::Types::PropertyHandler {
public:
    static constexpr uint16_t Port = 4809;
    static constexpr size_t MostConsoles = 64;

    explicit CITP(Base::CommunicationManager& manager, uint16_t port = Port);
    ~CITP() override { Cleanup(); }

    /// It runs even without a network, for consoles on USB.
    bool Initialize() override;
    void Cleanup() override;
    bool StartAgain() override { return false; }
    bool IsReceiving() const override;

    void LoadSettings(const Core::Preferences& preferences) override;
    void SaveSettings(Core::Preferences& preferences) const override;
    std::vector<Core::Types::Property*> GetSettingsProperties() override;

    void HandleUniverseChanged(Base::Universe& universe, uint8_t flags) override;
    void HandleVCPDeviceDetected(Base::VCPDevice& device) override;

    // For its sessions

    Core::EventManager& GetEventManager() const { return *eventManager_; }
    Core::EventManager& GetMediaEventManager() const { return *mediaEventManager_; }
    int32_t GetVideoFormat() const { return videoFormat_; } ///< by its place in the setting
    String GetPeerName() const;
    uint16_t GetListeningPort() const { return listeningPort_; } ///< 0 when it can't listen
    const CITPDecryption::Keys& GetKeys() const { return keys_; }
    /// Deletes it. Who comes second finds nothing to do.
    void EndSession(const CITPSession& session);

private:
    using Subnet = std::pair<uint32_t, uint32_t>; ///< Its mask, too: 10.0.0.0/24 may lie beside 10.0.0.0/8.

    void PropertyChanged(Core::Types::Property&) override;
    void CopySettings() override;

    void OnTimer(int id) override;
    void OnDatagram(Core::Networking::UDPSocket& socket, uint32_t sender, uint16_t senderPort,
                    const uint8_t* data, uint32_t length) override;
    Core::Networking::TCPSocket::Handler*
    OnAcceptConnection(Core::Networking::TCPSocket& listener,
                       Core::Networking::TCPSocket& connection) override;
    void HandleDataRead(Base::VCPDevice& device, std::vector<uint8_t>& received) override;
    void HandleReadError(Base::VCPDevice& device) override;

    /// Listens in all networks, as they are now, and announces itself there.
    void UpdateNetworks();
    void UpdatePeerName(const Interface& network);
    void Announce(const std::vector<Interface>& networks);

    void HandlePeerLocation(const CITPProtocol::PINF_PeerLocation& message, uint32_t sender,
                            uint16_t senderPort);
    void HandlePicture(const CITPProtocol::MSEX_StreamFrame2& message, uint32_t sender);
    void HandleLaserFrame(CITPProtocol::QVEX_LaserFeedFrame& message, uint32_t sender);
    void HandleMediaMessage(std::span<const uint8_t> message, uint32_t sender, uint16_t senderPort);
    std::vector<CITPSession*> FindMediaSessions(uint32_t address);
    bool ConnectTo(CITPPeer& peer);

    /// The peer is an address or a device.
    template <typename Peer>
    CITPSession& AddSession(Peer&& peer);

    Core::Types::AlternativesProperty interfaceSetting_;
    Core::Types::AlternativesProperty groupSetting_;
    Core::Types::AlternativesProperty videoFormatSetting_;
    std::atomic<int32_t> videoFormat_ = 0; ///< a copy
    bool areSettingsChanged_ = false;
    CITPDecryption::Keys keys_;

    const uint16_t port_;
    mutable std::mutex peerNameMutex_; ///< Guards what follows.
    String peerName_;
    bool hasLastingName_ = false;

    std::unique_ptr<Core::EventManager> mediaEventManager_;
    std::atomic<uint16_t> listeningPort_ = 0;

    // For its thread, and for others while it doesn't run.

    int32_t interfaceChoice_ = 0; ///< a copy, as the next one
    uint32_t group_ = 0;
    std::map<Subnet, uint32_t> addresses_; ///< that it announces
    Core::Networking::UDPSocket discovery_;
    Core::Networking::TCPSocket listener_;
    CITPPeers peers_;

    bool takesDevices_ = false; ///< for those who hold the lock of the devices

    /// Guards the list, and is held while universes of other links go round. Under it no session ends, no
    /// socket or timer is removed, and nobody waits.
    mutable Core::CriticalSection lock_;
    std::vector<std::unique_ptr<CITPSession>> sessions_;
};

} // namespace Communication::Providers
