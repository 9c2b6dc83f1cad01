/*
 * Places a camera at the distance from which the chosen objects fit into its view. Their extent is
 * measured along the camera's own axes, its width and height give the distance by way of the field
 * of view, and its centre, taken back to the world, becomes the focus.
 */
#include "Model/Operations/Placement/FrameExtentOperation.h"

#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Placement/GetExtentOperation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Model::Operations {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// In the frame of the camera.
Extent Measure(Base::Project& project, Base::FilterMode filterMode, Base::Object::BoundsRequest request,
               uint32_t flags, Matrix4f place) {
    // The extent returned here isn't valid, so `Run` leaves the camera alone.
    if (!place.Invert())
        return {};
    // With the inverse of the camera's place, x and y of the extent run along the width and height
    // of the view.
    request.matrix = place;
    const Base::DocumentReadLock lock(&project);
    GetExtentOperation operation(request, flags, filterMode);
    operation.VisitProject(project);
    return operation.GetExtent();
}

} // namespace

void FrameExtentOperation::Run(Base::Project& project, Base::Camera& camera, Base::FilterMode filterMode,
                               const Base::Object::BoundsRequest& request, uint32_t flags, float aspect,
                               float margin) {
    constexpr float LargestSquare = 1e10f; ///< What is larger lies somewhere by mistake.
    const Matrix4f place = camera.GetTransformation();
    const Extent extent = Measure(project, filterMode, request, flags, place);
    const Vector3f size = extent.maximum - extent.minimum;
    // The negated comparison also holds for sizes that aren't numbers. The limit is a diagonal of
    // 100000.
    if (!extent.valid || !(size.Dot(size) <= LargestSquare))
        return;
    // Halves the angle and turns degrees into radians at once: 60 degrees become pi / 6.
    const float halfAngle = camera.verticalFieldOfView.Get() * std::numbers::pi_v<float> / 360;
    // The width is converted to the height that the view needs for it: 4 by 1 at an aspect of 2
    // needs max(2, 1) = 2. At 60 degrees and a margin of 1, the distance is then 2 / (2 * 0.577),
    // about 1.73.
    const float height = std::max(size.x / aspect, size.y);
    const float distance = std::clamp(height / (2 * std::tan(halfAngle)) * margin, 0.1f, 2000.0f);
    camera.SetFocus(place.WithoutTranslation(),
                    place.TransformPoint((extent.minimum + extent.maximum) * 0.5f), distance);
}

} // namespace Model::Operations
