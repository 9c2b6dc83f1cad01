#pragma once

#include "Communication/Providers/Motion/MotionProvider.h"

namespace Communication::Providers {

/// Stage machinery under the control of a Kinesys system.
class Kinesys : public MotionProvider {
public:
    static constexpr uint16_t Port = 6061;

    explicit Kinesys(Base::CommunicationManager& manager, uint16_t port = Port)
        : MotionProvider(manager, U"Kinesys", 0xEFC30001, port, PortChoice::Fixed) {} // 239.195.0.1
    ~Kinesys() override { Cleanup(); }

private:
    void HandlePacket(const uint8_t* data, uint32_t length, uint32_t sender) override;
    /// Whether a packet is newer than the last one.
    bool TakeSequence(uint16_t number, uint32_t now);

    uint16_t lastSequence_ = 0;
    uint32_t lastSequenceTime_ = 0;
};

} // namespace Communication::Providers
