/*
 * Tells whether a datagram repeats what another interface has brought. One table holds two kinds
 * of keys: that of the way, whose entry names the leader, and that of the content on this way.
 * Both are written only when a datagram counts, so repeats that are turned down prolong nothing.
 */
#include "Core/Networking/DuplicateFilter.h"

#include <algorithm>
#include <string_view>

namespace Core::Networking {

namespace {

constexpr uint32_t LongestDelay = 3000;   ///< In milliseconds, as what follows.
constexpr uint32_t LongestSilence = 1250; ///< Of a leader: desks repeat standing levels each second.
constexpr uint32_t LongestPause = 500;    ///< Trackers that stand still are given up after a second.

uint64_t GetHash(const void* data, size_t length) {
    return std::hash<std::string_view>()({static_cast<const char*>(data), length});
}

} // namespace

bool DuplicateFilter::IsDuplicate(const Platform::Datagram& datagram, uint16_t port, uint32_t now) {
    const uint32_t way[] = {datagram.from.address, datagram.to, uint32_t{datagram.from.port} << 16 | port};
    const uint64_t wayKey = GetHash(way, sizeof way);
    // Mixed with the way, so equal levels from two senders don't pass for repeats.
    const uint64_t key = GetHash(datagram.data, datagram.length) ^ wayKey;
    const Entry& leader = Find(wayKey, now);
    const Entry& counted = Find(key, now);
    const uint32_t silence = now - leader.time;
    // Find may return a stranger's entry, hence the comparison of keys.
    const bool isLed =
        leader.key == wayKey && leader.interfaceIndex != datagram.interfaceIndex && silence < LongestSilence;
    // Equal times mean that this content came last. If it came at 1000, another interface's copy
    // is a duplicate at 1400, but counts at 1600 and makes that interface the leader.
    if (isLed && counted.key == key && now - counted.time < LongestDelay)
        return silence < LongestPause || counted.time != leader.time; // What came last isn't old.
    // Looked up afresh, as both keys may share a bucket and would then displace the same oldest
    // entry.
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
