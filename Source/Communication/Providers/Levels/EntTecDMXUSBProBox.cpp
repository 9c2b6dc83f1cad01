#include "Communication/Providers/Levels/EntTecDMXUSBProBox.h"

#include "Communication/Providers/Levels/EntTecDMXUSBPro.h"
#include "Communication/Providers/Packet.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Base::VCPDevice;

namespace {

constexpr uint8_t StartByte = 0x7E;
constexpr uint8_t EndByte = 0xE7;
constexpr size_t HeaderLength = 4;
constexpr size_t MostData = 600;

/// What the widget sends.
enum Label : uint8_t {
    FirstPortPacket = 5,
    FirstPortChanges = 9,
    SecondPortAnswer = 14,
    SecondPortChanges = 198,
    SecondPortPacket = 235,
};

constexpr uint8_t ReportFirstPort[] = {StartByte, 8, 1, 0, 1, EndByte};
constexpr uint8_t ReportSecondPort[] = {StartByte, 201, 1, 0, 1, EndByte};
constexpr uint8_t ReportAllOfFirstPort[] = {StartByte, 8, 1, 0, 0, EndByte};
constexpr uint8_t ReportAllOfSecondPort[] = {StartByte, 201, 1, 0, 0, EndByte};
constexpr uint8_t AskForSecondPort[] = {StartByte, 14, 0, 0, EndByte};
constexpr uint8_t SetUpSecondPort[] = {StartByte, 234, 2, 0, 1, 1, EndByte};

} // namespace

bool EntTecDMXUSBProBox::HasMessage(std::span<const uint8_t> bytes) {
    for (size_t start = 0; start + HeaderLength < bytes.size(); ++start) {
        const Packet rest(bytes.data() + start, static_cast<uint32_t>(bytes.size() - start));
        const size_t count = rest.GetLittle16(2);
        if (rest.GetByte(0) == StartByte && count <= MostData &&
            rest.GetByte(HeaderLength + count) == EndByte)
            return true;
    }
    return false;
}

EntTecDMXUSBProBox::EntTecDMXUSBProBox(EntTecDMXUSBPro& provider, VCPDevice& device)
    : provider_(provider), device_(device) {
    device_.AddHandler(*this);
    device_.SetOwner(*this);
    device_.Write(ReportFirstPort);
    device_.Write(AskForSecondPort);
    GetUniverse(0);
}

EntTecDMXUSBProBox::~EntTecDMXUSBProBox() {
    device_.RemoveHandler(*this);
    for (const auto& universe : universes_) {
        if (universe)
            provider_.GetManager().UnregisterUniverse(*universe);
    }
}

void EntTecDMXUSBProBox::RequestLevels(uint8_t port) {
    device_.Send(port == 0 ? ReportAllOfFirstPort : ReportAllOfSecondPort);
}

void EntTecDMXUSBProBox::HandleDataRead(VCPDevice&, std::vector<uint8_t>& received) {
    auto next = received.begin();
    while ((next = std::find(next, received.end(), StartByte)) != received.end()) {
        const Packet rest(&*next, static_cast<uint32_t>(received.end() - next));
        const size_t count = rest.GetLittle16(2);
        if (rest.GetLength() >= HeaderLength && count > MostData) {
            ++next;
            continue;
        }
        if (rest.GetLength() <= HeaderLength + count)
            break; // The end is still to come.
        if (rest.GetByte(HeaderLength + count) == EndByte)
            ProcessMessage(rest.GetByte(1), rest.GetBytes(HeaderLength, count));
        next += static_cast<ptrdiff_t>(HeaderLength + count + 1);
    }
    received.erase(received.begin(), next);
}

void EntTecDMXUSBProBox::HandleReadError(VCPDevice& device) {
    Core::Log(Core::LogLevel::Information, U"Communication::Providers::EntTecDMXUSBProBox::HandleReadError()",
              Core::Types::Format(U"VCP device {0} read error occured.", device.GetNumber()));
    provider_.RemoveBox(device); // Nothing of this is there any more.
}

void EntTecDMXUSBProBox::ProcessMessage(uint8_t label, std::span<const uint8_t> data) {
    switch (label) {
    case FirstPortPacket:
        GetUniverse(0).ReceivePacket(data);
        device_.Write(ReportFirstPort);
        break;
    case FirstPortChanges:
        GetUniverse(0).ReceiveChanges(data);
        break;
    case SecondPortAnswer:
        StartSecondPort();
        break;
    case SecondPortChanges:
        GetUniverse(1).ReceiveChanges(data);
        break;
    case SecondPortPacket:
        GetUniverse(1).ReceivePacket(data);
        device_.Write(ReportSecondPort);
        break;
    }
}

void EntTecDMXUSBProBox::StartSecondPort() {
    const ApiKey& key = provider_.GetApiKey();
    const uint8_t unlock[] = {StartByte, 13, 4, 0, key[0], key[1], key[2], key[3], EndByte};
    device_.Write(unlock);
    device_.Write(SetUpSecondPort);
    device_.Write(ReportFirstPort);
    device_.Write(ReportSecondPort);
    GetUniverse(1);
}

EntTecDMXUSBProUniverse& EntTecDMXUSBProBox::GetUniverse(uint8_t port) {
    auto& universe = universes_[port];
    if (!universe) {
        universe = new EntTecDMXUSBProUniverse(provider_, device_.GetNumber(), port);
        provider_.GetManager().RegisterUniverse(*universe);
    }
    return *universe;
}

} // namespace Communication::Providers
