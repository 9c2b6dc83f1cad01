#pragma once

#include <array>
#include <bit>
#include <compare>
#include <cstdint>

namespace Core::Types {

class String;

/// The identity of a stored object or of a peer. A new one is nil, which stands for "no identity".
struct Uuid {
    /// In network order, as in streams and packets; Uuids are ordered by them.
    std::array<uint8_t, 16> bytes{};

    constexpr Uuid() = default;
    /// For fixed identifiers: a text that is not one stops the build.
    ///
    ///   constexpr Uuid ImageNamespace("07c94369-22b2-449f-aa4f-97ad56aed71b");
    consteval explicit Uuid(const char (&text)[37]);

    /// A fresh random one.
    static Uuid Create();
    /// The version 5 identifier of a number: the same inputs give the same identity on every machine.
    static Uuid CreateNameBased(const Uuid& space, uint32_t value);

    /// 36 characters, upper or lower case, without braces. Anything else gives nil.
    static Uuid FromString(const String& text);
    /// In lower case.
    String ToString() const;

    constexpr bool IsNil() const { return *this == Uuid(); }
    friend constexpr auto operator<=>(const Uuid&, const Uuid&) = default;
    /// Of two words: the default calls a function, and files are full of identities.
    friend constexpr bool operator==(const Uuid& a, const Uuid& b) {
        using Words = std::array<uint64_t, 2>;
        const auto [firstA, secondA] = std::bit_cast<Words>(a.bytes);
        const auto [firstB, secondB] = std::bit_cast<Words>(b.bytes);
        return firstA == firstB && secondA == secondB;
    }

    /// Adds the 16 bytes to a running hash.
    void UpdateHash(uint32_t& hash) const;

private:
    /// Reads exactly 36 characters; the text may end earlier.
    template <typename Character>
    constexpr bool Parse(const Character* text);
};

template <typename Character>
constexpr bool Uuid::Parse(const Character* text) {
    int digits = 0;
    for (int i = 0; i < 36; ++i) {
        const auto character = static_cast<uint32_t>(text[i]);
        if (i == 8 || i == 13 || i == 18 || i == 23) {
            if (character != '-')
                return false;
            continue;
        }
        const uint32_t lower = character | 0x20;
        uint32_t value = 0;
        if (character >= '0' && character <= '9')
            value = character - '0';
        else if (lower >= 'a' && lower <= 'f')
            value = lower - 'a' + 10;
        else
            return false;
        uint8_t& byte = bytes[digits++ / 2];
        byte = static_cast<uint8_t>(byte << 4 | value);
    }
    return true;
}

consteval Uuid::Uuid(const char (&text)[37]) {
    if (!Parse(text))
        throw "not an identifier";
}

} // namespace Core::Types
