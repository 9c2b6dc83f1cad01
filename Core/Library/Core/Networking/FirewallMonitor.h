#pragma once

#include "Core/Networking/Firewall.h"

#include <atomic>
#include <mutex>

namespace Core::Networking {

/// What is known about the firewall: its inspection, until the first datagram proves that nothing is blocked.
/// Used from the threads of all live links.
class FirewallMonitor {
public:
    explicit FirewallMonitor(FirewallVerdict verdict) : verdict_(verdict) {}

    /// Call it for each datagram. True when there was one before.
    bool OnIncomingTraffic();

    bool IsBlocked() const;

private:
    std::atomic<bool> trafficSeen_ = false;
    mutable std::mutex mutex_;
    FirewallVerdict verdict_;
};

} // namespace Core::Networking
