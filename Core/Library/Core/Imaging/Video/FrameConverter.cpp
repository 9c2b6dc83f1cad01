/*
 * Turns video frames of four pixel layouts into BGRA. `ConvertToBgra` looks up the size needed and
 * a converter by layout, refuses a frame whose bytes can't hold that much, and calls the converter
 * with a pointer to the top row. The YUV converters let the column functions handle groups of 8
 * pixels where SSE2 is built in, and finish the row with `WritePixel`, which does the same
 * arithmetic.
 */
#include "Core/Imaging/Video/FrameConverter.h"

#include "Core/Imaging/PixelBuffer.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace Core::Imaging::Video {

using Platform::Video::Frame;
using Platform::Video::PixelLayout;

namespace {

struct LayoutTraits {
    FrameConverter convert;
    uint64_t rowSize;
    uint64_t rows;
};

LayoutTraits GetTraits(const Frame& frame) {
    // YUY2 and NV12 share U and V between two columns, so an odd width still stores a whole pair:
    // 5 columns take 12 bytes in YUY2. NV12 adds half the rows, rounded up: 5 rows of Y and 3 of
    // chroma make 8.
    const uint64_t evenWidth = uint64_t{frame.width} + (frame.width & 1);
    switch (frame.layout) {
    case PixelLayout::Bgra:
        return {CopyRgb32, uint64_t{frame.width} * 4, frame.height};
    case PixelLayout::Bgr24:
        return {ConvertRgb24ToBgra, uint64_t{frame.width} * 3, frame.height};
    case PixelLayout::Yuy2:
        return {ConvertYuy2ToBgra, evenWidth * 2, frame.height};
    case PixelLayout::Nv12:
        return {ConvertNv12ToBgra, evenWidth, frame.height + (uint64_t{frame.height} + 1) / 2};
    }
    return {};
}

// BT.601 from video range, in integers of 1/256:
//
//   R = 298 (Y - 16)                 + 409 (V - 128)
//   G = 298 (Y - 16) - 100 (U - 128) - 208 (V - 128)
//   B = 298 (Y - 16) + 516 (U - 128)

void WritePixel(uint8_t* pixel, int y, int u, int v) {
    // The 128 is half of 256, so that the shift rounds. Y 235 without colour gives 298 * 219 + 128
    // = 65390, and >> 8 makes 255; Y 255 gives 278, which needs the clamp.
    const int c = 298 * (y - 16) + 128;
    const int d = u - 128;
    const int e = v - 128;
    pixel[0] = static_cast<uint8_t>(std::clamp((c + 516 * d) >> 8, 0, 255));
    pixel[1] = static_cast<uint8_t>(std::clamp((c - 100 * d - 208 * e) >> 8, 0, 255));
    pixel[2] = static_cast<uint8_t>(std::clamp((c + 409 * e) >> 8, 0, 255));
    pixel[3] = 255;
}

#ifdef __SSE2__

/// Two 16-bit factors, again and again.
__m128i Pairs(int first, int second) {
    // The first factor lands in the low word, where U is. Without the mask the sign bits of -100
    // would overwrite the second factor.
    return _mm_set1_epi32(static_cast<int>(static_cast<uint32_t>(second) << 16 | (first & 0xFFFF)));
}

/// What U and V add to a channel of 8 pixels, rounding included. They come as U V U V ... in 16 bits.
struct ChromaPart {
    ChromaPart(__m128i chroma, int u, int v) {
        const __m128i centred = _mm_sub_epi16(chroma, _mm_set1_epi16(128));
        // The products need 32 bits: 516 * 127 is 65532. Each sum serves two neighbouring pixels,
        // so a b c d is doubled into a a b b and c c d d.
        const __m128i sum = _mm_add_epi32(_mm_madd_epi16(centred, Pairs(u, v)), _mm_set1_epi32(128));
        low = _mm_unpacklo_epi32(sum, sum);
        high = _mm_unpackhi_epi32(sum, sum);
    }

    __m128i low;
    __m128i high;
};

struct Chroma {
    explicit Chroma(__m128i chroma) : blue(chroma, 516, 0), green(chroma, -100, -208), red(chroma, 0, 409) {}

    ChromaPart blue;
    ChromaPart green;
    ChromaPart red;
};

/// Writes 8 pixels; their Y come in 16 bits.
void WritePixels(uint8_t* pixels, __m128i y, const Chroma& chroma) {
    const __m128i centred = _mm_sub_epi16(y, _mm_set1_epi16(16));
    const __m128i zero = _mm_setzero_si128();
    // Paired with zeros, each word becomes a signed 32-bit product with 298, also where Y is below
    // 16.
    const __m128i low = _mm_madd_epi16(_mm_unpacklo_epi16(centred, zero), _mm_set1_epi32(298));
    const __m128i high = _mm_madd_epi16(_mm_unpackhi_epi16(centred, zero), _mm_set1_epi32(298));
    const auto mix = [&](const ChromaPart& part) {
        // The two packs do the clamping: first to signed 16 bits, then to 0 to 255.
        const __m128i words = _mm_packs_epi32(_mm_srai_epi32(_mm_add_epi32(low, part.low), 8),
                                              _mm_srai_epi32(_mm_add_epi32(high, part.high), 8));
        return _mm_packus_epi16(words, words);
    };
    // Bytes are interleaved to B G and R 255, then as words to B G R 255.
    const __m128i blueGreen = _mm_unpacklo_epi8(mix(chroma.blue), mix(chroma.green));
    const __m128i redAlpha = _mm_unpacklo_epi8(mix(chroma.red), _mm_set1_epi8(-1));
    auto* const out = reinterpret_cast<__m128i*>(pixels);
    _mm_storeu_si128(out, _mm_unpacklo_epi16(blueGreen, redAlpha));
    _mm_storeu_si128(out + 1, _mm_unpackhi_epi16(blueGreen, redAlpha));
}

__m128i LoadBytes(const uint8_t* source) {
    return _mm_unpacklo_epi8(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(source)), _mm_setzero_si128());
}

// These convert as many columns as fit in steps of 8, and return how many.

uint32_t ConvertYuy2Columns(uint8_t* destination, const uint8_t* source, uint32_t width) {
    // A width of 21 gives 16 here; the caller does the other 5.
    const uint32_t columns = width & ~7u;
    for (uint32_t x = 0; x < columns; x += 8) {
        const __m128i pairs = _mm_loadu_si128(reinterpret_cast<const __m128i*>(source + x * 2));
        // Memory holds Y U Y V, so the low byte of each word is Y and the high one U or V in turn.
        const __m128i y = _mm_and_si128(pairs, _mm_set1_epi16(0xFF));
        WritePixels(destination + x * 4, y, Chroma(_mm_srli_epi16(pairs, 8)));
    }
    return columns;
}

uint32_t ConvertNv12Columns(uint8_t* const destination[2], const uint8_t* const y[2], const uint8_t* chroma,
                            uint32_t width) {
    const uint32_t columns = width & ~7u;
    for (uint32_t x = 0; x < columns; x += 8) {
        // Two columns share two bytes of chroma, so the offset is x itself. One load serves both
        // rows.
        const Chroma shared(LoadBytes(chroma + x));
        WritePixels(destination[0] + x * 4, LoadBytes(y[0] + x), shared);
        WritePixels(destination[1] + x * 4, LoadBytes(y[1] + x), shared);
    }
    return columns;
}

#else

uint32_t ConvertYuy2Columns(uint8_t*, const uint8_t*, uint32_t) {
    return 0;
}

uint32_t ConvertNv12Columns(uint8_t* const*, const uint8_t* const*, const uint8_t*, uint32_t) {
    return 0;
}

#endif

} // namespace

bool ConvertToBgra(const Frame& frame, std::vector<uint8_t>& pixels) {
    const LayoutTraits traits = GetTraits(frame);
    const uint64_t stride = static_cast<uint64_t>(std::abs(int64_t{frame.stride}));
    const bool isUpright = frame.stride >= 0;
    // The stride is compared before it divides: `rowSize` is above zero for each layout listed, so
    // a stride of 0 ends here. Dividing the size, instead of multiplying stride by rows, can't
    // overflow. An upside-down NV12 frame is refused, as its converter looks for chroma `height`
    // strides after the top row, which would be before the buffer.
    if (frame.width == 0 || frame.height == 0 || !PixelBuffer::IsPossible(frame.width, frame.height) ||
        stride < traits.rowSize || frame.bytes.size() / stride < traits.rows ||
        (!isUpright && frame.layout == PixelLayout::Nv12))
        return false;
    const size_t rowSize = size_t{frame.width} * 4;
    pixels.resize(rowSize * frame.height);
    // With a negative stride the top row is stored last: 3 rows at stride -16 begin at byte 32 and
    // go on to 16 and 0.
    const uint8_t* const top = frame.bytes.data() + (isUpright ? 0 : stride * (frame.height - 1));
    traits.convert(pixels.data(), static_cast<intptr_t>(rowSize), top, frame.stride, frame.width,
                   frame.height);
    return true;
}

void CopyRgb32(uint8_t* destination, intptr_t destinationStride, const uint8_t* source, intptr_t sourceStride,
               uint32_t width, uint32_t height) {
    for (uint32_t y = 0; y < height; y++, destination += destinationStride, source += sourceStride)
        std::memcpy(destination, source, size_t{width} * 4);
}

void ConvertRgb24ToBgra(uint8_t* destination, intptr_t destinationStride, const uint8_t* source,
                        intptr_t sourceStride, uint32_t width, uint32_t height) {
    for (uint32_t y = 0; y < height; y++, destination += destinationStride, source += sourceStride) {
        for (uint32_t x = 0; x < width; x++) {
            std::memcpy(destination + x * 4, source + x * 3, 3);
            destination[x * 4 + 3] = 255;
        }
    }
}

void ConvertYuy2ToBgra(uint8_t* destination, intptr_t destinationStride, const uint8_t* source,
                       intptr_t sourceStride, uint32_t width, uint32_t height) {
    for (uint32_t y = 0; y < height; y++, destination += destinationStride, source += sourceStride) {
        for (uint32_t x = ConvertYuy2Columns(destination, source, width); x < width; x++) {
            // Column 5 belongs to the pair at byte 8, and takes its second Y, `pair[2]`.
            const uint8_t* const pair = source + (x & ~1u) * 2;
            WritePixel(destination + x * 4, pair[(x & 1) * 2], pair[1], pair[3]);
        }
    }
}

void ConvertNv12ToBgra(uint8_t* destination, intptr_t destinationStride, const uint8_t* source,
                       intptr_t sourceStride, uint32_t width, uint32_t height) {
    const uint8_t* chroma = source + sourceStride * static_cast<intptr_t>(height);
    for (uint32_t y = 0; y < height; y += 2, chroma += sourceStride) {
        // An odd last row stands for both.
        const intptr_t next = y + 1 < height ? 1 : 0;
        // Without a second row both entries are the same, so the row is written twice with equal
        // values and nothing past it is touched.
        uint8_t* const rows[] = {destination, destination + next * destinationStride};
        const uint8_t* const luma[] = {source, source + next * sourceStride};
        for (uint32_t x = ConvertNv12Columns(rows, luma, chroma, width); x < width; x++) {
            const uint8_t* const pair = chroma + (x & ~1u);
            WritePixel(rows[0] + x * 4, luma[0][x], pair[0], pair[1]);
            WritePixel(rows[1] + x * 4, luma[1][x], pair[0], pair[1]);
        }
        destination += 2 * destinationStride;
        source += 2 * sourceStride;
    }
}

} // namespace Core::Imaging::Video
