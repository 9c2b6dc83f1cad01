/*
 * Holds console fixtures in a map under a key that stays the same while a fixture with an
 * identifier changes its channel, so adding, changing and removing meet at one entry. Add also
 * looks up a library entry for each fixture, and FindLibraryEntry remembers the answers until
 * Clear drops them together with the fixtures.
 */
#include "UI/Support/Console/PendingFixtures.h"

#include "Library/Table.h"

#include <utility>

namespace UI::Support {

using Communication::Base::FixtureData;
using Communication::Base::FixtureModificationData;

namespace {

PendingFixtures::Key GetKey(const FixtureData& fixture) {
    const bool hasIdentifier = fixture.consoleIdentifier != FixtureData::NoConsoleIdentifier;
    // With an identifier the channel part is 0, so Remove can build the key from the identifier
    // alone: identifier 7 on channel 12 gives {7, 0}.
    return {fixture.consoleIdentifier, hasIdentifier ? uint16_t{0} : fixture.channel};
}

} // namespace

bool PendingFixtures::Clear() {
    libraryEntries_.clear();
    return !std::exchange(fixtures_, {}).empty();
}

bool PendingFixtures::Add(const std::vector<FixtureData>& fixtures) {
    // A fixture that is added again replaces the whole entry and so gets a new identity.
    for (const FixtureData& fixture : fixtures)
        fixtures_[GetKey(fixture)] = {.data = fixture, .libraryEntry = FindLibraryEntry(fixture)};
    return !fixtures.empty();
}

bool PendingFixtures::Modify(const FixtureModificationData& change) {
    const FixtureData& source = change.fixture;
    const auto found = fixtures_.find(GetKey(source));
    if (found == fixtures_.end())
        return false;
    FixtureData& fixture = found->second.data;
    // Copies the listed fields when the bit of their kind is set; fields of other kinds keep what
    // they had.
    const auto copy = [&](FixtureModificationData::Change kind, auto... fields) {
        if (change.changes & kind)
            ((fixture.*fields = source.*fields), ...);
    };
    copy(FixtureModificationData::Patch, &FixtureData::universe, &FixtureData::universeIndex,
         &FixtureData::patchChannel, &FixtureData::channelCount);
    copy(FixtureModificationData::Unit, &FixtureData::unit);
    copy(FixtureModificationData::Channel, &FixtureData::channel);
    copy(FixtureModificationData::Circuit, &FixtureData::circuit);
    copy(FixtureModificationData::Note, &FixtureData::note);
    copy(FixtureModificationData::Transformation, &FixtureData::position, &FixtureData::rotation,
         &FixtureData::beamAxisRotation);
    return change.changes != 0;
}

bool PendingFixtures::Remove(std::span<const uint32_t> identifiers) {
    size_t count = 0;
    for (const uint32_t identifier : identifiers) {
        // Without this check, the key would match a fixture that has no identifier and stands on
        // channel 0.
        if (identifier != FixtureData::NoConsoleIdentifier)
            count += fixtures_.erase({identifier, 0});
    }
    return count > 0;
}

Library::TableEntry* PendingFixtures::FindLibraryEntry(const FixtureData& fixture) {
    if (!library_)
        return nullptr;
    // A new key starts with null, and null is kept as an answer too, so a fruitless search isn't
    // repeated.
    const auto [known, isNew] =
        libraryEntries_.try_emplace({fixture.libraryIdentifier, fixture.make, fixture.name});
    Library::TableEntry*& entry = known->second;
    if (isNew && !fixture.libraryIdentifier.IsNil())
        entry = library_->FindNewestEntry(fixture.libraryIdentifier);
    if (isNew && !entry)
        entry = library_->FindEntryByName(fixture.make, fixture.name);
    return entry;
}

} // namespace UI::Support
