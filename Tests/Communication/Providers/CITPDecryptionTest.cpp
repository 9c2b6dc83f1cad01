/*
 * Runs received bytes through the cipher that belongs to a console's name and compares them with
 * the expected levels, or expects a refusal. The table pairs names with input; for each row a
 * fresh set of keys is made, the cipher is looked up by name, and a copy of the input is decrypted
 * in place. Whether a name is known and whether its data can be read are separate answers, and
 * both are checked.
 */
#include "Communication/Providers/CITP/CITPDecryption.h"

#include <gtest/gtest.h>

#include <numeric>

namespace Communication::Providers {
namespace {

using Core::Types::String;
using Bytes = std::vector<uint8_t>;

/// Four zeros and the levels 0 to 255 twice, with the key 0 to 31. Made by openssl.
constexpr char Encrypted[] =
    "47beabaaf1ae5297abc046beabb9998de8eaf50231453182d6195bdeffbaebb918befc036fae8aed3000d0c9857ed64c94d8255a"
    "29e6"
    "337a8d7462a112bb45a0eee249b3106a327300641f4742d58ef0140f12456ee9dce4dd9d8d2853ac3e479c2ce3471c7d768818fe"
    "b6cc"
    "a3a42b552f9f9d13944bf7f379f9f94884d9f01601250e6b5f276eaa61158c9a99a9d2d4dfc84a56bb2120a5a975978a3706bd6a"
    "73cd"
    "27b42826fc615a85b8b7ea3068fcf8efba7657ce14c8f9e0f832c0a980fcd7af056267db76173e362a0d220365a69c24b7e8cf19"
    "04f0"
    "3bfeaf771036f3e94a5b07aa34d2647536621f371bca5c3a27350448cc0345f7df8ff6b5c504e394cbccb9c2cfa7229d10047bd3"
    "4f06"
    "4612f3f3e2294484605ccff2c8697cf4a5588ed0353e33e6d4a8265f16dcb4f687355174f986c778f4b117d44400033319521e7e"
    "e719"
    "babc0bbe46c4517b4e2ec6a7f2fd15a1637cae079ff30274c85dfedfba85b5da0fe7d80564b0c7bf5b3543802a077a73e7f67764"
    "260a"
    "e7d723e028e61d618014a194aa6ca771ebe83e044755ff8bc39270779df6a1f1be97083777638e3b1611834acb4554c997a1cb80"
    "e1c6"
    "ed6e3bc9cd4b1af1ab04bb08e585121f181b6fe4241f4ed0cb0943543a8c457315ad655f95f40a2068bb3fe891cb2c88c4f8fb32"
    "bd17"
    "c51a31bb51dc1aa5131aaa47b1feac6b0be290a65098ec68754b112d77db662c636f1eefded42813587b";

Bytes Decode(const char* hex) {
    uint32_t size = 0;
    const auto bytes = String::FromLatin1(hex).DecodeHex(&size);
    return {bytes.get(), bytes.get() + size};
}

// Values wrap after 255, so 512 of them from 0 are 0 to 255 twice.
Bytes MakeSequence(size_t count, uint8_t first) {
    Bytes bytes(count);
    std::iota(bytes.begin(), bytes.end(), first);
    return bytes;
}

CITPDecryption::Keys MakeKeys() {
    CITPDecryption::Keys keys;
    keys[3] = MakeSequence(32, 0);
    keys[4] = MakeSequence(57, 0); // Too long.
    keys[5] = Decode("30313233343536373839414243444546");
    return keys;
}

TEST(CITPDecryptionTest, EachMakerHasACipherOfItsOwn) {
    // The last five bytes, 09 to 0D, are the same as in the expected 1 to 13: here the first eight
    // change and the rest passes as it is.
    const Bytes hog = Decode("02D711C10E9848D9090A0B0C0D");
    Bytes padded = Decode(Encrypted);
    // One changed bit at the very end has to make the whole message unreadable.
    padded.back() ^= 1;
    const struct {
        String console;
        Bytes received;
        std::optional<Bytes> levels; ///< nothing when they can't be read
    } cases[] = {
        {U"Hog4", hog, MakeSequence(13, 1)},
        {U"ECue", Decode(Encrypted), MakeSequence(512, 0)},
        {U"ECue", padded, std::nullopt},
        {U"ECue", Bytes(512), std::nullopt},
        {U"ECue", Bytes(17), std::nullopt},
        {U"ECue", {}, std::nullopt},
        {U"LSC NC", hog, hog},
        {U"HogPC", hog, std::nullopt},
        {U"Zero88", hog, std::nullopt},
    };
    for (const auto& [console, received, levels] : cases) {
        const auto decryption = CITPDecryption::Find(console, MakeKeys());
        // A known name gives a cipher even if it can't read the data, as for the last two rows.
        ASSERT_TRUE(decryption);
        Bytes bytes = received;
        EXPECT_EQ(decryption->Decrypt(bytes), levels.has_value()) << console.ToStdString();
        // After a refusal the bytes may hold anything, so they are not compared.
        if (levels) {
            EXPECT_EQ(bytes, *levels) << console.ToStdString();
        }
    }
    // Names must match in upper and lower case.
    EXPECT_FALSE(CITPDecryption::Find(U"hog4", MakeKeys()));
}

} // namespace
} // namespace Communication::Providers
