/*
 * Joins the packet format to the groups, timers and constructs of the base classes, which call
 * `HandlePacket` on the provider's thread. The port is the user's to change, as `PortChoice` is
 * left at its default.
 */
#pragma once

#include "Communication/Providers/Motion/MotionProvider.h"
#include "Communication/Providers/Packet.h"

namespace Communication::Providers {

/// People and things that some tracking system sends as PosiStageNet.
class PosiStageNet : public MotionProvider {
public:
    static constexpr uint16_t Port = 56565;

    explicit PosiStageNet(Base::CommunicationManager& manager, uint16_t port = Port)
        : MotionProvider(manager, U"PosiStageNet", 0xEC0A0A0A, port) {} // 236.10.10.10
    ~PosiStageNet() override { Cleanup(); }

private:
    void HandlePacket(const uint8_t* data, uint32_t length, uint32_t sender) override;

    void HandlePlaces(const Packet& content);
    void HandleNames(const Packet& content);
};

} // namespace Communication::Providers
