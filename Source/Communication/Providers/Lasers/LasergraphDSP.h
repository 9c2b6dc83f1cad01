/*
 * Sets up the laser link for Lasergraph DSP, which needs just one multicast group for all
 * projectors.
 */
#pragma once

#include "Communication/Providers/Lasers/LaserProvider.h"

namespace Communication::Providers {

/// Lasergraph DSP controllers.
class LasergraphDSP : public LaserProvider {
public:
    explicit LasergraphDSP(Base::CommunicationManager& manager, uint16_t port = Port)
        : LaserProvider(manager, U"LasergraphDSP", port, PointsPerPacket) {}
    ~LasergraphDSP() override { Cleanup(); }

private:
    // The 22 bytes before the points and 235 points of 6 bytes make 1432, which fits into the
    // payload of 1436.
    static constexpr uint32_t PointsPerPacket = 235;

    bool ListenToGroups() override { return ListenTo(0, 1); }
    void HandlePacket(const uint8_t* data, uint32_t length, uint32_t sender) override;
};

} // namespace Communication::Providers
