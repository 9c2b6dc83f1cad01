#pragma once

#include <Imath/half.h>

namespace Core::Imaging {

/// A pixel in linear light, which may be brighter than white.
struct HalfPixel {
    Imath::half red;
    Imath::half green;
    Imath::half blue;
    Imath::half alpha;
};
static_assert(sizeof(HalfPixel) == 8);

} // namespace Core::Imaging
