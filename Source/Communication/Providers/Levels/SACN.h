#pragma once

#include "Application/Options/OptionSet.h"
#include "Communication/Providers/Levels/SACNUniverse.h"
#include "Communication/Providers/NetworkProvider.h"
#include "Communication/Providers/Packet.h"
#include "Core/Networking/UDPSocket.h"
#include "Core/Types/IntProperty.h"

#include <mutex>

namespace Communication::Providers {

/// Levels in the form of ANSI E1.31 (Streaming ACN), and in the one before it became a standard. Each
/// universe comes in a multicast group of its own: those that the user has chosen are joined at the start,
/// others when somebody announces them.
class SACN : public NetworkProvider,
             public Core::Networking::UDPSocket::Handler,
             public Core::EventManager::TimerHandler,
             private Core::Types::PropertyHandler {
public:
    static constexpr uint16_t Port = 5568;

    explicit SACN(Base::CommunicationManager& manager, uint16_t port = Port);
    ~SACN() override { Cleanup(); }

    bool Initialize() override;
    void Cleanup() override;
    bool IsReceiving() const override { return sourceCount_ > 0; }

    void LoadSettings(const Core::Preferences& preferences) override;
    void SaveSettings(Core::Preferences& preferences) const override;
    std::vector<Core::Types::Property*> GetSettingsProperties() override;

    void OnDatagram(Core::Networking::UDPSocket& socket, uint32_t sender, uint16_t senderPort,
                    const uint8_t* data, uint32_t length) override;
    void OnTimer(int id) override;

private:
    /// In the multicast group of a universe. One that failed is kept, so that it isn't tried all the time.
    struct Membership {
        bool isJoined = false;
        bool isConfigured = false; ///< It never expires.
        uint32_t announcedAt = 0;
    };
    enum class Content { Levels, Preview, ChannelPriorities };

    void PropertyChanged(Core::Types::Property& property) override;
    void CopySettings() override;
    bool ChooseNetwork() override;

    /// False when every attempt has failed.
    bool JoinConfiguredGroups();
    bool Join(uint32_t group);
    /// Needs the lock of the memberships.
    Membership& GetMembership(uint16_t universe);
    void Close();

    void HandleLevels(const Packet& packet);
    void HandleOldLevels(const Packet& packet);
    void HandleDiscovery(const Packet& packet);
    void Take(const Packet& packet, uint16_t number, uint8_t priority, Content content,
              std::span<const uint8_t> values);
    /// Has room for this sender. Null when there are too many.
    SACNUniverse* FindOrAddUniverse(uint16_t number, const Core::Types::Uuid& sender);
    void DropSilentSources();
    void LeaveForgottenGroups();

    Core::Types::AlternativesProperty interface_;
    Application::OptionSet::Switch discovery_;
    Core::Types::IntProperty firstUniverse_;
    Core::Types::IntProperty lastUniverse_;
    bool areSettingsChanged_ = false;
    struct {
        int32_t interface;
        bool isDiscovering;
        int32_t firstUniverse;
        int32_t lastUniverse;
    } settings_{}; ///< copies

    const uint16_t port_;
    uint32_t interfaceIndex_ = 0;
    std::atomic<bool> isDiscovering_ = false;

    std::mutex membershipsMutex_;                ///< Held while groups are joined and left.
    std::map<uint16_t, Membership> memberships_; ///< by universe

    // For the provider's thread, and for others while it doesn't run.

    Core::Networking::UDPSocket socket_;
    std::map<uint16_t, Core::Types::Ref<SACNUniverse>> universes_;
    std::atomic<uint32_t> sourceCount_ = 0; ///< of all universes together
    std::atomic<uint32_t> announcedAt_ = 0; ///< when the last universes were
};

} // namespace Communication::Providers
