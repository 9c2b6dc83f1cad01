/*
 * Decrypts AES with tables that are computed at compile time. Initialize expands the key and
 * stores the round keys in the order in which DecryptBlock uses them, already changed to suit its
 * rounds, where one lookup for each byte does the inverse S-box and the column mix together.
 * BlockDecrypt runs DecryptBlock over the whole blocks and adds chaining where the mode asks for
 * it. It refuses to work before a successful Initialize, while DecryptBlock itself doesn't check.
 */
#include "Core/Cryptography/Rijndael.h"

#include <bit>
#include <cstring>

namespace Core::Cryptography {
namespace {

// Columns of the state are words with their first byte on top.

constexpr uint8_t Double(uint8_t value) {
    // Doubling in the field of 256 elements: the bit that falls out comes back as 0x1b, so 0x80
    // becomes 0x1b.
    return static_cast<uint8_t>(value << 1 ^ (value & 0x80 ? 0x1b : 0));
}

constexpr uint8_t Multiply(uint8_t a, uint8_t b) {
    uint8_t product = 0;
    // Adds the doublings of `a` that the bits of `b` select: 0xf6 times 3 is 0xf6 ^ 0xf7 = 1.
    for (; b; b >>= 1, a = Double(a))
        product ^= b & 1 ? a : 0;
    return product;
}

struct Tables {
    uint8_t box[256];
    uint8_t inverseBox[256];
    uint32_t mix[256];   ///< InvMixColumns of a column that holds only its first byte
    uint32_t round[256]; ///< the same after the inverse S-box
};

constexpr Tables MakeTables() {
    Tables tables{};
    // 3 generates all values but 0, and 0xf6 is its inverse: both walk through pairs of inverses.
    uint8_t value = 1;
    uint8_t inverse = 1;
    do {
        value = Multiply(value, 0x03);
        inverse = Multiply(inverse, 0xf6);
        tables.box[value] = static_cast<uint8_t>(inverse ^ std::rotl(inverse, 1) ^ std::rotl(inverse, 2) ^
                                                 std::rotl(inverse, 3) ^ std::rotl(inverse, 4) ^ 0x63);
    } while (value != 1);
    // The walk never meets 0, which has no inverse and counts as its own.
    tables.box[0] = 0x63;

    for (int i = 0; i < 256; ++i) {
        const auto byte = static_cast<uint8_t>(i);
        tables.inverseBox[tables.box[i]] = byte;
        tables.mix[i] = static_cast<uint32_t>(Multiply(byte, 14)) << 24 | Multiply(byte, 9) << 16 |
                        Multiply(byte, 13) << 8 | Multiply(byte, 11);
    }
    for (int i = 0; i < 256; ++i)
        tables.round[i] = tables.mix[tables.inverseBox[i]];
    return tables;
}

constexpr Tables tables = MakeTables();

uint32_t Combine(const uint32_t* table, uint8_t a, uint8_t b, uint8_t c, uint8_t d) {
    // The four columns of the mix matrix are rotations of one another, so one table serves all
    // rows.
    return table[a] ^ std::rotr(table[b], 8) ^ std::rotr(table[c], 16) ^ std::rotr(table[d], 24);
}

uint8_t Byte(uint32_t word, int index) {
    return static_cast<uint8_t>(word >> (24 - 8 * index));
}

uint32_t Substitute(uint32_t word) {
    return static_cast<uint32_t>(tables.box[Byte(word, 0)]) << 24 | tables.box[Byte(word, 1)] << 16 |
           tables.box[Byte(word, 2)] << 8 | tables.box[Byte(word, 3)];
}

uint32_t ReadWord(const uint8_t* bytes) {
    return static_cast<uint32_t>(bytes[0]) << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
}

} // namespace

Rijndael::Status Rijndael::Initialize(int32_t mode, const uint8_t* key, int32_t keyLength) {
    valid_ = false;
    if (mode != ElectronicCodebook && mode != CipherBlockChaining)
        return UnsupportedMode;
    if (keyLength < Bits128 || keyLength > Bits256)
        return UnsupportedKeyLength;
    if (!key)
        return NoKey;
    mode_ = mode;
    // Key lengths 0, 1 and 2 give 4, 6 and 8 words, thus 10, 12 and 14 rounds and at most 60 words
    // of round keys.
    const uint32_t keyWords = 4 + 2 * static_cast<uint32_t>(keyLength);
    rounds_ = keyWords + 6;

    std::array<uint32_t, 60> words{};
    uint8_t roundConstant = 1;
    for (uint32_t i = 0; i < 4 * (rounds_ + 1); ++i) {
        if (i < keyWords) {
            words[i] = ReadWord(key + 4 * i);
            continue;
        }
        uint32_t word = words[i - 1];
        if (i % keyWords == 0) {
            word = Substitute(std::rotl(word, 8)) ^ static_cast<uint32_t>(roundConstant) << 24;
            roundConstant = Double(roundConstant);
        } else if (keyWords == 8 && i % 8 == 4) {
            word = Substitute(word);
        }
        words[i] = words[i - keyWords] ^ word;
    }

    for (uint32_t round = 0; round <= rounds_; ++round) {
        for (uint32_t column = 0; column < 4; ++column) {
            const uint32_t word = words[4 * (rounds_ - round) + column];
            // DecryptBlock adds a round key after the column mix, not before it, so the inner keys
            // have to go through the same mix; the first and last are added without one.
            const bool inner = round != 0 && round != rounds_;
            keys_[round][column] =
                inner ? Combine(tables.mix, Byte(word, 0), Byte(word, 1), Byte(word, 2), Byte(word, 3))
                      : word;
        }
    }
    valid_ = true;
    return Success;
}

void Rijndael::DecryptBlock(const uint8_t* input, uint8_t* output) const {
    std::array<uint32_t, 4> state;
    for (int column = 0; column < 4; ++column)
        state[column] = ReadWord(input + 4 * column) ^ keys_[0][column];

    // Row r of a column comes from the column r places to the left.
    for (uint32_t round = 1; round < rounds_; ++round) {
        // Each column reads from three others, so the old state has to stay whole until all four
        // are done.
        std::array<uint32_t, 4> next;
        for (int column = 0; column < 4; ++column) {
            next[column] = keys_[round][column] ^
                           Combine(tables.round, Byte(state[column], 0), Byte(state[(column + 3) % 4], 1),
                                   Byte(state[(column + 2) % 4], 2), Byte(state[(column + 1) % 4], 3));
        }
        state = next;
    }
    for (int column = 0; column < 4; ++column) {
        for (int row = 0; row < 4; ++row) {
            // The last round has no column mix, so it uses the plain inverse S-box.
            const uint8_t value = tables.inverseBox[Byte(state[(column + 4 - row) % 4], row)];
            output[4 * column + row] = value ^ Byte(keys_[rounds_][column], row);
        }
    }
}

int32_t Rijndael::BlockDecrypt(const uint8_t* input, int32_t lengthInBits, uint8_t* output) const {
    if (!valid_)
        return NotInitialized;
    if (!input || lengthInBits <= 0)
        return 0;
    const int32_t blocks = lengthInBits / 128;
    uint8_t previous[16] = {};
    uint8_t current[16];
    for (int32_t block = 0; block < blocks; ++block, input += 16, output += 16) {
        // The output may overwrite the input, and chaining needs the encrypted block afterwards.
        std::memcpy(current, input, 16);
        DecryptBlock(current, output);
        if (mode_ == ElectronicCodebook)
            continue;
        for (int i = 0; i < 16; ++i)
            output[i] ^= previous[i];
        std::memcpy(previous, current, 16);
    }
    // 300 bits hold 2 blocks: 256 is returned, and the last 44 bits are left alone.
    return blocks * 128;
}

} // namespace Core::Cryptography
