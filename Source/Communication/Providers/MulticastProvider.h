#pragma once

#include "Communication/Providers/NetworkProvider.h"
#include "Core/Networking/UDPSocket.h"

#include <list>
#include <mutex>
#include <vector>

namespace Communication::Providers {

/// A link that only listens, to multicast groups on one port. When it can't join them, `Initialize` succeeds
/// all the same; its status tells that.
///
/// The destructor of the last class calls `Cleanup`.
class MulticastProvider : public NetworkProvider,
                          public Core::Networking::UDPSocket::Handler,
                          public Core::EventManager::TimerHandler {
public:
    bool Initialize() final;
    void Cleanup() final;

    void LoadSettings(const Core::Preferences& preferences) override;
    void SaveSettings(Core::Preferences& preferences) const override;
    std::vector<Core::Types::Property*> GetSettingsProperties() override;

    void OnDatagram(Core::Networking::UDPSocket& socket, uint32_t sender, uint16_t senderPort,
                    const uint8_t* data, uint32_t length) final;

protected:
    struct Timer {
        int id;
        uint32_t period; ///< in milliseconds
    };

    MulticastProvider(Base::CommunicationManager& manager, String name, std::vector<Timer> timers);

    /// Listens to all groups that are known at the start. False: to none.
    [[nodiscard]] virtual bool ListenToGroups() = 0;

    enum class Unicasts { Taken, LeftToOthers };
    /// Also later, on the provider's thread. False when it can't, or when the provider is about to stop.
    [[nodiscard]] bool Listen(uint32_t group, uint16_t port, Unicasts unicasts);

    /// On the provider's thread, as the timers.
    virtual void HandlePacket(const uint8_t* data, uint32_t length, uint32_t sender) = 0;
    /// Everything that packets have brought goes away. Nothing else of the provider runs any more.
    virtual void DropSources() = 0;

    void CopySettings() override { interfaceChoice_ = interface_.GetValue(); }
    bool ChooseNetwork() override { return FollowNetwork(interfaceChoice_, IsReceiving()); }

private:
    void CloseSockets();

    Core::Types::AlternativesProperty interface_;
    int32_t interfaceChoice_ = 0; ///< the copy
    const std::vector<Timer> timers_;
    uint32_t interfaceIndex_ = 0; ///< while it runs

    std::mutex socketsMutex_; ///< Guards what follows. No socket is opened or closed under it.
    std::list<Core::Networking::UDPSocket> sockets_; ///< One for each group.
    bool mayListen_ = false;
};

} // namespace Communication::Providers
