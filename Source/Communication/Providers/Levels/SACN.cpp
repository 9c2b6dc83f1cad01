/*
 * Receives DMX levels over UDP multicast and merges them by universe and sender. Initialize starts
 * the thread, opens the socket, joins the groups and sets two timers. From then on OnDatagram
 * sorts packets by their vector: levels in either layout become a Frame and go to Take, which
 * updates the sender's Source and has the universe merge, while discovery packets note announced
 * universes. One timer drops silent senders; the other joins groups again, so that announcements
 * and network changes take effect. sourceCount_ has to match the Source entries of the universes
 * together.
 */
#include "Communication/Providers/Levels/SACN.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Clock.h"
#include "Core/Networking/Network.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::GetMilliseconds;
using Core::GetPhrase;
using Core::Networking::Network;
using Core::Networking::UDPSocket;
using Core::Types::Format;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

constexpr uint32_t DiscoveryGroup = 0xEFFFFAD6; ///< 239.255.250.214
constexpr uint32_t FirstGroup = 0xEFFF0000;     ///< that of universe n is n further
constexpr uint16_t LastUniverse = 63999;
constexpr int32_t MostConfiguredUniverses = 512;

/// A sender for one universe takes 2 KB.
constexpr uint32_t MostSources = 16384;

constexpr int ExpiryTimer = 100;
constexpr int NetworkTimer = 101;
constexpr uint32_t ExpiryPeriod = 500; ///< In milliseconds, as what follows.
constexpr uint32_t LongestSilence = 2500;
constexpr uint32_t AnnouncementTime = 31000;

constexpr uint8_t UsualPriority = 100;
constexpr uint8_t ChannelPriorityCode = 0xDD;
constexpr uint8_t PreviewOption = 0x80;

/// `16 | 0 | "ASC-E1.17" | vector at 18 | identity of the sender at 22 | ...` Numbers are big-endian.
enum Vector : uint32_t { OldLevelsVector = 3, LevelsVector = 4, ExtendedVector = 8 };
constexpr size_t RootLength = 38;
constexpr std::string_view Identifier("ASC-E1.17", 10);

bool IsRoot(const Packet& packet) {
    return packet.GetLength() >= RootLength && packet.GetBig16(0) == 16 && packet.GetBig16(2) == 0 &&
           packet.Has(4, Identifier);
}

} // namespace

SACN::SACN(Base::CommunicationManager& manager, uint16_t port)
    : NetworkProvider(manager, U"sACN"), interface_(GetPhrase(U"Communication", U"Interface"), 0, this),
      discovery_(GetPhrase(U"Communication", U"EnableDiscovery"), true),
      firstUniverse_(GetPhrase(U"Communication", U"FirstUniverse"), 1, 0, LastUniverse, this),
      lastUniverse_(GetPhrase(U"Communication", U"LastUniverse"), 16, 0, LastUniverse, this), port_(port) {
    PopulateInterfacesProperty(interface_);
    // The other three properties get their handler through their constructors. Without this line,
    // a change of the switch alone would not be saved.
    discovery_.AddHandler(*this);
}

void SACN::LoadSettings(const Core::Preferences& preferences) {
    LoadInterface(interface_, preferences);
    discovery_.LoadFrom(preferences, U"EnableDiscovery");
    firstUniverse_.LoadFrom(preferences, U"FirstUniverse");
    lastUniverse_.LoadFrom(preferences, U"LastUniverse");
}

void SACN::SaveSettings(Core::Preferences& preferences) const {
    if (!areSettingsChanged_)
        return;
    SaveInterface(interface_, preferences);
    discovery_.SaveTo(preferences, U"EnableDiscovery");
    firstUniverse_.SaveTo(preferences, U"FirstUniverse");
    lastUniverse_.SaveTo(preferences, U"LastUniverse");
}

std::vector<Core::Types::Property*> SACN::GetSettingsProperties() {
    PopulateInterfacesProperty(interface_);
    return {&interface_, &discovery_, &firstUniverse_, &lastUniverse_};
}

/// Keeps the universes in order, and not too many. Each correction comes back here and finds all well.
void SACN::PropertyChanged(Core::Types::Property& property) {
    areSettingsChanged_ = true;
    const int32_t first = firstUniverse_.GetValue();
    const int32_t last = lastUniverse_.GetValue();
    // The end that has just been moved stays, and the other one follows. From 1 to 16, a first
    // universe of 20 makes the last one 20, too. A last universe of 1000 makes the first one 1000
    // - 512 + 1 = 489, and 489 to 1000 are 512 universes.
    if (&property == &firstUniverse_) {
        if (last < first)
            lastUniverse_.SetValue(first);
        else if (last - first >= MostConfiguredUniverses)
            lastUniverse_.SetValue(first + MostConfiguredUniverses - 1);
    } else if (&property == &lastUniverse_) {
        if (last < first)
            firstUniverse_.SetValue(last);
        else if (last - first >= MostConfiguredUniverses)
            firstUniverse_.SetValue(last - MostConfiguredUniverses + 1);
    }
}

void SACN::CopySettings() {
    settings_ = {interface_.GetValue(), discovery_.IsOn(), firstUniverse_.GetValue(),
                 lastUniverse_.GetValue()};
}

bool SACN::Initialize() {
    if (!StartThread())
        return false;
    for (const Interface& network : GetNetworks(settings_.interface))
        LogStart(Core::LogLevel::Information, U"Communication::Providers::SACN::Initialize()",
                 Format(U"Using interface index {0} ({1})", network.index, network.displayText));
    // Close undoes a partial start here, because Cleanup does nothing before isRunning_ is set.
    if (!socket_.Open(*eventManager_, this, port_) || !JoinGroups()) {
        Close();
        return false;
    }
    // Not set earlier, because from now on OnDatagram writes to announced_, and JoinGroups has
    // just walked that map.
    isDiscovering_ = settings_.isDiscovering;
    eventManager_->AddTimer(this, ExpiryTimer, ExpiryPeriod);
    eventManager_->AddTimer(this, NetworkTimer, NetworkPeriod);
    isRunning_ = true;
    return true;
}

/// Desk programs on this computer may send over loopback alone. Universes that are only announced get the
/// room that the others leave.
bool SACN::JoinGroups() {
    std::vector<Interface> networks = GetNetworks(settings_.interface);
    networks.insert(networks.begin(), Interface{.index = Network::LoopbackIndex});
    std::vector<uint32_t> groups;
    if (settings_.isDiscovering)
        groups.push_back(DiscoveryGroup);
    const auto first = static_cast<uint32_t>(settings_.firstUniverse);
    const auto last = static_cast<uint32_t>(settings_.lastUniverse);
    // A last universe of 0 means that none is chosen.
    for (uint32_t universe = first; last > 0 && universe <= last; ++universe)
        groups.push_back(FirstGroup + universe);
    for (const auto& [universe, time] : announced_) {
        const bool isChosen = universe >= first && universe <= last;
        // Each group is joined in each network: with three networks and loopback, there is room
        // for a quarter of the memberships. Loopback also keeps the divisor from being 0. Chosen
        // universes were added above without this test and take their room first.
        if (!isChosen && groups.size() < UDPSocket::MostMemberships / networks.size())
            groups.push_back(FirstGroup + universe);
    }
    // Without a group there is nothing to fail, so the provider still starts and can take what is
    // sent to this computer directly.
    return socket_.SetGroups(groups, networks) || groups.empty();
}

void SACN::Cleanup() {
    if (isRunning_)
        Close();
}

// Timers and socket go before the maps are emptied, since their callbacks fill and walk these.
// Universes are unregistered while the map still holds them. The thread stops after the last use
// of eventManager_.
void SACN::Close() {
    isDiscovering_ = false;
    eventManager_->RemoveTimer(this, ExpiryTimer);
    eventManager_->RemoveTimer(this, NetworkTimer);
    socket_.Close();
    for (const auto& [number, universe] : universes_)
        GetManager().UnregisterUniverse(*universe);
    universes_.clear();
    sourceCount_ = 0;
    announced_.clear();
    StopThread();
}

void SACN::OnDatagram(UDPSocket&, uint32_t, uint16_t, const uint8_t* data, uint32_t length) {
    GetManager().GetFirewallMonitor().OnIncomingTraffic();
    const Packet packet(data, length);
    if (!IsRoot(packet))
        return;
    switch (packet.GetBig32(18)) {
    case LevelsVector:
        HandleLevels(packet);
        break;
    case OldLevelsVector:
        HandleOldLevels(packet);
        break;
    case ExtendedVector:
        if (isDiscovering_)
            HandleDiscovery(packet);
        break;
    }
}

///  40 u32  2               115 u16  length of what follows
///  44      name            117 u8   2
/// 108 u8   priority        118 u8   0xA1
/// 109 u16  synchronisation 119 u16  0
/// 111 u8   sequence        121 u16  1
/// 112 u8   options         123 u16  count of what follows
/// 113 u16  universe        125      start code, values ...
void SACN::HandleLevels(const Packet& packet) {
    constexpr size_t ValuesOffset = 126;
    // Counts the start code, too: 513 stands for 512 values. A count of 0 has to be refused, or
    // count - 1U below would wrap to a huge length.
    const uint16_t count = packet.GetBig16(123);
    if (packet.GetBig32(40) != 2 || packet.GetByte(117) != 2 || packet.GetByte(118) != 0xA1 ||
        packet.GetBig16(119) != 0 || packet.GetBig16(121) != 1 || count == 0 ||
        packet.GetLength() < ValuesOffset)
        return;
    Content content = packet.GetByte(112) & PreviewOption ? Content::Preview : Content::Levels;
    // The start code has the last word: 0xDD makes these priorities even with the preview option
    // set, and a code other than these two drops the packet.
    if (packet.GetByte(125) == ChannelPriorityCode)
        content = Content::ChannelPriorities;
    else if (packet.GetByte(125) != 0)
        return;
    Take(packet,
         {.universe = packet.GetBig16(113),
          .priority = packet.GetByte(108),
          .sequence = packet.GetByte(111),
          .content = content},
         packet.GetBytes(ValuesOffset, count - 1U));
}

///  40 u32  2               80 u16  length of what follows
///  44      name            82 u8   2
///  76 u8   priority        83 u8   0xA1
///  77 u8   sequence        84 u16  0, or 0xDD: the values are priorities
///  78 u16  universe        86 u16  1
///                          88 u16  count of values
///                          90      values ...
void SACN::HandleOldLevels(const Packet& packet) {
    constexpr size_t ValuesOffset = 90;
    const uint16_t code = packet.GetBig16(84);
    const uint16_t count = packet.GetBig16(88);
    if (packet.GetBig32(40) != 2 || packet.GetByte(82) != 2 || packet.GetByte(83) != 0xA1 ||
        (code != 0 && code != ChannelPriorityCode) || packet.GetBig16(86) != 1 || count == 0 ||
        packet.GetLength() < ValuesOffset)
        return;
    Take(packet,
         {.universe = packet.GetBig16(78),
          .priority = packet.GetByte(76),
          .sequence = packet.GetByte(77),
          .content = code == 0 ? Content::Levels : Content::ChannelPriorities},
         packet.GetBytes(ValuesOffset, count));
}

void SACN::Take(const Packet& packet, const Frame& frame, std::span<const uint8_t> values) {
    Uuid sender;
    std::ranges::copy(packet.GetBytes(22, sender.bytes.size()), sender.bytes.begin());
    SACNUniverse* const universe = FindOrAddUniverse(frame.universe, sender);
    if (!universe)
        return;
    // Creates the entry of a new sender, which FindOrAddUniverse has already counted. Its first
    // packet cannot be late, so it gets its time before DropSilentSources looks at it.
    SACNUniverse::Source& source = universe->sources[sender];
    if (source.IsLate(frame.content, frame.sequence))
        return;
    source.receivedAt = GetMilliseconds();
    const bool isPreview = frame.content == Content::Preview;
    // A source has one priority for both feeds, so a preview must not change the one that the live
    // levels count with.
    if (!isPreview)
        source.priority = frame.priority == 0 ? UsualPriority : frame.priority;
    // The setters below copy without a check of their own, so what passes the last channel is cut
    // off here.
    values = values.first(std::min(values.size(), Base::Levels().size()));
    if (frame.content == Content::ChannelPriorities)
        source.SetChannelPriorities(values);
    else
        source.SetLevels(values, isPreview);
    universe->Merge(isPreview);
}

// Counts a new sender, but leaves it to the caller to add it to sources. A caller that didn't
// would leave sourceCount_ too high, and IsReceiving would stay true.
SACNUniverse* SACN::FindOrAddUniverse(uint16_t number, const Uuid& sender) {
    const auto found = universes_.find(number);
    if (found != universes_.end() && found->second->sources.contains(sender))
        return found->second.Get();
    // Known senders have returned above and go on even when the limit is reached. 16384 sources of
    // 2 KB come to 32 MB.
    if (sourceCount_ == MostSources)
        return nullptr;
    ++sourceCount_;
    if (found != universes_.end())
        return found->second.Get();
    const Ref<SACNUniverse> universe = new SACNUniverse(*this, number);
    universes_.emplace(number, universe);
    GetManager().RegisterUniverse(*universe);
    return universe.Get();
}

///  40 u32  2               112 u16  its length, from here on, in the low 12 bits
///  44      name            114 u32  1
///                          118      page, last page
///                          120 u16  universes ...
void SACN::HandleDiscovery(const Packet& packet) {
    constexpr size_t ListOffset = 120;
    // A length field of 0x7058 has 0x058 = 88 in its low 12 bits, so the list ends at 112 + 88 =
    // 200 and holds (200 - 120) / 2 = 40 universes. A shorter packet ends it sooner.
    const size_t end = std::min<size_t>(packet.GetLength(), 112 + (packet.GetBig16(112) & 0xFFF));
    if (packet.GetBig32(40) != 2 || packet.GetBig32(114) != 1)
        return;
    for (size_t offset = ListOffset; offset + 2 <= end; offset += 2) {
        const uint16_t universe = packet.GetBig16(offset);
        // Adds or renews an entry; its group is joined at the next tick of NetworkTimer. As pages
        // only add, their order does not matter.
        if (universe >= 1 && universe <= LastUniverse)
            announced_[universe] = GetMilliseconds();
    }
}

void SACN::OnTimer(int id) {
    if (id == ExpiryTimer)
        return DropSilentSources();
    const uint32_t now = GetMilliseconds();
    // The unsigned difference stays right when the clock wraps. Old entries go before JoinGroups,
    // so that their groups are missing from the new list.
    std::erase_if(announced_, [=](const auto& entry) { return now - entry.second >= AnnouncementTime; });
    JoinGroups();
}

// Runs every 500 ms, so a sender goes about 2.5 to 3 s after its last accepted packet.
void SACN::DropSilentSources() {
    const uint32_t now = GetMilliseconds();
    std::erase_if(universes_, [&](const auto& entry) {
        SACNUniverse& universe = *entry.second;
        const size_t dropped = std::erase_if(universe.sources, [=](const auto& source) {
            return now - source.second.receivedAt > LongestSilence;
        });
        sourceCount_ -= static_cast<uint32_t>(dropped);
        // An abandoned universe is unregistered while the map still holds it, and then erased.
        // Otherwise the live levels are merged again, because those of a dropped sender may have
        // been the ones that counted.
        if (universe.sources.empty())
            GetManager().UnregisterUniverse(universe);
        else if (dropped > 0)
            universe.Merge(false);
        return universe.sources.empty();
    });
}

} // namespace Communication::Providers
