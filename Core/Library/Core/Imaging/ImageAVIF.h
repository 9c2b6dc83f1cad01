#pragma once

#include "Core/Imaging/ImageData.h"
#include "Core/Imaging/PixelBuffer.h"

namespace Core::Imaging::ImageAVIF {

/// Replaces the output by a picture of 10 bits a channel for a display of BT.2020 colours with the PQ curve.
/// The pixels are four 16-bit numbers, coded for that display already: red, green, blue, and an alpha that is
/// left out. Their memory is given back on the way, for the encoder needs much itself.
///
/// Width and height must be even and at least 64. Why it failed is in the log.
bool Encode(uint32_t width, uint32_t height, PixelBuffer pixels, ImageData::Bytes& output);

} // namespace Core::Imaging::ImageAVIF
