#include "Core/Networking/DuplicateFilter.h"

#include <algorithm>
#include <string_view>

namespace Core::Networking {

namespace {

constexpr uint32_t LongestDelay = 500; ///< ms

uint64_t GetHash(const void* data, size_t length) {
    return std::hash<std::string_view>()({static_cast<const char*>(data), length});
}

} // namespace

bool DuplicateFilter::IsDuplicate(const Platform::Datagram& datagram, uint16_t port, uint32_t now) {
    const uint32_t way[] = {datagram.from.address, datagram.to, uint32_t{datagram.from.port} << 16 | port};
    const uint64_t wayKey = GetHash(way, sizeof way);
    const uint64_t key = GetHash(datagram.data, datagram.length) ^ wayKey;
    const Entry& leader = Find(wayKey, now);
    const Entry& counted = Find(key, now);
    const bool isLed = leader.key == wayKey && leader.interfaceIndex != datagram.interfaceIndex;
    if (isLed && counted.key == key && now - counted.time < LongestDelay)
        return true;
    for (const uint64_t each : {wayKey, key})
        Find(each, now) = {each, datagram.interfaceIndex, now};
    return false;
}

DuplicateFilter::Entry& DuplicateFilter::Find(uint64_t key, uint32_t now) {
    Bucket& bucket = buckets_[key % buckets_.size()];
    const auto found = std::ranges::find(bucket, key, &Entry::key);
    return found != bucket.end()
               ? *found
               : *std::ranges::max_element(bucket, {}, [=](const Entry& entry) { return now - entry.time; });
}

} // namespace Core::Networking
