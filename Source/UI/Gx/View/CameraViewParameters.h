#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {
class Camera;
}

namespace UI::Gx {

/// What a camera says of the picture. Colours are linear, in ACEScg.
struct CameraViewParameters {
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    // Place

    Matrix4f transformation{};
    Vector3f eye{};
    Vector3f target{}; ///< the focus point
    Vector3f up{0, 1, 0};
    float farDistance = 2000;
    float fieldOfView = 45; ///< vertical, in degrees

    // The part of the view that the camera covers

    bool hasAspect = false;          ///< else it covers all
    float aspect = 1;                ///< width to height
    Core::Types::Color frameColor{}; ///< of the rest

    // Light

    float ambientStrength = 0;
    Vector3f ambientColor{};
    float fillStrength = 1;

    // Development

    bool automaticExposure = true;
    float exposure = 0;        ///< in EV
    float whiteBalance = 6500; ///< in kelvin
    float hueClamp = 0.25f;
    float bloom = 0.1f;
};

/// With the camera where it is in the current scene.
CameraViewParameters GetCameraViewParameters(const Model::Base::Camera& camera);

} // namespace UI::Gx
