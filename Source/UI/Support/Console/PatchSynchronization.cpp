/*
 * Keeps a project's fixtures in step with a lighting console, in both directions. Towards the
 * console, a change counter tells that something has happened, and `TakeChanges` compares a new
 * snapshot of the project with the last one. From the console, entries are matched to fixtures by
 * console identifier, by patch or by channel and applied under a write transaction. In the methods
 * that add, patch, exchange and modify, the entries that found no fixture go on to `pending_`, and
 * the returned flag comes from there. A call of `SetKnown` makes the present state the base of the
 * next comparison, so whatever was applied before it isn't told as a change.
 */
#include "UI/Support/Console/PatchSynchronization.h"

#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Library/TableEntry.h"
#include "Model/Base/Document/DocumentPropertiesTrigger.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureAim.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Copies/ReplaceOperation.h"
#include "UI/Support/Console/ConsoleEntries.h"

#include <algorithm>
#include <map>
#include <optional>
#include <unordered_set>

namespace UI::Support {

using Communication::Base::FixtureData;
using Communication::Base::FixtureIdentificationData;
using Communication::Base::FixtureModificationData;
using Core::Types::Format;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Model::Base::DmxUniverse;
using Model::Base::DocumentWriteTransactionLock;
using Model::Base::Fixture;
using Model::Base::FixtureController;
using Model::Base::LightingFixture;
using Model::Base::Object;
using Model::Base::Project;
using namespace ConsoleFixtures;

namespace {

// `trigger_` watches these. Except for the active mode, they are what `SetPatch`, `SetTexts` and
// `SetTransformation` write. The console identifier isn't among them.
constexpr Model::Base::DocumentPropertiesTrigger::Property PatchProperties[] = {
    {0, FixtureController::PatchId},
    {0, FixtureController::ActiveModeId},
    {0, Object::UnitId},
    {0, Object::NoteId},
    {0, Object::TransformationId},
    {0, Fixture::ChannelId},
    {0, Fixture::CircuitId},
};

using Modification = FixtureModificationData;
using FixtureEntries = ConsoleEntries<FixtureData>;
using ModificationEntries = ConsoleEntries<Modification>;

// Turns the reserved value into an empty key. Fixtures of the project can have
// `NoConsoleIdentifier` too, and as an ordinary key it would match them with unrelated entries.
std::optional<uint32_t> FindIdentifier(const FixtureData& fixture) {
    const bool hasIdentifier = fixture.consoleIdentifier != FixtureData::NoConsoleIdentifier;
    return hasIdentifier ? std::optional(fixture.consoleIdentifier) : std::nullopt;
}

/// For consoles that know their fixtures by nothing else.
std::optional<uint16_t> FindChannel(const FixtureData& fixture) {
    // Channel 0 means none. An entry with an identifier gets no channel key, so it can't be
    // matched in both ways.
    const bool hasChannel = !FindIdentifier(fixture) && fixture.channel != 0;
    return hasChannel ? std::optional(fixture.channel) : std::nullopt;
}

using Patch = std::tuple<Uuid, uint16_t, uint16_t>; ///< Universe, first channel, count.

// The key for fixtures that have the console's patch but not yet its identifier. All three parts
// must agree: an entry at channel 101 with 16 channels doesn't match a fixture at 101 with 12.
// Entries without an identifier are left out, as `AddFixtures` would have nothing to hand over to
// the fixture.
std::optional<Patch> FindPatch(const FixtureData& fixture) {
    if (!FindIdentifier(fixture) || fixture.universe.IsNil())
        return std::nullopt;
    return Patch(fixture.universe, fixture.patchChannel, fixture.channelCount);
}

/// The project's universes by those that they follow. Of several that follow one, the first counts.
class ProjectUniverses {
public:
    explicit ProjectUniverses(const Project& project) {
        for (DmxUniverse* const universe : project.universes)
            universes_.emplace(universe->GetExternalUniverse(), universe);
    }

    /// Null when there is none.
    DmxUniverse* Find(const Uuid& external) const {
        // Nil is refused even if the map has such a key. Otherwise an unpatched entry could end up
        // in a project universe that follows no other.
        const auto found = universes_.find(external);
        return external.IsNil() || found == universes_.end() ? nullptr : found->second;
    }

private:
    std::map<Uuid, DmxUniverse*> universes_;
};

/// To no universe where the project has no such one.
void SetPatch(FixtureController& controller, const FixtureData& data, const ProjectUniverses& universes,
              bool undo) {
    // An entry without a universe takes the fixture out of its universe but leaves its channel
    // number as it was. If the entry names a universe that the project lacks, with channel 21, the
    // fixture gets channel 21 and no universe.
    if (!data.universe.IsNil())
        controller.patch.channel.Set(data.patchChannel, undo);
    controller.patch.universe.Set(universes.Find(data.universe), undo);
}

// `changes` is a set of bits. Those for the patch and the transformation are ignored here;
// `ModifyFixtures` handles them itself.
void SetTexts(Fixture& fixture, const FixtureData& data, uint8_t changes, bool undo) {
    if (changes & Modification::Unit)
        fixture.unit.Set(data.unit, undo);
    if (changes & Modification::Channel)
        fixture.channel.Set(data.channel, undo);
    if (changes & Modification::Circuit)
        fixture.circuit.Set(data.circuit, undo);
    if (changes & Modification::Note)
        fixture.note.Set(data.note, undo);
}

/// Without a scale.
Matrix4f GetPlace(const Fixture& fixture, const FixtureData& data) {
    const Matrix4f position = Matrix4f::CreateTranslation(data.position);
    const bool isLamp = fixture.GetFixtureKind() == Fixture::FixtureKind::Lighting;
    // Here the console has told only where the beam points, not how the body is turned, so the
    // place of the body must be derived from the lamp's own geometry. A given `rotation` takes
    // precedence.
    if (isLamp && !data.rotation && data.beamAxisRotation)
        return Model::Base::LightingFixtureAim::FindPlaceForBeamAxis(
            static_cast<const LightingFixture&>(fixture),
            Matrix4f::CreateFromEulerAngles(*data.beamAxisRotation) * position);
    // A lamp uses `rotation`. Other fixtures prefer `beamAxisRotation` when both are given and
    // fall back to `rotation`. With neither, only the position is left.
    const auto& rotation = isLamp || !data.beamAxisRotation ? data.rotation : data.beamAxisRotation;
    return rotation ? Matrix4f::CreateFromEulerAngles(*rotation) * position : position;
}

/// Those in groups stay.
void RemoveFromProject(Project& project, std::span<const uint32_t> identifiers) {
    const std::unordered_set<uint32_t> removed(identifiers.begin(), identifiers.end());
    const DocumentWriteTransactionLock transaction(&project);
    // Goes backwards, because a removal shifts all later objects down by one. With three objects
    // `i` is 2, 1, 0; removing the one at 1 moves only the one from 2, which has been seen
    // already. An empty list ends the loop at once.
    for (uint32_t i = project.objects.GetCount(); i-- > 0;) {
        const Object& object = *project.objects.At(i);
        if (object.GetKind() != Object::Kind::Fixture)
            continue;
        // The list may contain `NoConsoleIdentifier`, as `ExchangeFixtures` passes on identifiers
        // unchecked. Without the first condition below, this would remove every top-level fixture
        // that the console doesn't know.
        const uint32_t identifier = GetConsoleIdentifier(static_cast<const Fixture&>(object));
        if (identifier != FixtureData::NoConsoleIdentifier && removed.contains(identifier))
            project.objects.RemoveAtWithoutUndo(i);
    }
}

// In `text`, {0} is the console identifier, {1} the project's value and {2} the console's.
void Warn(const String& text, const Fixture& fixture, const String& ours, const String& theirs) {
    Core::Log(Core::LogLevel::Warning, U"UI::Support::ConsoleLink::FindMismatchingFixturesVisitor::VisitCore",
              Format(text, FormatIdentifier(GetConsoleIdentifier(fixture)), ours, theirs));
}

/// Whether the console's entry can't be meant for the fixture. The log says why.
bool IsMismatching(const Fixture& fixture, const FixtureController& controller, const FixtureData& entry) {
    // Types are compared only if the entry names one and isn't for a single channel. A mismatch
    // ends the check, so there is at most one warning per call.
    if (!entry.isSingleChannel && !entry.libraryIdentifier.IsNil() &&
        entry.libraryIdentifier != fixture.libraryIdentifier) {
        Warn(U"Fixture {0} has mismatching Morvidex identifiers - Trelvan: {1}, External: {2}.", fixture,
             fixture.libraryIdentifier.ToString(), entry.libraryIdentifier.ToString());
        return true;
    }
    // Channels count only when both sides are patched. Just the numbers are compared: 21 against
    // 33 is a mismatch, whichever universes they are in.
    const uint16_t channel = controller.patch.channel.Get();
    if (entry.universe.IsNil() || !controller.patch.universe.Get() || channel == entry.patchChannel)
        return false;
    Warn(U"Fixture {0} has mismatching DMX channels - Trelvan: {1}, External: {2}.", fixture,
         Format(U"{0}", channel), Format(U"{0}", entry.patchChannel));
    return true;
}

/// Null when it isn't one that can stand by itself.
const LightingFixture* LoadLamp(Library::TableEntry* entry) {
    // Accepts a missing entry and an entry that loads nothing. The check of the exact type is what
    // permits the cast below.
    const Object* const object = entry ? entry->LoadObject() : nullptr;
    if (!object || object->GetTypeValue() != Model::Base::TypeValue::LightingFixture)
        return nullptr;
    const auto* const lamp = static_cast<const LightingFixture*>(object);
    return LightingFixture::IsAccessory(lamp->GetType()) ? nullptr : lamp;
}

} // namespace

// The project must outlive this object, since the destructor still uses it to detach the trigger.
PatchSynchronization::PatchSynchronization(Project& project, const Library::Table* library)
    : project_(project), trigger_(new Model::Base::DocumentPropertiesTrigger(this, PatchProperties)),
      pending_(library) {
    trigger_->Attach(project_);
}

PatchSynchronization::~PatchSynchronization() {
    // The trigger was made with a pointer to this object, so it has to leave the project before
    // the members go.
    trigger_->Detach(project_);
}

// What the user does

bool PatchSynchronization::HaveFixturesChanged() const {
    // Compares counters only, so it is cheap enough to ask before `TakeChanges` describes the
    // whole project.
    return project_.fixtureChanges != knownFixtureChanges_;
}

FixtureChanges PatchSynchronization::TakeChanges(const Universes& universes) {
    // The old snapshot has to be moved out first, because `SetKnown` overwrites it. Each call
    // therefore compares with the state at the last `SetKnown`.
    const Fixtures before = std::move(knownFixtures_);
    SetKnown();
    FixtureChanges changes = FixtureChanges::Find(before, knownFixtures_);
    std::map<Uuid, uint8_t> indices;
    for (const auto& [universe, index] : universes)
        indices.emplace(universe->GetExternalUniverse(), index);
    const auto findIndex = [&indices](FixtureData& fixture) {
        const auto index = indices.find(fixture.universe);
        // A universe that isn't in the caller's list has no index to send, so the fixture is told
        // as one without a universe.
        if (index == indices.end())
            fixture.universe = {};
        else
            fixture.universeIndex = index->second;
    };
    std::ranges::for_each(changes.added, findIndex);
    std::ranges::for_each(changes.exchanged, findIndex);
    std::ranges::for_each(changes.modified, findIndex, &Modification::fixture);
    return changes;
}

void PatchSynchronization::SetKnown() {
    // Snapshot and counter belong together. If only the counter were renewed,
    // `HaveFixturesChanged` would say no while differences were still untold.
    knownFixtures_ = Describe(project_);
    knownFixtureChanges_ = project_.fixtureChanges;
    hasPatchChanged_ = false;
}

// What the console does

bool PatchSynchronization::Reset() {
    // The snapshot and its counter stay, so changes by the user that haven't been taken yet aren't
    // lost.
    mismatchingFixtures_.clear();
    return pending_.Clear();
}

void PatchSynchronization::CheckList(const Fixtures& completeList) {
    FixtureEntries entries(completeList);
    FixtureEntries::Index<uint32_t> byIdentifier(entries, FindIdentifier);
    const Model::Base::DocumentReadLock lock(&project_);
    ForEachController(project_, [&](const Fixture& fixture, const FixtureController& controller) {
        // Entries aren't taken here, only looked up. The result is also an index into
        // `completeList`. Fixtures that aren't in the list don't count as mismatching.
        const size_t entry = byIdentifier.Find(GetConsoleIdentifier(fixture));
        if (entry != entries.None && IsMismatching(fixture, controller, completeList[entry]))
            mismatchingFixtures_.push_back(fixture.GetIdentity());
    });
}

bool PatchSynchronization::AddFixtures(const Fixtures& fixtures) {
    FixtureEntries entries(fixtures);
    FixtureEntries::Index<uint32_t> byIdentifier(entries, FindIdentifier);
    FixtureEntries::Index<Patch> byPatch(entries, FindPatch);
    const DocumentWriteTransactionLock transaction(&project_);
    ForEachController(project_, [&](Fixture& fixture, const FixtureController& controller) {
        const size_t own = byIdentifier.Find(GetConsoleIdentifier(fixture));
        const Patch patch(GetUniverse(controller), controller.patch.channel.Get(),
                          controller.GetChannelCount());
        // `None` has to be greater than any index, so that the minimum is the match that was
        // found: `None` and 2 give 2.
        const size_t entry = std::min(own, byPatch.Find(patch));
        if (entry == entries.None)
            return;
        const FixtureData& taken = entries.Take(entry);
        // The match came from the patch, so the fixture adopts the console's identifier and later
        // messages can find it by that. This can't be undone by the user.
        if (entry != own)
            fixture.consoleIdentifier.Set(static_cast<int32_t>(taken.consoleIdentifier), false);
    });
    return pending_.Add(entries.GetRest());
}

bool PatchSynchronization::PatchFixtures(const Fixtures& fixtures) {
    FixtureEntries entries(fixtures);
    const ProjectUniverses universes(project_);
    // Entries for universes that the project lacks get no key. They stay in the rest and become
    // pending, instead of clearing the universe of a fixture with that channel.
    FixtureEntries::Index<uint16_t> byChannel(entries, [&](const FixtureData& fixture) {
        return universes.Find(fixture.universe) ? FindChannel(fixture) : std::nullopt;
    });
    const DocumentWriteTransactionLock transaction(&project_);
    ForEachController(project_, [&](const Fixture& fixture, FixtureController& controller) {
        const size_t entry = byChannel.Find(GetChannel(fixture));
        if (entry != entries.None)
            SetPatch(controller, entries.Take(entry), universes, false);
    });
    return pending_.Add(entries.GetRest());
}

/// Those of which nobody knows what they look like leave the project.
bool PatchSynchronization::ExchangeFixtures(const Fixtures& fixtures) {
    FixtureEntries entries(fixtures);
    FixtureEntries::Index<uint32_t> byIdentifier(entries, FindIdentifier);
    std::map<uint32_t, const FixtureData*> exchanged;
    const DocumentWriteTransactionLock transaction(&project_);
    Model::Operations::ReplaceOperation::Run(project_, [&](const Object& old) -> const Object* {
        if (old.GetTypeValue() != Model::Base::TypeValue::LightingFixture)
            return nullptr;
        const size_t entry = byIdentifier.Find(GetConsoleIdentifier(static_cast<const Fixture&>(old)));
        // The entry is taken only once its lamp has loaded. If that fails, it stays in the rest,
        // and below its old fixture is removed and the entry becomes pending.
        const Object* const lamp =
            entry == entries.None ? nullptr : LoadLamp(pending_.FindLibraryEntry(fixtures[entry]));
        if (lamp)
            exchanged.emplace(fixtures[entry].consoleIdentifier, &entries.Take(entry));
        return lamp;
    });

    const ProjectUniverses universes(project_);
    // A second pass, because the replacement has put other objects into the project. They are
    // found by console identifier, which relies on the replacement carrying it over.
    ForEachController(project_, [&](Fixture& fixture, FixtureController& controller) {
        const auto found = exchanged.find(GetConsoleIdentifier(fixture));
        if (found == exchanged.end())
            return;
        const FixtureData& data = *found->second;
        SetPatch(controller, data, universes, false);
        SetTexts(fixture, data, Modification::All, false);
    });

    // Holds entries that matched no lighting fixture as well as those whose new lamp couldn't be
    // loaded.
    const Fixtures unknown = entries.GetRest();
    std::vector<uint32_t> lost;
    for (const FixtureData& fixture : unknown)
        lost.push_back(fixture.consoleIdentifier);
    RemoveFromProject(project_, lost);
    // `|=` doesn't short-circuit, so each exchanged fixture is taken off the pending ones even
    // when the flag is set already.
    bool isPendingChanged = pending_.Add(unknown);
    for (const auto& [identifier, fixture] : exchanged)
        isPendingChanged |= pending_.Remove({&identifier, 1});
    return isPendingChanged;
}

void PatchSynchronization::IdentifyFixtures(std::span<const FixtureIdentificationData> fixtures) {
    std::map<Uuid, uint32_t> identifiers;
    // If a fixture is named twice, the first identifier counts. Fixtures that aren't named keep
    // theirs.
    for (const FixtureIdentificationData& fixture : fixtures)
        identifiers.emplace(fixture.fixtureIdentifier, fixture.consoleIdentifier);
    const DocumentWriteTransactionLock transaction(&project_);
    ForEachController(project_, [&](Fixture& fixture, const FixtureController&) {
        const auto found = identifiers.find(fixture.GetIdentity());
        if (found != identifiers.end())
            fixture.consoleIdentifier.Set(static_cast<int32_t>(found->second), false);
    });
}

bool PatchSynchronization::ModifyFixtures(std::vector<FixtureModificationData> changes) {
    // For entries without an identifier, a mask of `Patch` and `Note` becomes `Patch`, and one of
    // `Patch` and `Channel` becomes 0. The masks must be final before the indices below are built,
    // as `byChannel` reads them.
    for (auto& [mask, fixture] : changes) {
        // A channel stands for a fixture as long as it doesn't change. Then all that is told is the patch.
        if (!FindIdentifier(fixture))
            mask &= mask & Modification::Channel ? 0 : Modification::Patch;
    }
    ModificationEntries entries(changes);
    ModificationEntries::Index<uint32_t> byIdentifier(
        entries, [](const Modification& change) { return FindIdentifier(change.fixture); });
    // Entries whose mask has become 0 match no fixture and are left to `pending_`.
    ModificationEntries::Index<uint16_t> byChannel(entries, [](const Modification& change) {
        return change.changes != 0 ? FindChannel(change.fixture) : std::nullopt;
    });
    const ProjectUniverses universes(project_);
    const DocumentWriteTransactionLock transaction(&project_);
    ForEachController(project_, [&](Fixture& fixture, FixtureController& controller) {
        const size_t entry =
            std::min(byIdentifier.Find(GetConsoleIdentifier(fixture)), byChannel.Find(GetChannel(fixture)));
        if (entry == entries.None)
            return;
        const auto& [mask, data] = entries.Take(entry);
        // Unlike the other methods for the console's messages, this one records its changes for
        // undo.
        if (mask & Modification::Patch)
            SetPatch(controller, data, universes, true);
        SetTexts(fixture, data, mask, true);
        if (mask & Modification::Transformation)
            fixture.SetTransformation(GetPlace(fixture, data), true);
    });
    bool isPendingChanged = false;
    for (const Modification& change : entries.GetRest())
        isPendingChanged |= pending_.Modify(change);
    return isPendingChanged;
}

bool PatchSynchronization::RemoveFixtures(std::span<const uint32_t> identifiers) {
    // The identifiers go to both places, as a fixture may be in the project or still pending.
    RemoveFromProject(project_, identifiers);
    return pending_.Remove(identifiers);
}

} // namespace UI::Support
