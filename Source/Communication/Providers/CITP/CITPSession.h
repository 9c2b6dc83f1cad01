#pragma once

#include "Communication/Base/UserSession.h"
#include "Communication/Providers/CITP/CITPConnection.h"
#include "Communication/Providers/CITP/CITPUniverses.h"
#include "Core/EventManager.h"

namespace Communication::Providers {

class CITP;

/// The conversation with one console. When the console has told its name, others find the session.
class CITPSession : public Base::UserSession,
                    public CITPConnection,
                    private Core::EventManager::TimerHandler {
public:
    /// Over the network, as soon as the connection stands.
    CITPSession(CITP& provider, const String& name, uint32_t address);
    /// On USB. Needs the lock of the device's driver.
    CITPSession(CITP& provider, const String& name, Base::VCPDevice& device);

    CITP& GetProvider() const { return provider_; }
    CITPUniverses& GetUniverses() { return universes_; }

    /// When nobody finds the session any more: takes leave of everybody who knows it. Delete it then. On USB,
    /// this needs the lock of the device's driver.
    void End();

    /// The console has another universe.
    void TellUniversesChanged() { Dispatch(&Base::UserSessionHandler::HandleSessionUniversesChanged); }

    void Handle(const CITPProtocol::PINF_PeerName& message);

    String GetName() const override;
    Type GetType() const override { return Type::Console; }
    String GetShowName() const override { return {}; }

    std::optional<uint8_t> FindUniverseIndex(const Core::Types::Uuid&) const override { return {}; }
    void SendChannelParameters(const std::vector<ChannelParameters>&) override {}
    bool SupportsPatching() const override { return false; }
    void SendChannelLevels(const Core::Types::Uuid&, const std::vector<ChannelLevel>&) override {}
    void RequestFixtureList() override {}
    void SendFixtureList(const std::vector<Base::FixtureData>&, FixtureListKind, uint16_t) override {}
    void SendFixtureModify(const std::vector<Base::FixtureModificationData>&) override {}
    void SendFixtureRemove(const Channels&, const Identifiers&) override {}
    void SendFixtureSelection(const Channels&, const Channels&, const Channels&,
                              const Identifiers&) override {}

    void OnAccepted(std::unique_ptr<Core::Networking::TCPSocket> connection) override;
    void OnClose(Core::Networking::TCPSocket& socket) override;
    void HandleReadError(Base::VCPDevice& device) override;

private:
    void OnTimer(int id) override;
    void HandleCITPMessage(std::span<const uint8_t> message) override;
    void HandleMessagesEnd() override { universes_.HandleMessagesEnd(); }
    void HandleShowMessage(uint32_t code, uint16_t requestIndex);

    CITP& provider_;
    const uint32_t address_; ///< 0 on USB
    const std::optional<uint8_t> deviceNumber_;
    CITPUniverses universes_;
    bool isRegistered_ = false; ///< for the console's thread
};

} // namespace Communication::Providers
