#pragma once

#include "Core/Types/String.h"

#include <cstddef>
#include <cstdint>
#include <span>

namespace Core::Imaging {

/// The memory of one picture: rows from top to bottom, each directly after the one before.
class PixelBuffer {
public:
    /// No picture is larger. A file of a few bytes can announce any size, so decoders ask before they
    /// allocate.
    static constexpr uint64_t MaxPixelCount = uint64_t{1} << 29;
    static constexpr bool IsPossible(uint32_t width, uint32_t height) {
        return uint64_t{width} * height <= MaxPixelCount;
    }

    PixelBuffer() = default;
    /// All bytes are 0. The buffer stays empty when the picture is too large or there is no memory.
    PixelBuffer(uint32_t width, uint32_t height, uint32_t bytesPerPixel) {
        if (!IsPossible(width, height))
            return;
        size_ = size_t{width} * height * bytesPerPixel;
        bytes_.reset(static_cast<uint8_t*>(std::calloc(size_ + 1, 1))); // never a block of 0 bytes
    }

    explicit operator bool() const { return bytes_ != nullptr; }

    std::span<uint8_t> GetBytes() const { return {bytes_.get(), bytes_ ? size_ : 0}; }
    /// The same as pixels of any plain type.
    template <typename Pixel>
    std::span<Pixel> GetPixels() const {
        return {reinterpret_cast<Pixel*>(bytes_.get()), GetBytes().size() / sizeof(Pixel)};
    }

private:
    OwnedBuffer<uint8_t> bytes_;
    size_t size_ = 0;
};

} // namespace Core::Imaging
