/*
 * Mixes the key into the round words of the standard tables, then replaces all tables with the
 * cipher's own output; blocks afterwards run through 16 rounds, backwards for decryption.
 */
#include "Core/Cryptography/Blowfish.h"

#include <utility>

namespace Core::Cryptography {

Blowfish::Blowfish(const uint8_t* key, uint32_t keyLength) : tables_(InitialBlowfishTables) {
    uint32_t next = 0;
    for (uint32_t& entry : tables_.p) {
        // The key repeats over the 18 words without a break: the 3 bytes 1 2 3 give 01020301, then
        // 02030102.
        uint32_t word = 0;
        for (int i = 0; i < 4 && keyLength; ++i, next = (next + 1) % keyLength)
            word = word << 8 | key[next];
        entry ^= word;
    }

    uint32_t left = 0;
    uint32_t right = 0;
    const auto replace = [&](uint32_t* entries, int count) {
        for (int i = 0; i < count; i += 2) {
            // Each block encrypts the one before it with the tables as replaced so far, so the
            // order of the entries counts.
            EncryptBlock(left, right);
            entries[i] = left;
            entries[i + 1] = right;
        }
    };
    replace(tables_.p, 18);
    for (auto& box : tables_.s)
        replace(box, 256);
}

uint32_t Blowfish::Mix(uint32_t half) const {
    const auto& s = tables_.s;
    return ((s[0][half >> 24] + s[1][half >> 16 & 255]) ^ s[2][half >> 8 & 255]) + s[3][half & 255];
}

void Blowfish::EncryptBlock(uint32_t& left, uint32_t& right) const {
    for (int round = 0; round < 16; ++round) {
        left ^= tables_.p[round];
        right ^= Mix(left);
        std::swap(left, right);
    }
    // Takes back the swap of the last round.
    std::swap(left, right);
    right ^= tables_.p[16];
    left ^= tables_.p[17];
}

void Blowfish::DecryptBlock(uint32_t& left, uint32_t& right) const {
    for (int round = 17; round > 1; --round) {
        left ^= tables_.p[round];
        right ^= Mix(left);
        std::swap(left, right);
    }
    std::swap(left, right);
    right ^= tables_.p[1];
    left ^= tables_.p[0];
}

} // namespace Core::Cryptography
