#pragma once

#include "Communication/Base/FixtureData.h"

#include <vector>

namespace UI::Support {

/// What the console has to hear after the user has worked on fixtures.
struct FixtureChanges {
    using FixtureData = Communication::Base::FixtureData;

    /// Between two descriptions of the project, in time that grows with their length.
    static FixtureChanges Find(const std::vector<FixtureData>& before, const std::vector<FixtureData>& now);

    std::vector<FixtureData> added;
    std::vector<FixtureData> exchanged; ///< In another mode, or others in the same place.
    std::vector<Communication::Base::FixtureModificationData> modified;

    // Of those that have gone

    std::vector<uint16_t> removedChannels;
    std::vector<uint32_t> removedIdentifiers;
};

} // namespace UI::Support
