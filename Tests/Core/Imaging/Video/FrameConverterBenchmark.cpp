/*
 * Times the conversion of one 1920 x 1080 NV12 frame to BGRA, once by ConvertToBgra and once by
 * sws_scale as a yardstick. Both benchmarks use the same noise and set up their input and the
 * scaler before the loop, so that it measures little but the conversion.
 */
#include "Core/Imaging/Video/FrameConverter.h"

#include "Platform/Video/Ffmpeg.h"

#include <benchmark/benchmark.h>

using namespace Core::Imaging::Video;
using namespace Platform::Video;

namespace {

constexpr int Width = 1920;
constexpr int Height = 1080;

std::vector<uint8_t> MakeNoise() {
    std::vector<uint8_t> bytes(Width * Height * 3 / 2);
    uint32_t noise = 1;
    // The fixed start value gives the same bytes in every run. The top byte is taken because the
    // low bits of such a generator repeat after a few steps.
    for (uint8_t& byte : bytes)
        byte = static_cast<uint8_t>((noise = noise * 1664525 + 1013904223) >> 24);
    return bytes;
}

void ConvertNv12(benchmark::State& state) {
    const std::vector<uint8_t> bytes = MakeNoise();
    std::vector<uint8_t> pixels;
    for (auto _ : state)
        ConvertToBgra({PixelLayout::Nv12, Width, Height, Width, bytes}, pixels);
}

/// What the video library takes for the same frame.
void ConvertNv12WithLibrary(benchmark::State& state) {
    const std::vector<uint8_t> bytes = MakeNoise();
    std::vector<uint8_t> pixels(Width * Height * 4 + 64);
    const FfmpegPointer<SwsContext> scaler(sws_getContext(Width, Height, AV_PIX_FMT_NV12, Width, Height,
                                                          AV_PIX_FMT_BGRA, SWS_FAST_BILINEAR, nullptr,
                                                          nullptr, nullptr));
    // The chroma follows the luma without a gap, at byte 1920 * 1080 = 2073600.
    const uint8_t* const planes[] = {bytes.data(), bytes.data() + Width * Height};
    const int strides[] = {Width, Width};
    uint8_t* const out[] = {pixels.data()};
    const int outStrides[] = {Width * 4};
    for (auto _ : state)
        sws_scale(scaler.get(), planes, strides, 0, Height, out, outStrides);
}

} // namespace

BENCHMARK(ConvertNv12)->Unit(benchmark::kMicrosecond);
BENCHMARK(ConvertNv12WithLibrary)->Unit(benchmark::kMicrosecond);
