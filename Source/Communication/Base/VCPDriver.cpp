/*
 * Keeps up to 30 serial devices in numbered slots. A timer compares the machine's ports with them,
 * opens new ones and offers them to the providers, and offers once more those that never had an
 * owner. Devices end themselves through `Remove`, or all together in `Stop`. The lock guards the
 * slots and is held while providers are called, but not while `Stop` deletes the devices.
 */
#include "Communication/Base/VCPDriver.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Base {

using Core::CriticalSectionGuard;

namespace {

constexpr int SearchTimer = 1;
constexpr uint32_t SearchPeriod = 2000; ///< ms

} // namespace

void VCPDriver::Start(Core::EventManager& eventManager) {
    eventManager_ = &eventManager;
    eventManager_->AddTimer(this, SearchTimer, SearchPeriod);
}

void VCPDriver::Stop() {
    if (!eventManager_)
        return;
    // The search ends first, so that it can't fill the slots again after the swap.
    eventManager_->RemoveTimer(this, SearchTimer);
    // They end without the lock, which their last call may want. One that ends itself meanwhile isn't among
    // them.
    std::array<std::unique_ptr<VCPDevice>, MostDevices> devices;
    {
        const CriticalSectionGuard guard(lock);
        devices.swap(devices_);
    }
    devices = {};
    eventManager_ = nullptr;
}

void VCPDriver::OnTimer(int) {
    // This comes before the lock, so that no device waits for the search.
    const std::vector<Platform::SerialDevice> found = Platform::GetSerialDevices();
    const CriticalSectionGuard guard(lock);
    // The old ones come before the new ones, so that a new device isn't offered twice in one pass.
    for (const std::unique_ptr<VCPDevice>& device : devices_) {
        if (device && !device->HadOwner())
            Offer(*device); // Once more: it may have been deaf while it started.
    }
    for (const Platform::SerialDevice& each : found) {
        const auto slot = std::find(devices_.begin(), devices_.end(), nullptr);
        if (slot == devices_.end())
            return;
        if (IsKnown(each.connection))
            continue;
        *slot = std::make_unique<VCPDevice>(*this, *eventManager_,
                                            static_cast<uint8_t>(slot - devices_.begin()), each);
        if (!(*slot)->IsOpen()) {
            // Only the first failure is logged; a port that stays busy is tried again at each
            // search without a word.
            if (busy_.insert(each.connection).second)
                Core::Log(Core::LogLevel::Information, U"Communication::Providers::VCPDevice::Open()",
                          Core::Types::Format(U"Failed to open VCP device {0}.", (*slot)->GetNumber()));
            *slot = nullptr;
            continue;
        }
        busy_.erase(each.connection);
        Offer(**slot);
    }
}

void VCPDriver::Offer(VCPDevice& device) {
    for (const std::unique_ptr<Provider>& provider : manager_.GetProviders())
        provider->HandleVCPDeviceDetected(device);
}

bool VCPDriver::IsKnown(const std::string& connection) const {
    return strangers_.contains(connection) || std::ranges::any_of(devices_, [&](const auto& device) {
               return device && device->GetConnection() == connection;
           });
}

void VCPDriver::Remove(VCPDevice& device) {
    std::unique_ptr<VCPDevice>& slot = devices_[device.GetNumber()];
    if (slot.get() != &device)
        return; // Somebody else deletes it at this moment.
    // One that had an owner isn't remembered, so the next search opens it again if its port is
    // still there.
    if (!device.HadOwner())
        strangers_.insert(device.GetConnection());
    slot = nullptr;
}

} // namespace Communication::Base
