/*
 * Encodes one still picture as AVIF in memory. `Encode` checks the buffer, has `MakeImage` convert
 * it to 10-bit YUV, frees the original and runs the encoder on the result. Each step that fails is
 * logged by one of the two check functions and ends in false. Objects of the library are held by
 * owners that free them on every way out.
 */
#include "Core/Imaging/ImageAVIF.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

#include <cstdlib>
#include <memory>
#include <tuple>

#include <avif/avif.h>

namespace Core::Imaging::ImageAVIF {

using Types::String;

namespace {

struct Deleter {
    void operator()(avifImage* image) const { avifImageDestroy(image); }
    void operator()(avifEncoder* encoder) const { avifEncoderDestroy(encoder); }
};
using ImagePtr = std::unique_ptr<avifImage, Deleter>;
using EncoderPtr = std::unique_ptr<avifEncoder, Deleter>;

// The library allocates the memory while it encodes. A copy would free it a second time, so there
// is none.
struct Output : avifRWData {
    Output() : avifRWData(AVIF_DATA_EMPTY) {}
    Output(const Output&) = delete;
    Output& operator=(const Output&) = delete;
    ~Output() { avifRWDataFree(this); }
};

bool IsAvifPtr(const void* pointer, const String& source) {
    if (!pointer)
        Log(LogLevel::Detail, U"Core::Imaging::ImageAVIF::IsAvifPtr",
            Types::Format(U"AVIF: Got nothing from {0}", source));
    return pointer;
}

bool IsAvifOk(avifResult result, const String& source) {
    if (result != AVIF_RESULT_OK)
        Log(LogLevel::Detail, U"Core::Imaging::ImageAVIF::IsAvifOk",
            Types::Format(U"AVIF: Got {0} ({1}) from {2}", static_cast<int>(result),
                          String::FromUtf8(avifResultToString(result)), source));
    return result == AVIF_RESULT_OK;
}

/// The picture as the encoder takes it.
ImagePtr MakeImage(uint32_t width, uint32_t height, const PixelBuffer& pixels) {
    ImagePtr image(avifImageCreate(width, height, 10, AVIF_PIXEL_FORMAT_YUV420));
    if (!IsAvifPtr(image.get(), U"avifImageCreate"))
        return nullptr;
    // Range and matrix must be set before the conversion, which reads them from the image.
    // Primaries and transfer curve are labels for the display: the numbers aren't changed to fit
    // them, so they must already be coded that way.
    image->yuvRange = AVIF_RANGE_FULL;
    image->colorPrimaries = AVIF_COLOR_PRIMARIES_BT2020;
    image->transferCharacteristics = AVIF_TRANSFER_CHARACTERISTICS_SMPTE2084;
    image->matrixCoefficients = AVIF_MATRIX_COEFFICIENTS_BT2020_NCL;

    avifRGBImage rgb;
    // Takes the size and depth from the image, so the depth of 10 has to be replaced by the 16
    // bits of the source.
    avifRGBImageSetDefaults(&rgb, image.get());
    rgb.depth = 16;
    rgb.format = AVIF_RGB_FORMAT_RGBA;
    rgb.avoidLibYUV = AVIF_TRUE;
    rgb.ignoreAlpha = AVIF_TRUE;
    rgb.isFloat = AVIF_FALSE;
    rgb.pixels = pixels.GetBytes().data();
    // Four channels of two bytes: a row of 3840 pixels takes 30720 bytes, without padding.
    rgb.rowBytes = width * 8;
    return IsAvifOk(avifImageRGBToYUV(image.get(), &rgb), U"avifImageRGBToYUV") ? std::move(image) : nullptr;
}

} // namespace

// The output is cleared first, so it is empty after a failure before the last step. The size check
// matters because the conversion gets a bare pointer: 1920 by 1080 needs 16588800 bytes.
bool Encode(uint32_t width, uint32_t height, PixelBuffer pixels, ImageData::Bytes& output) {
    output.Clear();
    if (pixels.GetBytes().size() != uint64_t{width} * height * 8)
        return false;
    const ImagePtr image = MakeImage(width, height, pixels);
    // The YUV image has its own memory, so the source can go before the encoder starts to
    // allocate.
    pixels = PixelBuffer();
    if (!image)
        return false;

    // Being static, it runs once, and before the first encoder is made. The last 0 leaves a value
    // alone that the environment already has.
    static const int isQuiet =
        setenv("SVT_LOG", "0", 0); // Else the encoder tells the error stream all about itself.
    std::ignore = isQuiet;
    const EncoderPtr encoder(avifEncoderCreate());
    if (!IsAvifPtr(encoder.get(), U"avifEncoderCreate"))
        return false;
    encoder->codecChoice = AVIF_CODEC_CHOICE_SVT;
    // More would not be quicker, and each takes 300 MB for a large picture.
    encoder->maxThreads = static_cast<int>(std::min(Concurrency::GetWorkerCount(), 4u));
    encoder->speed = 3;
    // Newer libraries would choose a quality at which haze becomes blocks.
    encoder->minQuantizer = encoder->maxQuantizer = AVIF_QUANTIZER_BEST_QUALITY;
    encoder->autoTiling = AVIF_TRUE;
    Output file;
    // The order is fixed: add the only picture, finish, then copy the file out of the library's
    // memory. The first failure skips the rest.
    return IsAvifOk(avifEncoderAddImage(encoder.get(), image.get(), 1, AVIF_ADD_IMAGE_FLAG_SINGLE),
                    U"avifEncoderAddImage") &&
           IsAvifOk(avifEncoderFinish(encoder.get(), &file), U"avifEncoderFinish") &&
           output.TryAppend(file.data, static_cast<uint32_t>(file.size));
}

} // namespace Core::Imaging::ImageAVIF
