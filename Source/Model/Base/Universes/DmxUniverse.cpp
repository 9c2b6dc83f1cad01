/*
 * Mixes the levels of one DMX universe and keeps it tied to an external universe that supplies
 * them. Received levels wait in an inbox until `TakeReceivedLevels` fetches them; they become live
 * or blind levels, and `Mix` builds the output from one of the two with the overrides on top.
 * `Follow` changes the external universe, while `UpdateBinding` decides which one it should be.
 * The lock covers the identity of that universe, the inbox and the reset flag; the levels
 * themselves are changed outside it.
 */
#include "Model/Base/Universes/DmxUniverse.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Clock.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Resources/Services.h"

namespace Model::Base {

using Communication::Base::CommunicationManager;
using Core::CriticalSectionGuard;
using Core::Types::Format;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

namespace Since {
constexpr uint32_t PatchStyle = 240000003;
} // namespace Since

// Writing and reading both go through this one list, so a field added or moved here changes the
// stored record for both.
void ListFields(const auto& fields) {
    fields(&DmxUniverse::name, &DmxUniverse::patchBase);
    fields.Since(Since::PatchStyle, &DmxUniverse::patchStyle);
    fields(&DmxUniverse::blockAutoConnection, &DmxUniverse::showLevelsInDmx,
           &DmxUniverse::externalUniverseKey);
}

/// Of universes that were stored without one.
DmxUniverse::PatchStyle GuessPatchStyle(uint32_t patchBase) {
    return patchBase ? DmxUniverse::PatchStyle::Contiguous : DmxUniverse::PatchStyle::Indexed;
}

void CopyChannels(const DmxUniverse::Levels& source, const DmxUniverse::Mask& mask,
                  DmxUniverse::Levels& target) {
    for (size_t channel = 0; channel < target.size(); ++channel) {
        if (mask[channel])
            target[channel] = source[channel];
    }
}

} // namespace

// Mixing

void DmxUniverse::SetLevels(const Levels& levels, const Mask& mask) {
    CopyChannels(levels, mask, live_);
    Mix();
}

void DmxUniverse::SetChannelLevel(uint32_t channel, uint8_t level) {
    if (channel >= live_.size())
        return;
    live_[channel] = level;
    Mix();
}

void DmxUniverse::ResetLevels() {
    // The flag is set before the request, so that an answer finds it. The external universe may
    // report levels that have not changed since it last sent them; without the flag, `OnLevels`
    // would drop them and the channels would stay cleared.
    SetLevels({}, Mask().set());
    {
        const CriticalSectionGuard guard(lock_);
        isReset_ = true;
    }
    if (const Ref<Communication::Base::Universe> universe = FindExternalUniverse())
        universe->RequestLevels();
}

void DmxUniverse::SetOverrides(const Levels& levels, const Mask& mask) {
    CopyChannels(levels, mask, overrides_);
    // Masks add up over several calls, until `ReleaseOverrides` takes channels out again. Released
    // values remain in `overrides_`, but count for nothing without their bit.
    overridden_ |= mask;
    Mix();
}

void DmxUniverse::ReleaseOverrides(const Mask& mask) {
    overridden_ &= ~mask;
    Mix();
}

/// The clock may have wrapped in between, so only the difference counts.
bool DmxUniverse::IsBlindActive() const {
    constexpr uint32_t Pause = 1500; // Consoles repeat their levels more often than that.
    const BlindLevelsMode mode = blindLevelsMode.Get();
    if (mode != BlindLevelsMode::Automatic)
        return mode == BlindLevelsMode::Only;
    // A time of 0 means that no blind levels have come. With unsigned 32-bit numbers the
    // difference survives a wrap: a time of 4294967000 and a clock of 1000 give 1296, which is
    // still within the pause.
    return blindTime_ && Core::GetMilliseconds() - blindTime_ < Pause;
}

void DmxUniverse::Mix(uint32_t announcement) {
    // Remembered so that `MixReceived` can tell when the choice between live and blind has changed
    // since the last mix.
    isOutputBlind_ = IsBlindActive();
    output_ = isOutputBlind_ ? blind_ : live_;
    if (overridden_.any())
        CopyChannels(overrides_, overridden_, output_);
    PropertyChanged(announcement, {});
}

void DmxUniverse::MixReceived(uint8_t flags) {
    const bool isBlind = IsBlindActive();
    // Changes on the side that isn't shown are stored but need no new mix. A switch of sides does
    // need one, even when no level has changed.
    if (isBlind != isOutputBlind_ || flags & (isBlind ? BlindChanged : LiveChanged))
        Mix(OutputReceived);
}

void DmxUniverse::TakeReceivedLevels() {
    if (std::exchange(mustRepeat_, false))
        PropertyChanged(OutputMixed, {});
    Inbox received;
    {
        // Only the swap happens under the lock, so `OnLevels` can fill a new inbox while the old
        // packets are mixed and announced.
        const CriticalSectionGuard guard(lock_);
        std::swap(received, inbox_);
    }
    // Asks for `isEmpty` and not for packets: levels that came without a change leave no packet,
    // but their time still keeps the blind levels active.
    if (!received.isEmpty)
        blindTime_ = received.blindTime;
    // Packets are mixed one by one, so a level that went up and down again between two calls still
    // appears in the output.
    for (const Inbox::Packet& packet : received.packets) {
        if (packet.flags & LiveChanged)
            live_ = packet.live;
        if (packet.flags & BlindChanged)
            blind_ = packet.blind;
        MixReceived(packet.flags);
    }
    MixReceived(0); // Blind levels end also when nothing comes any more.
}

// The universe that this one follows

void DmxUniverse::OnUniverseGone(Communication::Base::Universe& universe) {
    const CriticalSectionGuard guard(lock_);
    // A call may come from a universe that was followed before; it must not end the present
    // connection.
    if (universe.GetIdentity() == externalUniverse_)
        externalUniverse_ = {};
}

void DmxUniverse::OnLevels(Communication::Base::Universe& universe, const Levels& live, const Levels& blind,
                           uint32_t blindTime, uint8_t flags) {
    const CriticalSectionGuard guard(lock_);
    if (universe.GetIdentity() != externalUniverse_)
        return;
    inbox_.isEmpty = false;
    inbox_.blindTime = blindTime;
    // The reset flag is used up only by live levels. A packet with blind levels alone leaves it
    // for the next one.
    if (flags & LiveReceived && std::exchange(isReset_, false))
        flags |= LiveChanged;
    flags &= LiveChanged | BlindChanged;
    if (!flags)
        return;
    // When the inbox is full, the new packet replaces the last one and takes over its flags. If
    // that one had changed live levels and the new one only blind levels, both are marked, and
    // both are taken from the new packet, which carries full sets.
    if (inbox_.packets.size() == Inbox::MaxPackets) {
        flags |= inbox_.packets.back().flags;
        inbox_.packets.pop_back();
    }
    inbox_.packets.push_back({live, blind, flags});
}

void DmxUniverse::Follow(const Uuid& universe) {
    CommunicationManager* const manager = GetServices().communicationManager;
    if (!manager)
        return;
    Uuid previous = universe;
    {
        const CriticalSectionGuard guard(lock_);
        // The identity changes before the handlers do. From here on, `OnLevels` ignores the
        // previous universe and accepts the new one, even if levels arrive while the handler is
        // being added. Packets still waiting belong to the previous one and are dropped.
        std::swap(externalUniverse_, previous);
        inbox_ = {};
    }
    if (!previous.IsNil())
        manager->RemoveUniverseHandler(previous, *this);
    if (universe.IsNil() || manager->AddUniverseHandler(universe, *this))
        return;
    // The handler could not be added, so the identity must not claim a connection. Being nil
    // again, it lets `UpdateBinding` try once more.
    const CriticalSectionGuard guard(lock_);
    externalUniverse_ = {};
}

void DmxUniverse::BindExternalUniverse(const Uuid& identity, const String& key) {
    Follow(identity);
    // The key is kept even if `Follow` had no success, so that `UpdateBinding` can look for the
    // universe later.
    externalUniverseKey = identity.IsNil() ? String() : key;
}

void DmxUniverse::UpdateBinding() {
    const CommunicationManager* const manager = GetServices().communicationManager;
    if (!manager)
        return;
    // First the universe that was chosen by its key, if it isn't connected yet. Unless automatic
    // connection is blocked, the number then decides: a patch base of 1 looks for number 0, and
    // what it finds replaces the chosen one.
    if (GetExternalUniverse().IsNil() && !externalUniverseKey.IsNullOrEmpty()) {
        const Uuid chosen = manager->FindUniverseByPathKey(externalUniverseKey);
        if (!chosen.IsNil())
            Follow(chosen);
    }
    if (blockAutoConnection.Get())
        return;
    const Uuid present = GetExternalUniverse();
    const Uuid found = manager->FindUniverseByNumber(patchBase.Get() - 1);
    if (found == present)
        return;
    // The universe is about to be replaced, and its key would lead back to it. A key whose
    // universe has not been found yet stays.
    if (!present.IsNil())
        externalUniverseKey = nullptr;
    Follow(found);
}

Uuid DmxUniverse::GetExternalUniverse() const {
    const CriticalSectionGuard guard(lock_);
    return externalUniverse_;
}

Ref<Communication::Base::Universe> DmxUniverse::FindExternalUniverse() const {
    const CommunicationManager* const manager = GetServices().communicationManager;
    return manager ? manager->FindUniverse(GetExternalUniverse()) : nullptr;
}

String DmxUniverse::GetExternalUniverseText() const {
    // Null when nothing is wanted, a phrase when a key is still waiting for its universe. With an
    // identity, the name is given, or null if the manager doesn't find the universe.
    if (GetExternalUniverse().IsNil())
        return externalUniverseKey.IsNullOrEmpty()
                   ? nullptr
                   : Core::GetPhrase(U"DMXUniverse", U"SearchingForExternalUniverse");
    const Ref<Communication::Base::Universe> universe = FindExternalUniverse();
    return universe ? universe->GetDisplayName() : nullptr;
}

String DmxUniverse::FormatPatchBaseRange(uint32_t patchBase, PatchStyle style) {
    if (style == PatchStyle::Contiguous)
        return Format(U"{0}-{1}", GetFirstAddress(patchBase), GetFirstAddress(patchBase + 1) - 1);
    return Format(U"{0}.1-512", patchBase);
}

void DmxUniverse::Detach(bool byUndo) {
    Follow({});
    ReleaseOverrides(Mask().set()); // Who plays a snapshot won't find the universe to do it.
    ProjectItem::Detach(byUndo);
}

void DmxUniverse::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    // A universe that is not attached, such as one being read from a record, neither mixes nor
    // connects because of these properties. `Mix` and the binding come before the base class is
    // told.
    if (IsAttached()) {
        if (propertyId == BlindLevelsModeId)
            Mix();
        else if (propertyId == PatchBaseId || propertyId == BlockAutoConnectionId)
            UpdateBinding();
    }
    ProjectItem::PropertyChanged(propertyId, flags);
}

// Records

void DmxUniverse::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeItem(writer);
    ListFields(WriteFields(context, writer, *this));
    // Of the levels only the live ones are stored. Blind levels and overrides are left out, and
    // `Deserialize` mixes the output anew.
    writer.Write<Levels>(live_);
}

std::unique_ptr<DmxUniverse> DmxUniverse::Deserialize(ProjectDeserializationContext& context,
                                                      Core::IO::StreamReader& reader, Project* project) {
    auto universe = std::make_unique<DmxUniverse>(project);
    universe->DeserializeItem(context, reader);
    ListFields(ReadFields(context, reader, *universe));
    // The guess needs the patch base, so it has to wait until the fields have been read.
    if (context.version < Since::PatchStyle)
        universe->patchStyle.Store(GuessPatchStyle(universe->patchBase.Get()));
    universe->live_ = reader.Read<Levels>();
    universe->Mix();
    return CompleteRecord(context, reader, std::move(universe));
}

std::unique_ptr<DmxUniverse> DmxUniverse::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                               const Core::IO::BlockTree& block,
                                                               Project* project) {
    if (block.GetName() != U"DMXUniverse")
        return nullptr;
    auto universe = std::make_unique<DmxUniverse>(project);
    universe->DeserializeItem(context, block);
    ReadProperty(context, block, U"Name", universe->name);
    ReadProperty(context, block, U"PatchBase", universe->patchBase);
    // This format is read without a patch style, so it is guessed whatever the version. A base of
    // 0 gives indexed, others contiguous.
    universe->patchStyle.Store(GuessPatchStyle(universe->patchBase.Get()));
    ReadProperty(context, block, U"BlockAutoConnection", universe->blockAutoConnection);
    ReadProperty(context, block, U"ShowLevelsInDMX", universe->showLevelsInDmx);
    block.GetString(context, U"EDCUniverseRecreationData", universe->externalUniverseKey);
    block.GetValue(context, U"LiveLevels", universe->live_);
    universe->Mix();
    // Failures are looked at once, after everything was read; a universe read in part is then
    // discarded.
    return context.IsFailed() ? nullptr : std::move(universe);
}

} // namespace Model::Base
