#pragma once

#include "Core/Cryptography/BlowfishTables.h"
#include "Core/Destructable.h"

#include <cstdint>

namespace Core::Cryptography {

/// The Blowfish cipher with blocks of 64 bits, each held as two halves.
class Blowfish : public Destructable {
public:
    /// Without a key, the tables stay as they begin.
    Blowfish(const uint8_t* key, uint32_t keyLength);

    void DecryptBlock(uint32_t& left, uint32_t& right) const;

private:
    void EncryptBlock(uint32_t& left, uint32_t& right) const;
    uint32_t Mix(uint32_t half) const;

    BlowfishTables tables_;
};

} // namespace Core::Cryptography
