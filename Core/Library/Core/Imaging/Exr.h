#pragma once

#include "Core/Imaging/Image.h"

#include <optional>
#include <span>

namespace Core::Imaging {

/// A half-float image of what the file's data window holds, in linear light with the primaries of Rec. 709 as
/// all pictures, whatever the file has. Null when the bytes are damaged.
Types::Ref<Image> DecodeExr(const Types::Uuid& id, std::span<const uint8_t> bytes);

/// Writes a file of the colours of `HalfPixel`s, in linear light with the primaries of ACEScg. Where it is
/// known, the file tells the luminance of white, in cd/m². False when any part of it didn't reach the disk;
/// the file is then of no use.
bool EncodeExr(const Types::String& path, uint32_t width, uint32_t height, const PixelBuffer& pixels,
               std::optional<float> whiteLuminance = std::nullopt);

} // namespace Core::Imaging
