#pragma once

#include <cstdint>

namespace Core {

/// What hashes begin with. Projects store identities that depend on it.
constexpr uint32_t SuperFastHashSeed = 0x5E81C8ED;

/// Continues a running hash over one piece of data (Paul Hsieh's SuperFastHash) and finishes it. So two
/// pieces hash differently from their concatenation. A size of 0 or less changes nothing.
void UpdateSuperFastHash(uint32_t& hash, const void* data, int32_t size);

/// The two halves of the same, for those who feed many values into one piece.
constexpr void AddToSuperFastHash(uint32_t& hash, uint32_t value) {
    hash += value & 0xFFFF;
    hash = (hash << 16) ^ ((value >> 16 << 11) ^ hash);
    hash += hash >> 11;
}

constexpr void FinishSuperFastHash(uint32_t& hash) {
    hash ^= hash << 3;
    hash += hash >> 5;
    hash ^= hash << 4;
    hash += hash >> 17;
    hash ^= hash << 25;
    hash += hash >> 6;
}

} // namespace Core
