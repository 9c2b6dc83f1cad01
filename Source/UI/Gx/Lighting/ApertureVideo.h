#pragma once

#include "Core/Types/Composite/Vector2f.h"

#include <array>

namespace Model::Base {
class LightBeamRealTimeParameters;
}

namespace UI::Gx {

/// A corner of a video in the picture of a beam, which reaches from -1 to 1.
struct ApertureVideoCorner {
    Core::Types::Composite::Vector2f place;
    std::array<float, 4> texCoord; ///< Shaders divide it by the last number. So lines stay straight.
};
/// As a strip of triangles.
using ApertureVideoCorners = std::array<ApertureVideoCorner, 4>;

/// On the face of a lamp, which is looked at: mirrored.
ApertureVideoCorners PlaceVideoOnPanel(const Model::Base::LightBeamRealTimeParameters& parameters);
/// As a projector throws it, with its keystone. `aspect` is width by height.
ApertureVideoCorners PlaceVideoInBeam(const Model::Base::LightBeamRealTimeParameters& parameters,
                                      float aspect);

} // namespace UI::Gx
