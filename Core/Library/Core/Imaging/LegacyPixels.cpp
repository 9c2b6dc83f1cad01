/*
 * Unpacks two packed layouts into 32-bit colours, in a span whose length says how many pixels are
 * wanted. `DecodeLegacyCompressed` chooses the decoder by number. The palette decoder checks the
 * whole length before it writes a pixel; the run decoder writes until either side is used up, so
 * it has no failure to report.
 */
#include "Core/Imaging/LegacyPixels.h"

#include "Core/Types/Color.h"

#include <algorithm>
#include <bit>

namespace Core::Imaging {

namespace {

uint32_t ReadColor(const uint8_t* bytes) {
    return Types::Color::FromBytes(bytes[0], bytes[1], bytes[2]).value;
}

/// The indexes have more bits than the palette needs: 2 for two colours, 9 for 256. The highest bit comes
/// first.
bool DecodePalette(std::span<const uint8_t> bytes, std::span<uint32_t> pixels) {
    if (bytes.empty())
        return false;
    const uint32_t count = bytes[0] ? bytes[0] : 256;
    const uint32_t bits = std::bit_width(count);
    const uint64_t indexOffset = 1 + 4 * count;
    if (bytes.size() < indexOffset + (bits * uint64_t{pixels.size()} + 7) / 8)
        return false;

    const uint8_t* next = bytes.data() + indexOffset;
    uint32_t window = 0;
    uint32_t available = 0;
    for (uint32_t& pixel : pixels) {
        // With 9 bits, the first index takes two bytes and leaves 7 bits over, so the next needs
        // just one byte more. Used bits stay above the rest until the mask drops them.
        for (; available < bits; available += 8)
            window = window << 8 | *next++;
        available -= bits;
        // An index can exceed the palette: two colours have 2-bit indexes, and a 3 wraps to 1.
        const uint32_t index = (window >> available & ((1u << bits) - 1)) % count;
        pixel = ReadColor(&bytes[1 + 4 * index]);
    }
    return true;
}

void DecodeRuns(std::span<const uint8_t> bytes, std::span<uint32_t> pixels) {
    uint32_t color = 0xFF000000;
    while (!pixels.empty() && bytes.size() >= 2) {
        size_t count = 0;
        if (bytes[0] == 0) {
            count = std::min<size_t>(bytes[1], pixels.size());
            bytes = bytes.subspan(2);
        }
        // Either both bytes were 0 and are skipped by now, or the first is above 0 and is itself
        // the red.
        if (count == 0) {
            if (bytes.size() < 3)
                return;
            color = ReadColor(bytes.data());
            bytes = bytes.subspan(3);
            count = 1;
        }
        std::fill_n(pixels.begin(), count, color);
        pixels = pixels.subspan(count);
    }
}

} // namespace

bool DecodeLegacyCompressed(uint32_t method, std::span<const uint8_t> bytes, std::span<uint32_t> pixels) {
    if (method == 1)
        return DecodePalette(bytes, pixels);
    if (method != 100)
        return false;
    DecodeRuns(bytes, pixels);
    return true;
}

} // namespace Core::Imaging
