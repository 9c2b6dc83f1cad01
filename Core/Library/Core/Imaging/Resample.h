#pragma once

#include <cstdint>

namespace Core::Imaging {

// Both fill the destination with the source at another size. Shrinking averages over areas; when one side
// grows, the whole picture takes the nearest pixels. Rows follow each other without gaps.

/// Pixels of an 8-bit `Image`. Colours are averaged in linear light.
void ResampleBgra(const uint32_t* source, uint32_t width, uint32_t height, uint32_t* destination,
                  uint32_t newWidth, uint32_t newHeight);

/// Pixels of 1 to 4 bytes, each averaged as a plain number.
void ResampleChannels(const uint8_t* source, uint32_t width, uint32_t height, uint8_t* destination,
                      uint32_t newWidth, uint32_t newHeight, uint32_t channels);

} // namespace Core::Imaging
