#pragma once

#include <cstdint>

namespace Model::Base {

/// A change of the format that came with an update of one year's edition. The first editions of the next year
/// don't have it yet.
struct LateChange {
    uint32_t first = 0;
    uint32_t firstOfNextYear = 0;

    constexpr bool IsIn(uint32_t version) const {
        constexpr uint32_t year = 1'000'000;
        return version >= firstOfNextYear || (version >= first && version / year == first / year);
    }
};

} // namespace Model::Base
