/*
 * Makes a repeating cube of haze noise as bytes. GenerateVolumetricNoise fills a float volume
 * slice by slice, then scales it by its strongest value. Each texel comes from GetSeamlessNoise,
 * which blends up to eight samples of FractalNoise3 so that opposite sides meet; that in turn sums
 * SimplexNoise3 at four scales. Nothing here is random or kept between calls, so the result is the
 * same each time.
 */
#include "UI/Gx/Lighting/VolumetricNoise.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

namespace UI::Gx {

namespace {

/// The order in which Ken Perlin shuffled the numbers from 0 to 255.
constexpr std::array<uint8_t, 256> Permutation{
    151, 160, 137, 91,  90,  15,  131, 13,  201, 95,  96,  53,  194, 233, 7,   225, 140, 36,  103, 30,
    69,  142, 8,   99,  37,  240, 21,  10,  23,  190, 6,   148, 247, 120, 234, 75,  0,   26,  197, 62,
    94,  252, 219, 203, 117, 35,  11,  32,  57,  177, 33,  88,  237, 149, 56,  87,  174, 20,  125, 136,
    171, 168, 68,  175, 74,  165, 71,  134, 139, 48,  27,  166, 77,  146, 158, 231, 83,  111, 229, 122,
    60,  211, 133, 230, 220, 105, 92,  41,  55,  46,  245, 40,  244, 102, 143, 54,  65,  25,  63,  161,
    1,   216, 80,  73,  209, 76,  132, 187, 208, 89,  18,  169, 200, 196, 135, 130, 116, 188, 159, 86,
    164, 100, 109, 198, 173, 186, 3,   64,  52,  217, 226, 250, 124, 123, 5,   202, 38,  147, 118, 126,
    255, 82,  85,  212, 207, 206, 59,  227, 47,  16,  58,  17,  182, 189, 28,  42,  223, 183, 170, 213,
    119, 248, 152, 2,   44,  154, 163, 70,  221, 153, 101, 155, 167, 43,  172, 9,   129, 22,  39,  253,
    19,  98,  108, 110, 79,  113, 224, 232, 178, 185, 112, 104, 218, 246, 97,  228, 251, 34,  242, 193,
    238, 210, 144, 12,  191, 179, 162, 241, 81,  51,  145, 235, 249, 14,  239, 107, 49,  192, 214, 31,
    181, 199, 106, 157, 184, 84,  204, 176, 115, 121, 50,  45,  127, 4,   150, 254, 138, 236, 205, 93,
    222, 114, 67,  29,  24,  72,  243, 141, 128, 195, 78,  66,  215, 61,  156, 180};

struct Offset {
    int x = 0;
    int y = 0;
    int z = 0;
};

constexpr std::array<Offset, 12> Gradients{{{1, 1, 0},
                                            {-1, 1, 0},
                                            {1, -1, 0},
                                            {-1, -1, 0},
                                            {1, 0, 1},
                                            {-1, 0, 1},
                                            {1, 0, -1},
                                            {-1, 0, -1},
                                            {0, 1, 1},
                                            {0, -1, 1},
                                            {0, 1, -1},
                                            {0, -1, -1}}};

// Skewing turns simplices into halves of cubes' diagonals cut along whole-number cells, and
// unskewing undoes it: the cell corner (1, 1, 1) has the sum 3, loses 3 / 6 on each axis and lies
// at (0.5, 0.5, 0.5).
constexpr float Skew = 1.0F / 3;
constexpr float Unskew = 1.0F / 6;

/// The corners of the simplex between the first and the last one of its cell, by the order of the distances
/// from the cell's origin.
std::array<Offset, 2> FindCorners(float x, float y, float z) {
    // Goes from (0, 0, 0) to (1, 1, 1) one axis at a time, the largest coordinate first. For (0.3,
    // 0.2, 0.1) that is x, then y, which gives (1, 0, 0) and (1, 1, 0).
    if (x >= y)
        return y >= z   ? std::array<Offset, 2>{{{1, 0, 0}, {1, 1, 0}}}
               : x >= z ? std::array<Offset, 2>{{{1, 0, 0}, {1, 0, 1}}}
                        : std::array<Offset, 2>{{{0, 0, 1}, {1, 0, 1}}};
    return y < z   ? std::array<Offset, 2>{{{0, 0, 1}, {0, 1, 1}}}
           : x < z ? std::array<Offset, 2>{{{0, 1, 0}, {0, 1, 1}}}
                   : std::array<Offset, 2>{{{0, 1, 0}, {1, 1, 0}}};
}

const Offset& GetGradient(int x, int y, int z) {
    // The mask keeps each index within the table, so the gradients repeat every 256 cells along
    // each axis.
    const auto permute = [](int index) { return Permutation[static_cast<size_t>(index & 255)]; };
    return Gradients[permute(x + permute(y + permute(z))) % Gradients.size()];
}

} // namespace

float SimplexNoise3(float x, float y, float z) {
    const float skew = (x + y + z) * Skew;
    // The cast cuts towards 0, which is the cell below only for coordinates from 0 on: -0.5 would
    // land in cell 0 instead of -1.
    const Offset cell{static_cast<int>(x + skew), static_cast<int>(y + skew), static_cast<int>(z + skew)};
    const float unskew = static_cast<float>(cell.x + cell.y + cell.z) * Unskew;
    // The place relative to the cell's origin, which is unskewed for this. For (1, 0, 0) the cell
    // is (1, 0, 0) and unskew is 1/6, so all three distances are 1/6.
    const float x0 = x - (static_cast<float>(cell.x) - unskew);
    const float y0 = y - (static_cast<float>(cell.y) - unskew);
    const float z0 = z - (static_cast<float>(cell.z) - unskew);
    const auto [second, third] = FindCorners(x0, y0, z0);

    float sum = 0;
    float corner = 0;
    for (const Offset& offset : {Offset{}, second, third, Offset{1, 1, 1}}) {
        // Each step along the skewed grid also shifts the corner back by 1/6 on every axis. For
        // the last corner, three steps on, this is x0 - 1 + 0.5.
        const float dx = x0 - static_cast<float>(offset.x) + corner * Unskew;
        const float dy = y0 - static_cast<float>(offset.y) + corner * Unskew;
        const float dz = z0 - static_cast<float>(offset.z) + corner * Unskew;
        // Has to come before the continue below, or the corners after a skipped one would be
        // misplaced.
        ++corner;
        // A corner counts only within a distance of about 0.77, the root of 0.6. Beyond that the
        // fourth power would make the negative rest positive again, so it has to be skipped.
        const float rest = 0.6F - dx * dx - dy * dy - dz * dz;
        if (rest < 0)
            continue;
        const Offset& gradient = GetGradient(cell.x + offset.x, cell.y + offset.y, cell.z + offset.z);
        const float slope = static_cast<float>(gradient.x) * dx + static_cast<float>(gradient.y) * dy +
                            static_cast<float>(gradient.z) * dz;
        sum += rest * rest * rest * rest * slope;
    }
    return 32 * sum;
}

namespace {

constexpr uint32_t Side = VolumetricNoiseSide;

/// Four octaves, each twice as fine and half as strong.
float FractalNoise3(float x, float y, float z) {
    float sum = 0;
    for (float scale = 1; scale <= 8; scale *= 2)
        sum += SimplexNoise3(x * scale, y * scale, z * scale) / scale;
    return sum;
}

/// Fades each sample into the one a whole cube away, on every axis.
float GetSeamlessNoise(float x, float y, float z) {
    float sum = 0;
    for (int corner = 0; corner < 8; ++corner) {
        const auto nextX = static_cast<float>(corner & 1);
        const auto nextY = static_cast<float>(corner >> 1 & 1);
        const auto nextZ = static_cast<float>(corner >> 2);
        // The sample at x weighs x, and the one at x + 1 weighs 1 - x. At x = 0 only the noise at
        // 1 counts, and towards x = 1 the noise near 1 takes over again, so the borders meet. The
        // eight weights add up to 1.
        const float weight = std::abs(nextX - x) * std::abs(nextY - y) * std::abs(nextZ - z);
        if (weight > 0)
            sum += weight * FractalNoise3(x + nextX, y + nextY, z + nextZ);
    }
    return sum;
}

void GenerateNoiseSlice(std::span<float> slice, uint32_t z) {
    // Goes from 0 to 63/64. A place of 1 would repeat the first texel of the next cube.
    const auto getPlace = [](uint32_t index) { return static_cast<float>(index) / Side; };
    for (uint32_t y = 0; y < Side; ++y)
        for (uint32_t x = 0; x < Side; ++x)
            slice[y * Side + x] = GetSeamlessNoise(getPlace(z), getPlace(y), getPlace(x));
}

} // namespace

std::vector<uint8_t> GenerateVolumetricNoise() {
    constexpr uint32_t sliceSize = Side * Side;
    std::vector<float> volume(sliceSize * Side);
    for (uint32_t z = 0; z < Side; ++z)
        GenerateNoiseSlice(std::span(volume).subspan(z * sliceSize, sliceSize), z);
    // Taken over the whole volume: a maximum for each slice would give neighbouring slices
    // different contrast.
    float strongest = 0;
    for (const float value : volume)
        strongest = std::max(strongest, std::abs(value));
    std::vector<uint8_t> texels(volume.size());
    std::ranges::transform(volume, texels.begin(), [strongest](float value) {
        // Maps -1 to 0 and 1 to 255. The cast drops the fraction, so a value of 0 becomes 127.
        return static_cast<uint8_t>((value / strongest + 1) * 127.5F);
    });
    return texels;
}

} // namespace UI::Gx
