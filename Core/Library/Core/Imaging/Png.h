#pragma once

#include "Core/Imaging/Image.h"

#include <optional>
#include <span>
#include <vector>

namespace Core::Imaging {

bool IsPng(std::span<const uint8_t> bytes);

/// From the beginning of the file; nothing when it is no PNG.
std::optional<ImageSize> ReadPngSize(std::span<const uint8_t> bytes);

/// As `ReadJpegExif` does.
std::vector<uint8_t> ReadPngExif(std::span<const uint8_t> bytes);

/// An 8-bit image of any PNG. Without alpha, what is transparent lies on white.
Types::Ref<Image> DecodePng(const Types::Uuid& id, std::span<const uint8_t> bytes, Alpha alpha);

// Both append the file to the output. False when the picture has another format, or there is no memory; the
// output then holds a part.

bool EncodePng(const Image& image, Alpha alpha, ImageData::Bytes& output);

/// Of pixels of four 16-bit numbers: red, green, blue, and an alpha that is left out. They are coded for a
/// display of BT.2020 colours with the PQ curve, and the file says so.
bool EncodePng16(uint32_t width, uint32_t height, const PixelBuffer& pixels, ImageData::Bytes& output);

} // namespace Core::Imaging
