#pragma once

#include "Communication/Providers/Consoles/ETCEosSession.h"
#include "Communication/Providers/NetworkProvider.h"
#include "Core/Concurrency/SharedMutex.h"
#include "Core/Types/IPAddressProperty.h"
#include "Core/Types/IntProperty.h"

namespace Communication::Providers {

/// The link to an Eos console at a known address. It tries again and again, so the console may be switched
/// off and on.
class ETCEos : public NetworkProvider,
               public Core::EventManager::TimerHandler,
               private Core::Types::PropertyHandler {
public:
    explicit ETCEos(Base::CommunicationManager& manager);
    ~ETCEos() override { Cleanup(); }

    bool Initialize() override;
    void Cleanup() override;
    /// The console is asked, so no firewall is in the way.
    Status GetStatus() const override { return isRunning_ ? Status::Working : Status::Failed; }
    bool IsReceiving() const override;

    void LoadSettings(const Core::Preferences& preferences) override;
    void SaveSettings(Core::Preferences& preferences) const override;
    std::vector<Core::Types::Property*> GetSettingsProperties() override;

    void HandleUniverseChanged(Base::Universe& universe, uint8_t flags) override;
    void OnTimer(int id) override;

    /// For the session, when its connection is over, and for the provider's own end. Who comes second finds
    /// nothing to do.
    void EndSession();

private:
    void PropertyChanged(Core::Types::Property& property) override;
    void UseSettings();
    /// Where the console has a universe of another link; nothing when it isn't one of the console's.
    std::optional<uint16_t> FindIndex(const Base::Universe& universe) const;
    /// How well it fits the console, for `ETCEosUniverse`.
    uint8_t GetRank(const Base::Universe& universe) const;

    Core::Types::IPAddressProperty addressSetting_;
    Core::Types::IntProperty portSetting_;
    Core::Types::IntProperty sacnStartSetting_;
    Core::Types::IntProperty artNetStartSetting_;
    bool areSettingsChanged_ = false;

    // The settings again, for other threads.

    std::atomic<uint32_t> address_ = 0; ///< 0: there is no console.
    std::atomic<uint16_t> port_ = 0;
    std::atomic<uint16_t> sacnStart_ = 0; ///< The console's first universe has this number.
    std::atomic<uint16_t> artNetStart_ = 0;

    /// Who uses the session shares it. The exclusive side is only for putting it here and taking it away:
    /// nothing is called meanwhile.
    mutable Core::Concurrency::SharedMutex sessionLock_;
    std::unique_ptr<ETCEosSession> session_;
};

} // namespace Communication::Providers
