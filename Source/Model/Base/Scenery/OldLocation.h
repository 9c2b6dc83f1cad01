#pragma once

#include <cstdint>

namespace Model::Base {

/// Before all objects had a location in the common part of their records, some classes had it in their own.
constexpr bool HasLocationInOwnRecord(uint32_t version) {
    constexpr uint32_t firstWithLocation = 2019000016;
    constexpr uint32_t firstWithCommonLocation = 2022000020;
    return version >= firstWithLocation && version < firstWithCommonLocation;
}

} // namespace Model::Base
