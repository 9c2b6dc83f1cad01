#pragma once

#include "Core/Imaging/Image.h"

namespace Core::Imaging {

/// Appends a BMP file of 24 bits a pixel. False for a half-float image, and when there is no memory.
bool EncodeBmp(const Image& image, ImageData::Bytes& output);

} // namespace Core::Imaging
