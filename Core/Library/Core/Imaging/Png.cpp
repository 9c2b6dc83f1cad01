/*
 * Reads and writes PNG files in memory through libpng. A `PngReader` or `PngWriter` lives for one
 * file, and its callbacks move bytes between libpng and the caller's memory. `ReadHeader` has to
 * succeed before the getters or `ReadRows` are used, as the image information is filled there.
 * Errors from libpng or the callbacks jump back to the method that is running, which then returns
 * false; the destructors free the libpng structures in either case.
 */
#include "Core/Imaging/Png.h"

#include "Core/Resource.h"

#include <algorithm>
#include <csetjmp>
#include <cstring>

#include <png.h>

namespace Core::Imaging {

using Types::Ref;

namespace {

// On an error libpng leaves by a jump, past every destructor. So the functions that call setjmp, and the
// callbacks, hold plain values only; what has a destructor lives in their callers.

[[noreturn]] void Fail(png_structp png, png_const_charp) {
    // libpng requires that its error handler doesn't return. The jump lands at the latest `setjmp`
    // on this structure.
    png_longjmp(png, 1);
}
void Ignore(png_structp, png_const_charp) {}

class PngReader {
public:
    explicit PngReader(std::span<const uint8_t> bytes)
        : bytes_(bytes), png_(png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, Fail, Ignore)),
          info_(png_ ? png_create_info_struct(png_) : nullptr) {}
    // A copy would free the same structures twice, and libpng keeps the address of the reader once
    // `ReadHeader` has run.
    PngReader(const PngReader&) = delete;
    PngReader& operator=(const PngReader&) = delete;
    ~PngReader() { png_destroy_read_struct(&png_, &info_, nullptr); }

    /// Everything before the rows.
    bool ReadHeader() {
        if (!info_ || setjmp(png_jmpbuf(png_)))
            return false;
        png_set_read_fn(png_, this, Read);
        png_read_info(png_, info_);
        return true;
    }

    uint32_t GetWidth() const { return png_get_image_width(png_, info_); }
    uint32_t GetHeight() const { return png_get_image_height(png_, info_); }
    Alpha GetAlpha() const {
        // Transparency can also come from a tRNS chunk, which palette, gray and RGB files use in
        // place of an alpha channel.
        const bool present = png_get_color_type(png_, info_) & PNG_COLOR_MASK_ALPHA ||
                             png_get_valid(png_, info_, PNG_INFO_tRNS);
        return present ? Alpha::Present : Alpha::Opaque;
    }

    /// Empty when there is none.
    std::span<const uint8_t> GetExif() const {
        // Without an eXIf chunk the call leaves both values alone, so the span is empty.
        png_uint_32 size = 0;
        png_bytep exif = nullptr;
        png_get_eXIf_1(png_, info_, &size, &exif);
        return {exif, size};
    }

    /// The rows as BGRA, straight to their place, and the rest of the file.
    bool ReadRows(Alpha alpha, uint8_t* pixels) {
        // The jump target from `ReadHeader` became invalid when that method returned, so this one
        // sets its own.
        if (setjmp(png_jmpbuf(png_)))
            return false;
        SetTransforms(alpha);
        // An interlaced file takes 7 passes over the same rows, others take one. Later passes add
        // to what earlier ones left in the buffer, so it must stay untouched between them.
        const int passes = png_set_interlace_handling(png_);
        png_read_update_info(png_, info_);
        const size_t rowSize = size_t{GetWidth()} * 4;
        // libpng writes as many bytes as it reports here, while the caller has room for 4 per
        // pixel. Any other layout must stop before the first row.
        if (png_get_rowbytes(png_, info_) != rowSize)
            return false;
        for (int pass = 0; pass < passes; ++pass)
            for (size_t row = 0; row < GetHeight(); ++row)
                png_read_row(png_, pixels + row * rowSize, nullptr);
        // This reads up to the closing chunk, so a file that ends right after its last row still
        // fails.
        png_read_end(png_, nullptr);
        return true;
    }

private:
    static void Read(png_structp png, png_bytep destination, size_t size) {
        auto& bytes = static_cast<PngReader*>(png_get_io_ptr(png))->bytes_;
        // libpng expects exactly `size` bytes. `png_error` doesn't return, so the copy can't run
        // past the end.
        if (size > bytes.size())
            png_error(png, "the data end early");
        std::memcpy(destination, bytes.data(), size);
        bytes = bytes.subspan(size);
    }

    void SetTransforms(Alpha alpha) {
        if (alpha == Alpha::Opaque) {
            // The members are palette index, red, green, blue and gray.
            const png_color_16 white = {0, 255, 255, 255, 255};
            png_set_background(png_, &white, PNG_BACKGROUND_GAMMA_SCREEN, 0, 1);
        }
        // Together these bring every colour type to four bytes per pixel. A 1-bit gray pixel, for
        // example, grows to 8 bits, is repeated for the three colours and gets 255 as its fourth
        // byte. The filler doesn't touch rows that already have alpha.
        png_set_expand(png_);
        png_set_scale_16(png_);
        png_set_gray_to_rgb(png_);
        png_set_bgr(png_);
        png_set_filler(png_, 255, PNG_FILLER_AFTER);
    }

    std::span<const uint8_t> bytes_; ///< what is still to be read
    // Declared before `info_`, which is created from it: members are initialized in this order.
    png_structp png_;
    png_infop info_;
};

/// The layout of the rows in memory, and what of it goes to the file.
enum class Rows {
    Bgra8,
    Bgra8WithoutAlpha,
    Rgba16WithoutAlpha,
};

class PngWriter {
public:
    explicit PngWriter(ImageData::Bytes& output)
        : output_(output), png_(png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, Fail, Ignore)),
          info_(png_ ? png_create_info_struct(png_) : nullptr) {}
    PngWriter(const PngWriter&) = delete;
    PngWriter& operator=(const PngWriter&) = delete;
    ~PngWriter() { png_destroy_write_struct(&png_, &info_); }

    bool Write(uint32_t width, uint32_t height, Rows layout, const uint8_t* pixels) {
        if (!info_ || setjmp(png_jmpbuf(png_)))
            return false;
        png_set_write_fn(png_, this, Append, Flush);
        const bool wide = layout == Rows::Rgba16WithoutAlpha;
        png_set_IHDR(png_, info_, width, height, wide ? 16 : 8,
                     layout == Rows::Bgra8 ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB,
                     PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        // The colour chunks belong before the image data, so they must be set before
        // `png_write_info` writes them out.
        if (wide)
            DescribeHdrColors();
        png_write_info(png_, info_);
        // PNG stores 16-bit numbers with the high byte first, so the two bytes of each are swapped
        // on the way out.
        if (wide)
            png_set_swap(png_);
        else
            png_set_bgr(png_);
        // When writing, this makes libpng skip the fourth channel of each pixel in memory; the 0
        // isn't written.
        if (layout != Rows::Bgra8)
            png_set_filler(png_, 0, PNG_FILLER_AFTER);
        for (size_t row = 0; row < height; ++row)
            png_write_row(png_, pixels + row * width * (wide ? 8 : 4));
        png_write_end(png_, info_);
        return true;
    }

private:
    static void Append(png_structp png, png_bytep data, size_t size) {
        auto& output = static_cast<PngWriter*>(png_get_io_ptr(png))->output_;
        // What was appended before the failure stays in the output.
        if (!output.TryAppend(data, static_cast<uint32_t>(size)))
            png_error(png, "no memory");
    }
    // The bytes are in the output already. It exists because libpng would put its own flush
    // function in the place of a null one.
    static void Flush(png_structp) {}

    // Must run inside `Write`, after its `setjmp`, because a missing profile leaves by
    // `png_error`.
    void DescribeHdrColors() {
        const Resource::Item* profile = Resource::Find("Profiles/Bt2020Pq.icc");
        if (!profile)
            png_error(png_, "no profile");
        png_set_iCCP(png_, info_, "ITUR_2100_PQ_FULL", PNG_COMPRESSION_TYPE_BASE, profile->data,
                     profile->size);
        // Readers that use the embedded profile ignore these two chunks; they serve those that
        // don't. The chromaticities are x and y of white, red, green and blue.
        png_set_gAMA(png_, info_, 0.15);
        png_set_cHRM(png_, info_, 0.3127, 0.329, 0.708, 0.292, 0.17, 0.797, 0.131, 0.046);
    }

    ImageData::Bytes& output_;
    png_structp png_;
    png_infop info_;
};

} // namespace

bool IsPng(std::span<const uint8_t> bytes) {
    // A short input counts as PNG when it agrees with the signature as far as it goes.
    return !bytes.empty() && png_sig_cmp(bytes.data(), 0, std::min<size_t>(bytes.size(), 8)) == 0;
}

std::optional<ImageSize> ReadPngSize(std::span<const uint8_t> bytes) {
    PngReader reader(bytes);
    if (!reader.ReadHeader())
        return std::nullopt;
    return ImageSize{reader.GetWidth(), reader.GetHeight()};
}

// The header ends where the image data begin, so an eXIf chunk behind them isn't found.
std::vector<uint8_t> ReadPngExif(std::span<const uint8_t> bytes) {
    PngReader reader(bytes);
    if (!reader.ReadHeader())
        return {};
    const std::span<const uint8_t> exif = reader.GetExif();
    // The span points into memory that the reader frees, so the bytes are copied before it goes.
    return {exif.begin(), exif.end()};
}

Ref<Image> DecodePng(const Types::Uuid& id, std::span<const uint8_t> bytes, Alpha alpha) {
    PngReader reader(bytes);
    if (!reader.ReadHeader())
        return nullptr;
    // The buffer refuses sizes above its limit before it allocates: 30,000 by 20,000 is
    // 600,000,000 pixels, more than 2^29, and ends as null here.
    PixelBuffer pixels(reader.GetWidth(), reader.GetHeight(), 4);
    if (!pixels || !reader.ReadRows(alpha, pixels.GetBytes().data()))
        return nullptr;
    return Image::Create(id, reader.GetWidth(), reader.GetHeight(), std::min(alpha, reader.GetAlpha()),
                         PixelFormat::Bgra8, std::move(pixels));
}

bool EncodePng(const Image& image, Alpha alpha, ImageData::Bytes& output) {
    const Rows layout = alpha == Alpha::Present ? Rows::Bgra8 : Rows::Bgra8WithoutAlpha;
    return image.GetFormat() == PixelFormat::Bgra8 &&
           PngWriter(output).Write(image.GetWidth(), image.GetHeight(), layout, image.GetBytes().data());
}

bool EncodePng16(uint32_t width, uint32_t height, const PixelBuffer& pixels, ImageData::Bytes& output) {
    const std::span<const uint8_t> bytes = pixels.GetBytes();
    // The writer takes 8 bytes for each pixel without looking at the buffer's length, so the sizes
    // must agree exactly.
    return bytes.size() == uint64_t{width} * height * 8 &&
           PngWriter(output).Write(width, height, Rows::Rgba16WithoutAlpha, bytes.data());
}

} // namespace Core::Imaging
