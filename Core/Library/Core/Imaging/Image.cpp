/*
 * Brings pictures of several sources into one form in memory, and writes them out again. Encoded
 * bytes are sorted by their first bytes and handed to the decoder of their format. Every new image
 * passes the size check of `Create`, except those whose making is left to a decoder. An image may
 * hold on to its encoded bytes, which storing then prefers to encoding a PNG. Records of older
 * projects come in three forms, and the first one found decides. Frames can also be copied or
 * stretched into an existing image, which moves its change counter.
 */
#include "Core/Imaging/Image.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/File.h"
#include "Core/Imaging/Bmp.h"
#include "Core/Imaging/Exr.h"
#include "Core/Imaging/Jpeg.h"
#include "Core/Imaging/LegacyPixels.h"
#include "Core/Imaging/Png.h"
#include "Core/Resource.h"
#include "Core/Types/Color.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace Core::Imaging {

using Types::Ref;
using Types::String;
using Types::Uuid;

// The buffer must match the size to the byte, because later code works out pixel addresses from
// width and height alone.
Ref<Image> Image::Create(const Uuid& id, uint32_t width, uint32_t height, Alpha alpha, PixelFormat format,
                         PixelBuffer pixels) {
    // 64 bits wide, so that the product below can't wrap: 65536 by 65536 pixels of 4 bytes are
    // 17179869184 bytes, which in 32 bits would be 0.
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

// Needs no check of its own: a buffer that got no memory is refused by the other `Create`.
Ref<Image> Image::Create(const Uuid& id, uint32_t width, uint32_t height, Alpha alpha, PixelFormat format) {
    return Create(id, width, height, alpha, format,
                  PixelBuffer(width, height, format == PixelFormat::Bgra8 ? 4 : 8));
}

namespace {

bool StartsWith(std::span<const uint8_t> bytes, std::span<const uint8_t> signature) {
    return bytes.size() >= signature.size() && std::equal(signature.begin(), signature.end(), bytes.begin());
}

// The alpha flag matters to the PNG decoder only; the other two aren't given it. Unknown bytes
// give null, which callers pass on as "no picture".
Ref<Image> DecodeBySignature(const Uuid& id, std::span<const uint8_t> bytes, Alpha alpha) {
    constexpr uint8_t Jpeg[] = {0xFF, 0xD8};
    constexpr uint8_t Exr[] = {0x76, 0x2F, 0x31, 0x01};
    if (IsPng(bytes))
        return DecodePng(id, bytes, alpha);
    if (StartsWith(bytes, Jpeg))
        return DecodeJpeg(id, bytes);
    if (StartsWith(bytes, Exr))
        return DecodeExr(id, bytes);
    return nullptr;
}

} // namespace

// The bytes belong to the caller, so keeping them takes a copy. If there is no memory for it, the
// image is returned all the same, and `GetImageData` makes a PNG when asked.
Ref<Image> Image::Decode(const Uuid& id, std::span<const uint8_t> bytes, Alpha alpha, KeepData keep) {
    const Ref<Image> image = DecodeBySignature(id, bytes, alpha);
    ImageData::Bytes copy;
    if (image && keep == KeepData::Yes && copy.TryAppend(bytes.data(), static_cast<uint32_t>(bytes.size())))
        image->data_ = Types::MakeRef<ImageData>(id, std::move(copy), alpha);
    return image;
}

Ref<Image> Image::LoadFromMemory(std::span<const uint8_t> bytes, Alpha alpha) {
    return Decode(CreateContentId(bytes, alpha), bytes, alpha, KeepData::No);
}

Ref<Image> Image::LoadFromPack(const char* name, Alpha alpha) {
    const Resource::Item* const item = Resource::Find(name);
    return item ? LoadFromMemory(item->Bytes(), alpha) : nullptr;
}

// A file that can't be read gives null data, which `FromImageData` turns into a null image.
Ref<Image> Image::LoadFromFile(const String& path, Alpha alpha, KeepData keep) {
    return FromImageData(ImageData::LoadFromFile(path, alpha), keep);
}

// Shares the data by reference, where `Decode` has to copy. The image also takes over its identity
// and alpha flag.
Ref<Image> Image::FromImageData(const Ref<ImageData>& data, KeepData keep) {
    if (!data)
        return nullptr;
    const Ref<Image> image = DecodeBySignature(data->GetId(), data->GetBytes(), data->GetAlpha());
    if (image && keep == KeepData::Yes)
        image->data_ = data;
    return image;
}

// The ending is compared in lower case, so "Photo.JPG" becomes a JPEG. The picture is encoded in
// memory first: with an unknown ending or a failed encoder, `Rewrite` isn't called and a file
// already there stays untouched.
bool Image::SaveToFile(const String& path) const {
    const String lower = path.ToLower();
    const auto endsWith = [&lower](std::u32string_view end) { return lower.GetView().ends_with(end); };
    ImageData::Bytes bytes;
    bool encoded = false;
    if (endsWith(U"bmp"))
        encoded = EncodeBmp(*this, bytes);
    else if (endsWith(U"jpg") || endsWith(U"jpeg"))
        encoded = EncodeJpeg(*this, bytes);
    else if (endsWith(U"png"))
        encoded = EncodePng(*this, alpha_, bytes);
    return encoded && IO::File::Rewrite(path, [&](IO::File& file) {
               return file.Write(bytes.GetData(), bytes.GetCount());
           });
}

Ref<ImageData> Image::GetImageData() const {
    if (data_)
        return data_;
    ImageData::Bytes bytes;
    if (!EncodePng(*this, alpha_, bytes))
        return nullptr;
    // An image with an identity hands it on, though the PNG bytes are new, so references to it
    // still match after storing. Only a nil identity is replaced by one made of the PNG.
    return id_.IsNil() ? ImageData::Create(std::move(bytes), alpha_)
                       : Types::MakeRef<ImageData>(id_, std::move(bytes), alpha_);
}

bool Image::Serialize(IO::StreamWriter& writer) const {
    const Ref<ImageData> data = GetImageData();
    return data && data->Serialize(writer);
}

namespace {

/// What all image records of older projects have in common.
struct LegacyRecord {
    // Missing fields are no failure here. `Deserialize` looks at the flags and decides which form
    // of record can be read.
    LegacyRecord(IO::StreamingContext& context, const IO::BlockTree& block)
        : hasId(block.GetUuid(context, U"I", id)), hasWidth(block.GetValue(context, U"W", width)),
          hasHeight(block.GetValue(context, U"H", height)) {
        uint8_t flag = 0;
        if (block.GetUInt8(context, U"A", flag) && flag)
            alpha = Alpha::Present;
    }

    // Records without an identity get one from their stored bytes, so reading the same project
    // again gives the same one.
    Uuid GetId(std::span<const uint8_t> bytes) const { return hasId ? id : CreateContentId(bytes, alpha); }

    Uuid id;
    uint32_t width = 0;
    uint32_t height = 0;
    Alpha alpha = Alpha::Opaque;
    // The flags must stay below the fields above. Members are initialised in the order of
    // declaration, and the getters that set the flags also write `id`, `width` and `height`;
    // declared earlier, their values would be overwritten by the zeros.
    bool hasId;
    bool hasWidth;
    bool hasHeight;
};

/// Red, green, blue, alpha in memory.
Ref<Image> ReadRawPixels(const LegacyRecord& record, std::span<const uint8_t> bytes) {
    // A picture of 2 by 2 needs exactly 16 bytes. The loop below relies on it, as it takes four
    // bytes for each pixel without looking. Empty bytes are refused apart, since they would fit a
    // size of 0 by 0.
    if (bytes.empty() || bytes.size() != uint64_t{record.width} * record.height * 4)
        return nullptr;
    const Ref<Image> image =
        Image::Create(record.GetId(bytes), record.width, record.height, Alpha::Opaque, PixelFormat::Bgra8);
    if (!image)
        return nullptr;
    for (uint32_t& pixel : image->GetPixels()) {
        // The order of the channels changes: the bytes 11 22 33 FF become the word 0xFF112233.
        pixel = Types::Color::FromBytes(bytes[0], bytes[1], bytes[2], bytes[3]).value;
        bytes = bytes.subspan(4);
    }
    return image;
}

// The unpacked size can't be checked beforehand, so the decoder gets the span of the pixels as its
// bound, and a half-filled image is dropped when it fails.
Ref<Image> ReadCompressedPixels(const LegacyRecord& record, std::span<const uint8_t> bytes, uint32_t method) {
    if (bytes.empty())
        return nullptr;
    const Ref<Image> image =
        Image::Create(record.GetId(bytes), record.width, record.height, Alpha::Opaque, PixelFormat::Bgra8);
    return image && DecodeLegacyCompressed(method, bytes, image->GetPixels()) ? image : nullptr;
}

} // namespace

// Null has two meanings. A block of another name, or one with none of the three forms, leaves the
// context alone; a form that is there but can't be read sets a failure.
Ref<Image> Image::Deserialize(IO::StreamingContext& context, const IO::BlockTree& block, const String& name) {
    if (block.GetName() != name)
        return nullptr;
    const LegacyRecord record(context, block);
    const bool hasSize = record.hasWidth && record.hasHeight;
    Ref<Image> image;
    if (const IO::BlockTree* pixels = hasSize ? block.FindChild(U"RGBA") : nullptr) {
        image = ReadRawPixels(record, pixels->GetBytes());
        if (!image)
            context.SetFailure(U"Legacy raw ABGR image data deserialisation.");
    } else if (const IO::BlockTree* packed = hasSize ? block.FindChild(U"CD") : nullptr) {
        uint32_t method = 0;
        // Without a method the image stays null, which counts as a failure just below.
        if (block.GetValue(context, U"CT", method))
            image = ReadCompressedPixels(record, packed->GetBytes(), method);
        if (!image)
            context.SetFailure(U"Legacy compressed image data deserialisation.");
    } else if (const IO::BlockTree* file = hasSize && record.hasId ? block.FindChild(U"SD") : nullptr) {
        // The size of the picture comes from the file itself; that of the record only has to be
        // there. The bytes are kept, so storing the project again needs no new encoding.
        image = Decode(record.id, file->GetBytes(), record.alpha, KeepData::Yes);
        if (!image)
            context.SetFailure(U"Image deserialisation.");
    }
    return image;
}

void Image::CopyPixels(uint32_t column, uint32_t width, uint32_t rows, const uint32_t* source,
                       uint32_t stride) {
    const std::span<uint32_t> pixels = GetPixels();
    if (pixels.empty())
        return;
    // With an image 100 wide, column 90 and width 20, 10 pixels are copied. The comparison comes
    // first because `width_ - column` would wrap for a column beyond the edge.
    const uint32_t count = column < width_ ? std::min(width, width_ - column) : 0;
    for (size_t row = 0; row < std::min(rows, height_); ++row)
        std::copy_n(source + row * stride, count, pixels.begin() + row * width_ + column);
    MarkChanged();
}

namespace {

/// Where the pixels of a source line begin that are shown, by their place in the image. The sum of the steps
/// is not exact: over some thousand of them it may pass the end.
std::vector<size_t> GetOffsets(uint32_t size, size_t stride, bool isBackwards, uint32_t newSize) {
    // From 4 to 8 pixels the step is 0.5 and the indices are 0 0 1 1 2 2 3 3. With a stride of 4
    // the offsets are 0 0 4 4 8 8 12 12, and backwards 12 12 8 8 4 4 0 0.
    const float step = static_cast<float>(size) / static_cast<float>(newSize);
    std::vector<size_t> offsets(newSize);
    float place = 0;
    for (size_t& offset : offsets) {
        const uint32_t index = std::min(static_cast<uint32_t>(place), size - 1);
        offset = (isBackwards ? size - 1 - index : index) * stride;
        place += step;
    }
    return offsets;
}

} // namespace

void Image::SetPixelsScaled(const uint8_t* source, uint32_t width, uint32_t height, uint32_t stride,
                            Platform::Drawing::Orientation orientation) {
    const std::span<uint32_t> pixels = GetPixels();
    // A source of no size must stop here, or `size - 1` in `GetOffsets` would wrap.
    if (pixels.empty() || !width || !height)
        return;
    const bool isTransposed = orientation.isTransposed;
    // Both tables hold byte offsets into the source, so any pair of them adds up to a pixel. In a
    // transposed picture the source columns run down the image, so they are spread over its
    // height: 1920 by 1080 into 1080 by 1920 makes 1920 column offsets.
    std::vector<size_t> columns =
        GetOffsets(width, 4, orientation.fromRight, isTransposed ? height_ : width_);
    std::vector<size_t> rows =
        GetOffsets(height, stride, orientation.fromBottom, isTransposed ? width_ : height_);
    // From here on `rows` goes by the line of the image and `columns` by the place in it,
    // whichever way the source lies.
    if (isTransposed)
        std::swap(columns, rows);
    // Neighbours in a transposed row lie far apart, so a few columns at a time are taken from all rows.
    const size_t blockWidth = isTransposed ? 16 : width_;
    for (size_t left = 0; left < width_; left += blockWidth) {
        const size_t right = std::min<size_t>(left + blockWidth, width_);
        // Each block starts again at the top line. An upright picture is a single block as wide as
        // the image.
        uint32_t* line = pixels.data();
        for (const size_t row : rows) {
            // The fourth byte of the source doesn't count; alpha is always set to full.
            for (size_t x = left; x < right; ++x)
                line[x] = *reinterpret_cast<const uint32_t*>(source + row + columns[x]) | 0xFF000000;
            line += width_;
        }
    }
    MarkChanged();
}

} // namespace Core::Imaging
