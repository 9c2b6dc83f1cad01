#pragma once

#include <array>
#include <cstdint>

namespace Communication::Base {

class Universe;

/// The levels of 512 channels; channel 1 is the first one.
using Levels = std::array<uint8_t, 512>;

/// Follows a universe. The calls come on the universe's thread and under its lock, the last one also under
/// the manager's, so don't call the manager back and don't wait for anybody.
class UniverseHandler {
public:
    enum Flags : uint8_t {
        LiveChanged = 1,
        LiveReceived = 2,
        BlindChanged = 4,
        BlindReceived = 8,
        Everything = 15, ///< in the first call
    };

    /// The universe is going away, and this is its last call.
    virtual void OnUniverseGone(Universe& universe) = 0;
    /// Levels have arrived, maybe the same as before. Both sets are valid during the call only. The blind
    /// time is that of `Core::GetMilliseconds`; 0 when none ever came.
    virtual void OnLevels(Universe& universe, const Levels& live, const Levels& blind, uint32_t blindTime,
                          uint8_t flags) = 0;

protected:
    ~UniverseHandler() = default;
};

} // namespace Communication::Base
