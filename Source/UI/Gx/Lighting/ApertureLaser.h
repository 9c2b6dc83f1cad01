#pragma once

#include "UI/Gx/Device/Commands.h"

namespace Communication::Base {
class LaserImage;
}

namespace UI::Gx {

/// A point of a laser's figure in the picture of its beam, which reaches from -1 to 1.
struct ApertureLaserVertex {
    float x, y;
    std::array<float, 4> color; ///< linear, with how much of it there is
};

/// The figure as triangles, with lines as wide as said; null when it is dark. Points beyond 2 MiB are left
/// out.
Ref<VertexData> DrawLaserFigure(const Communication::Base::LaserImage& frame, float width,
                                uint32_t pictureSize);

} // namespace UI::Gx
