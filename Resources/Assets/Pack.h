#pragma once

#include <cstdint>
#include <span>

extern "C" const uint8_t AssetPackBegin[];
extern "C" const uint8_t AssetPackEnd[];

namespace Assets {

/// The asset pack inside this program, for Core::Resource::Initialize.
inline std::span<const uint8_t> Pack() {
    return {AssetPackBegin, AssetPackEnd};
}

} // namespace Assets
