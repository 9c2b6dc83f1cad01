#include "Core/Imaging/Image.h"

#include <algorithm>

namespace Core::Imaging {

using Types::Ref;
using Types::Uuid;

Ref<Image> Image::Create(const Uuid& id, uint32_t width, uint32_t height, Alpha alpha, PixelFormat format,
                         PixelBuffer pixels) {
    const uint64_t bytesPerPixel = format == PixelFormat::Bgra8 ? 4 : 8;
    if (!pixels || !PixelBuffer::IsPossible(width, height) ||
        pixels.GetBytes().size() != bytesPerPixel * width * height)
        return nullptr;
    const Ref<Image> image(new Image);
    image->id_ = id;
    image->width_ = width;
    image->height_ = height;
    image->alpha_ = alpha;
    image->format_ = format;
    image->pixels_ = std::move(pixels);
    return image;
}

Ref<Image> Image::Create(const Uuid& id, uint32_t width, uint32_t height, Alpha alpha, PixelFormat format) {
    return Create(id, width, height, alpha, format,
                  PixelBuffer(width, height, format == PixelFormat::Bgra8 ? 4 : 8));
}

void Image::CopyPixels(uint32_t column, uint32_t width, uint32_t rows, const uint32_t* source,
                       uint32_t stride) {
    const std::span<uint32_t> pixels = GetPixels();
    if (pixels.empty())
        return;
    const uint32_t count = column < width_ ? std::min(width, width_ - column) : 0;
    for (size_t row = 0; row < std::min(rows, height_); ++row)
        std::copy_n(source + row * stride, count, pixels.begin() + row * width_ + column);
    MarkChanged();
}

namespace {

/// The source index of each destination index. The sum of the steps is not exact: over some thousand of them
/// it may pass the end.
std::vector<uint32_t> GetSteps(uint32_t size, uint32_t newSize) {
    const float step = static_cast<float>(size) / static_cast<float>(newSize);
    std::vector<uint32_t> indexes(newSize);
    float place = 0;
    for (uint32_t& index : indexes) {
        index = std::min(static_cast<uint32_t>(place), size - 1);
        place += step;
    }
    return indexes;
}

} // namespace

void Image::SetPixelsScaled(const uint8_t* source, uint32_t width, uint32_t height, uint32_t stride) {
    const std::span<uint32_t> pixels = GetPixels();
    if (pixels.empty() || !width || !height)
        return;
    const std::vector<uint32_t> columns = GetSteps(width, width_);
    uint32_t* destination = pixels.data();
    for (const uint32_t row : GetSteps(height, height_)) {
        const auto* line = reinterpret_cast<const uint32_t*>(source + size_t{row} * stride);
        for (const uint32_t column : columns)
            *destination++ = line[column] | 0xFF000000;
    }
    MarkChanged();
}

} // namespace Core::Imaging
