/*
 * Decrypts known ciphertexts with Blowfish and Rijndael and compares the results with the expected
 * plaintexts. The Rijndael tests cover three key lengths, single blocks, chained blocks and
 * refused arguments. Both ciphers are prepared with a key and then work on the caller's data in
 * place; Rijndael takes lengths in bits and returns the number of bits done, or a negative error.
 */
#include "Core/Cryptography/Blowfish.h"
#include "Core/Cryptography/Rijndael.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace Core::Cryptography;

namespace {

using Bytes = std::vector<uint8_t>;

// Takes two digits per byte, so "00ff" gives 0 and 255. Text that does not begin with a digit
// makes std::stoul throw.
Bytes FromHex(const std::string& text) {
    Bytes bytes;
    for (size_t i = 0; i < text.size(); i += 2)
        bytes.push_back(static_cast<uint8_t>(std::stoul(text.substr(i, 2), nullptr, 16)));
    return bytes;
}

// Gives the bytes from 0 to end - 1, which serve as keys and as plaintext. The parameter is a
// byte, so 255 is the longest result.
Bytes Count(uint8_t end) {
    Bytes bytes(end);
    for (uint8_t i = 0; i < end; ++i)
        bytes[i] = i;
    return bytes;
}

} // namespace

TEST(Blowfish, DecryptsThePublishedVectors) {
    // A block is two 32-bit words, written here as numbers, so the order of bytes in memory plays
    // no part.
    const struct {
        const char* key;
        uint32_t cipher[2];
        uint32_t plain[2];
    } cases[] = {
        {"0000000000000000", {0x4EF99745, 0x6198DD78}, {0, 0}},
        {"FFFFFFFFFFFFFFFF", {0x51866FD5, 0xB85ECB8A}, {0xFFFFFFFF, 0xFFFFFFFF}},
        {"3000000000000000", {0x7D856F9A, 0x613063F2}, {0x10000000, 0x00000001}},
        {"FEDCBA9876543210", {0x0ACEAB0F, 0xC6A0A28D}, {0x01234567, 0x89ABCDEF}},
        // A key that ends inside a word goes on with its first byte.
        {"F0E1D2C3B4A5968778", {0x15750E7A, 0x4F4EC577}, {0xFEDCBA98, 0x76543210}},
    };
    for (const auto& test : cases) {
        const Bytes key = FromHex(test.key);
        uint32_t left = test.cipher[0];
        uint32_t right = test.cipher[1];
        // The halves are passed by reference and overwritten with the plaintext.
        Blowfish(key.data(), static_cast<uint32_t>(key.size())).DecryptBlock(left, right);
        EXPECT_EQ(left, test.plain[0]) << test.key;
        EXPECT_EQ(right, test.plain[1]) << test.key;
    }
}

TEST(Rijndael, DecryptsTheVectorsOfTheStandard) {
    const Bytes plain = FromHex("00112233445566778899aabbccddeeff");
    const char* ciphers[] = {"69c4e0d86a7b0430d8cdb78070b4c55a", "dda97ca4864cdfe06eaf70a0ec0d7191",
                             "8ea2b7ca516745bfeafc49904b496089"};
    for (int length = 0; length < 3; ++length) {
        // The lengths 0, 1 and 2 stand for keys of 16, 24 and 32 bytes, and Initialize gets the
        // number, not the size.
        const Bytes key = Count(static_cast<uint8_t>(16 + 8 * length));
        Rijndael cipher;
        ASSERT_EQ(cipher.Initialize(Rijndael::ElectronicCodebook, key.data(), length), Rijndael::Success);

        // 200 bits are one block; what lies behind it stays as it was.
        Bytes data = FromHex(ciphers[length]);
        // 25 bytes are the 200 bits given below. Only the first 16 bytes form a block, so the 9
        // sevens behind it must survive and 128 bits are reported.
        data.resize(25, 7);
        EXPECT_EQ(cipher.BlockDecrypt(data.data(), 200, data.data()), 128);
        EXPECT_EQ(Bytes(data.begin(), data.begin() + 16), plain);
        EXPECT_EQ(Bytes(data.begin() + 16, data.end()), Bytes(9, 7));
    }
}

TEST(Rijndael, ChainsBlocksInPlace) {
    // Made by: openssl enc -aes-128-cbc -nopad -K 000102...0e0f -iv 000...0, from the bytes 0 to 79
    Bytes data = FromHex("0a940bb5416ef045f1c39458c653ea5a3cf456b4ca488aa383c79c98b34797cb"
                         "7e163e30ea49d32152a51a08a10ec02d677ff4ca5dd4696e75981c71283799c2"
                         "b0f4065c0babdecc33b711f88f594e98");
    const Bytes key = Count(16);
    Rijndael cipher;
    ASSERT_EQ(cipher.Initialize(Rijndael::CipherBlockChaining, key.data(), Rijndael::Bits128), 0);
    // 640 bits are five blocks. Each block is combined with the ciphertext of the one before,
    // which decrypting in place overwrites, so the cipher has to keep a copy.
    EXPECT_EQ(cipher.BlockDecrypt(data.data(), 640, data.data()), 640);
    EXPECT_EQ(data, Count(80));
}

TEST(Rijndael, RefusesWhatItCannotDo) {
    // 32 bytes are enough for the longest key, so the refusals below do not come from a short
    // buffer.
    const Bytes key(32);
    uint8_t block[16] = {};
    Rijndael cipher;
    // Lengths end at 2, so 3 gives -3; a missing key gives -4.
    EXPECT_EQ(cipher.Initialize(0, key.data(), 3), -3);
    EXPECT_EQ(cipher.Initialize(0, nullptr, 0), -4);
    EXPECT_EQ(cipher.Initialize(0, key.data(), 0), 0);
    // A missing input is no error but 0 bits done.
    EXPECT_EQ(cipher.BlockDecrypt(nullptr, 128, block), 0);
    // The refused mode also ends the use of the earlier, successful key: the next call returns -5.
    EXPECT_EQ(cipher.Initialize(2, key.data(), 0), -1);
    EXPECT_EQ(cipher.BlockDecrypt(block, 128, block), -5);
}
