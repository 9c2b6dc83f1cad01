/*
 * Looks up how a console encrypts its levels and decrypts them in place. Find matches the
 * console's name against a table, takes the key with the number found there and prepares at most
 * one cipher. Decrypt then uses whichever cipher exists; with neither, HasKey tells plain levels
 * from those whose key is missing.
 */
#include "Communication/Providers/CITP/CITPDecryption.h"

#include <algorithm>
#include <cstring>

namespace Communication::Providers {

using Core::Cryptography::Blowfish;
using Core::Cryptography::Rijndael;
using Core::Types::String;

namespace {

enum class Cipher { None, Blowfish, Rijndael };

struct Maker {
    String console;
    Cipher cipher;
    size_t key;
};

/// Key 11 is that of laser controllers.
const Maker Makers[] = {
    {U"Avolites", Cipher::Blowfish, 1},
    {U"BlueLite X1", Cipher::Blowfish, 2},
    {U"BlueLite X1 CE", Cipher::Blowfish, 2},
    {U"ECue", Cipher::Rijndael, 3},
    {U"HogPC", Cipher::Blowfish, 4},
    {U"Hog4", Cipher::Blowfish, 5},
    {U"LightFactory", Cipher::Blowfish, 6},
    {U"LightJockey", Cipher::Blowfish, 7},
    {U"LSC CE", Cipher::None, 0},
    {U"LSC NC", Cipher::None, 0},
    {U"LT-Light", Cipher::None, 0},
    {U"SmartSoft", Cipher::Blowfish, 8},
    {U"VenueMagic", Cipher::Blowfish, 9},
    {U"Zero88", Cipher::Blowfish, 10},
};

constexpr size_t ShortestBlowfishKey = 4;
constexpr size_t LongestBlowfishKey = 56;
constexpr size_t RijndaelKeyLength = 32;

constexpr size_t BlockLength = 16;
constexpr size_t PrefixLength = 4;
constexpr size_t LevelCount = 512;

} // namespace

std::optional<CITPDecryption> CITPDecryption::Find(const String& console, const Keys& keys) {
    const auto maker = std::ranges::find(Makers, console, &Maker::console);
    if (maker == std::end(Makers))
        return std::nullopt;
    // The numbers in the table end at 10 and the array has 12 entries, so this stays in range.
    // Makers without a cipher point to entry 0, which is then not used.
    const std::vector<uint8_t>& key = keys[maker->key];
    CITPDecryption decryption;
    decryption.isEncrypted_ = maker->cipher != Cipher::None;
    // A key of the wrong length, or an empty one, creates no cipher. The console is still found,
    // but HasKey and Decrypt return false for it.
    if (maker->cipher == Cipher::Blowfish && key.size() >= ShortestBlowfishKey &&
        key.size() <= LongestBlowfishKey) {
        decryption.blowfish_ = std::make_unique<Blowfish>(key.data(), static_cast<uint32_t>(key.size()));
    } else if (maker->cipher == Cipher::Rijndael && key.size() == RijndaelKeyLength) {
        decryption.rijndael_ = new Rijndael;
        decryption.rijndael_->Initialize(Rijndael::CipherBlockChaining, key.data(), Rijndael::Bits256);
    }
    return decryption;
}

bool CITPDecryption::Decrypt(std::vector<uint8_t>& levels) const {
    if (blowfish_)
        DecryptBlowfish(levels);
    return rijndael_ ? DecryptRijndael(levels) : HasKey();
}

/// What doesn't fill the last block comes as it is.
void CITPDecryption::DecryptBlowfish(std::vector<uint8_t>& levels) const {
    uint32_t halves[2];
    // Blocks have 8 bytes: of 20 bytes, two blocks are decrypted and the last 4 stay.
    for (size_t i = 0; i + sizeof halves <= levels.size(); i += sizeof halves) {
        std::memcpy(halves, &levels[i], sizeof halves);
        blowfish_->DecryptBlock(halves[0], halves[1]);
        std::memcpy(&levels[i], halves, sizeof halves);
    }
}

/// `4 bytes | 512 levels | any more | n bytes with the value n, to fill the last block`
bool CITPDecryption::DecryptRijndael(std::vector<uint8_t>& levels) const {
    // The shortest message has 4 + 512 bytes and 12 of filling, 528 in all or 33 blocks.
    if (levels.empty() || levels.size() % BlockLength != 0)
        return false;
    rijndael_->BlockDecrypt(levels.data(), static_cast<int32_t>(levels.size() * 8), levels.data());
    const size_t filling = levels.back();
    // The length is at least one block here, so a filling of up to 16 can't reach back before the
    // beginning. A wrong key mostly shows in these bytes.
    if (filling == 0 || filling > BlockLength ||
        !std::all_of(levels.end() - static_cast<ptrdiff_t>(filling), levels.end(),
                     [=](uint8_t byte) { return byte == filling; }) ||
        levels.size() - filling < PrefixLength + LevelCount)
        return false;
    // Cuts off the filling and whatever follows the levels, then the prefix, which leaves exactly
    // 512 bytes.
    levels.resize(PrefixLength + LevelCount);
    levels.erase(levels.begin(), levels.begin() + PrefixLength);
    return true;
}

} // namespace Communication::Providers
