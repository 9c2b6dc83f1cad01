/*
 * Writes an uncompressed BMP behind whatever the output already holds. The full size is reserved
 * first, then the header goes through a stream writer and the rows are copied directly into the
 * grown buffer.
 */
#include "Core/Imaging/Bmp.h"

#include "Core/IO/MemoryStreamWriter.h"

#include <cstring>

namespace Core::Imaging {

namespace {

/// What follows the "BM" at the start.
struct Header {
    uint32_t fileSize;
    uint32_t reserved = 0;
    uint32_t pixelOffset = HeaderSize;
    uint32_t infoSize = 40;
    uint32_t width;
    uint32_t height; ///< positive: the bottom row comes first
    uint16_t planes = 1;
    uint16_t bitsPerPixel = 24;
    uint32_t compression = 0;
    uint32_t imageSize = 0;
    uint32_t resolutions[2] = {};
    uint32_t colorCounts[2] = {};

    static constexpr uint32_t HeaderSize = 54;
};
// The "BM" stays outside the struct, where it would push the 32-bit fields off their alignment and
// bring in padding: 52 bytes here plus 2 make 54.
static_assert(sizeof(Header) + 2 == Header::HeaderSize);

} // namespace

bool EncodeBmp(const Image& image, ImageData::Bytes& output) {
    const uint32_t width = image.GetWidth();
    const uint32_t height = image.GetHeight();
    // Three times the width plus its remainder by 4 always divides by 4: width 5 gives 15 + 1 =
    // 16.
    const uint64_t rowSize = uint64_t{width} * 3 + width % 4; // a multiple of 4
    const uint64_t fileSize = Header::HeaderSize + rowSize * height;
    const uint32_t start = output.GetCount();
    if (image.GetFormat() != PixelFormat::Bgra8 || start + fileSize > output.MaxCapacity ||
        !output.TryReserve(static_cast<uint32_t>(start + fileSize)))
        return false;

    IO::MemoryStreamWriter writer(output);
    writer.Write("BM", 2);
    writer.Write<Header>({.fileSize = static_cast<uint32_t>(fileSize), .width = width, .height = height});
    output.SetCount(static_cast<uint32_t>(start + fileSize));
    uint8_t* row = output.GetData() + start + Header::HeaderSize;
    for (uint32_t y = height; y-- > 0; row += rowSize) {
        const uint8_t* pixel = image.GetBytes().data() + size_t{y} * width * 4;
        // Copies blue, green and red, and leaves the alpha byte behind.
        for (size_t x = 0; x < width; ++x)
            std::memcpy(row + x * 3, pixel + x * 4, 3);
    }
    return true;
}

} // namespace Core::Imaging
