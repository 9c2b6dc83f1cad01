/*
 * Pads a copy of the whole message, sends it through AddBlock in pieces of 64 bytes and writes the
 * five state words out with their highest byte first.
 */
#include "Core/Cryptography/Sha1.h"

#include <bit>
#include <vector>

namespace Core::Cryptography {
namespace {

// The function of the step's quarter, with that quarter's constant already added.
uint32_t Choose(int step, uint32_t b, uint32_t c, uint32_t d) {
    if (step < 20)
        return ((b & c) | (~b & d)) + 0x5A827999;
    if (step < 40)
        return (b ^ c ^ d) + 0x6ED9EBA1;
    if (step < 60)
        return ((b & c) | (b & d) | (c & d)) + 0x8F1BBCDC;
    return (b ^ c ^ d) + 0xCA62C1D6;
}

void AddBlock(std::array<uint32_t, 5>& state, const uint8_t* block) {
    std::array<uint32_t, 80> words{};
    // Four shifts fill each word, so its first byte ends on top and the zeros it began with are
    // pushed out.
    for (int i = 0; i < 64; ++i)
        words[i / 4] = words[i / 4] << 8 | block[i];
    for (int i = 16; i < 80; ++i)
        words[i] = std::rotl(words[i - 3] ^ words[i - 8] ^ words[i - 14] ^ words[i - 16], 1);

    auto [a, b, c, d, e] = state;
    for (int i = 0; i < 80; ++i) {
        const uint32_t next = std::rotl(a, 5) + Choose(i, b, c, d) + e + words[i];
        e = d;
        d = c;
        c = std::rotl(b, 30);
        b = a;
        a = next;
    }
    state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d, state[4] + e};
}

} // namespace

std::array<uint8_t, 20> ComputeSha1(std::span<const uint8_t> data) {
    // A bit of 1, zeros up to a whole block, and the length in bits.
    std::vector<uint8_t> padded(data.begin(), data.end());
    padded.push_back(0x80);
    // Room for the 8 length bytes, rounded up: 55 bytes of data fit in one block of 64, but 56
    // need 128 bytes.
    padded.resize((padded.size() + 8 + 63) / 64 * 64);
    const uint64_t bits = uint64_t{data.size()} * 8;
    for (int i = 0; i < 8; ++i)
        padded[padded.size() - 1 - i] = static_cast<uint8_t>(bits >> (8 * i));

    std::array<uint32_t, 5> state{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
    for (size_t i = 0; i < padded.size(); i += 64)
        AddBlock(state, padded.data() + i);

    std::array<uint8_t, 20> digest;
    for (int i = 0; i < 20; ++i)
        digest[i] = static_cast<uint8_t>(state[i / 4] >> (24 - 8 * (i % 4)));
    return digest;
}

} // namespace Core::Cryptography
