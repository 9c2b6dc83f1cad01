#pragma once

#include "Core/ReferenceCounted.h"

#include <array>
#include <bitset>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

namespace Model::Base {

class DmxUniverse;

/// The levels that the user sets by hand in a control pane, on their way to a console or into the universes.
class DmxUniverseFeedbackBuffer : public Core::ReferenceCounted {
public:
    struct UniverseDmxLevels {
        /// From the 0-based channel on; channels past the last one are dropped. Returns the channel after the
        /// last one set, or 511 when the first one doesn't exist.
        uint16_t SetLevels(uint16_t start, uint16_t count, const uint8_t* source);

        DmxUniverse* universe = nullptr;
        std::array<uint8_t, 512> levels{};
        std::bitset<512> changed; ///< The levels that were set, to 0 as well.
    };

    using Entries = std::vector<std::unique_ptr<UniverseDmxLevels>>;

    /// Where a head shall point, for consoles that know fixtures by their channel.
    struct Position {
        uint32_t channel = 0;
        uint16_t pan = 0;
        uint16_t tilt = 0;
        bool isFine = true; ///< The fixture takes 16 bits.
    };

    /// The universe's entry is made when it is first needed.
    uint16_t SetLevel(DmxUniverse& universe, uint16_t channel, uint8_t level);

    /// In the order of first use.
    const Entries& GetUniverses() const { return universes_; }

    /// Those that match are no longer in the buffer.
    Entries TakeUniverses(const std::function<bool(const DmxUniverse&)>& predicate);

    /// One for each channel: the first one counts. Nothing for channel 0.
    void AddPosition(const Position& position);
    const std::vector<Position>& GetPositions() const { return positions_; }

private:
    Entries universes_;
    std::vector<Position> positions_;
};

} // namespace Model::Base
