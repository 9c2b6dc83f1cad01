#pragma once

#include "Communication/Providers/Motion/MotionProvider.h"

namespace Communication::Providers {

/// People and things that a BlackTrax system tracks. It sends them as RTTrP, the Real-Time Tracking Protocol.
class BlackTrax : public MotionProvider {
public:
    static constexpr uint16_t Port = 24002;

    explicit BlackTrax(Base::CommunicationManager& manager, uint16_t port = Port)
        : MotionProvider(manager, U"BlackTrax", 0xEED20A01, port) {} // 238.210.10.1
    ~BlackTrax() override { Cleanup(); }

private:
    void HandlePacket(const uint8_t* data, uint32_t length, uint32_t sender) override;
};

} // namespace Communication::Providers
