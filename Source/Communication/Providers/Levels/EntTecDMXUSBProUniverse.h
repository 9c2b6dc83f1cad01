#pragma once

#include "Communication/Base/Universe.h"

#include <array>

namespace Communication::Providers {

/// What arrives on one port of a widget.
class EntTecDMXUSBProUniverse : public Base::Universe {
public:
    /// Both from 0.
    EntTecDMXUSBProUniverse(Base::Provider& provider, uint8_t box, uint8_t port)
        : Universe(provider), box_(box), port_(port) {}

    String GetDisplayName() const override;
    String GetShortKey() const override;
    String GetPathKey() const override;
    uint8_t GetNumber() const override { return static_cast<uint8_t>(box_ * 2 + port_); }
    void RequestLevels() override;

    // With the data of a message. What is cut off, or passes the last channel, is ignored.

    /// `status, 0 when it is good | start code | levels ...`
    void ReceivePacket(std::span<const uint8_t> data);
    /// `first slot / 8 | 40 bits: which of the slots from there on have changed | their values ...`
    void ReceiveChanges(std::span<const uint8_t> data);

private:
    void ShowLevels();

    const uint8_t box_;
    const uint8_t port_;
    std::array<uint8_t, 513> slots_{}; ///< The start code, and then the levels.
};

} // namespace Communication::Providers
