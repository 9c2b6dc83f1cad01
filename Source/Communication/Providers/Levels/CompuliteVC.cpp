#include "Communication/Providers/Levels/CompuliteVC.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::Networking::UDPSocket;

namespace {

constexpr char32_t UniverseCountKey[] = U"UniverseCount";

constexpr size_t DataOffset = 24;
constexpr uint8_t PlainEncoding = 0;
constexpr uint8_t ShortEncoding = 1;

/// Levels from the first channel on. 0xFE stands before what is no plain level:
///
///   FE FF      the level 0xFE
///   FE 01 n    n + 255 channels that have not changed
///   FE n       n channels that have not changed
///
/// An item that is cut off at the end is ignored.
void DecodeShort(std::span<const uint8_t> data, Base::Levels& levels) {
    constexpr uint8_t Escape = 0xFE;
    const auto end = data.end();
    size_t channel = 0;
    for (auto byte = data.begin(); byte != end && channel < levels.size(); ++byte) {
        if (*byte != Escape) {
            levels[channel++] = *byte;
            continue;
        }
        if (++byte == end)
            return;
        if (*byte == 0xFF) {
            levels[channel++] = Escape;
        } else if (*byte == 1) {
            if (++byte == end)
                return;
            channel += *byte + 255;
        } else {
            channel += *byte;
        }
    }
}

} // namespace

CompuliteVC::CompuliteVC(Base::CommunicationManager& manager, uint16_t firstPort)
    : NetworkProvider(manager, U"Compulite VC"), firstPort_(firstPort),
      universeCount_(Core::GetPhrase(U"Communication", U"NumberOfUniverses"), 16, 0, 64) {}

bool CompuliteVC::Initialize() {
    if (!StartThread())
        return false;
    inputs_ = std::vector<Input>(countInUse_);
    bool isGood = true;
    for (size_t i = 0; i < inputs_.size(); ++i) {
        if (inputs_[i].socket.Open(*eventManager_, this, static_cast<uint16_t>(firstPort_ + i)))
            continue;
        isGood = false;
        LogStart(Core::LogLevel::Error, U"Communication::Providers::CompuliteVC::Initialize()",
                 Core::Types::Format(U"Could not open UDP socket {0} for IP address=INADDR_ANY", i));
    }
    if (!isGood)
        Close();
    isRunning_ = isGood;
    return isGood;
}

void CompuliteVC::Cleanup() {
    if (isRunning_)
        Close();
}

void CompuliteVC::Close() {
    for (Input& input : inputs_)
        input.socket.Close();
    for (const Input& input : inputs_) {
        if (input.universe)
            GetManager().UnregisterUniverse(*input.universe);
    }
    inputs_.clear();
    isReceiving_ = false;
    StopThread();
}

void CompuliteVC::LoadSettings(const Core::Preferences& preferences) {
    universeCount_.LoadFrom(preferences, UniverseCountKey);
}

void CompuliteVC::SaveSettings(Core::Preferences& preferences) const {
    universeCount_.SaveTo(preferences, UniverseCountKey);
}

/// `4 bytes | 0 | encoding | length of the data | 16 bytes | data ...`
void CompuliteVC::OnDatagram(UDPSocket& socket, uint32_t, uint16_t, const uint8_t* data, uint32_t length) {
    GetManager().GetFirewallMonitor().OnIncomingTraffic();
    const Packet packet(data, length);
    if (length < DataOffset || length != DataOffset + packet.GetLittle16(6) || packet.GetByte(4) != 0)
        return;
    const auto input = std::ranges::find(inputs_, &socket, [](const Input& each) { return &each.socket; });
    if (!input->universe) {
        input->universe = new CompuliteVCUniverse(*this, static_cast<uint8_t>(input - inputs_.begin()));
        GetManager().RegisterUniverse(*input->universe);
        isReceiving_ = true;
    }
    Base::Levels& levels = input->universe->levels;
    const std::span<const uint8_t> content = packet.GetBytes(DataOffset, length);
    switch (packet.GetByte(5)) {
    case PlainEncoding:
        std::ranges::copy(content.first(std::min(content.size(), levels.size())), levels.begin());
        break;
    case ShortEncoding:
        DecodeShort(content, levels);
        break;
    default:
        return;
    }
    input->universe->SetChannels(0, levels, false);
}

} // namespace Communication::Providers
