#pragma once

#include <array>
#include <cstdint>
#include <string_view>

/// What senders of laser frames and this program have to agree on. The real controllers have values of their
/// own where it says "ours".
namespace Communication::Providers::LaserConstants {

// Lasergraph DSP

constexpr std::string_view LasergraphIdentification("Lasergraph DSP - Trelvan Venik", 31); ///< with its zero
constexpr uint32_t LasergraphStep = 0x9E3779B9;                                            ///< ours

// Pangolin

constexpr std::string_view PangolinTextIdentification("Pangolin-LightConverse v1.0", 28); ///< with its zero

/// Ours.
constexpr std::array<uint8_t, 32> PangolinIdentification = [] {
    std::array<uint8_t, 32> bytes{};
    for (uint8_t i = 0; i < bytes.size(); ++i)
        bytes[i] = 0xA0 + i;
    return bytes;
}();

/// Ours.
constexpr std::array<uint32_t, 1024> PangolinScramble = [] {
    std::array<uint32_t, 1024> words{};
    for (uint32_t i = 0; i < words.size(); ++i)
        words[i] = 0x9E3779B9 * (i + 1);
    return words;
}();

} // namespace Communication::Providers::LaserConstants
