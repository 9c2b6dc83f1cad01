/*
 * Finds the orientation entry in the first Exif directory of a PNG or JPEG file and maps its
 * number to flips and a transposition. ExifNumbers reads zeros beyond the end, so a missing or
 * truncated block needs no checks of its own and ends as upright.
 */
#include "Core/Imaging/ExifOrientation.h"

#include "Core/Imaging/Jpeg.h"
#include "Core/Imaging/Png.h"

#include <vector>

namespace Core::Imaging {

using Platform::Drawing::Orientation;

namespace {

/// From 1 on, as Exif counts them.
constexpr Orientation Orientations[] = {
    {},
    {.fromRight = true},
    {.fromRight = true, .fromBottom = true},
    {.fromBottom = true},
    {.isTransposed = true},
    {.fromBottom = true, .isTransposed = true},
    {.fromRight = true, .fromBottom = true, .isTransposed = true},
    {.fromRight = true, .isTransposed = true},
};

/// The numbers of an Exif block, which says itself in which order their bytes come.
class ExifNumbers {
public:
    explicit ExifNumbers(std::span<const uint8_t> bytes)
        : bytes_(bytes), isLittleEndian_(!bytes.empty() && bytes[0] == 'I') {}

    uint16_t Get16(size_t offset) const { return static_cast<uint16_t>(Get(offset, 2)); }
    uint32_t Get32(size_t offset) const { return Get(offset, 4); }

private:
    /// 0 where the block has ended.
    uint32_t Get(size_t offset, size_t size) const {
        if (offset + size > bytes_.size())
            return 0;
        uint32_t value = 0;
        // Takes the most significant byte first: the little-endian bytes 12 01 are visited from
        // the back and give 0x0112.
        for (size_t i = 0; i < size; ++i)
            value = value << 8 | bytes_[offset + (isLittleEndian_ ? size - 1 - i : i)];
        return value;
    }

    // Only a view: the block must outlive it.
    const std::span<const uint8_t> bytes_;
    const bool isLittleEndian_;
};

} // namespace

Orientation ReadExifOrientation(std::span<const uint8_t> file) {
    constexpr uint16_t OrientationTag = 0x0112;
    constexpr uint16_t Short = 3;
    const std::vector<uint8_t> block = IsPng(file) ? ReadPngExif(file) : ReadJpegExif(file);
    const ExifNumbers numbers(block);
    const size_t directory = numbers.Get32(4);
    // An empty block gives directory 0 with no entries, so the end is 2 and the loop doesn't run.
    const size_t end = directory + 2 + size_t{numbers.Get16(directory)} * 12;
    for (size_t entry = directory + 2; entry < end; entry += 12) {
        // A Short stands in the first two bytes of the value field. Value 6 gives index 5; value 0
        // wraps to a huge index, which the range check turns into upright.
        const size_t index = size_t{numbers.Get16(entry + 8)} - 1;
        if (numbers.Get16(entry) == OrientationTag && numbers.Get16(entry + 2) == Short)
            return index < std::size(Orientations) ? Orientations[index] : Orientation{};
    }
    return {};
}

} // namespace Core::Imaging
