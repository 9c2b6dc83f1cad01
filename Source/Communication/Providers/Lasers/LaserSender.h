#pragma once

#include "Communication/Base/MediaServer.h"
#include "Communication/Providers/Lasers/LaserDevice.h"

#include <vector>

namespace Communication::Providers {

class LaserProvider;

/// A laser controller, or a computer that plays laser shows.
class LaserSender : public Base::MediaServer {
public:
    LaserSender(const LaserProvider& provider, std::string_view name, uint32_t address);
    ~LaserSender() override;

    const String& GetProviderName() const;
    uint32_t GetAddress() const { return address_; }
    String GetName() const override { return name_; }
    Entry CreateEntry() const override;

    // On the provider's thread

    size_t GetDeviceCount() const { return devices_.size(); }
    LaserDevice* FindDevice(uint8_t projector) const; ///< Null when there is none.
    LaserDevice& AddDevice(uint8_t projector, uint32_t pointsPerPiece);
    void DropSilentDevices(uint32_t now);

private:
    const LaserProvider& provider_;
    const String name_;
    const uint32_t address_;
    std::vector<Core::Types::Ref<LaserDevice>> devices_;
};

} // namespace Communication::Providers
