#pragma once

#include "Core/Types/Color.h"

namespace Core::Types {

/// Rounds the components, from 0 to 1, to bytes.
Color PackColor(const Composite::Vector3f& rgb);

constexpr Color MakeOpaque(Color color) {
    return color.value | 0xFF000000;
}

/// Nearer to black; 1 leaves the colour as it is. The alpha stays.
Color Dim(Color color, float intensity);

} // namespace Core::Types
