#pragma once

#include "Core/Types/Composite/Matrix4f.h"

namespace UI::Gx {

/// Pixels, counted from the upper left corner, become places from -1 to 1 in a picture of this size.
constexpr Core::Types::Composite::Matrix4f CreatePixelProjection(float width, float height) {
    return {{2 / width, 0, 0, 0, 0, -2 / height, 0, 0, 0, 0, 1, 0, -1, 1, 0, 1}};
}

} // namespace UI::Gx
