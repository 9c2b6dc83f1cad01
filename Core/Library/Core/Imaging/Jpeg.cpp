/*
 * Reads and writes JPEG through libjpeg, from memory to memory. A reader is used in steps:
 * `ReadHeader` first, then the size or the Exif data, and `ReadRows` last, into a buffer the
 * caller made from that size. A writer does all in one call, and its small buffer is emptied into
 * the output whenever it is full. Errors anywhere in the library jump back to the method that
 * called it, which returns false. The functions at the end turn this into empty results.
 */
#include "Core/Imaging/Jpeg.h"

#include "Core/Imaging/ExifBuilder.h"
#include "Core/Resource.h"

#include <algorithm>
#include <array>
#include <csetjmp>
#include <cstdio> // jpeglib.h needs it first
#include <string_view>

#include <jerror.h>
#include <jpeglib.h>

namespace Core::Imaging {

using Types::Ref;

namespace {

// On an error libjpeg leaves by a jump, past every destructor. So the functions that call setjmp, and the
// callbacks, hold plain values only; what has a destructor lives in their callers.

struct ErrorManager : jpeg_error_mgr {
    // Replaces two of the standard handlers: the one for fatal errors, which would end the
    // process, and the one that prints messages.
    ErrorManager() : jpeg_error_mgr() {
        jpeg_std_error(this);
        error_exit = [](j_common_ptr codec) { longjmp(static_cast<ErrorManager*>(codec->err)->jump, 1); };
        output_message = [](j_common_ptr) {};
    }

    // Valid only while the function that called setjmp is still running. So each method that calls
    // into the library and may fail sets it anew.
    jmp_buf jump;
};

constexpr int ExifMarker = JPEG_APP0 + 1;
// The length is given because the name holds two zeros; without it the view would end after four
// characters.
constexpr std::string_view ExifName("Exif\0\0", 6);

class JpegReader {
public:
    // All input is there from the start, so nothing has to be set up or refilled. The bytes aren't
    // copied and must outlive the reader.
    explicit JpegReader(std::span<const uint8_t> bytes) {
        codec_.err = &errors_;
        source_.next_input_byte = bytes.data();
        source_.bytes_in_buffer = bytes.size();
        source_.init_source = [](j_decompress_ptr) {};
        source_.fill_input_buffer = FailAtEnd;
        source_.skip_input_data = Skip;
        source_.resync_to_restart = jpeg_resync_to_restart;
        source_.term_source = [](j_decompress_ptr) {};
    }
    // The codec keeps the addresses of `errors_` and `source_`, which a copy would share with the
    // first reader.
    JpegReader(const JpegReader&) = delete;
    JpegReader& operator=(const JpegReader&) = delete;
    ~JpegReader() { jpeg_destroy_decompress(&codec_); }

    bool ReadHeader() {
        if (setjmp(errors_.jump))
            return false;
        jpeg_create_decompress(&codec_);
        // Creating the codec clears the structure except for the error manager and the client
        // data, so the source can't be set in the constructor.
        codec_.src = &source_;
        // Has to precede the header, since the library drops such markers unless told to save
        // them. 0xFFFF keeps them in full length.
        jpeg_save_markers(&codec_, ExifMarker, 0xFFFF);
        return jpeg_read_header(&codec_, TRUE) == JPEG_HEADER_OK;
    }

    uint32_t GetWidth() const { return codec_.image_width; }
    uint32_t GetHeight() const { return codec_.image_height; }
    /// Empty when there is none. Other things use the same marker.
    std::span<const uint8_t> GetExif() const {
        // The first marker that has the name and at least one byte after it is taken. The span
        // points into memory of the codec and ends with the reader.
        for (auto marker = codec_.marker_list; marker; marker = marker->next)
            if (marker->data_length > ExifName.size() &&
                std::equal(ExifName.begin(), ExifName.end(), marker->data))
                return {marker->data + ExifName.size(), marker->data_length - ExifName.size()};
        return {};
    }

    bool ReadRows(uint8_t* pixels) {
        if (setjmp(errors_.jump))
            return false;
        // Must follow `ReadHeader`, which sets a default here. The result is already laid out as
        // `PixelFormat::Bgra8`.
        codec_.out_color_space = JCS_EXT_BGRA; // with an alpha of 255
        jpeg_start_decompress(&codec_);
        while (codec_.output_scanline < codec_.output_height) {
            // With a width of 100, row 2 begins at byte 800. The buffer must hold width by height
            // by 4 bytes.
            JSAMPROW row = pixels + size_t{codec_.output_scanline} * codec_.output_width * 4;
            jpeg_read_scanlines(&codec_, &row, 1);
        }
        return jpeg_finish_decompress(&codec_);
    }

private:
    // Called when the bytes run out. It jumps and never returns, so a file that is cut short gives
    // no picture instead of a partly filled one.
    static boolean FailAtEnd(j_decompress_ptr codec) {
        ERREXIT(codec, JERR_INPUT_EOF);
        return FALSE;
    }
    static void Skip(j_decompress_ptr codec, long count) {
        jpeg_source_mgr& source = *codec->src;
        if (count <= 0)
            return;
        // Without this the subtraction below would wrap. Skipping exactly to the end is allowed;
        // the next read then fails.
        if (static_cast<size_t>(count) > source.bytes_in_buffer)
            FailAtEnd(codec);
        source.next_input_byte += count;
        source.bytes_in_buffer -= count;
    }

    ErrorManager errors_;
    jpeg_source_mgr source_{};
    jpeg_decompress_struct codec_{};
};

// A file of 5000 bytes fills the buffer twice, which appends 4096 bytes; at the end 1144 bytes are
// free, so the last 904 follow.
class JpegWriter {
public:
    explicit JpegWriter(ImageData::Bytes& output) : output_(output) {
        codec_.err = &errors_;
        // Lets the static callbacks find the writer. It may be set this early because creating the
        // codec preserves it.
        codec_.client_data = this;
        destination_.init_destination = [](j_compress_ptr) {};
        destination_.empty_output_buffer = Empty;
        destination_.term_destination = Terminate;
        Restart();
    }
    JpegWriter(const JpegWriter&) = delete;
    JpegWriter& operator=(const JpegWriter&) = delete;
    ~JpegWriter() { jpeg_destroy_compress(&codec_); }

    // Takes 8-bit images only, which `EncodeJpeg` checks. After a failure the output may hold the
    // beginning of a file.
    bool Write(const Image& image, const ExifBuilder::Bytes& exif, const Resource::Item* profile) {
        if (setjmp(errors_.jump))
            return false;
        jpeg_create_compress(&codec_);
        codec_.dest = &destination_;
        codec_.image_width = image.GetWidth();
        codec_.image_height = image.GetHeight();
        codec_.input_components = 4;
        // The fourth byte is skipped, so alpha is lost. It must be set before the defaults, which
        // are chosen by it.
        codec_.in_color_space = JCS_EXT_BGRX;
        jpeg_set_defaults(&codec_);
        jpeg_set_quality(&codec_, 80, TRUE);
        jpeg_start_compress(&codec_, TRUE);
        // Markers belong between the start and the first row; the library refuses them later.
        jpeg_write_marker(&codec_, ExifMarker, exif.GetData(), exif.GetCount());
        if (profile)
            jpeg_write_icc_profile(&codec_, profile->data, profile->size);
        while (codec_.next_scanline < codec_.image_height) {
            const uint8_t* pixels = image.GetBytes().data();
            // The library wants a pointer to mutable rows but only reads them.
            JSAMPROW row =
                const_cast<JSAMPROW>(pixels) + size_t{codec_.next_scanline} * codec_.image_width * 4;
            jpeg_write_scanlines(&codec_, &row, 1);
        }
        jpeg_finish_compress(&codec_);
        return true;
    }

private:
    void Restart() {
        destination_.next_output_byte = buffer_.data();
        destination_.free_in_buffer = buffer_.size();
    }

    static void Append(j_compress_ptr codec, size_t size) {
        auto* const writer = static_cast<JpegWriter*>(codec->client_data);
        // No memory for the output is raised as an error of the library, which leaves through the
        // jump in `Write`.
        if (!writer->output_.TryAppend(writer->buffer_.data(), static_cast<uint32_t>(size)))
            ERREXIT1(codec, JERR_OUT_OF_MEMORY, 0);
        writer->Restart();
    }
    /// Called when the buffer is full; what `free_in_buffer` says then doesn't count.
    static boolean Empty(j_compress_ptr codec) {
        Append(codec, sizeof(buffer_));
        return TRUE;
    }
    static void Terminate(j_compress_ptr codec) {
        Append(codec, sizeof(buffer_) - codec->dest->free_in_buffer);
    }

    ImageData::Bytes& output_;
    ErrorManager errors_;
    jpeg_destination_mgr destination_{};
    jpeg_compress_struct codec_{};
    std::array<uint8_t, 2048> buffer_;
};

/// One entry, which names the colour space: sRGB.
ExifBuilder::Bytes MakeExif() {
    constexpr uint16_t ColorSpace = 40961;
    ExifBuilder exif;
    exif.AddEntry(ExifBuilder::Directory::Exif, {ColorSpace, ExifBuilder::Short, 1, {1, 0}});
    return exif.Build();
}

} // namespace

std::optional<ImageSize> ReadJpegSize(std::span<const uint8_t> bytes) {
    JpegReader reader(bytes);
    if (!reader.ReadHeader())
        return std::nullopt;
    return ImageSize{reader.GetWidth(), reader.GetHeight()};
}

std::vector<uint8_t> ReadJpegExif(std::span<const uint8_t> bytes) {
    JpegReader reader(bytes);
    if (!reader.ReadHeader())
        return {};
    // Copied below, because the span would not outlive the reader.
    const std::span<const uint8_t> exif = reader.GetExif();
    return {exif.begin(), exif.end()};
}

Ref<Image> DecodeJpeg(const Types::Uuid& id, std::span<const uint8_t> bytes) {
    JpegReader reader(bytes);
    if (!reader.ReadHeader())
        return nullptr;
    // Made between the two steps, as the size is known only after the header. It lives here and
    // not in `ReadRows`, so a jump there doesn't pass its destructor.
    PixelBuffer pixels(reader.GetWidth(), reader.GetHeight(), 4);
    if (!pixels || !reader.ReadRows(pixels.GetBytes().data()))
        return nullptr;
    return Image::Create(id, reader.GetWidth(), reader.GetHeight(), Alpha::Opaque, PixelFormat::Bgra8,
                         std::move(pixels));
}

bool EncodeJpeg(const Image& image, ImageData::Bytes& output) {
    // Built here because it has a destructor, which a jump inside `Write` must not pass.
    const ExifBuilder::Bytes exif = MakeExif();
    // The format is checked first, so a half-float image leaves the output as it was. Without the
    // profile in the pack, the file is written without one.
    return image.GetFormat() == PixelFormat::Bgra8 &&
           JpegWriter(output).Write(image, exif, Resource::Find("Profiles/Srgb.icc"));
}

} // namespace Core::Imaging
