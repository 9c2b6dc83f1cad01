/*
 * Holds a pair of whole numbers that start at zero and compare exactly.
 */
#pragma once

#include <cstdint>

namespace Core::Types::Composite {

struct Vector2i {
    int32_t x = 0;
    int32_t y = 0;

    friend constexpr bool operator==(const Vector2i&, const Vector2i&) = default;
};

} // namespace Core::Types::Composite
