#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Sphere.h"

namespace UI::Gx {

class BodyRenderInstance;

/// A body that stands in the picture.
struct VisibleBody {
    const BodyRenderInstance* instance;
    Core::Types::Composite::Matrix4f matrix;
    Core::Types::Composite::Sphere bounds; ///< in the world
    float depth;                           ///< from 0, near, to 1
};

} // namespace UI::Gx
