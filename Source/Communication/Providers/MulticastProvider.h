#pragma once

#include "Communication/Providers/NetworkProvider.h"
#include "Core/Networking/UDPSocket.h"

#include <vector>

namespace Communication::Providers {

/// A link that only listens, to multicast groups on one port. It runs even when it can't join them; its
/// status tells that.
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
    std::vector<Core::Types::Property*> GetSettingsProperties() override { return {&interface_}; }

    void OnDatagram(Core::Networking::UDPSocket& socket, uint32_t sender, uint16_t senderPort,
                    const uint8_t* data, uint32_t length) final;

protected:
    struct Timer {
        int id;
        uint32_t period; ///< in milliseconds
    };

    MulticastProvider(Base::CommunicationManager& manager, String name, std::vector<Timer> timers);

    virtual uint16_t GetPort() const = 0;
    /// The socket is open. False closes it again.
    [[nodiscard]] virtual bool JoinGroups(uint32_t interfaceIndex) = 0;
    /// On the provider's thread, as the timers.
    virtual void HandlePacket(const uint8_t* data, uint32_t length, uint32_t sender) = 0;
    /// Everything that packets have brought goes away. Nothing else of the provider runs any more.
    virtual void DropSources() = 0;

    Core::Networking::UDPSocket socket_;

private:
    Core::Types::AlternativesProperty interface_;
    const std::vector<Timer> timers_;
};

} // namespace Communication::Providers
