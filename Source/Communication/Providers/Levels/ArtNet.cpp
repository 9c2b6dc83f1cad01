#include "Communication/Providers/Levels/ArtNet.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Clock.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

#include <cstddef>

namespace Communication::Providers {

using Core::GetMilliseconds;
using Core::Networking::Network;
using Core::Networking::UDPSocket;

namespace {

constexpr std::string_view Identifier("Art-Net", 8);
constexpr uint16_t PollOperation = 0x2000;
constexpr uint16_t LevelsOperation = 0x5000;
constexpr size_t SmallestPoll = 14;
constexpr size_t LevelsOffset = 18;

constexpr int ExpiryTimer = 100;
constexpr int ReplyTimer = 101;
constexpr uint32_t ExpiryPeriod = 500; ///< In milliseconds, as what follows.
constexpr uint32_t ReplyPeriod = 934;
constexpr uint32_t LongestSilence = 4500;

constexpr uint32_t LoopbackAddress = 0x7F000001;

/// Many consoles send only what somebody has announced. It isn't 63, since some count from 1.
constexpr int LastAnnouncedUniverse = 64;

/// What consoles are told about this program.
struct PollReply {
    char identifier[8] = "Art-Net";
    uint8_t operation[2] = {0x00, 0x21};
    uint8_t address[4] = {};
    uint8_t port[2] = {ArtNet::Port & 0xFF, ArtNet::Port >> 8};
    uint8_t firmware[2] = {};
    uint8_t net = 0;
    uint8_t subnet = 0;
    uint8_t oemCode[2] = {0x00, 0xFF}; ///< unknown
    uint8_t biosVersion = 0;
    uint8_t status = 0xF0;
    uint8_t manufacturer[2] = {0xF0, 0x7F}; ///< a prototype
    char shortName[18] = "Trelvan";
    char longName[64] = "Trelvan";
    char report[64] = {};
    uint8_t portCount[2] = {0, 4};
    uint8_t portTypes[4] = {0x85, 0x85, 0x85, 0x85}; ///< outputs that speak Art-Net
    uint8_t goodInputs[4] = {};
    uint8_t goodOutputs[4] = {};
    uint8_t inputs[4] = {};
    uint8_t outputs[4] = {}; ///< With their sub-net: some consoles read it only here.
    uint8_t videoMacroRemote[6] = {};
    uint8_t style = 6; ///< a visualiser
    uint8_t hardwareAddress[6] = {};
    uint8_t firstReplyAddress[4] = {};
    uint8_t bindIndex = 0; ///< From 2 on for replies that go on with the first one.
    uint8_t rest[27] = {};
};
static_assert(sizeof(PollReply) == 239 && offsetof(PollReply, bindIndex) == 211);

} // namespace

bool ArtNet::Initialize() {
    if (!StartThread())
        return false;
    if (!socket_.Open(*eventManager_, this, port_)) {
        StopThread();
        return false;
    }
    eventManager_->AddTimer(this, ExpiryTimer, ExpiryPeriod);
    eventManager_->AddTimer(this, ReplyTimer, ReplyPeriod);
    isRunning_ = true;
    return true;
}

void ArtNet::Cleanup() {
    if (!isRunning_)
        return;
    eventManager_->RemoveTimer(this, ExpiryTimer);
    eventManager_->RemoveTimer(this, ReplyTimer);
    socket_.Close();
    Core::Log(
        Core::LogLevel::Information, U"Communication::Providers::ArtNet::Cleanup",
        Core::Types::Format(U"Received {0} packets: {1} polls, {2} dmx frames ({3} colliding). {4} were "
                            U"malformed. {5} polls from unknown sub-net.",
                            counts_.packets, counts_.polls, counts_.frames, counts_.collidingFrames,
                            counts_.malformed, counts_.pollsFromUnknownSubnet));
    for (const auto& [portAddress, universe] : universes_)
        GetManager().UnregisterUniverse(*universe);
    universes_.clear();
    StopThread();
}

bool ArtNet::IsReceiving() const {
    return receivedAt_ != 0 && GetMilliseconds() - receivedAt_ < LongestSilence;
}

void ArtNet::OnDatagram(UDPSocket&, uint32_t sender, uint16_t, const uint8_t* data, uint32_t length) {
    GetManager().GetFirewallMonitor().OnIncomingTraffic();
    receivedAt_ = GetMilliseconds();
    ++counts_.packets;
    const Packet packet(data, length);
    if (length < 12 || !packet.Has(0, Identifier)) {
        ++counts_.malformed;
        return;
    }
    switch (packet.GetLittle16(8)) {
    case PollOperation:
        ++counts_.polls;
        if (length >= SmallestPoll)
            pollers_.insert(sender);
        else
            ++counts_.malformed;
        break;
    case LevelsOperation:
        ++counts_.frames;
        HandleLevels(packet, sender);
        break;
    }
}

/// `ID[8] | operation | version | sequence | physical port | Port-Address | big-endian count | levels ...`
void ArtNet::HandleLevels(const Packet& packet, uint32_t sender) {
    const uint16_t count = packet.GetBig16(16);
    if (packet.GetLength() < LevelsOffset + count) {
        ++counts_.malformed;
        return;
    }
    const uint16_t portAddress = packet.GetLittle16(14);
    Core::Types::Ref<ArtNetUniverse>& universe = universes_[portAddress];
    if (!universe) {
        universe = new ArtNetUniverse(*this, portAddress, sender, packet.GetByte(13));
        GetManager().RegisterUniverse(*universe);
    }
    if (universe->GetSender() != sender) {
        ++counts_.collidingFrames;
        return;
    }
    universe->receivedAt = GetMilliseconds();
    universe->SetChannels(0, packet.GetBytes(LevelsOffset, count), false);
}

void ArtNet::OnTimer(int id) {
    if (id == ExpiryTimer)
        DropSilentUniverses();
    else
        AnswerPolls();
}

void ArtNet::DropSilentUniverses() {
    const uint32_t now = GetMilliseconds();
    std::erase_if(universes_, [&](const auto& entry) {
        const bool isSilent = now - entry.second->receivedAt > LongestSilence;
        if (isSilent)
            GetManager().UnregisterUniverse(*entry.second);
        return isSilent;
    });
}

void ArtNet::AnswerPolls() {
    if (pollers_.empty())
        return;
    const std::vector<Network::HostIPAddress> ownAddresses = Network::GetHostIPAddresses();
    for (const uint32_t poller : pollers_)
        SendPollReply(poller, ownAddresses);
    pollers_.clear();
}

/// With the address under which the poller reaches this computer.
void ArtNet::SendPollReply(uint32_t destination, const std::vector<Network::HostIPAddress>& ownAddresses) {
    const auto found = std::ranges::find_if(ownAddresses, [=](const Network::HostIPAddress& own) {
        return (own.address & own.netMask) == (destination & own.netMask);
    });
    uint32_t address = LoopbackAddress;
    if (found != ownAddresses.end()) {
        address = found->address;
    } else {
        ++counts_.pollsFromUnknownSubnet;
        if (!ownAddresses.empty())
            address = ownAddresses.front().address;
    }
    // Each reply has room for four. Simple consoles keep the last one, so the first universes come last.
    for (int first = LastAnnouncedUniverse; first >= 0; first -= 4) {
        PollReply reply;
        for (int i = 0; i < 4; ++i) {
            reply.address[i] = static_cast<uint8_t>(address >> (24 - 8 * i));
            reply.outputs[i] = static_cast<uint8_t>(first + i);
        }
        reply.subnet = static_cast<uint8_t>(first / 16);
        if (first > 0) {
            std::ranges::copy(reply.address, reply.firstReplyAddress);
            reply.bindIndex = static_cast<uint8_t>(first / 4 + 1);
        }
        socket_.Send(destination, port_, &reply, sizeof reply);
    }
}

} // namespace Communication::Providers
