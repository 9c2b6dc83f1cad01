#pragma once

#include "Application/Options/OptionSet.h"
#include "Communication/Providers/Levels/SACNUniverse.h"
#include "Communication/Providers/NetworkProvider.h"
#include "Communication/Providers/Packet.h"
#include "Core/Networking/UDPSocket.h"
#include "Core/Types/IntProperty.h"

#include <map>

namespace Communication::Providers {

/// Levels in the form of ANSI E1.31 (Streaming ACN), and in the one before it became a standard. Each
/// universe comes in a multicast group of its own: it joins those that the user has chosen, and others as
/// long as somebody announces them.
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
    using Content = SACNUniverse::Content;
    struct Frame {
        uint16_t universe = 0;
        uint8_t priority = 0;
        uint8_t sequence = 0;
        Content content = Content::Levels;
    };

    void PropertyChanged(Core::Types::Property& property) override;
    void CopySettings() override;

    /// In all networks, as they are now. False when it could join none.
    bool JoinGroups();
    void Close();

    void HandleLevels(const Packet& packet);
    void HandleOldLevels(const Packet& packet);
    void HandleDiscovery(const Packet& packet);
    void Take(const Packet& packet, const Frame& frame, std::span<const uint8_t> values);
    /// Has room for this sender. Null when there are too many.
    SACNUniverse* FindOrAddUniverse(uint16_t number, const Core::Types::Uuid& sender);
    void DropSilentSources();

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
    std::atomic<bool> isDiscovering_ = false; ///< once the first groups are joined

    // For the provider's thread, and for others while it doesn't run.

    Core::Networking::UDPSocket socket_;
    std::map<uint16_t, Core::Types::Ref<SACNUniverse>> universes_;
    std::atomic<uint32_t> sourceCount_ = 0;  ///< of all universes together
    std::map<uint16_t, uint32_t> announced_; ///< Universes, with the time when they were announced last.
};

} // namespace Communication::Providers
