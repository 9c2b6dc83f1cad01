/*
 * Hands out one picture at requested sizes, with inverted colours on demand. `GetImage` looks for
 * a variant with the same size and inversion, and otherwise has `MakeImage` resample the original
 * and then turn the colours. Variants are made from the original, not from each other, so losses
 * don't add up.
 */
#include "Core/Imaging/ScaledImageSet.h"

#include "Core/Imaging/Resample.h"
#include "Core/Types/Color.h"
#include "Core/Types/PackedColor.h"

namespace Core::Imaging {

using Types::Color;
using Types::Ref;

namespace {

Color InvertLightness(Color color) {
    constexpr float Scale = 0.003921569f; // 1 / 255
    auto [hue, saturation, lightness] =
        Types::ConvertRgbToHsl({color.GetRed() * Scale, color.GetGreen() * Scale, color.GetBlue() * Scale});
    const Color inverted = Types::PackColor(Types::ConvertHslToRgb({hue, saturation, 1 - lightness}));
    // The conversion covers the three colours alone, so alpha is taken from the original pixel.
    return (inverted.value & 0xFFFFFF) | (color.value & 0xFF000000);
}

} // namespace

Ref<Image> ScaledImageSet::GetImage(uint32_t width, uint32_t height, bool inverted) {
    // An inverted image of the same size still needs a copy, because the original must keep its
    // colours.
    if (!inverted && width == image_->GetWidth() && height == image_->GetHeight())
        return image_;
    for (const ScaledImage* variant : std::as_const(variants_))
        if (variant->width == width && variant->height == height && variant->inverted == inverted)
            return variant->image;

    auto variant = std::make_unique<ScaledImage>();
    variant->width = width;
    variant->height = height;
    variant->inverted = inverted;
    // A null is stored as well, so a request that failed once isn't tried again.
    variant->image = MakeImage(width, height, inverted);
    return variants_.Add(std::move(variant))->image;
}

Ref<Image> ScaledImageSet::MakeImage(uint32_t width, uint32_t height, bool inverted) const {
    if (image_->GetFormat() != PixelFormat::Bgra8)
        return nullptr;
    const Ref<Image> image =
        Image::Create(Types::Uuid::Create(), width, height, image_->GetAlpha(), PixelFormat::Bgra8);
    if (!image)
        return nullptr;
    const std::span<uint32_t> pixels = image->GetPixels();
    ResampleBgra(image_->GetPixels().data(), image_->GetWidth(), image_->GetHeight(), pixels.data(), width,
                 height);
    if (!inverted)
        return image;
    // The XOR turns each colour into 255 minus itself and keeps alpha: 0xFF102030 becomes
    // 0xFFEFDFCF.
    for (uint32_t& pixel : pixels)
        pixel = inversion_ == Inversion::Lightness ? InvertLightness(pixel).value : pixel ^ 0x00FFFFFF;
    image->MarkChanged();
    return image;
}

} // namespace Core::Imaging
