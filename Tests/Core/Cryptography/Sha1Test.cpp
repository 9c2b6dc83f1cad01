/*
 * Hashes four texts and compares the digests, written as lower-case hexadecimal, with the
 * published ones.
 */
#include "Core/Cryptography/Sha1.h"

#include "AsBytes.h"

#include <gtest/gtest.h>

#include <string>

using namespace Core::Cryptography;

TEST(Sha1, PublishedVectors) {
    // The third text has 56 bytes, so its padding spills into a second block of 64. The last one
    // fills 15,625 blocks exactly, and its padding takes one more.
    const struct {
        std::string text;
        const char* digest;
    } cases[] = {
        {"", "da39a3ee5e6b4b0d3255bfef95601890afd80709"},
        {"abc", "a9993e364706816aba3e25717850c26c9cd0d89d"},
        {"abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq",
         "84983e441c3bd26ebaae4aa1f95129e5e54670f1"},
        {std::string(1'000'000, 'a'), "34aa973cd4c4daa4f61eeb2bdbad27316534016f"},
    };
    for (const auto& [text, digest] : cases) {
        std::string hex;
        // The high four bits come first: 0xA9 becomes "a9".
        for (const uint8_t byte : ComputeSha1(AsBytes(text))) {
            hex += "0123456789abcdef"[byte >> 4];
            hex += "0123456789abcdef"[byte & 15];
        }
        EXPECT_EQ(hex, digest);
    }
}
