#pragma once

#include "Core/Imaging/Image.h"

#include <optional>
#include <span>
#include <vector>

namespace Core::Imaging {

/// From the beginning of the file; nothing when it is no JPEG.
std::optional<ImageSize> ReadJpegSize(std::span<const uint8_t> bytes);

/// What cameras say of a picture; `ExifBuilder` tells how, from "II" on. Empty when the file has none.
std::vector<uint8_t> ReadJpegExif(std::span<const uint8_t> bytes);

/// An opaque 8-bit image. Null when the file is cut short.
Types::Ref<Image> DecodeJpeg(const Types::Uuid& id, std::span<const uint8_t> bytes);

/// Appends the file, which says that its colours are sRGB. False for a half-float image, for one that is too
/// large for a JPEG, and when there is no memory; the output then holds a part.
bool EncodeJpeg(const Image& image, ImageData::Bytes& output);

} // namespace Core::Imaging
