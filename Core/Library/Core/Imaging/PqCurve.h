#pragma once

#include "Core/Imaging/PixelBuffer.h"

namespace Core::Imaging {

/// Codes `HalfPixel`s for displays with a high range, in place, as `EncodePng16` and `ImageAVIF` want them:
/// four 16-bit numbers on the PQ curve, which goes up to 10,000 cd/m². A light of 1 is the white of paper,
/// 203 cd/m². Alpha becomes opaque.
void EncodePq(const PixelBuffer& pixels);

} // namespace Core::Imaging
