/*
 * Takes the first incoming traffic as proof that no firewall blocks it, and corrects the verdict
 * accordingly.
 */
#include "Core/Networking/FirewallMonitor.h"

#include "Core/Log.h"

namespace Core::Networking {

bool FirewallMonitor::OnIncomingTraffic() {
    // The plain read spares later calls the costlier exchange and the lock. When several threads
    // come first at once, the exchange lets just one of them through to log and return false.
    if (trafficSeen_ || trafficSeen_.exchange(true))
        return true;
    const std::lock_guard lock(mutex_);
    constexpr const char32_t Source[] = U"Core::Networking::FirewallMonitor::OnIncomingTraffic";
    if (verdict_ == FirewallVerdict::NotEvaluated)
        Log(LogLevel::Information, Source,
            U"Incoming traffic received, we do not seem to be blocked by a firewall.");
    else if (verdict_ != FirewallVerdict::Allowed)
        Log(LogLevel::Information, Source,
            U"Incoming traffic received; assuming firewall is no longer blocking.");
    verdict_ = FirewallVerdict::Allowed;
    return false;
}

bool FirewallMonitor::IsBlocked() const {
    const std::lock_guard lock(mutex_);
    // A verdict of "not evaluated" counts as not blocked.
    return verdict_ == FirewallVerdict::BlockedForApplication || verdict_ == FirewallVerdict::BlockedForAll;
}

} // namespace Core::Networking
