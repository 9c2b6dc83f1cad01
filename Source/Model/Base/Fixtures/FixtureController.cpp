/*
 * Lets the active DMX mode drive a fixture with the levels of the universe it is patched to. The
 * patch gives the universe and the first channel, and the mode turns the levels from there on into
 * changes of the fixture. While attached, the controller is registered with its universe, whose
 * output notifications lead to ApplyLevels; attaching and repatching replay the levels from a
 * fresh run state. Modes are referred to by their place in the list, so the list has to be filled
 * before a mode is chosen.
 */
#include "Model/Base/Fixtures/FixtureController.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::String;
using Core::Types::Uuid;
using Mode = FixtureControllerMode;

namespace {

namespace Since {
constexpr uint32_t Name = 2021000027;
} // namespace Since

/// In another project.
DmxUniverse& FindOrAddUniverse(Project& project, uint32_t patchBase) {
    // Universes of different projects are matched by their patch base, and the first match wins.
    // If there is none, a new one is made and named after the number, so a base of 512 gives the
    // name "512".
    DmxUniverse* const found = project.universes.FindIf(
        [patchBase](const DmxUniverse& universe) { return universe.patchBase.Get() == patchBase; });
    if (found)
        return *found;
    auto universe = std::make_unique<DmxUniverse>(&project);
    universe->name.Store(Core::Types::Format(U"{0}", patchBase));
    universe->patchBase.Store(patchBase);
    FilterSet::AddLayerToFlaggedSets(project.filterSets, *universe);
    // The project takes ownership, and the reference returned is to the universe it now holds.
    return *project.universes.Append(std::move(universe));
}

} // namespace

FixtureController::FixtureController(Fixture& fixture)
    : ProjectItem(fixture.GetProject(), TypeValue::FixtureController), fixture_(fixture) {}

// Modes

const Mode* FixtureController::GetActiveMode() const {
    // The range check also covers NoMode, which is larger than any real place. The pointer leads
    // into the vector and is void once modes are added or removed.
    return activeMode.Get() < modes.size() ? &modes[activeMode.Get()] : nullptr;
}

Mode* FixtureController::GetActiveMode() {
    // Casting away const is allowed here because this overload is called on a controller that is
    // not const.
    return const_cast<Mode*>(std::as_const(*this).GetActiveMode());
}

std::optional<uint32_t> FixtureController::FindMode(const std::function<bool(const Mode&)>& predicate) const {
    const auto found = std::ranges::find_if(modes, predicate);
    if (found == modes.end())
        return std::nullopt;
    return static_cast<uint32_t>(found - modes.begin());
}

bool FixtureController::SelectModeByChannelCount(uint32_t count, bool undo) {
    const auto found = FindMode([count](const Mode& mode) { return mode.parameters.size() == count; });
    // Without a match the active mode stays as it was.
    if (found)
        activeMode.Set(*found, undo);
    return found.has_value();
}

bool FixtureController::CanExpress(const RealTime::ControlRequest& request) const {
    const Mode* const mode = GetActiveMode();
    return mode && mode->HasCommand([&request](const FixtureControllerParameter::Command& command) {
        // Held commands do not count. An unset identifier accepts any command, and first and last
        // both at zero ask for no particular range. Otherwise the command must cover the whole
        // request: 1 to 8 covers 2 to 5, but not 5 to 10.
        return command.type == request.type && command.group == request.group && !command.hold &&
               (!request.identifier || request.identifier == command.identifier) &&
               ((!request.first && !request.last) ||
                (command.first <= request.first && request.last <= command.last));
    });
}

// Levels

void FixtureController::ApplyLevels() {
    Mode* const mode = GetActiveMode();
    const DmxUniverse* const universe = patch.universe.Get();
    if (!mode || !universe)
        return;
    const std::span<const uint8_t> levels = universe->GetOutput();
    // The channel is an offset from zero. It is limited to the number of levels because subspan
    // must not start behind the end: with 512 levels, channel 510 leaves two and channel 600 an
    // empty span.
    mode->ApplyLevels(fixture_, levels.subspan(std::min<size_t>(patch.channel.Get(), levels.size())));
}

void FixtureController::ReapplyLevels() {
    if (Mode* const mode = GetActiveMode()) {
        // Forgets what the parameters remember of earlier levels, so that ApplyLevels starts
        // afresh. Only the active mode is reset, and this happens even without a universe.
        for (FixtureControllerParameter& parameter : mode->parameters)
            parameter.ResetRunState();
    }
    ApplyLevels();
}

// Patch

const Uuid& FixtureController::GetIdentifier() const {
    // The controller is known to the patch by the identity of its fixture, not by one of its own.
    return fixture_.GetIdentity();
}

String FixtureController::GetMake() const {
    return fixture_.make.Get();
}

String FixtureController::GetModel() const {
    return fixture_.name.Get();
}

Uuid FixtureController::GetModeIdentifier() const {
    const Mode* const mode = GetActiveMode();
    return mode ? mode->identity : Uuid();
}

uint16_t FixtureController::GetChannelCount() const {
    const Mode* const mode = GetActiveMode();
    // The same number that SelectModeByChannelCount compares with; zero without an active mode.
    return mode ? static_cast<uint16_t>(mode->parameters.size()) : 0;
}

std::vector<UniversePatchable::Channel> FixtureController::GetChannels() const {
    std::vector<Channel> channels;
    const Mode* const mode = GetActiveMode();
    if (!mode)
        return channels;
    // The resolution is converted by its number, so both enumerations must keep equal values for
    // equal meanings.
    for (const FixtureControllerParameter& parameter : mode->parameters)
        channels.push_back({parameter.name, Channel::Resolution{static_cast<uint32_t>(parameter.resolution)},
                            parameter.fineChannel, parameter.GetCategory()});
    return channels;
}

// Copies

void FixtureController::CopyFrom(const FixtureController& source, bool isSameType, bool copyPatch) {
    // Held to the end of the method, so that the mode and the patch change under one lock.
    const DocumentWriteTransactionLock transaction(GetDocument());
    const Mode* const sourceMode = source.GetActiveMode();
    const bool hasCounterpart = isSameType && sourceMode && source.activeMode.Get() < modes.size();
    // Falls back to the first mode when the types differ or the source has no active mode. If this
    // controller has no modes at all, GetActiveMode still returns null.
    activeMode.Set(hasCounterpart ? FindCounterpart(*sourceMode) : 0, false);
    // CopyPatch relies on this test, as it uses the universe without checking it. An unpatched
    // source leaves the patch here alone.
    if (copyPatch && source.patch.universe.Get())
        CopyPatch(source.patch);
}

uint32_t FixtureController::FindCounterpart(const Mode& mode) const {
    // Modes without an identity must not match each other through their nil values, so they go on
    // to the comparison by name, then by the number of parameters, and at last to mode 0.
    const auto byIdentity = FindMode(
        [&mode](const Mode& own) { return !mode.identity.IsNil() && own.identity == mode.identity; });
    if (byIdentity)
        return *byIdentity;
    if (const auto byName = FindMode([&mode](const Mode& own) { return own.name == mode.name; }))
        return *byName;
    return FindMode([&mode](const Mode& own) { return own.parameters.size() == mode.parameters.size(); })
        .value_or(0);
}

void FixtureController::CopyPatch(const UniversePatchProperty& source) {
    DmxUniverse* universe = source.universe.Get();
    // A universe of another document cannot be used directly; its counterpart here is found or
    // made. Without a project there is no place for one, and the copy ends up with the channel but
    // no universe.
    if (universe->GetDocument() != GetDocument())
        universe = GetProject() ? &FindOrAddUniverse(*GetProject(), universe->patchBase.Get()) : nullptr;
    // The channel goes first, so that whatever reacts to the new universe already finds the new
    // channel.
    patch.channel.Set(source.channel.Get(), false);
    patch.universe.Set(universe, false);
}

// Notifications

void FixtureController::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    ProjectItem::Attach(owner, byUndo, reparentOnly);
    // A mere change of owner keeps the registration and the levels already applied.
    if (reparentOnly)
        return;
    SetRegisteredUniverse(patch.universe.Get(), {.byUndo = byUndo});
    if (!GetProject() || !GetProject()->IsLoading()) // Else the fixture does so when it starts.
        ReapplyLevels();
}

void FixtureController::Detach(bool byUndo) {
    // The universe lets go of the controller before the base class detaches it.
    SetRegisteredUniverse(nullptr, {.byUndo = byUndo});
    ProjectItem::Detach(byUndo);
}

void FixtureController::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (IsAttached()) {
        if (propertyId == ActiveModeId) {
            // Another mode reads the same levels differently, so the mechanics are reset before
            // the fixture applies its DMX again.
            fixture_.ResetMechanics();
            fixture_.ReapplyDmx();
        }
        // The mode matters here too, because it decides how many channels the controller takes up
        // in the universe.
        if (propertyId == PatchId || propertyId == ActiveModeId)
            SetRegisteredUniverse(patch.universe.Get(), flags);
        if (propertyId == PatchId) // Others may have moved the fixture while it was unpatched.
            ReapplyLevels();
    }
    ProjectItem::PropertyChanged(propertyId, flags);
    // This comes back into the same method with another id, which matches none of the tests above,
    // so it goes no deeper.
    if (IsAttached() && propertyId == PatchId)
        PropertyChanged(PatchTextChanged, flags);
}

void FixtureController::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                                      ChangeFlags flags) {
    ProjectItem::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    if (!IsAttached())
        return;
    switch (propertyId) {
    case DmxUniverse::NameId:
    case DmxUniverse::PatchBaseId:
    case DmxUniverse::PatchStyleId:
        PropertyChanged(PatchTextChanged, flags);
        break;
    case DmxUniverse::OutputMixed:
    case DmxUniverse::OutputReceived:
        // Not ReapplyLevels: the parameters must keep their run state from one output to the next.
        ApplyLevels();
        break;
    }
}

// Records

void FixtureController::Serialize(ProjectSerializationContext& context,
                                  Core::IO::StreamWriter& writer) const {
    // Deserialize has to test the same version and read in the same order, since nothing in the
    // record marks where a field begins.
    if (context.version >= Since::Name)
        writer.WriteString(name);
    patch.Serialize(writer);
    writer.Write<uint32_t>(static_cast<uint32_t>(modes.size()));
    for (const Mode& mode : modes)
        mode.Serialize(context, writer);
    WriteProperty(writer, activeMode);
}

std::unique_ptr<FixtureController> FixtureController::Deserialize(ProjectDeserializationContext& context,
                                                                  Core::IO::StreamReader& reader,
                                                                  Fixture& fixture) {
    auto controller = std::make_unique<FixtureController>(fixture);
    if (context.version >= Since::Name)
        controller->name = reader.ReadString();
    controller->patch.Deserialize(reader);
    const auto count = reader.Read<uint32_t>();
    // A reader that has failed ends the loop, so a wrong count in a damaged record cannot keep it
    // adding modes.
    while (controller->modes.size() < count && !reader.IsFailed())
        controller->modes.push_back(Mode::Deserialize(context, reader));
    ReadProperty(reader, controller->activeMode);
    // Has to follow both the modes and the stored choice, as it looks at both.
    controller->SelectAnyMode();
    return CompleteRecord(context, reader, std::move(controller));
}

std::unique_ptr<FixtureController>
FixtureController::DeserializeBlockTree(ProjectDeserializationContext& context,
                                        const Core::IO::BlockTree& block, Fixture& fixture) {
    // Null here only means that the block is something else; the context is not marked as failed.
    if (block.GetName() != U"FixtureDMXController")
        return nullptr;
    auto controller = std::make_unique<FixtureController>(fixture);
    controller->patch.ReadFromOwnerBlock(context, block);
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        // Children that do not yield a mode are passed over, so the places in the list count modes
        // and not child blocks.
        if (std::optional<Mode> mode = Mode::DeserializeBlockTree(context, *child))
            controller->modes.push_back(std::move(*mode));
    }
    ReadProperty(context, block, U"ActiveMode", controller->activeMode);
    controller->SelectAnyMode();
    return context.IsFailed() ? nullptr : std::move(controller);
}

void FixtureController::SelectAnyMode() {
    // Replaces only the missing choice. A stored place is kept as it is, and with no modes NoMode
    // remains.
    if (activeMode.Get() == NoMode && !modes.empty())
        activeMode.Store(0);
}

} // namespace Model::Base
