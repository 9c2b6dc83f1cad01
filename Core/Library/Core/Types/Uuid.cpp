/*
 * Makes identities from random numbers or from the hash of a namespace and a number, and converts
 * them to and from text. Both ways of making one fill all 16 bytes first and call SetVersion last,
 * as it overwrites six of the bits.
 */
#include "Core/Types/Uuid.h"

#include "Core/Cryptography/Sha1.h"
#include "Core/SuperFastHash.h"
#include "Core/Types/String.h"
#include "Platform/Random.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

namespace Core::Types {

namespace {

// The high half of byte 6 takes the version, and the top two bits of byte 8 become 10, the
// standard variant. With version 4, 0xAB in byte 6 becomes 0x4B, and 0xFF in byte 8 becomes 0xBF.
void SetVersion(Uuid& id, uint8_t version) {
    id.bytes[6] = static_cast<uint8_t>((id.bytes[6] & 0x0F) | version << 4);
    id.bytes[8] = (id.bytes[8] & 0x3F) | 0x80;
}

/// xoshiro256++: its whole state fits into half a cache line.
class Generator {
public:
    Generator() { Platform::RandomBytes(state_.data(), sizeof state_); }

    uint64_t Next() {
        auto& [a, b, c, d] = state_;
        const uint64_t number = std::rotl(a + d, 23) + a;
        const uint64_t shifted = b << 17;
        c ^= a;
        d ^= b;
        b ^= c;
        a ^= d;
        c ^= shifted;
        d = std::rotl(d, 45);
        return number;
    }

private:
    std::array<uint64_t, 4> state_;
};

} // namespace

Uuid Uuid::Create() {
    // Every node of a project gets one, and most give it back for that of the file. So it must cost nothing.
    static thread_local Generator random;
    const std::array<uint64_t, 2> numbers{random.Next(), random.Next()};
    Uuid id;
    static_assert(sizeof numbers == sizeof id.bytes);
    std::memcpy(id.bytes.data(), numbers.data(), sizeof numbers);
    SetVersion(id, 4);
    return id;
}

Uuid Uuid::CreateNameBased(const Uuid& space, uint32_t value) {
    std::array<uint8_t, 20> name;
    // Points behind the 16 bytes of the namespace, where the number follows with its lowest byte
    // first: 1 is hashed as 01 00 00 00 on every machine.
    uint8_t* const number = std::ranges::copy(space.bytes, name.begin()).out;
    for (int i = 0; i < 4; ++i)
        number[i] = static_cast<uint8_t>(value >> 8 * i);
    const std::array<uint8_t, 20> digest = Cryptography::ComputeSha1(name);

    Uuid id;
    std::copy_n(digest.begin(), id.bytes.size(), id.bytes.begin());
    SetVersion(id, 5);
    return id;
}

Uuid Uuid::FromString(const String& text) {
    Uuid id;
    // The length comes first because Parse reads 36 characters. A failed Parse may have filled
    // some bytes already, hence the new nil value instead of id.
    if (text.GetLength() != 36 || !id.Parse(text.GetCharacters()))
        return {};
    return id;
}

String Uuid::ToString() const {
    // 32 digits and 4 hyphens fill it exactly. There is no terminating null, so the length is
    // passed along.
    char text[36];
    char* next = text;
    for (size_t i = 0; i < bytes.size(); ++i) {
        if (i == 4 || i == 6 || i == 8 || i == 10)
            *next++ = '-';
        *next++ = "0123456789abcdef"[bytes[i] >> 4];
        *next++ = "0123456789abcdef"[bytes[i] & 15];
    }
    return String::FromLatin1(text, sizeof(text));
}

void Uuid::UpdateHash(uint32_t& hash) const {
    UpdateSuperFastHash(hash, bytes.data(), static_cast<int32_t>(bytes.size()));
}

} // namespace Core::Types
