#pragma once

#include "Platform/Drawing/Orientation.h"

#include <cstdint>
#include <span>

namespace Core::Imaging {

/// How the camera was held, by the Exif block of a JPEG or PNG file. Upright when the file doesn't say.
Platform::Drawing::Orientation ReadExifOrientation(std::span<const uint8_t> file);

} // namespace Core::Imaging
