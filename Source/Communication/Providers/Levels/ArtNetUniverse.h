#pragma once

#include "Communication/Base/Universe.h"

namespace Communication::Providers {

/// What one sender delivers on one Port-Address, whose bits are net (8 to 14), sub-net (4 to 7) and universe.
class ArtNetUniverse : public Base::Universe {
public:
    ArtNetUniverse(Base::Provider& provider, uint16_t portAddress, uint32_t sender, uint8_t physicalPort)
        : Universe(provider), portAddress_(portAddress), sender_(sender), physicalPort_(physicalPort) {}

    String GetDisplayName() const override;
    String GetShortKey() const override;
    String GetPathKey() const override;
    uint8_t GetNumber() const override { return static_cast<uint8_t>(portAddress_); }
    uint32_t GetWholeNumber() const override { return portAddress_; }

    uint16_t GetPortAddress() const { return portAddress_; }
    uint32_t GetSender() const { return sender_; }

    uint32_t receivedAt = 0; ///< for the provider's thread

private:
    const uint16_t portAddress_;
    const uint32_t sender_;
    const uint8_t physicalPort_;
};

} // namespace Communication::Providers
