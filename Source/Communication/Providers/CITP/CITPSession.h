#pragma once

#include "Communication/Base/UserSession.h"
#include "Communication/Providers/CITP/CITPConnection.h"
#include "Communication/Providers/CITP/CITPCueRecorder.h"
#include "Communication/Providers/CITP/CITPLaserController.h"
#include "Communication/Providers/CITP/CITPMediaServer.h"
#include "Communication/Providers/CITP/CITPPeers.h"
#include "Communication/Providers/CITP/CITPUniverses.h"
#include "Core/EventManager.h"

namespace Communication::Providers {

class CITP;

/// The conversation with one console, laser controller or media server. When a console has told its name,
/// others find the session.
///
/// Consoles that share their show with this program speak the layer QVEX about it, and the others the
/// standard ones.
class CITPSession : public Base::UserSession,
                    public CITPConnection,
                    private Core::EventManager::TimerHandler {
public:
    /// Over the network, as soon as the connection stands.
    CITPSession(CITP& provider, const String& name, uint32_t address);
    /// On USB. Needs the lock of the device's driver.
    CITPSession(CITP& provider, const String& name, Base::VCPDevice& device);
    /// With a media server, which stays until the end. Connect then.
    CITPSession(CITP& provider, CITPPeer& peer);
    /// False when the server doesn't answer soon.
    [[nodiscard]] bool Connect();

    CITP& GetProvider() const { return provider_; }
    uint32_t GetAddress() const { return address_; }  ///< 0 on USB
    const CITPPeer* GetPeer() const { return peer_; } ///< Null for those that have connected by themselves.
    CITPUniverses& GetUniverses() { return universes_; }
    CITPMediaServer& GetMediaServer() { return mediaServer_; }
    CITPLaserController& GetLaserController() { return laserController_; }
    /// Projects find a stream of the peer by this.
    String GetStreamKey(uint16_t stream) const;

    /// When nobody finds the session any more: takes leave of everybody who knows it. Delete it then. On USB,
    /// this needs the lock of the device's driver.
    void End();

    /// The console has another universe.
    void TellUniversesChanged() { Dispatch(&Base::UserSessionHandler::HandleSessionUniversesChanged); }

    String GetName() const override;
    Type GetType() const override { return type_; }
    String GetShowName() const override;

    std::optional<uint8_t> FindUniverseIndex(const Core::Types::Uuid& universe) const override {
        return universes_.FindIndex(universe);
    }
    void SendChannelParameters(const std::vector<ChannelParameters>&) override {}
    bool SupportsPatching() const override { return true; }
    void SendChannelLevels(const Core::Types::Uuid& universe,
                           const std::vector<ChannelLevel>& levels) override {
        universes_.SendLevels(universe, levels);
    }
    void RequestFixtureList() override;
    void SendFixtureList(const std::vector<Base::FixtureData>& fixtures, FixtureListKind kind,
                         uint16_t request) override;
    void SendFixtureModify(const std::vector<Base::FixtureModificationData>& changes) override;
    void SendFixtureRemove(const Channels& channels, const Identifiers& identifiers) override;
    void SendFixtureSelection(const Channels& selected, const Channels& newlySelected,
                              const Channels& deselected, const Identifiers& identifiers) override;

    void OnAccepted(std::unique_ptr<Core::Networking::TCPSocket> connection) override;
    void OnClose(Core::Networking::TCPSocket& socket) override;
    void HandleReadError(Base::VCPDevice& device) override;

    // Messages, on the console's thread

    void HandleCITPMessage(std::span<const uint8_t> message) override;
    void Handle(const CITPProtocol::PINF_PeerName& message);
    void Handle(const CITPProtocol::FPTC_Patch& message);
    void Handle(const CITPProtocol::FPTC_Unpatch& message);
    void Handle(const CITPProtocol::FPTC_SendPatch& message);
    void Handle(const CITPProtocol::FSEL_Select& message);
    void Handle(const CITPProtocol::FSEL_Deselect& message);
    void Handle(const CITPProtocol::QVEX_GetLiveViewStatus& message, uint16_t requestIndex);
    void Handle(const CITPProtocol::QVEX_GetLiveViewImage& message, uint16_t requestIndex);
    void Handle(const CITPProtocol::QVEX_SetCueRecordingCapabilities& message) { recorder_.Handle(message); }
    void Handle(const CITPProtocol::QVEX_SetClearRecorderCapability& message) { recorder_.Handle(message); }
    void Handle(const CITPProtocol::QVEX_EnterShow& message);
    void Handle(const CITPProtocol::QVEX_LeaveShow& message);
    void Handle(const CITPProtocol::QVEX_SetRotationMode& message);
    void Handle(const CITPProtocol::QVEX_FixtureListRequest& message, uint16_t requestIndex);
    void Handle(const CITPProtocol::QVEX_FixtureList& message);
    void Handle(const CITPProtocol::QVEX_FixtureModify& message);
    void Handle(const CITPProtocol::QVEX_FixtureRemove& message);
    void Handle(const CITPProtocol::QVEX_FixtureIdentify& message);
    void Handle(const CITPProtocol::QVEX_FixtureSelection& message);
    void Handle(const CITPProtocol::QVEX_FixtureConsoleStatus& message);
    void Handle(const CITPProtocol::QVEX_LaserFeedList& message) { laserController_.Handle(message); }
    void Handle(CITPProtocol::QVEX_LaserFeedFrame& message) { laserController_.Handle(message); }
    void Handle(const CITPProtocol::QVEX_LaserFeedEncryption& message) { laserController_.Handle(message); }

private:
    void SendShowState(bool isLinked, const String& showName) override;
    void SetShow(Type type, const String& name);
    /// Of a fixture that the console describes.
    void ReadPlace(const CITPProtocol::QVEX_FixturePlace& place, Base::FixtureData& fixture) const;

    void OnTimer(int id) override;
    void HandleShowMessage(const CITPRequest& request);
    void HandleMessagesEnd() override { universes_.HandleMessagesEnd(); }

    CITP& provider_;
    const uint32_t address_;
    const std::optional<uint8_t> deviceNumber_;
    CITPPeer* const peer_ = nullptr;
    CITPUniverses universes_;
    CITPCueRecorder recorder_{*this};
    CITPMediaServer mediaServer_{*this};
    CITPLaserController laserController_{*this};
    bool isRegistered_ = false; ///< for the console's thread

    std::atomic<Type> type_ = Type::Console;
    std::atomic<bool> isBeamAxisWanted_ = false; ///< as the rotation of a lamp
    mutable std::mutex showNameMutex_;
    String showName_;
};

} // namespace Communication::Providers
