/*
 * Compares two descriptions of the project and sorts the differences into added, exchanged,
 * modified and removed fixtures. They are paired by identity first: the common start of both lists
 * in step, the rest through a hash table. New ones may then replace a missing one in the same
 * place. The table of missing ones shrinks with each pairing, so removals can be told only at the
 * end, from what is left in it.
 */
#include "UI/Support/Console/FixtureChanges.h"

#include <algorithm>
#include <array>
#include <bit>
#include <map>
#include <optional>
#include <span>
#include <tuple>
#include <unordered_map>

namespace UI::Support {

using Communication::Base::FixtureData;
using Communication::Base::FixtureModificationData;
using Core::Types::Uuid;
using Core::Types::Composite::Vector3f;

namespace {

using Values = std::array<uint32_t, 3>;

/// As they can be compared: -0 is 0, and what isn't a number equals itself.
Values GetValues(const Vector3f& vector) {
    // Bits also have a strict order, which floats with NaN lack, and the map of places relies on
    // it. The comparison is exact, so the smallest shift counts as a move.
    return {std::bit_cast<uint32_t>(vector.x + 0.0f), std::bit_cast<uint32_t>(vector.y + 0.0f),
            std::bit_cast<uint32_t>(vector.z + 0.0f)};
}

/// One that has no rotation stands as any other does.
bool IsTurned(const std::optional<Vector3f>& a, const std::optional<Vector3f>& b) {
    return a && b && GetValues(*a) != GetValues(*b);
}

bool IsTurned(const FixtureData& a, const FixtureData& b) {
    return IsTurned(a.rotation, b.rotation) || IsTurned(a.beamAxisRotation, b.beamAxisRotation);
}

struct IdentityHash {
    size_t operator()(const Uuid& identity) const {
        uint32_t hash = 0;
        identity.UpdateHash(hash);
        return hash;
    }
};

/// Another fixture in the same place takes over from the one that was there.
auto GetPlace(const FixtureData& fixture) {
    return std::tuple(fixture.consoleIdentifier, fixture.universe, fixture.patchChannel,
                      GetValues(fixture.position));
}

// Gives a mask of what differs, 0 when nothing does: a new unit and a new note give Unit | Note.
// The mode isn't looked at, since the caller deals with it before.
uint8_t FindChanges(const FixtureData& before, const FixtureData& now) {
    using Data = FixtureModificationData;
    const bool isPatched = before.universe != now.universe || before.patchChannel != now.patchChannel;
    const bool isMoved = GetValues(before.position) != GetValues(now.position) || IsTurned(before, now);
    return static_cast<uint8_t>((isPatched ? Data::Patch : 0) | (before.unit == now.unit ? 0 : Data::Unit) |
                                (before.channel == now.channel ? 0 : Data::Channel) |
                                (before.circuit == now.circuit ? 0 : Data::Circuit) |
                                (before.note == now.note ? 0 : Data::Note) |
                                (isMoved ? Data::Transformation : 0));
}

} // namespace

FixtureChanges FixtureChanges::Find(const std::vector<FixtureData>& before,
                                    const std::vector<FixtureData>& now) {
    FixtureChanges changes;
    const auto compare = [&changes](const FixtureData& old, const FixtureData& fixture) {
        // A new mode outweighs the rest: the fixture is reported once, as exchanged, and its other
        // changes travel in the same data.
        if (old.modeIdentifier != fixture.modeIdentifier)
            changes.exchanged.push_back(fixture);
        else if (const uint8_t mask = FindChanges(old, fixture))
            changes.modified.push_back({mask, fixture});
    };
    // After most edits all stand where they stood. Only from the first difference on they are searched.
    constexpr auto Identity = &FixtureData::fixtureIdentifier;
    // With A, B, C, D before and A, B, D, E now, the lists part at C. C and D go into the table, D
    // is found and taken out, E has arrived, and C is left.
    const auto [oldRest, rest] = std::ranges::mismatch(before, now, {}, Identity, Identity);
    for (auto old = before.begin(), fixture = now.begin(); old != oldRest; ++old, ++fixture)
        compare(*old, *fixture);

    std::unordered_map<Uuid, const FixtureData*, IdentityHash> gone;
    for (const FixtureData& fixture : std::span(oldRest, before.end()))
        gone.emplace(fixture.fixtureIdentifier, &fixture);
    std::vector<const FixtureData*> arrived;
    for (const FixtureData& fixture : std::span(rest, now.end())) {
        const auto known = gone.find(fixture.fixtureIdentifier);
        if (known == gone.end()) {
            arrived.push_back(&fixture);
            continue;
        }
        compare(*known->second, fixture);
        gone.erase(known);
    }

    // Of several missing fixtures in one place, one is kept here. The others stay in the table and
    // count as removed.
    std::map<decltype(GetPlace({})), const FixtureData*> places;
    for (const auto& [identity, fixture] : gone) {
        if (fixture->consoleIdentifier != 0)
            places.emplace(GetPlace(*fixture), fixture);
    }
    for (const FixtureData* const fixture : arrived) {
        const auto former = places.find(GetPlace(*fixture));
        if (former == places.end() || IsTurned(*former->second, *fixture)) {
            changes.added.push_back(*fixture);
            continue;
        }
        changes.exchanged.push_back(*fixture);
        // Taken out of both: the former one is no longer removed, and a second arrival in that
        // place is added instead.
        gone.erase(former->second->fixtureIdentifier);
        places.erase(former);
    }

    // Walks the old list rather than the table, so that removals come in its order and not in that
    // of the hash.
    for (const FixtureData& fixture : std::span(oldRest, before.end())) {
        if (!gone.contains(fixture.fixtureIdentifier))
            continue;
        if (fixture.consoleIdentifier != FixtureData::NoConsoleIdentifier)
            changes.removedIdentifiers.push_back(fixture.consoleIdentifier);
        if (fixture.channel != 0)
            changes.removedChannels.push_back(fixture.channel);
    }
    return changes;
}

} // namespace UI::Support
