#pragma once

#include "Communication/Base/Provider.h"
#include "Core/EventManager.h"

#include <atomic>
#include <memory>

namespace Communication::Providers {

/// What the links over the network have in common: a thread for their sockets and timers, and their status.
class NetworkProvider : public Base::Provider {
public:
    using Provider::Provider;

    Status GetStatus() const override;

protected:
    /// Starts the thread. Open the sockets then, and at last set the provider running.
    bool StartThread();
    /// After the sockets were closed and the timers removed.
    void StopThread();

    std::unique_ptr<Core::EventManager> eventManager_;
    std::atomic<bool> isRunning_ = false;
};

} // namespace Communication::Providers
