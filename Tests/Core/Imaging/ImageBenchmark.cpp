/*
 * Times PNG reading, PQ encoding and shrinking on a picture of 3840 by 2160 pixels. The picture
 * and its PNG are built once, on first use, before a timed loop begins, and are then shared by the
 * benchmarks that need them. Two baselines give the timings a scale: a plain copy of the same
 * number of bytes for the PQ encoder, and bare libpng row reading for the full PNG loader.
 */
#include "Core/Imaging/Image.h"

#include "Core/Imaging/Png.h"
#include "Core/Imaging/PqCurve.h"
#include "Core/Imaging/Resample.h"

#include <benchmark/benchmark.h>

#include <cstring>

#include <png.h>

using namespace Core;
using namespace Core::Imaging;
using Types::Ref;

namespace {

constexpr uint32_t Width = 3840;
constexpr uint32_t Height = 2160;

/// Smooth, with the noise of a photograph.
const Ref<Image>& GetPicture() {
    static const Ref<Image> picture = [] {
        const Ref<Image> image =
            Image::Create(Types::Uuid(), Width, Height, Alpha::Opaque, PixelFormat::Bgra8);
        uint32_t noise = 1;
        for (uint32_t i = 0; i < Width * Height; ++i) {
            noise = noise * 1664525 + 1013904223;
            const uint32_t x = i % Width / 16;
            const uint32_t y = i / Width / 16;
            // The top two bits of the generator add 0 to 3 to blue. At most x is 239 and y is 134,
            // so blue reaches 186 + 3 = 189 and doesn't spill into green.
            image->GetPixels()[i] = 0xFF000000 | x << 16 | y << 8 | ((x + y) / 2 + (noise >> 30));
        }
        return image;
    }();
    return picture;
}

const ImageData::Bytes& GetPng() {
    static const ImageData::Bytes bytes = [] {
        ImageData::Bytes png;
        EncodePng(*GetPicture(), Alpha::Opaque, png);
        return png;
    }();
    return bytes;
}

/// Of a picture with a high range; the argument says whether it is only copied.
void CodePq(benchmark::State& state) {
    const PixelBuffer picture(Width, Height, 8);
    const PixelBuffer copy(Width, Height, 8);
    const std::span<uint16_t> channels = picture.GetPixels<uint16_t>();
    for (auto _ : state) {
        if (state.range(0)) {
            std::memcpy(copy.GetBytes().data(), picture.GetBytes().data(), picture.GetBytes().size());
            benchmark::DoNotOptimize(copy.GetBytes().data());
            continue;
        }
        state.PauseTiming();
        // Each encoding gets the same input, refilled while the clock is stopped. The values are
        // the bits of half floats: 0x5400 is 64, so the remainder stays below it.
        for (size_t i = 0; i < channels.size(); ++i)
            channels[i] = static_cast<uint16_t>(i * 7 % 0x5400); // up to 64
        state.ResumeTiming();
        EncodePq(picture);
    }
}

void ReadPng(benchmark::State& state) {
    const ImageData::Bytes& file = GetPng();
    for (auto _ : state)
        benchmark::DoNotOptimize(Image::LoadFromMemory(file, Alpha::Opaque));
}

/// What the library needs for the rows as the file has them: the least that reading can take.
void ReadRowsAlone(benchmark::State& state) {
    const ImageData::Bytes& file = GetPng();
    // Without transformations libpng hands out rows as stored, so three bytes per pixel fit only a
    // file of 8-bit colours without alpha.
    std::vector<uint8_t> row(Width * 3);
    for (auto _ : state) {
        std::span<const uint8_t> rest = file;
        png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop info = png_create_info_struct(png);
        // libpng calls this whenever it needs more bytes. It shortens `rest` in place, so `rest`
        // has to outlive the reader.
        png_set_read_fn(png, &rest, [](png_structp reader, png_bytep destination, size_t size) {
            auto& bytes = *static_cast<std::span<const uint8_t>*>(png_get_io_ptr(reader));
            std::memcpy(destination, bytes.data(), size);
            bytes = bytes.subspan(size);
        });
        png_read_info(png, info);
        for (uint32_t y = 0; y < Height; ++y)
            png_read_row(png, row.data(), nullptr);
        png_destroy_read_struct(&png, &info, nullptr);
    }
}

void ShrinkToAQuarter(benchmark::State& state) {
    const uint32_t* const pixels = GetPicture()->GetPixels().data();
    std::vector<uint32_t> small(Width / 4 * (Height / 4));
    for (auto _ : state)
        ResampleBgra(pixels, Width, Height, small.data(), Width / 4, Height / 4);
}

BENCHMARK(ReadRowsAlone)->Unit(benchmark::kMillisecond);
BENCHMARK(CodePq)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadPng)->Unit(benchmark::kMillisecond);
BENCHMARK(ShrinkToAQuarter)->Unit(benchmark::kMillisecond);

} // namespace
