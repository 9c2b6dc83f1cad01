#pragma once

#include "Core/Types/Composite/Vector2i.h"

#include <cstdint>

namespace Core::Types::Composite {

/// The right column and the bottom row belong to the rectangle. A new one is not valid, and so it is empty.
struct Rectangle {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
    bool valid = false;

    static constexpr Rectangle FromSize(Vector2i corner, Vector2i size) {
        return {corner.x, corner.y, corner.x + size.x - 1, corner.y + size.y - 1, true};
    }

    constexpr int32_t GetWidth() const { return valid ? right - left + 1 : 0; }
    constexpr int32_t GetHeight() const { return valid ? bottom - top + 1 : 0; }
    constexpr bool Contains(Vector2i point) const {
        return valid && point.x >= left && point.x <= right && point.y >= top && point.y <= bottom;
    }
    /// Without a frame of this width.
    constexpr Rectangle GetInner(int32_t frame) const {
        return {left + frame, top + frame, right - frame, bottom - frame, valid};
    }

    friend constexpr bool operator==(const Rectangle&, const Rectangle&) = default;
};

} // namespace Core::Types::Composite
