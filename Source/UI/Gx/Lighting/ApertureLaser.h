#pragma once

#include "Core/Types/Composite/Vector2f.h"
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

/// How far the beam goes in a frame, lit or not, in widths of its picture. All light of the frame is shared
/// by this way. `scale` is how large the figure is in the picture. The caller holds the lock of the frame.
float GetDrawnLength(const Communication::Base::LaserImage& frame,
                     const Core::Types::Composite::Vector2f& scale);

/// The figure as a strip of triangles; null when it is dark. Its lines are as wide as said, however large it
/// is. Points that one draw doesn't hold are left out.
Ref<VertexData> DrawLaserFigure(const Communication::Base::LaserImage& frame,
                                const Core::Types::Composite::Vector2f& scale, float width,
                                uint32_t pictureSize);

} // namespace UI::Gx
