/*
 * Decodes OpenEXR data from memory into half-float images, and encodes pixel buffers into files.
 * Decoding goes through MemoryStream to Read, which fits the data window into a new image and
 * converts the colours to Rec. 709 if the header names other primaries. Encoding describes the
 * caller's pixels by a header and a frame buffer and writes them unconverted through FileStream.
 * Both directions hold an ExrThreads while they work, and turn the library's exceptions into null
 * or false.
 */
#include "Core/Imaging/Exr.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/IO/File.h"
#include "Core/Imaging/HalfPixel.h"
#include "Core/Types/ColorMatrix.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <mutex>
#include <optional>
#include <stdexcept>

#include <ImfChannelList.h>
#include <ImfFrameBuffer.h>
#include <ImfHeader.h>
#include <ImfIO.h>
#include <ImfOutputFile.h>
#include <ImfRgbaFile.h>
#include <ImfStandardAttributes.h>
#include <ImfThreading.h>

namespace Core::Imaging {

using Types::Ref;

namespace {

/// OpenEXR has one pool of threads for the whole process. It has them only while anybody here needs them.
class ExrThreads {
public:
    ExrThreads() {
        const std::lock_guard lock(mutex);
        const auto cores = static_cast<int>(Concurrency::GetPhysicalCoreCount());
        // Only the first user starts the pool; later ones share it. On a single core the count is
        // left alone. The library is called under the lock, so that a last user who is leaving
        // can't stop the threads that a new one has just asked for.
        if (++users == 1 && cores > 1)
            Imf::setGlobalThreadCount(cores);
    }
    ExrThreads(const ExrThreads&) = delete;
    ExrThreads& operator=(const ExrThreads&) = delete;
    ~ExrThreads() {
        const std::lock_guard lock(mutex);
        if (--users == 0)
            Imf::setGlobalThreadCount(0);
    }

private:
    static inline std::mutex mutex;
    static inline int users = 0;
};

/// It doesn't offer its memory to the library, which would read a block as long as the header says, and not
/// as long as it is.
class MemoryStream : public Imf::IStream {
public:
    explicit MemoryStream(std::span<const uint8_t> bytes) : IStream("(memory)"), bytes_(bytes) {}

    /// Whether bytes remain behind those that were read.
    bool read(char* destination, int size) override {
        // The position may be anywhere: it comes from the file.
        if (size < 0 || position_ > bytes_.size() || static_cast<size_t>(size) > bytes_.size() - position_)
            throw std::runtime_error("the data end early");
        // The order of the checks above matters: once the position is known to lie within the
        // data, the subtraction can't wrap around.
        std::memcpy(destination, bytes_.data() + position_, static_cast<size_t>(size));
        position_ += static_cast<size_t>(size);
        return position_ < bytes_.size();
    }

    uint64_t tellg() override { return position_; }
    // Takes any position, even beyond the end; the next read is what throws.
    void seekg(uint64_t position) override { position_ = position; }
    void clear() override {}

private:
    std::span<const uint8_t> bytes_;
    uint64_t position_ = 0;
};

/// Remembers a failure, because the end of a file is written by a destructor, which can't tell.
class FileStream : public Imf::OStream {
public:
    explicit FileStream(IO::File& file) : OStream("(file)"), file_(file) {}

    void write(const char* data, int size) override {
        Check(file_.Write(data, static_cast<uint32_t>(size)));
        position_ += static_cast<uint64_t>(size);
    }
    uint64_t tellp() override { return position_; }
    void seekp(uint64_t position) override {
        Check(file_.SetPosition(position));
        position_ = position;
    }

    bool IsFailed() const { return failed_; }

private:
    void Check(bool done) {
        if (done)
            return;
        // Set before the throw, since the exception may be swallowed on its way while the flag
        // stays readable after the library's file object is gone.
        failed_ = true;
        throw std::runtime_error("the file can't be written");
    }

    IO::File& file_;
    uint64_t position_ = 0;
    bool failed_ = false;
};

// Derives both matrices of an RGB space from its primaries and its white point, which is taken at
// luminance 1. The white is initialised before the constructor's body, which needs it for the
// matrices.
struct ColorSpace {
    explicit ColorSpace(const Imf::Chromaticities& colors)
        : white(Types::XyyColor(colors.white.x, colors.white.y, 1).ToXyz()) {
        const auto toXy = [](const Imath::V2f& color) { return Types::XyColor(color.x, color.y); };
        Types::ColorMatrix::FromPrimaries(toXy(colors.red), toXy(colors.green), toXy(colors.blue), white,
                                          toXyz, fromXyz);
    }

    Types::Composite::Vector3f white;
    Types::ColorMatrix toXyz;
    Types::ColorMatrix fromXyz;
};

/// White stays white. Nothing for a file that needs no conversion.
std::optional<Types::ColorMatrix> FindWayToRec709(const Imf::Header& header) {
    // A default-constructed Chromaticities holds the Rec. 709 primaries and white.
    const Imf::Chromaticities rec709;
    if (!Imf::hasChromaticities(header) || Imf::chromaticities(header) == rec709)
        return std::nullopt;
    const ColorSpace source(Imf::chromaticities(header));
    const ColorSpace target(rec709);
    // Reads from right to left: source RGB to XYZ, then the source white moved to the target
    // white. The next step goes from XYZ to target RGB.
    const auto toWhite = Types::ColorMatrix::Multiply(
        Types::CreateBradfordAdaptation(source.white, target.white), source.toXyz);
    const auto way = Types::ColorMatrix::Multiply(target.fromXyz, toWhite);
    // Degenerate primaries, such as three on one line, can't be inverted and may leave infinities
    // or NaN. The pixels then stay as they are instead of being spoilt.
    const bool isSound = std::ranges::all_of(way.m, [](float value) { return std::isfinite(value); });
    return isSound ? std::optional(way) : std::nullopt;
}

void Convert(Image& image, const Types::ColorMatrix& way) {
    const std::span pixels(image.GetHalfPixels(), size_t{image.GetWidth()} * image.GetHeight());
    for (HalfPixel& pixel : pixels) {
        const auto [red, green, blue] = way.Transform({pixel.red, pixel.green, pixel.blue});
        // A half ends at 65504, and a larger float would become infinity. Negative values, which
        // colours outside Rec. 709 produce, are kept.
        static constexpr float Largest = HALF_MAX;
        const auto round = [](float value) { return Imath::half(std::clamp(value, -Largest, Largest)); };
        pixel = {round(red), round(green), round(blue), pixel.alpha};
    }
}

Ref<Image> Read(const Types::Uuid& id, Imf::RgbaInputFile& file) {
    const Imath::Box2i window = file.dataWindow();
    // Both window edges are inclusive, hence the 1: from -10 to 9 makes 20 pixels. In 64 bits the
    // difference can't overflow, however far apart the edges in the file are.
    const int64_t width = int64_t{window.max.x} - window.min.x + 1;
    const int64_t height = int64_t{window.max.y} - window.min.y + 1;
    if (width <= 0 || height <= 0 || width > UINT32_MAX || height > UINT32_MAX)
        return nullptr;
    const Ref<Image> image = Image::Create(id, static_cast<uint32_t>(width), static_cast<uint32_t>(height),
                                           Alpha::Opaque, PixelFormat::RgbaHalf);
    if (!image)
        return nullptr;
    // OpenEXR wants the address of the pixel (0, 0), which may lie far outside: no pointer, only a number.
    const int64_t offset = window.min.y * width + window.min.x;
    // With the window starting at (10, 20) and a width of 100, the origin lies 2010 pixels before
    // the image, so that pixel (10, 20) lands on its first one. A negative offset works too,
    // because unsigned arithmetic wraps around and back.
    const uint64_t origin = reinterpret_cast<uintptr_t>(image->GetHalfPixels()) - offset * sizeof(HalfPixel);
    file.setFrameBuffer(reinterpret_cast<Imf::Rgba*>(origin), 1, static_cast<size_t>(width));
    // Throws when the data are damaged or end early; DecodeExr catches that and the partly filled
    // image is dropped.
    file.readPixels(window.min.y, window.max.y);
    if (const std::optional<Types::ColorMatrix> way = FindWayToRec709(file.header()))
        Convert(*image, *way);
    return image;
}

Imf::Header MakeHeader(uint32_t width, uint32_t height, std::optional<float> whiteLuminance) {
    Imf::Header header(static_cast<int>(width), static_cast<int>(height));
    for (const char* channel : {"R", "G", "B"})
        header.channels().insert(channel, Imf::Channel(Imf::HALF));
    // This only labels the pixels with primaries and white point. Nothing here converts them, so
    // the caller must deliver colours in this space.
    Imf::addChromaticities(header,
                           {{0.713f, 0.293f}, {0.165f, 0.83f}, {0.128f, 0.044f}, {0.32168f, 0.33767f}});
    if (whiteLuminance)
        Imf::addWhiteLuminance(header, *whiteLuminance);
    return header;
}

// Describes the interleaved pixels as three planes. Each slice starts one half after the previous
// one and steps by a whole HalfPixel, which skips the other channels and the alpha. The slices
// point into the caller's memory, so the pixels must stay alive until they are written.
Imf::FrameBuffer MakeFrameBuffer(uint32_t width, const PixelBuffer& pixels) {
    Imf::FrameBuffer buffer;
    char* start = reinterpret_cast<char*>(pixels.GetBytes().data());
    for (const char* channel : {"R", "G", "B"}) {
        buffer.insert(channel, Imf::Slice(Imf::HALF, start, sizeof(HalfPixel), sizeof(HalfPixel) * width));
        start += sizeof(Imath::half);
    }
    return buffer;
}

} // namespace

Ref<Image> DecodeExr(const Types::Uuid& id, std::span<const uint8_t> bytes) {
    // Declared first and so destroyed last: the pool outlives the file object that uses it. In the
    // same way the stream must outlive the file that reads from it.
    const ExrThreads threads;
    try {
        MemoryStream stream(bytes);
        Imf::RgbaInputFile file(stream, Imf::globalThreadCount());
        return Read(id, file);
    } catch (const std::exception&) {
        return nullptr;
    }
}

bool EncodeExr(const Types::String& path, uint32_t width, uint32_t height, const PixelBuffer& pixels,
               std::optional<float> whiteLuminance) {
    // The slices carry no length, so a buffer smaller than width and height promise would be read
    // past its end.
    if (pixels.GetBytes().size() != uint64_t{width} * height * sizeof(HalfPixel))
        return false;
    const ExrThreads threads;
    return IO::File::Rewrite(path, [&](IO::File& file) {
        FileStream stream(file);
        try {
            Imf::OutputFile output(stream, MakeHeader(width, height, whiteLuminance),
                                   Imf::globalThreadCount());
            output.setFrameBuffer(MakeFrameBuffer(width, pixels));
            output.writePixels(static_cast<int>(height));
        } catch (const std::exception&) {
            return false;
        }
        // Asked only here, after the try block has destroyed the output: its destructor goes back
        // to fill in the table of offsets, and a failure there shows only in the stream.
        return !stream.IsFailed();
    });
}

} // namespace Core::Imaging
