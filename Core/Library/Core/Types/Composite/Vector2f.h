/*
 * Holds a pair of floats with their sum and difference. Equality is exact: 0 equals -0, and NaN
 * differs from itself.
 */
#pragma once

namespace Core::Types::Composite {

struct Vector2f {
    float x = 0;
    float y = 0;

    constexpr Vector2f operator+(const Vector2f& other) const { return {x + other.x, y + other.y}; }
    constexpr Vector2f operator-(const Vector2f& other) const { return {x - other.x, y - other.y}; }

    friend constexpr bool operator==(const Vector2f&, const Vector2f&) = default;
};

} // namespace Core::Types::Composite
