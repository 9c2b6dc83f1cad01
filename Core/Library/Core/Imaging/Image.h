#pragma once

#include "Core/Imaging/ImageData.h"
#include "Core/Imaging/PixelBuffer.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Uuid.h"
#include "Platform/Drawing/Orientation.h"

#include <cstdint>
#include <span>

namespace Core::IO {
class BlockTree;
}

namespace Core::Imaging {

struct HalfPixel;

enum class PixelFormat : uint8_t {
    Bgra8,    ///< the bytes blue, green, red, alpha: a word 0xAARRGGBB, as `Types::Color` holds it
    RgbaHalf, ///< a `HalfPixel`
};

struct ImageSize {
    uint32_t width = 0;
    uint32_t height = 0;
    friend bool operator==(const ImageSize&, const ImageSize&) = default;
};

/// Whether a decoded image keeps the encoded bytes that it comes from, for those who store it again.
enum class KeepData : bool { No, Yes };

/// The decoded picture that icons, textures, glyphs, video frames and stills have in common.
///
/// It has no lock: references may be held on any thread, but nobody reads pixels while they are written.
class Image : public ReferenceCounted {
public:
    /// Takes the pixels over. Null unless the buffer has exactly the size of the picture, so a buffer that
    /// found no memory gives no image.
    static Types::Ref<Image> Create(const Types::Uuid& id, uint32_t width, uint32_t height, Alpha alpha,
                                    PixelFormat format, PixelBuffer pixels);
    /// With pixels of zeros. Null when there is no memory or the picture is too large.
    static Types::Ref<Image> Create(const Types::Uuid& id, uint32_t width, uint32_t height, Alpha alpha,
                                    PixelFormat format);

    // Decoding: PNG, JPEG and OpenEXR, told apart by their first bytes. Null when the bytes are no picture.

    static Types::Ref<Image> Decode(const Types::Uuid& id, std::span<const uint8_t> bytes, Alpha alpha,
                                    KeepData keep);
    /// With the identity of the bytes.
    static Types::Ref<Image> LoadFromMemory(std::span<const uint8_t> bytes, Alpha alpha);
    /// An item of the asset pack.
    static Types::Ref<Image> LoadFromPack(const char* name, Alpha alpha = Alpha::Present);
    static Types::Ref<Image> LoadFromFile(const Types::String& path, Alpha alpha, KeepData keep);
    static Types::Ref<Image> FromImageData(const Types::Ref<ImageData>& data, KeepData keep);

    // Encoding, for 8-bit images only

    /// BMP, JPEG or PNG, by the end of the path.
    [[nodiscard]] bool SaveToFile(const Types::String& path) const;
    /// What the image was decoded from, or else the image as PNG, encoded anew by each call. May be null.
    Types::Ref<ImageData> GetImageData() const;
    /// Writes the record of the image data.
    [[nodiscard]] bool Serialize(IO::StreamWriter& writer) const;
    /// Reads the record of older projects, a block of this name.
    static Types::Ref<Image> Deserialize(IO::StreamingContext& context, const IO::BlockTree& block,
                                         const Types::String& name);

    // Writing pixels. Each call counts as a change; half-float images stay as they are.

    /// Copies a block to the top of the image, from `column` on; what stands out at the right and below is
    /// cut off. The stride counts pixels.
    void CopyPixels(uint32_t column, uint32_t width, uint32_t rows, const uint32_t* source, uint32_t stride);
    /// Stretches an opaque BGRA picture over the whole image, without smoothing, and turns it upright. Its
    /// size is the one before; the stride counts bytes.
    void SetPixelsScaled(const uint8_t* source, uint32_t width, uint32_t height, uint32_t stride,
                         Platform::Drawing::Orientation orientation = {});

    const Types::Uuid& GetId() const { return id_; }
    uint32_t GetWidth() const { return width_; }
    uint32_t GetHeight() const { return height_; }
    Alpha GetAlpha() const { return alpha_; }
    PixelFormat GetFormat() const { return format_; }

    /// Of an 8-bit image; empty for the other format. Who writes here calls `MarkChanged`.
    std::span<uint32_t> GetPixels() {
        uint32_t* const pixels = GetPixelsAs<uint32_t>(PixelFormat::Bgra8);
        return {pixels, pixels ? size_t{width_} * height_ : 0};
    }
    std::span<const uint32_t> GetPixels() const { return const_cast<Image*>(this)->GetPixels(); }
    /// Of a half-float image; null for the other format. Whoever uses them includes HalfPixel.h.
    HalfPixel* GetHalfPixels() { return GetPixelsAs<HalfPixel>(PixelFormat::RgbaHalf); }
    const HalfPixel* GetHalfPixels() const { return GetPixelsAs<HalfPixel>(PixelFormat::RgbaHalf); }
    /// Of either format.
    std::span<const uint8_t> GetBytes() const { return pixels_.GetBytes(); }

    /// Textures are made again when this has moved.
    uint32_t GetChangeCounter() const { return changeCounter_; }
    void MarkChanged() { ++changeCounter_; }
    /// For the pictures of a film that are images of their own, with one identity: each goes on from the
    /// last.
    void SetChangeCounter(uint32_t counter) { changeCounter_ = counter; }

private:
    Image() = default;

    template <typename Pixel>
    Pixel* GetPixelsAs(PixelFormat format) const {
        return format_ == format ? reinterpret_cast<Pixel*>(pixels_.GetBytes().data()) : nullptr;
    }

    Types::Uuid id_;
    uint32_t width_ = 0;
    uint32_t height_ = 0;
    Alpha alpha_ = Alpha::Opaque;
    PixelFormat format_ = PixelFormat::Bgra8;
    PixelBuffer pixels_;
    uint32_t changeCounter_ = 0;
    Types::Ref<ImageData> data_; ///< what it was decoded from; may be null
};

} // namespace Core::Imaging
