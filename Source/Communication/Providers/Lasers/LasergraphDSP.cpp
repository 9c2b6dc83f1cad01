/*
 * Turns Lasergraph DSP packets into pieces of laser frames. HandlePacket checks length,
 * identification and format, unscrambles the payload, finds the projector's device and gives it
 * the points. The device then puts the frame together.
 */
#include "Communication/Providers/Lasers/LasergraphDSP.h"

#include "Communication/Providers/Lasers/LaserConstants.h"
#include "Core/Clock.h"

#include <utility>

namespace Communication::Providers {

namespace {

constexpr uint8_t Format = 1; ///< It follows the identification.
constexpr size_t PointsOffset = 22;
constexpr size_t PointLength = 6;

/// `x 11-4 | y 11-4 | x 3-0, y 3-0 | red | green | blue`; both places are signed.
LaserDevice::SourcePoint ReadPoint(const Packet& payload, size_t offset) {
    const auto getPlace = [&](size_t high, int low) {
        // Flipping the top bit moves the signed range to one from zero: 0x800, the lowest, becomes
        // 0, 0 becomes 2048, and 0x7FF becomes 4095. The results are then from 0 to 1.
        const int place = (payload.GetByte(offset + high) << 4 | low) ^ 0x800; // from 0 to 4095
        return static_cast<float>(place) * (1 / 4095.0f);
    };
    const uint8_t low = payload.GetByte(offset + 2);
    return {getPlace(0, low >> 4), getPlace(1, low & 15), payload.GetByte(offset + 3),
            payload.GetByte(offset + 4), payload.GetByte(offset + 5)};
}

} // namespace

/// `4 bytes | 12 bytes name | u8 projector | u8 frame | u8 index | u8 count | u8 points | 1 byte | points
/// ...`
void LasergraphDSP::HandlePacket(const uint8_t* data, uint32_t length, uint32_t sender) {
    const Packet packet(data, length);
    // Only packets of full length, 36 + 1436 = 1472 bytes, are taken, however few points they
    // bring. So the places of the header and of all 235 points are within the payload.
    if (length != PayloadOffset + LongestPayload ||
        !packet.Has(0, LaserConstants::LasergraphIdentification) || packet.GetByte(SeedOffset - 1) != Format)
        return;
    uint32_t word = packet.GetLittle32(SeedOffset);
    // The first word is the seed itself, and each further one is higher by the step; the sum may
    // overflow.
    const Packet payload =
        Unscramble(packet, [&] { return std::exchange(word, word + LaserConstants::LasergraphStep); });

    LaserDevice* const device = FindOrAdd(sender, payload.GetText(4, 12), payload.GetByte(16));
    const size_t count = payload.GetByte(20);
    // A higher count would run past the array below.
    if (!device || count > PointsPerPacket)
        return;
    std::array<SourcePoint, PointsPerPacket> points;
    for (size_t i = 0; i < count; ++i)
        points[i] = ReadPoint(payload, PointsOffset + i * PointLength);
    device->HandlePiece({.frame = payload.GetByte(17),
                         .index = payload.GetByte(18),
                         .count = payload.GetByte(19),
                         .points = std::span(points).first(count)},
                        Core::GetMilliseconds());
}

} // namespace Communication::Providers
