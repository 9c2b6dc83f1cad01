#pragma once

#include "Communication/Providers/NetworkProvider.h"
#include "Core/Networking/UDPSocket.h"

#include <list>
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
    void OnTimer(int id) final;

protected:
    struct Timer {
        int id;
        uint32_t period; ///< in milliseconds
    };

    MulticastProvider(Base::CommunicationManager& manager, String name, std::vector<Timer> timers);

    /// Listens to all groups that are known at the start. False: to none.
    [[nodiscard]] virtual bool ListenToGroups() = 0;

    enum class Unicasts { Taken, LeftToOthers };
    /// Later only on the provider's thread, and while it is running. False when it can't.
    [[nodiscard]] bool Listen(uint32_t group, uint16_t port, Unicasts unicasts);

    // On the provider's thread

    virtual void HandlePacket(const uint8_t* data, uint32_t length, uint32_t sender) = 0;
    virtual void HandleTimer(int id) = 0;
    /// Everything that packets have brought goes away. Nothing else of the provider runs any more.
    virtual void DropSources() = 0;

    void CopySettings() override { interfaceChoice_ = interface_.GetValue(); }

private:
    /// One for each group
    struct Listener {
        uint32_t group = 0;
        Core::Networking::UDPSocket socket{};
    };

    Core::Types::AlternativesProperty interface_;
    int32_t interfaceChoice_ = 0; ///< the copy
    std::vector<Timer> timers_;
    std::list<Listener> listeners_;
};

} // namespace Communication::Providers
