#include "Core/SuperFastHash.h"

namespace Core {

void UpdateSuperFastHash(uint32_t& hash, const void* data, int32_t size) {
    if (!data || size <= 0)
        return;
    const auto* bytes = static_cast<const uint8_t*>(data);
    const auto readHalf = [&bytes] { return static_cast<uint32_t>(bytes[0] | bytes[1] << 8); };
    // The last odd byte counts with its sign.
    const auto readSigned = [](uint8_t byte) { return static_cast<uint32_t>(static_cast<int8_t>(byte)); };

    for (; size >= 4; size -= 4, bytes += 4)
        AddToSuperFastHash(hash, readHalf() | static_cast<uint32_t>(bytes[2] | bytes[3] << 8) << 16);
    switch (size) {
    case 3:
        hash += readHalf();
        hash ^= hash << 16;
        hash ^= readSigned(bytes[2]) << 18;
        hash += hash >> 11;
        break;
    case 2:
        hash += readHalf();
        hash ^= hash << 11;
        hash += hash >> 17;
        break;
    case 1:
        hash += readSigned(bytes[0]);
        hash ^= hash << 10;
        hash += hash >> 1;
        break;
    }
    FinishSuperFastHash(hash);
}

} // namespace Core
