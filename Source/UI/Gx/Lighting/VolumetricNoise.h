#pragma once

#include <cstdint>
#include <vector>

namespace UI::Gx {

/// Simplex noise: smooth, without a direction, from -1 to 1 with a mean of 0. For coordinates from 0 on.
float SimplexNoise3(float x, float y, float z);

/// The structure of haze: a cube of noise that continues seamlessly in its repetitions, x first, then y, then
/// z. 127.5 is the mean, and the strongest deviation fills the range.
///
/// In the middle of each repetition, where it is the mean of eight samples, the contrast falls to 0.4 of that
/// at the borders. Shaders even that out: with t the place within the repetition on each axis, they divide
/// the deviation from the mean by the root of the product of t² + (1 - t)².
///
/// It takes a second, so the build makes it: the program has it as an asset.
std::vector<uint8_t> GenerateVolumetricNoise();
inline constexpr uint32_t VolumetricNoiseSide = 64;

} // namespace UI::Gx
