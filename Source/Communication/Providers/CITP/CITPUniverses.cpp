/*
 * Keeps the universes of one console and moves levels both ways. Levels arrive in channel blocks
 * from the console, or are copied from a universe of another link that the console has named as
 * its source; both paths end in Fill, which creates and registers a universe when its first levels
 * come. SendLevels goes the other way, for universes that already exist. The mutex in the shared
 * names guards the slots and sources too, and is released before the manager or the session is
 * called.
 */
#include "Communication/Providers/CITP/CITPUniverses.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/CITP/CITP.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using namespace CITPProtocol;

using Core::Types::Format;

namespace {

// DispatchCITP picks from this table, so a new message needs an entry here besides its Handle
// overload.
constexpr CITPMessageHandler<CITPUniverses> Handlers[] = {
    HandleCITP<CITPUniverses, SDMX_Capabilities>,
    HandleCITP<CITPUniverses, SDMX_UniverseName>,
    HandleCITP<CITPUniverses, SDMX_EncryptionIdentifier>,
    HandleCITP<CITPUniverses, SDMX_ChannelBlock>,
    HandleCITP<CITPUniverses, SDMX_SetExternalSource>,
    HandleCITP<CITPUniverses, SDMX_SetExternalUniverseSource>,
};

void Log(const String& message) {
    Core::Log(Core::LogLevel::Information, U"Communication::Providers::CITPSession::HandleCITPMessage",
              message);
}

} // namespace

// The universes hold references to the same names, so they can still tell their titles if they
// outlive this object.
CITPUniverses::CITPUniverses(CITPSession& session, const String& consoleName)
    : session_(session), names_(new CITPNames) {
    names_->console = consoleName;
}

String CITPUniverses::GetConsoleName() const {
    const std::lock_guard lock(names_->mutex);
    return names_->console;
}

void CITPUniverses::SetConsoleName(const String& name) {
    const std::lock_guard lock(names_->mutex);
    names_->console = name;
}

/// Several threads may want the same new one.
void CITPUniverses::Fill(uint8_t index, const std::function<void(CITPUniverse&)>& setLevels) {
    Universe universe;
    bool isNew = false;
    {
        // The lock ends before the calls below, because whoever asks the universe for its name
        // locks this mutex again.
        const std::lock_guard lock(names_->mutex);
        Universe& slot = slots_[index].universe;
        isNew = !slot;
        // Just one thread finds the slot empty, and so the universe is registered once.
        if (isNew)
            slot = new CITPUniverse(session_.GetProvider(), names_, index);
        universe = slot;
    }
    // Set before registering, so that the universe already has levels when others first find it.
    setLevels(*universe);
    if (!isNew)
        return;
    session_.GetProvider().GetManager().RegisterUniverse(*universe);
    session_.TellUniversesChanged();
}

void CITPUniverses::Follow(const Base::Universe& universe, CITPSource source, uint8_t flags) {
    // Spares the lock and the search as long as the console has named no source.
    if (!hasSources_)
        return;
    // GetFollowers returns a list of its own and has let go of the mutex, which Fill needs.
    for (const uint8_t index : GetFollowers(source))
        Fill(index, [&](CITPUniverse& follower) { follower.CopyLevelsFrom(universe, flags); });
}

/// Where the console has named its first universe, that decides alone.
std::vector<uint8_t> CITPUniverses::GetFollowers(CITPSource source) const {
    std::vector<uint8_t> followers;
    const std::lock_guard lock(names_->mutex);
    for (size_t index = 0; index < slots_.size(); ++index) {
        // The console's universes count up from its first source: with "ArtNet/0/2/1", index 3
        // follows Art-Net number 5. The sum has 64 bits because Nowhere plus an index would
        // overflow 32. With another protocol, the slot's own source must match exactly.
        const bool isFollower = source_.protocol == source.protocol
                                    ? source_.number + static_cast<int64_t>(index) == source.number
                                    : slots_[index].source == source;
        if (isFollower)
            followers.push_back(static_cast<uint8_t>(index));
    }
    return followers;
}

std::optional<uint8_t> CITPUniverses::FindIndex(const Core::Types::Uuid& universe) const {
    const std::lock_guard lock(names_->mutex);
    // Slots are empty until levels have come, so a universe that was merely named isn't found.
    const auto found = std::ranges::find_if(
        slots_, [&](const Slot& slot) { return slot.universe && slot.universe->GetIdentity() == universe; });
    return found == slots_.end() ? std::nullopt : std::optional(static_cast<uint8_t>(found - slots_.begin()));
}

Core::Types::Uuid CITPUniverses::FindIdentity(uint8_t index) const {
    const std::lock_guard lock(names_->mutex);
    const Universe& universe = slots_[index].universe;
    return universe ? universe->GetIdentity() : Core::Types::Uuid();
}

void CITPUniverses::SendLevels(const Core::Types::Uuid& universe,
                               const std::vector<Base::UserSession::ChannelLevel>& levels) {
    const std::optional<uint8_t> index = FindIndex(universe);
    if (!index || levels.empty())
        return;
    // Channels 5, 6, 7 make one block from 5; 5, 7 or 6, 5 don't. A single level counts as a
    // block. The list isn't empty here, which front() relies on.
    const bool isBlock = std::ranges::adjacent_find(levels, [](const auto& level, const auto& next) {
                             return next.channel != level.channel + 1;
                         }) == levels.end();
    if (isBlock) {
        SDMX_ChannelBlock block{false, *index, levels.front().channel, {}};
        for (const auto& level : levels)
            block.levels.push_back(level.level);
        session_.Send(std::move(block));
    } else if (takesLists_) {
        SDMX_ChannelList list;
        for (const auto& level : levels)
            list.levels.push_back({*index, level.channel, level.level});
        session_.Send(std::move(list));
    } else {
        // A console that hasn't announced lists gets one block of a single level for each channel.
        for (const auto& level : levels)
            session_.Send(SDMX_ChannelBlock{false, *index, level.channel, {level.level}});
    }
}

void CITPUniverses::HandleMessage(const CITPRequest& request) {
    DispatchCITP(Handlers, *this, request);
}

void CITPUniverses::HandleMessagesEnd() {
    // Several new sources in one batch of messages lead to one notification, after the last of
    // them.
    if (std::exchange(areSourcesNew_, false))
        session_.GetProvider().GetManager().NotifyAllUniversesChanged();
}

void CITPUniverses::Handle(const SDMX_Capabilities& message) {
    // Each capabilities message replaces the earlier answer.
    takesLists_ = std::ranges::count(message.capabilities, SDMX_Capabilities::ChannelList) > 0;
    Log(Format(U"Received capabilities for CITP session '{0}': ChLs={1}.", GetConsoleName(),
               takesLists_ ? String(U"y") : U"n"));
}

void CITPUniverses::Handle(const SDMX_UniverseName& message) {
    const String name = CleanText(message.name);
    Log(Format(U"Setting the name of universe {0} in CITP session '{1}' to '{2}'.", message.universe + 1,
               GetConsoleName(), name));
    {
        const std::lock_guard lock(names_->mutex);
        names_->universes[message.universe] = name;
    }
    // Sent after the lock is released, since listeners may read the names at once.
    session_.GetProvider().GetManager().NotifyUniversesRenamed();
}

/// The first one that is known stays.
void CITPUniverses::Handle(const SDMX_EncryptionIdentifier& message) {
    if (decryption_)
        return;
    // An identifier that Find doesn't know leaves this empty, so a later one can still set it. One
    // that is known but has no key stays.
    decryption_ = CITPDecryption::Find(message.identifier, session_.GetProvider().GetKeys());
    if (decryption_ && !decryption_->HasKey())
        Log(Format(U"There is no key for the levels of CITP session '{0}'.", GetConsoleName()));
}

void CITPUniverses::Handle(SDMX_ChannelBlock& message) {
    // Works on the message's own levels, so what follows sees them decrypted. A block that fails
    // is dropped whole.
    if (decryption_ && !decryption_->Decrypt(message.levels))
        return;
    // Blind levels alone create no universe; they are kept only for one that exists.
    if (message.isBlind && FindIdentity(message.universe).IsNil())
        return;
    Fill(message.universe, [&](CITPUniverse& universe) {
        universe.SetChannels(message.firstChannel, message.levels, message.isBlind);
    });
}

void CITPUniverses::Handle(const SDMX_SetExternalSource& message) {
    const String connection = CleanText(message.connection);
    Log(Format(U"Setting external DMX source to '{0}' for CITP session '{1}'.", connection,
               GetConsoleName()));
    {
        const std::lock_guard lock(names_->mutex);
        // A text that Parse doesn't know resets this to None, and the sources of the single
        // universes count again for every protocol.
        source_ = CITPSource::Parse(connection);
    }
    // The notification waits for HandleMessagesEnd.
    hasSources_ = areSourcesNew_ = true;
}

void CITPUniverses::Handle(const SDMX_SetExternalUniverseSource& message) {
    const String connection = CleanText(message.connection);
    Log(Format(U"Setting external universe DMX source to '{0}' for CITP session '{1}', universe {2}.",
               connection, GetConsoleName(), message.universe));
    {
        const std::lock_guard lock(names_->mutex);
        // Has no effect on a protocol that the console-wide source uses, but is kept for when that
        // changes.
        slots_[message.universe].source = CITPSource::Parse(connection);
    }
    hasSources_ = areSourcesNew_ = true;
}

// The slots keep their universes, and Fill registers only new ones. Levels that come after this
// would not bring a universe back, so call it when the session ends.
void CITPUniverses::Unregister() {
    for (const Slot& slot : slots_) {
        if (slot.universe)
            session_.GetProvider().GetManager().UnregisterUniverse(*slot.universe);
    }
}

} // namespace Communication::Providers
