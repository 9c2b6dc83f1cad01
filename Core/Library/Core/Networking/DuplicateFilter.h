#pragma once

#include "Platform/Sockets.h"

#include <array>
#include <vector>

namespace Core::Networking {

/// With cable and Wi-Fi in one LAN everything comes twice, and later over one of them. This finds what has
/// been there already, since old levels would count once more.
///
/// For each sender and destination, the interface leads that has last brought something new. While it is
/// heard, the others only help out: what has counted within three seconds doesn't count again from them.
/// Wi-Fi can be that late, since it sends multicasts slowly and keeps many of them. When the leader pauses,
/// they may repeat what it has brought last.
class DuplicateFilter {
public:
    /// The port is that of the socket, and the time in milliseconds.
    bool IsDuplicate(const Platform::Datagram& datagram, uint16_t port, uint32_t now);

private:
    struct Entry {
        uint64_t key = 0; ///< of a sender and destination, or of something that has counted
        uint32_t interfaceIndex = 0;
        uint32_t time = 0;
    };
    using Bucket = std::array<Entry, 8>;

    /// The one with this key, or else the oldest that may make way for it.
    Entry& Find(uint64_t key, uint32_t now);

    /// Enough for 512 universes, or for 128 that are late by 2 s. Anybody can send, so there are never more.
    std::vector<Bucket> buckets_{8192};
};

} // namespace Core::Networking
