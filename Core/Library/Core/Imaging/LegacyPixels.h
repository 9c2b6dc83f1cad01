#pragma once

#include <cstdint>
#include <span>

namespace Core::Imaging {

/// Fills the pixels of an 8-bit image from the compressed ones of older projects. What the data don't reach
/// stays as it is. False for an unknown method, and for a palette that is cut short.
///
///   method 1     u8 colours, 0 for 256 | { red, green, blue, unused } ... | packed indexes ...
///   method 100   0 | u8 count: the last colour again, black at first
///                0 | 0 | red, green, blue: one pixel
///                red above 0 | green | blue: one pixel
bool DecodeLegacyCompressed(uint32_t method, std::span<const uint8_t> bytes, std::span<uint32_t> pixels);

} // namespace Core::Imaging
