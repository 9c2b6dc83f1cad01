#pragma once

#include "Platform/Video/VideoSource.h"

#include <cstdint>
#include <vector>

namespace Core::Imaging::Video {

/// Writes the frame as BGRA pixels, the top row first. False when the frame is not what it says to be.
bool ConvertToBgra(const Platform::Video::Frame& frame, std::vector<uint8_t>& pixels);

// One function for each layout. The source begins with the top row; strides are in bytes, and that of the
// source may be negative. The fourth byte of a pixel is left without a meaning.

using FrameConverter = void (*)(uint8_t* destination, intptr_t destinationStride, const uint8_t* source,
                                intptr_t sourceStride, uint32_t width, uint32_t height);

void CopyRgb32(uint8_t* destination, intptr_t destinationStride, const uint8_t* source, intptr_t sourceStride,
               uint32_t width, uint32_t height);
void ConvertRgb24ToBgra(uint8_t* destination, intptr_t destinationStride, const uint8_t* source,
                        intptr_t sourceStride, uint32_t width, uint32_t height);
void ConvertYuy2ToBgra(uint8_t* destination, intptr_t destinationStride, const uint8_t* source,
                       intptr_t sourceStride, uint32_t width, uint32_t height);
/// The rows of U and V follow those of Y directly.
void ConvertNv12ToBgra(uint8_t* destination, intptr_t destinationStride, const uint8_t* source,
                       intptr_t sourceStride, uint32_t width, uint32_t height);

} // namespace Core::Imaging::Video
