#pragma once

#include "Core/ReferenceCounted.h"

#include <array>
#include <cstdint>

namespace Core::Cryptography {

/// AES decryption. One object belongs to one thread at a time.
class Rijndael : public ReferenceCounted {
public:
    enum Mode : int32_t { ElectronicCodebook = 0, CipherBlockChaining = 1 };
    enum KeyLength : int32_t { Bits128 = 0, Bits192 = 1, Bits256 = 2 };
    enum Status : int32_t {
        Success = 0,
        UnsupportedMode = -1,
        UnsupportedKeyLength = -3,
        NoKey = -4,
        NotInitialized = -5,
    };

    /// After a failure nothing can be decrypted.
    Status Initialize(int32_t mode, const uint8_t* key, int32_t keyLength);

    /// One block of 16 bytes, without chaining. Input and output may be the same memory, here and below.
    void DecryptBlock(const uint8_t* input, uint8_t* output) const;

    /// Decrypts the whole blocks of the input and returns their length in bits, or a status below 0. Chaining
    /// begins with a vector of zeros in each call.
    int32_t BlockDecrypt(const uint8_t* input, int32_t lengthInBits, uint8_t* output) const;

private:
    bool valid_ = false;
    int32_t mode_ = ElectronicCodebook;
    uint32_t rounds_ = 0;
    std::array<std::array<uint32_t, 4>, 15> keys_{}; ///< in the order of decryption
};

} // namespace Core::Cryptography
