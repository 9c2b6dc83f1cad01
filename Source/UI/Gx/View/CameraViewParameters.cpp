/*
 * Copies the settings of a camera into plain parameters that a view can be set up with. Numbers
 * that aren't finite are replaced on the way, and the fixed or free aspect ratio becomes one
 * number.
 */
#include "UI/Gx/View/CameraViewParameters.h"

#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Resources/MaterialColor.h"

#include <cmath>

namespace UI::Gx {

using Model::Base::Camera;

namespace {

// Free, like a value that isn't listed, takes the shape of the viewport; the others are width by
// height, so 16 to 9 gives about 1.78.
float GetAspect(const Camera& camera) {
    switch (camera.aspectRatio.Get()) {
    case Camera::AspectRatios::Ratio4To3:
        return 4.0f / 3;
    case Camera::AspectRatios::Ratio16To9:
        return 16.0f / 9;
    case Camera::AspectRatios::Ratio1_85:
        return 1.85f;
    case Camera::AspectRatios::Ratio2_1:
        return 2.1f;
    case Camera::AspectRatios::Ratio21To9:
        return 21.0f / 9;
    default:
        return camera.viewportAspect;
    }
}

} // namespace

CameraViewParameters GetCameraViewParameters(const Camera& camera) {
    const Core::Types::Composite::Matrix4f& place = camera.GetTransformation();
    // Its member initialisers serve as the replacements below, so a new default there changes
    // those, too.
    const CameraViewParameters standard;
    // A damaged value must not blacken the whole picture.
    const auto get = [](const Model::Base::DocumentProperty<float>& property, float otherwise) {
        // Replaces NaN and infinities, but lets finite numbers of any size through: an exposure of
        // NaN becomes 0, a white balance of NaN 6500.
        return std::isfinite(property.Get()) ? property.Get() : otherwise;
    };
    const float ambient = get(camera.ambientLighting, 0);
    // The far distance isn't set here and keeps its default of 2000. Ambient strength is squared,
    // so a setting of 0.5 gives 0.25. The up vector is the y axis of the camera's transformation.
    return {
        .transformation = place,
        .eye = place.GetTranslation(),
        .target = camera.GetFocusPoint(),
        .up = {place.m[4], place.m[5], place.m[6]},
        .fieldOfView = get(camera.verticalFieldOfView, standard.fieldOfView),
        .hasAspect = camera.aspectRatio.Get() != Camera::AspectRatios::Free,
        .aspect = GetAspect(camera),
        .frameColor = camera.aspectFill.Get() == Camera::AspectFills::Black ? 0xFF000000 : 0xEB404040,
        .ambientStrength = ambient * ambient,
        .ambientColor = Model::Base::MaterialColor(camera.ambientColor.Get()).ToAcesCg(),
        .fillStrength = get(camera.effectStrength, standard.fillStrength),
        .automaticExposure = camera.automaticExposure.Get(),
        .exposure = get(camera.exposure, standard.exposure),
        .whiteBalance = get(camera.colorTemperature, standard.whiteBalance),
        .hueClamp = get(camera.effectLevel, standard.hueClamp),
        .bloom = get(camera.bloomAmount, standard.bloom),
    };
}

} // namespace UI::Gx
