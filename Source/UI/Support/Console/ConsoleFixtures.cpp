/*
 * Carries fixtures and their state between a project and a linked console. Fixtures are described
 * and the selection is read under a read lock, while a selection or status that comes from the
 * console is written in a transaction. Every walk goes through ForEachFixture, which sends a
 * visitor through the project, and ForEachController narrows it to fixtures that have a
 * controller. These two take no lock themselves, so whoever calls them has to hold one for the
 * whole walk.
 */
#include "UI/Support/Console/ConsoleFixtures.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureAim.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Selection/AbandonedGroups.h"

#include <algorithm>
#include <unordered_map>

namespace UI::Support::ConsoleFixtures {

using Communication::Base::FixtureData;
using Communication::Base::FixtureStatus;
using Model::Base::DocumentReadLock;
using Model::Base::DocumentWriteTransactionLock;
using Model::Base::Fixture;
using Model::Base::FixtureController;
using Model::Base::LightingFixture;
using Model::Base::Project;

namespace {

// Lets a function do the work of a visitor, so that each walk can be written as a lambda.
class FixtureVisitor : public Model::Base::ProjectVisitor {
public:
    explicit FixtureVisitor(std::function<void(Fixture&)> visit) : visit_(std::move(visit)) {}

    void VisitFixture(Fixture& fixture) override { visit_(fixture); }

private:
    const std::function<void(Fixture&)> visit_;
};

/// 0 when the console doesn't drive it.
uint16_t GetDrivenChannel(const Fixture& fixture, const Universes& universes) {
    // Only the first controller counts. The result is also 0 for a driven fixture whose own
    // channel is 0, so callers can't tell the two cases apart.
    const FixtureController* const controller = fixture.controllers.At(0);
    return controller && universes.contains(controller->patch.universe.Get()) ? GetChannel(fixture)
                                                                              : uint16_t{0};
}

// Reads channelCount, so it has to run after the mode has been described.
void DescribeLamp(const LightingFixture& lamp, FixtureData& data) {
    data.isSingleChannel =
        lamp.GetType() == LightingFixture::FixtureTypes::Conventional && data.channelCount == 1;
    data.rotation = lamp.GetTransformation().GetEulerAngles();
    data.beamAxisRotation = Model::Base::LightingFixtureAim::GetBeamAxisPlace(lamp).GetEulerAngles();
}

FixtureData DescribeFixture(const Fixture& fixture, const FixtureController& controller) {
    FixtureData data;
    data.consoleIdentifier = GetConsoleIdentifier(fixture);
    data.universe = GetUniverse(controller);
    data.patchChannel = controller.patch.channel.Get();
    data.libraryIdentifier = fixture.libraryIdentifier;
    data.fixtureIdentifier = fixture.GetIdentity();
    data.modeName = U"";
    // Without an active mode, the mode's identifier and the channel count keep the values that
    // FixtureData starts with.
    if (const Model::Base::FixtureControllerMode* const mode = controller.GetActiveMode()) {
        data.modeIdentifier = mode->identity;
        data.modeName = mode->name;
        data.channelCount = controller.GetChannelCount();
    }
    data.make = fixture.make.Get();
    data.name = fixture.name.Get();
    data.unit = fixture.unit.Get();
    data.channel = GetChannel(fixture);
    data.circuit = fixture.circuit.Get();
    data.note = fixture.note.Get();
    data.position = fixture.GetTransformation().GetTranslation();
    // The cast holds only because the kind was checked first.
    if (fixture.GetFixtureKind() == Fixture::FixtureKind::Lighting)
        DescribeLamp(static_cast<const LightingFixture&>(fixture), data);
    return data;
}

/// Labels go with their fixtures, as when the user selects them.
void Select(Project& project, const std::function<void(Fixture&, const std::function<void(bool)>&)>& decide) {
    // One transaction spans the walk and the clean-up after it. The callback gets a setter for
    // each fixture, and a fixture for which it doesn't call the setter keeps its state.
    const DocumentWriteTransactionLock transaction(&project);
    ForEachFixture(project, [&](Fixture& fixture) {
        decide(fixture, [&](bool state) { fixture.SetSelected(transaction, state, true); });
    });
    // Comes after the walk, when the state of every fixture is settled.
    Model::Base::Selection::DeselectAbandonedGroups(transaction, project);
    project.isSelectedByConsole = true;
}

} // namespace

// Hexadecimal with capital digits: 26 gives 0x1A.
Core::Types::String FormatIdentifier(uint32_t consoleIdentifier) {
    return Core::Types::StringFormatter(U"{0}").AppendPrintfArgument("0x%X", consoleIdentifier).ToString();
}

// Narrowed to 16 bits, the width in which MakeChannels takes channels too.
uint16_t GetChannel(const Fixture& fixture) {
    return static_cast<uint16_t>(fixture.channel.Get());
}

uint32_t GetConsoleIdentifier(const Fixture& fixture) {
    return static_cast<uint32_t>(fixture.consoleIdentifier.Get());
}

// A controller without a universe gives a default Uuid.
Core::Types::Uuid GetUniverse(const FixtureController& controller) {
    const Model::Base::DmxUniverse* const universe = controller.patch.universe.Get();
    return universe ? universe->GetExternalUniverse() : Core::Types::Uuid();
}

// Repeated channels count once. An empty list gives an empty set, which Describe and a change to
// Deselect take as all channels.
Channels MakeChannels(std::span<const uint16_t> channels) {
    Channels set;
    for (const uint16_t channel : channels) {
        if (!set[channel]) // To write the same place again and again would take longer.
            set[channel] = true;
    }
    return set;
}

// Selected fixtures that the console doesn't drive are in the result too, with channel 0.
std::vector<Selected> GetSelection(Project& project, const Universes& universes) {
    std::vector<Selected> selection;
    const DocumentReadLock lock(&project);
    ForEachFixture(project, [&](Fixture& fixture) {
        if (fixture.IsSelected())
            selection.push_back({fixture.selectionStamp, GetDrivenChannel(fixture, universes),
                                 GetConsoleIdentifier(fixture)});
    });
    // Lowest stamp first. The sort is stable, so fixtures with equal stamps stay in the order of
    // the project.
    std::ranges::stable_sort(selection, {}, &Selected::stamp);
    return selection;
}

void ForEachFixture(Project& project, std::function<void(Fixture&)> visit) {
    FixtureVisitor visitor(std::move(visit));
    project.Accept(visitor);
}

// Fixtures without a first controller are passed over, so neither form of Describe reports them.
void ForEachController(Project& project, const std::function<void(Fixture&, FixtureController&)>& visit) {
    ForEachFixture(project, [&visit](Fixture& fixture) {
        if (FixtureController* const controller = fixture.controllers.At(0))
            visit(fixture, *controller);
    });
}

std::vector<FixtureData> Describe(Project& project) {
    std::vector<FixtureData> fixtures;
    const DocumentReadLock lock(&project);
    ForEachController(project, [&](const Fixture& fixture, const FixtureController& controller) {
        fixtures.push_back(DescribeFixture(fixture, controller));
    });
    return fixtures;
}

std::vector<FixtureData> Describe(Project& project, const Universes& universes, const Channels& channels) {
    std::vector<FixtureData> fixtures;
    const bool isAll = channels.none();
    const DocumentReadLock lock(&project);
    ForEachController(project, [&](const Fixture& fixture, const FixtureController& controller) {
        // Leaves only this fixture out; the walk goes on. An empty set means no filter.
        if (!isAll && !channels.test(GetChannel(fixture)))
            return;
        FixtureData& data = fixtures.emplace_back(DescribeFixture(fixture, controller));
        const auto universe = universes.find(controller.patch.universe.Get());
        // A fixture in a universe that isn't among the given ones is still described, but without
        // a universe. For the others, the index is added to the identity that DescribeFixture has
        // set.
        if (universe == universes.end())
            data.universe = {};
        else
            data.universeIndex = universe->second;
    });
    return fixtures;
}

// With channel 5 given, SelectOnly selects the driven fixtures on 5 and deselects those on 7,
// while Deselect clears 5 and leaves 7 alone. Fixtures that aren't driven keep their state in each
// case.
void ChangeSelection(Project& project, const Universes& universes, Change change, const Channels& channels) {
    // An empty set means everything only when deselecting. With SelectOnly, it matches nothing,
    // which deselects all driven fixtures as well.
    const bool isAll = change == Change::Deselect && channels.none();
    Select(project, [&](Fixture& fixture, const auto& select) {
        const uint16_t channel = GetDrivenChannel(fixture, universes);
        if (channel == 0)
            return;
        const bool isMeant = isAll || channels.test(channel);
        if (isMeant || change == Change::SelectOnly)
            select(isMeant && change != Change::Deselect);
    });
}

// Decides about every fixture, driven or not: those that aren't listed or have no console
// identifier are deselected, and an empty list deselects all. The list is taken by value to be
// sorted here, as the binary search needs it in order.
void SelectIdentifiers(Project& project, std::vector<uint32_t> identifiers) {
    std::ranges::sort(identifiers);
    Select(project, [&](Fixture& fixture, const auto& select) {
        const uint32_t identifier = GetConsoleIdentifier(fixture);
        select(identifier != FixtureData::NoConsoleIdentifier &&
               std::ranges::binary_search(identifiers, identifier));
    });
}

/// A transaction disturbs others, so there is one only when something changes.
void SetStatus(Project& project, std::span<const FixtureStatus> statuses) {
    // When an identifier comes twice, emplace keeps the first status. The pointers lead into the
    // caller's span, which has to last for the call.
    std::unordered_map<uint32_t, const FixtureStatus*> known;
    for (const FixtureStatus& status : statuses)
        known.emplace(status.consoleIdentifier, &status);
    // Collected under the read lock, which ends with the block, before the transaction begins.
    std::vector<std::pair<Fixture*, const FixtureStatus*>> changes;
    {
        const DocumentReadLock lock(&project);
        ForEachFixture(project, [&](Fixture& fixture) {
            const uint32_t identifier = GetConsoleIdentifier(fixture);
            const auto status = known.find(identifier);
            if (identifier != FixtureData::NoConsoleIdentifier && status != known.end() &&
                (fixture.consoleStatus1.Get() != status->second->isFirstSet ||
                 fixture.consoleStatus2.Get() != status->second->isSecondSet))
                changes.emplace_back(&fixture, status->second);
        });
    }
    if (changes.empty())
        return;
    const DocumentWriteTransactionLock transaction(&project);
    for (const auto& [fixture, status] : changes) {
        // A fixture is listed when either value differs, so each is compared again and only what
        // differs is written.
        if (fixture->consoleStatus2.Get() != status->isSecondSet)
            fixture->consoleStatus2.Set(status->isSecondSet, false);
        if (fixture->consoleStatus1.Get() != status->isFirstSet)
            fixture->consoleStatus1.Set(status->isFirstSet, false);
    }
}

} // namespace UI::Support::ConsoleFixtures
