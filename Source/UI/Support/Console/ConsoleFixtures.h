#pragma once

#include "Communication/Base/FixtureData.h"

#include <bitset>
#include <functional>
#include <map>
#include <span>
#include <vector>

namespace Model::Base {
class DmxUniverse;
class Fixture;
class FixtureController;
class Project;
} // namespace Model::Base

/// The fixtures of a project as a console knows them.
namespace UI::Support::ConsoleFixtures {

/// The universes of a project that the console drives, with its numbers for them.
using Universes = std::map<const Model::Base::DmxUniverse*, uint8_t>;

/// A set of the console's channels.
using Channels = std::bitset<65536>;
Channels MakeChannels(std::span<const uint16_t> channels);

/// "0x1F"
Core::Types::String FormatIdentifier(uint32_t consoleIdentifier);

uint16_t GetChannel(const Model::Base::Fixture& fixture);
uint32_t GetConsoleIdentifier(const Model::Base::Fixture& fixture);
/// Of the live links; nil when there is none.
Core::Types::Uuid GetUniverse(const Model::Base::FixtureController& controller);

/// A selected fixture. The channel is 0 when the console doesn't drive it.
struct Selected {
    uint32_t stamp = 0; ///< A later one has a greater one.
    uint16_t channel = 0;
    uint32_t consoleIdentifier = Communication::Base::FixtureData::NoConsoleIdentifier;

    bool IsSame(const Selected& other) const {
        return channel == other.channel && consoleIdentifier == other.consoleIdentifier;
    }
};

/// In the order in which they were selected.
std::vector<Selected> GetSelection(Model::Base::Project& project, const Universes& universes);

void ForEachFixture(Model::Base::Project& project, std::function<void(Model::Base::Fixture&)> visit);
/// Those that can be patched.
void ForEachController(
    Model::Base::Project& project,
    const std::function<void(Model::Base::Fixture&, Model::Base::FixtureController&)>& visit);

/// All that can be patched, with their universes, whoever drives those.
std::vector<Communication::Base::FixtureData> Describe(Model::Base::Project& project);
/// For the console, which hears only of the universes that it drives; of these channels only, if there are
/// any.
std::vector<Communication::Base::FixtureData> Describe(Model::Base::Project& project,
                                                       const Universes& universes, const Channels& channels);

// Each in one transaction, after which the project knows that the console has done it.

enum class Change { Select, SelectOnly, Deselect };
/// Fixtures that the console doesn't drive stay as they are.
void ChangeSelection(Model::Base::Project& project, const Universes& universes, Change change,
                     const Channels& channels);
/// Selects them and nothing else.
void SelectIdentifiers(Model::Base::Project& project, std::vector<uint32_t> identifiers);

/// Of several for the same fixture, the first one counts.
void SetStatus(Model::Base::Project& project, std::span<const Communication::Base::FixtureStatus> statuses);

} // namespace UI::Support::ConsoleFixtures
