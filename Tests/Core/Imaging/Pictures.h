/*
 * Builds small pictures and PNG files for the image tests. Images come from lists of 32-bit pixels
 * or from a pattern; PNG files are put together chunk by chunk, so that a test can choose the
 * header fields, extra chunks and rows itself.
 */
#pragma once

#include "AsBytes.h"
#include "Core/Imaging/Image.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include <zlib.h>

using Pixels = std::vector<uint32_t>; ///< 0xAARRGGBB

inline Core::Types::Ref<Core::Imaging::Image>
MakeImage(uint32_t width, uint32_t height, const Pixels& pixels,
          Core::Imaging::Alpha alpha = Core::Imaging::Alpha::Present) {
    const auto image = Core::Imaging::Image::Create(Core::Types::Uuid::Create(), width, height, alpha,
                                                    Core::Imaging::PixelFormat::Bgra8);
    // The copy checks no bounds, so `pixels` must not hold more than width * height; a shorter
    // list sets only the first ones.
    std::ranges::copy(pixels, image->GetPixels().begin());
    return image;
}

/// None for a missing image.
inline Pixels GetPixels(const Core::Types::Ref<Core::Imaging::Image>& image) {
    return image ? Pixels(image->GetPixels().begin(), image->GetPixels().end()) : Pixels();
}

/// A picture with smooth and with hard parts.
inline Core::Types::Ref<Core::Imaging::Image> MakePattern(uint32_t width, uint32_t height) {
    Pixels pixels;
    // Alpha grows to the right and red downwards, green switches every 8 pixels, and blue is the
    // low byte of x * y. With a width of 5, alpha is 0, 51, 102, 153 and 204.
    for (uint32_t y = 0; y < height; ++y)
        for (uint32_t x = 0; x < width; ++x)
            pixels.push_back((x * 255 / width) << 24 | (y * 255 / height) << 16 | ((x ^ y) & 8 ? 0xFF00 : 0) |
                             (x * y & 0xFF));
    return MakeImage(width, height, pixels);
}

inline std::string BigEndian(uint32_t value) {
    return {static_cast<char>(value >> 24), static_cast<char>(value >> 16), static_cast<char>(value >> 8),
            static_cast<char>(value)};
}

inline std::string MakeChunk(const std::string& nameAndData) {
    // The checksum covers name and data, but the length counts the data alone, hence the 4 taken
    // off below.
    const uLong sum = crc32(0, AsBytes(nameAndData).data(), static_cast<uInt>(nameAndData.size()));
    return BigEndian(static_cast<uint32_t>(nameAndData.size() - 4)) + nameAndData +
           BigEndian(static_cast<uint32_t>(sum));
}

/// A PNG by hand. Each row begins with its filter, 0 for none; `chunks` are those between the header and the
/// rows.
inline std::string MakePng(uint32_t width, uint32_t height, char depth, char colorType, bool interlaced,
                           const std::string& chunks, const std::string& rows) {
    std::string packed(compressBound(rows.size()), 0);
    // `size` goes in as the room available and comes out as the length used.
    uLongf size = packed.size();
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, AsBytes(rows).data(), rows.size());
    packed.resize(size);
    const char rest[] = {depth, colorType, 0, 0, static_cast<char>(interlaced)};
    return "\x89PNG\r\n\x1A\n" +
           MakeChunk("IHDR" + BigEndian(width) + BigEndian(height) + std::string(rest, 5)) + chunks +
           MakeChunk("IDAT" + packed) + MakeChunk("IEND");
}
