/*
 * Keeps a session with the console going. A timer tries to connect for as long as there is an
 * address and no session, and registers each session that succeeds with the manager. Changes of
 * Art-Net and sACN universes are translated into the console's numbering, ranked and passed to the
 * session. The settings are copied into atomics, so that other threads needn't touch the
 * properties.
 */
#include "Communication/Providers/Consoles/ETCEos.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/Levels/ArtNetUniverse.h"
#include "Communication/Providers/Levels/SACNUniverse.h"

namespace Communication::Providers {

using Core::Concurrency::ExclusiveGuard;
using Core::Concurrency::SharedGuard;

namespace {

constexpr int ConnectTimer = 101;
constexpr uint32_t ConnectPeriod = 1000; ///< ms

} // namespace

ETCEos::ETCEos(Base::CommunicationManager& manager)
    : NetworkProvider(manager, U"ETC Eos"), addressSetting_(U"Console IP address", 0, this),
      portSetting_(U"Console OSC TCP port", 3032, 0, 65535, this),
      sacnStartSetting_(U"sACN start", 1, 1, 512, this),
      artNetStartSetting_(U"Art-Net start", 0, 0, 255, this) {
    // Gives the copies for other threads their defaults, even if no settings are ever loaded.
    UseSettings();
}

void ETCEos::LoadSettings(const Core::Preferences& preferences) {
    addressSetting_.LoadFrom(preferences, U"IpAddress");
    portSetting_.LoadFrom(preferences, U"OSCPort");
    sacnStartSetting_.LoadFrom(preferences, U"SACNStart");
    artNetStartSetting_.LoadFrom(preferences, U"ArtNetStart");
    UseSettings();
}

void ETCEos::SaveSettings(Core::Preferences& preferences) const {
    if (!areSettingsChanged_)
        return;
    addressSetting_.SaveTo(preferences, U"IpAddress");
    portSetting_.SaveTo(preferences, U"OSCPort");
    sacnStartSetting_.SaveTo(preferences, U"SACNStart");
    artNetStartSetting_.SaveTo(preferences, U"ArtNetStart");
}

std::vector<Core::Types::Property*> ETCEos::GetSettingsProperties() {
    return {&addressSetting_, &portSetting_, &sacnStartSetting_, &artNetStartSetting_};
}

void ETCEos::PropertyChanged(Core::Types::Property&) {
    areSettingsChanged_ = true;
    // A running session keeps its old connection; a new address or port counts from the next
    // attempt. The start numbers apply from the next change of a universe on.
    UseSettings();
}

void ETCEos::UseSettings() {
    address_ = addressSetting_.GetValue();
    port_ = static_cast<uint16_t>(portSetting_.GetValue());
    sacnStart_ = static_cast<uint16_t>(sacnStartSetting_.GetValue());
    artNetStart_ = static_cast<uint16_t>(artNetStartSetting_.GetValue());
}

bool ETCEos::Initialize() {
    if (!StartThread())
        return false;
    eventManager_->AddTimer(this, ConnectTimer, ConnectPeriod);
    isRunning_ = true;
    return true;
}

void ETCEos::Cleanup() {
    // The destructor comes here too, possibly without a successful `Initialize`, and then there is
    // no timer or thread to take back.
    if (!isRunning_)
        return;
    eventManager_->RemoveTimer(this, ConnectTimer); // No session begins any more.
    EndSession();
    StopThread();
}

bool ETCEos::IsReceiving() const {
    const SharedGuard guard(sessionLock_);
    return session_ != nullptr;
}

void ETCEos::OnTimer(int) {
    if (address_ == 0 || IsReceiving())
        return;
    auto session = std::make_unique<ETCEosSession>(*this, *eventManager_);
    // A failed attempt drops the session, and the next tick begins with a new one.
    if (!session->Connect(address_, port_))
        return;
    // Taken before the move, which leaves `session` empty. Registering happens without the lock,
    // as it calls out of this class.
    ETCEosSession& current = *session;
    {
        const ExclusiveGuard guard(sessionLock_);
        session_ = std::move(session);
    }
    // It can't end before this timer is done.
    GetManager().RegisterUserSession(current);
}

void ETCEos::EndSession() {
    std::unique_ptr<ETCEosSession> session;
    {
        // Waits for those who are still using the session; whoever comes later finds none. `End`
        // then runs without the lock, and the session is destroyed on return.
        const ExclusiveGuard guard(sessionLock_);
        session = std::move(session_);
    }
    if (session)
        session->End();
}

void ETCEos::HandleUniverseChanged(Base::Universe& universe, uint8_t flags) {
    const std::optional<uint16_t> index = FindIndex(universe);
    if (!index)
        return;
    // Held during the whole call, so `EndSession` can't take the session away in the middle of it.
    const SharedGuard guard(sessionLock_);
    if (session_)
        session_->MirrorUniverse(universe, *index, GetRank(universe), flags);
}

std::optional<uint16_t> ETCEos::FindIndex(const Base::Universe& universe) const {
    uint16_t number = 0;
    uint16_t start = 0;
    if (const auto* const artNet = dynamic_cast<const ArtNetUniverse*>(&universe)) {
        // Only the low byte counts: port addresses 0x0005 and 0x0105 both give 5 and meet at the
        // same index, where `GetRank` tells them apart.
        number = artNet->GetPortAddress() & 0xFF;
        start = artNetStart_;
    } else if (const auto* const sacn = dynamic_cast<const SACNUniverse*>(&universe)) {
        number = sacn->GetUniverseNumber();
        start = sacnStart_;
    } else {
        return std::nullopt;
    }
    // With a start of 1, number 3 has index 2. A number below the start would wrap around in the
    // subtraction.
    if (number < start)
        return std::nullopt;
    return static_cast<uint16_t>(number - start);
}

/// Art-Net of another computer may be another desk's, and least fits what only shares the number's low byte.
uint8_t ETCEos::GetRank(const Base::Universe& universe) const {
    const auto* const artNet = dynamic_cast<const ArtNetUniverse*>(&universe);
    if (!artNet)
        return 3;
    // From 0 to 3, where sACN has the 3 above. The console's own 0x0105 gets 2, and 0x0005 from
    // another computer gets 1.
    return static_cast<uint8_t>((artNet->GetSender() == address_ ? 2 : 0) +
                                (artNet->GetPortAddress() <= 0xFF ? 1 : 0));
}

} // namespace Communication::Providers
