#pragma once

#include "Communication/Providers/Levels/ArtNetUniverse.h"
#include "Communication/Providers/NetworkProvider.h"
#include "Communication/Providers/Packet.h"
#include "Core/Networking/Network.h"
#include "Core/Networking/UDPSocket.h"

#include <map>
#include <set>

namespace Communication::Providers {

/// Levels in the Art-Net protocol, one universe for each Port-Address. Consoles look for their receivers, and
/// list this program as a visualiser.
///
/// The first sender of a Port-Address keeps it until it is silent; what others send there meanwhile is
/// dropped.
class ArtNet : public NetworkProvider,
               public Core::Networking::UDPSocket::Handler,
               public Core::EventManager::TimerHandler {
public:
    static constexpr uint16_t Port = 6454;

    explicit ArtNet(Base::CommunicationManager& manager, uint16_t port = Port)
        : NetworkProvider(manager, U"ArtNet"), port_(port) {}
    ~ArtNet() override { Cleanup(); }

    bool Initialize() override;
    void Cleanup() override;
    bool IsReceiving() const override;

    void OnDatagram(Core::Networking::UDPSocket& socket, uint32_t sender, uint16_t senderPort,
                    const uint8_t* data, uint32_t length) override;
    void OnTimer(int id) override;

private:
    void HandleLevels(const Packet& packet, uint32_t sender);
    void DropSilentUniverses();
    void AnswerPolls();
    void SendPollReply(uint32_t destination,
                       const std::vector<Core::Networking::Network::HostIPAddress>& ownAddresses);

    const uint16_t port_;
    std::atomic<uint32_t> receivedAt_ = 0; ///< 0 while nothing came

    // For the provider's thread, and for others while it doesn't run.

    Core::Networking::UDPSocket socket_;
    std::map<uint16_t, Core::Types::Ref<ArtNetUniverse>> universes_; ///< by Port-Address
    std::set<uint32_t> pollers_;                                     ///< They wait for an answer.
    struct {
        uint32_t packets = 0;
        uint32_t malformed = 0;
        uint32_t polls = 0;
        uint32_t frames = 0;
        uint32_t collidingFrames = 0;
        uint32_t pollsFromUnknownSubnet = 0;
    } counts_;
};

} // namespace Communication::Providers
