#pragma once

#include "Communication/Base/VCPDevice.h"
#include "Core/CriticalSection.h"

#include <array>
#include <memory>
#include <set>

namespace Communication::Base {

class CommunicationManager;

/// Looks every 2 s for widgets that were plugged in, and offers them to all providers, until one takes them
/// or they end.
class VCPDriver : private Core::EventManager::TimerHandler {
public:
    static constexpr size_t MostDevices = 30;

    explicit VCPDriver(CommunicationManager& manager) : manager_(manager) {}
    VCPDriver(const VCPDriver&) = delete;
    VCPDriver& operator=(const VCPDriver&) = delete;

    void Start(Core::EventManager& eventManager);
    /// When no provider uses a device any more. Call it without the lock.
    void Stop();

    /// Taken after the pass of the event manager, and before a provider's own lock and the registries of the
    /// communication manager. It guards the devices and what providers know of them.
    Core::CriticalSection lock;

private:
    friend VCPDevice;

    void OnTimer(int id) override;
    bool IsKnown(const std::string& connection) const;
    void Offer(VCPDevice& device);
    /// Deletes the device, which is on its thread.
    void Remove(VCPDevice& device);

    CommunicationManager& manager_;
    Core::EventManager* eventManager_ = nullptr; ///< while it runs
    std::array<std::unique_ptr<VCPDevice>, MostDevices> devices_;

    // Connections of devices, so that one that is plugged in again is a new one

    std::set<std::string> busy_;      ///< They couldn't be opened, and are tried again.
    std::set<std::string> strangers_; ///< No provider wanted them: they are left alone.
};

} // namespace Communication::Base
