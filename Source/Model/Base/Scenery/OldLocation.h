#pragma once

#include <cstdint>

namespace Model::Base {

/// Before all objects had a location in the common part of their records, some classes had it in their own.
constexpr bool HasLocationInOwnRecord(uint32_t version) {
    return version >= 2019000016 && version <= 2022000019;
}

} // namespace Model::Base
