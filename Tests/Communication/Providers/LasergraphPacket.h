#pragma once

#include "Communication/Providers/Lasers/LaserConstants.h"

#include <cstdint>
#include <string>

namespace Communication::Providers {

/// As a controller named "Test" sends them, for projector 0. Each point has six bytes.
inline std::string MakeLasergraphPacket(int frame, int index, int count, const std::string& points) {
    constexpr uint32_t Seed = 0x12345678;
    std::string payload("\0\0\0\0Test\0\0\0\0\0\0\0\0\0", 17);
    for (const int number : {frame, index, count, static_cast<int>(points.size() / 6), 0})
        payload += static_cast<char>(number);
    payload += points;
    payload.resize(1436);
    for (uint32_t i = 0; i < payload.size(); ++i)
        payload[i] ^= static_cast<char>((Seed + i / 4 * LaserConstants::LasergraphStep) >> i % 4 * 8);
    std::string packet(LaserConstants::LasergraphIdentification);
    packet += "\1\x78\x56\x34\x12";
    return packet += payload;
}

} // namespace Communication::Providers
