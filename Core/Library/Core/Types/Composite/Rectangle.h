#pragma once

#include <cstdint>

namespace Core::Types::Composite {

/// The right column and the bottom row belong to the rectangle. A new one is not valid, and so it is empty.
struct Rectangle {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
    bool valid = false;

    constexpr int32_t GetWidth() const { return valid ? right - left + 1 : 0; }
    constexpr int32_t GetHeight() const { return valid ? bottom - top + 1 : 0; }

    friend constexpr bool operator==(const Rectangle&, const Rectangle&) = default;
};

} // namespace Core::Types::Composite
