/*
 * Stands for one laser source on the network and owns its projectors. The provider finds or adds
 * devices here when packets come, and has the silent ones dropped by its timer.
 */
#include "Communication/Providers/Lasers/LaserSender.h"

#include "Communication/Providers/Lasers/LaserProvider.h"
#include "Core/Networking/IPv4Address.h"

#include <algorithm>

namespace Communication::Providers {

LaserSender::LaserSender(const LaserProvider& provider, std::string_view name, uint32_t address)
    : MediaServer(provider.GetManager()), provider_(provider),
      name_(String::FromLatin1(name.data(), static_cast<int32_t>(name.size()))), address_(address) {}

LaserSender::~LaserSender() {
    // The devices go first, as each holds a reference to this sender and names it as its server.
    devices_.clear();
    Unregister();
}

const Core::Types::String& LaserSender::GetProviderName() const {
    return provider_.GetName();
}

Base::MediaServer::Entry LaserSender::CreateEntry() const {
    return {GetIdentity(), name_, Core::Networking::FormatIPv4Address(address_)};
}

LaserDevice* LaserSender::FindDevice(uint8_t projector) const {
    const auto found = std::ranges::find(devices_, projector, &LaserDevice::GetProjector);
    return found == devices_.end() ? nullptr : found->Get();
}

// Doesn't look for a device with the same number, so FindDevice has to be asked before.
LaserDevice& LaserSender::AddDevice(uint8_t projector, uint32_t pointsPerPiece) {
    devices_.push_back(Core::Types::MakeRef<LaserDevice>(*this, projector, pointsPerPiece));
    devices_.back()->Register();
    return *devices_.back();
}

void LaserSender::DropSilentDevices(uint32_t now) {
    constexpr uint32_t LongestSilence = 3000; // in milliseconds
    // The unsigned difference stays right when the clock goes around: from 0xFFFFFFFB to 5 it is
    // 10.
    std::erase_if(devices_, [=](const auto& device) { return now - device->GetLastSeen() > LongestSilence; });
}

} // namespace Communication::Providers
