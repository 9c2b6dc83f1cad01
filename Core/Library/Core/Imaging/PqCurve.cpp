/*
 * Turns linear half-float light into 16-bit PQ codes through a table with one entry for each bit
 * pattern of a half. The first `EncodePq` builds the table and later calls share it, so the costly
 * powers are computed once and a channel costs one lookup.
 */
#include "Core/Imaging/PqCurve.h"

#include "Core/Imaging/HalfPixel.h"

#include <array>
#include <cmath>
#include <memory>

namespace Core::Imaging {

namespace {

constexpr uint16_t Largest = 65535;

uint16_t Encode(float light) {
    constexpr double PaperWhite = 203;
    constexpr double MostLight = 10000;
    const double part = light * PaperWhite / MostLight;
    // Written as a negation so that NaN, like negative light, becomes 0.
    if (!(part > 0))
        return 0;
    // Reached from a light of about 49.3, which is 10000 / 203; infinity ends here too.
    if (part >= 1)
        return Largest;
    const double power = std::pow(part, 0.1593017578125);
    const double code = std::pow((0.8359375 + 18.8515625 * power) / (1 + 18.6875 * power), 78.84375);
    return static_cast<uint16_t>(std::lround(code * Largest));
}

/// There are only so many half floats.
using Table = std::array<uint16_t, 65536>;

std::unique_ptr<const Table> MakeTable() {
    auto table = std::make_unique<Table>();
    for (uint32_t bits = 0; bits < table->size(); ++bits) {
        Imath::half light;
        light.setBits(static_cast<uint16_t>(bits));
        (*table)[bits] = Encode(light);
    }
    return table;
}

} // namespace

void EncodePq(const PixelBuffer& pixels) {
    static const std::unique_ptr<const Table> table = MakeTable();
    const Table& codes = *table;
    const std::span<uint16_t> channels = pixels.GetPixels<uint16_t>();
    // The bits of each half are the index of its code, so a second run over the same pixels would
    // take codes for light.
    for (size_t i = 0; i + 3 < channels.size(); i += 4) {
        channels[i] = codes[channels[i]];
        channels[i + 1] = codes[channels[i + 1]];
        channels[i + 2] = codes[channels[i + 2]];
        channels[i + 3] = Largest;
    }
}

} // namespace Core::Imaging
