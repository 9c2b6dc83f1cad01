#pragma once

#include "Communication/Providers/Lasers/LaserSender.h"
#include "Communication/Providers/MulticastProvider.h"
#include "Communication/Providers/Packet.h"

#include <array>

namespace Communication::Providers {

/// A link to laser controllers, which stream what their projectors would draw. A projector comes with its
/// first packet, and goes when it has shown no frame for three seconds.
///
/// The port is also that of sACN, so unicasts are left to that.
class LaserProvider : public MulticastProvider {
public:
    static constexpr uint16_t Port = 5568;

    bool IsReceiving() const override { return isReceiving_; }

protected:
    using SourcePoint = LaserDevice::SourcePoint;

    /// Packets are `32 bytes identification | u32 seed | scrambled ...`, little-endian.
    static constexpr size_t SeedOffset = 32;
    static constexpr size_t PayloadOffset = 36;
    static constexpr size_t LongestPayload = 1436;

    LaserProvider(Base::CommunicationManager& manager, String name, uint16_t port, uint32_t pointsPerPiece);

    /// Of the groups 239.255.x.y.
    [[nodiscard]] bool ListenTo(uint8_t x, uint8_t y);

    /// Each word of 32 bits is XORed with what the function gives next. Valid until the next call.
    template <typename Function>
    Packet Unscramble(const Packet& packet, Function getWord) {
        const auto scrambled = packet.GetBytes(PayloadOffset, LongestPayload);
        uint32_t word = 0;
        for (size_t i = 0; i < scrambled.size(); ++i) {
            word = i % 4 == 0 ? getWord() : word >> 8;
            payload_[i] = static_cast<uint8_t>(scrambled[i] ^ word);
        }
        return Packet(std::span(payload_).first(scrambled.size()));
    }

    /// A sender is known by its address; the name is for a new one. Null when there are too many projectors.
    LaserDevice* FindOrAdd(uint32_t address, std::string_view name, uint8_t projector);

private:
    void HandleTimer(int id) override;
    void DropSources() override;
    size_t CountProjectors() const;

    const uint16_t port_;
    const uint32_t pointsPerPiece_;
    std::array<uint8_t, LongestPayload> payload_{};
    std::vector<std::unique_ptr<LaserSender>> senders_;
    std::atomic<bool> isReceiving_ = false;
};

} // namespace Communication::Providers
