#pragma once

#include "Communication/Base/Provider.h"
#include "Core/EventManager.h"
#include "Core/Log.h"

#include <atomic>
#include <memory>

namespace Communication::Providers {

/// What the links over the network have in common: a thread for their sockets and timers, and their status.
///
/// The destructor of each final class calls `Cleanup`: the thread has to stop while the members that it uses
/// are there, and no base class can see to that. Who opens sockets of its own reports what they receive to
/// the firewall monitor (`OnIncomingTraffic`); `MulticastProvider` does it for its heirs.
class NetworkProvider : public Base::Provider {
public:
    using Provider::Provider;

    Status GetStatus() const override;
    bool StartAgain() override;

protected:
    /// Starts the thread. Open the sockets then, and at last set the provider running.
    bool StartThread();
    /// `StartThread` calls it at the first attempt. Later ones come on another thread, while the user may be
    /// editing the settings, so `Initialize` uses the copies.
    virtual void CopySettings() {}
    /// Where a link listens, by its setting for the network: the interface that the user has chosen is the
    /// only one while it is connected. Otherwise it is all of them, or loopback when there is no other.
    ///
    /// They come and go, so links ask again in this period, and tell their sockets.
    static std::vector<Interface> GetNetworks(int32_t choice);
    static constexpr uint32_t NetworkPeriod = 1000; ///< ms
    /// After the sockets were closed and the timers removed.
    void StopThread();
    /// What `Initialize` has to say. Later attempts, which may be many, say nothing.
    void LogStart(Core::LogLevel level, const String& source, const String& message) const;

    std::unique_ptr<Core::EventManager> eventManager_;
    std::atomic<bool> isRunning_ = false;

private:
    std::atomic<bool> isStartingAgain_ = false;
};

} // namespace Communication::Providers
