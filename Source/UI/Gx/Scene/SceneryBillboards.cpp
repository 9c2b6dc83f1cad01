/*
 * Draws what stands for scenery objects in a view: icons, and lines for the space they take up,
 * mostly while they are selected. A call handles one object and hands the result to the canvas,
 * which also tells whether the object is selected and where it lies. Lines are given in the
 * object's own space, because the drawing state carries its frame as the transform. Planes first
 * find the side that the view sees, then lift their grid off the surface towards it.
 */
#include "UI/Gx/Scene/SceneryBillboards.h"

#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Angles.h"
#include "Core/Types/PackedColor.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Smoke.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Scene/BillboardCanvas.h"
#include "UI/Gx/View/CameraViewParameters.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Support::DrawingState;

namespace {

// A selected object keeps its icon even in views that hide the widgets.
bool HasIcon(const BillboardCanvas& canvas) {
    return canvas.view.widgets || canvas.IsSelected();
}

void DrawOwnIcon(const BillboardCanvas& canvas, const Model::Base::Object& object,
                 const RenderImages::Image& image) {
    if (HasIcon(canvas))
        canvas.DrawIcon(image.Get(), canvas.GetFrame(object).GetTranslation());
}

/// In the space of the object.
DrawingState GetObjectState(const BillboardCanvas& canvas, const Model::Base::Object& object) {
    DrawingState state = canvas.GetWorldState(canvas.GetMarkingColor());
    state.transform = canvas.GetFrame(object);
    return state;
}

} // namespace

void DrawCamera(BillboardCanvas& canvas, Model::Base::Camera& camera) {
    // The view through this camera would have the icon and the tip of the pyramid right at its
    // eye.
    if (canvas.view.camera == &camera)
        return;
    if (canvas.IsSelected()) {
        // The pyramid ends at the focal distance, along -z. With a distance of 5, a field of view
        // of 90 degrees and an aspect of 1.5, the half angle is 45 degrees, y is 5 and x is 7.5.
        const float distance = camera.focalDistance;
        const float halfAngle = camera.verticalFieldOfView.Get() * Core::Types::Composite::StoredDegree / 2;
        const float y = distance * std::tan(halfAngle);
        const float x = y * GetCameraViewParameters(camera).aspect;
        const Vector3f corners[] = {
            {-x, -y, -distance}, {x, -y, -distance}, {x, y, -distance}, {-x, y, -distance}};
        const DrawingState state = GetObjectState(canvas, camera);
        // Each pass adds an edge from the eye and one side of the far rectangle. The remainder
        // leads from the last corner back to the first.
        for (int i = 0; i < 4; ++i) {
            canvas.world.AddLine(state, {}, corners[i]);
            canvas.world.AddLine(state, corners[i], corners[(i + 1) % 4]);
        }
    }
    DrawOwnIcon(canvas, camera, canvas.resources.images.cameraWidget);
}

void DrawEnvironmentImage(BillboardCanvas& canvas, Model::Base::EnvironmentImage& image) {
    DrawOwnIcon(canvas, image, canvas.resources.images.environmentImageWidget);
}

void DrawReportItem(BillboardCanvas& canvas, Model::Base::ReportItem& item) {
    // Being hidden in a group wins over selection: there is no icon then in either case.
    if (!canvas.IsHiddenInGroup(item))
        DrawOwnIcon(canvas, item, canvas.resources.images.reportItemWidget);
}

// Planes. They lie flat in their own space, and face upwards.

namespace {

/// 1 when the view shows the upper side of the plane, else -1.
float GetSeenSide(const BillboardCanvas& canvas, const Matrix4f& frame) {
    const ViewState& view = canvas.view;
    const bool isPerspective = view.direction == Model::Base::ViewDirection::Perspective;
    // In perspective the side depends on where the eye is, otherwise only on the direction of the
    // view. Looking straight down on a level plane gives (0, 1, 0), so the upper side is seen.
    // Edge-on counts as the upper side too.
    const Vector3f toEye = isPerspective ? view.eye - frame.GetTranslation() : view.forward * -1;
    return toEye.Dot(frame.GetAxis(1)) < 0 ? -1.0f : 1.0f;
}

/// Stands on the plane, on one of its sides.
void DrawPlaneIcon(const BillboardCanvas& canvas, const Matrix4f& frame, const RenderImages::Image& image,
                   float side) {
    const std::optional<float> pixelsPerMetre = canvas.GetPixelsPerMetre(frame.GetTranslation());
    if (!image || !pixelsPerMetre)
        return;
    // Lifts the middle of the icon by half its height, so that its foot touches the plane. An
    // image 64 pixels high gives 16 pixels at a line scale of 1, which is 0.16 metres at 100
    // pixels per metre. The lower limit of 0.1 keeps the icon from flying off when the scale is
    // tiny.
    const float halfHeight = static_cast<float>(image->GetHeight() / 4) * canvas.view.lineScale;
    canvas.DrawIcon(image.Get(),
                    frame.TransformPoint({0, side * halfHeight / std::max(*pixelsPerMetre, 0.1f), 0}));
}

/// How many lines fit on each side of the middle one, without the edge.
int CountLines(float size, float spacing) {
    constexpr float MostLines = 1000;
    // A size of 10 with a spacing of 2 gives 5, so 2 lines on each side, at 2 and 4. A size of 8
    // gives 4 and only one line, as the next would fall on the edge. A spacing of zero leads to
    // infinity or to no number; both fail the test below, which must come before the conversion to
    // int. Nets that are too dense are left out altogether.
    const float count = std::floor(size / spacing);
    return count > 0 && count <= MostLines ? (static_cast<int>(count) - 1) / 2 : 0;
}

/// A net around the middle, and in strong lines its cross and its edges.
void DrawPlaneGrid(BillboardCanvas& canvas, const DrawingState& strong, float width, float depth,
                   float spacingX, float spacingZ) {
    constexpr float Darker = 0.6f;
    DrawingState weak = strong;
    weak.color = Dim(MakeOpaque(strong.color), Darker);
    const float x = width / 2;
    const float z = depth / 2;
    const auto addAcross = [&](const DrawingState& state, float at) {
        canvas.world.AddLine(state, {at, 0, -z}, {at, 0, z});
    };
    const auto addAlong = [&](const DrawingState& state, float at) {
        canvas.world.AddLine(state, {-x, 0, at}, {x, 0, at});
    };
    for (int i = CountLines(width, spacingX); i > 0; --i)
        for (const float side : {-1.0f, 1.0f})
            addAcross(weak, side * static_cast<float>(i) * spacingX);
    for (int i = CountLines(depth, spacingZ); i > 0; --i)
        for (const float side : {-1.0f, 1.0f})
            addAlong(weak, side * static_cast<float>(i) * spacingZ);
    // The outer values are the edges, zero is the cross. These lines don't depend on the spacing,
    // so the outline remains when there is no net.
    for (const float side : {-1.0f, 0.0f, 1.0f}) {
        addAcross(strong, side * x);
        addAlong(strong, side * z);
    }
}

/// Just over the plane, so that its body doesn't hide the lines.
DrawingState GetPlaneState(const BillboardCanvas& canvas, const Matrix4f& frame, float side) {
    DrawingState state = canvas.GetWorldState(canvas.GetMarkingColor());
    state.transform = frame;
    // Multiplied in front, the shift happens in the plane's own space, before the frame turns it.
    // It therefore follows the normal of a tilted plane too, by 5 millimetres.
    state.transform.PreMultiply(Matrix4f::CreateTranslation(0, side * 0.005f, 0));
    return state;
}

} // namespace

void DrawFocusPlane(BillboardCanvas& canvas, Model::Base::FocusPlane& plane) {
    const Matrix4f frame = canvas.GetFrame(plane);
    const float side = GetSeenSide(canvas, frame);
    // A view that displays grids shows both grid and icon without a selection. In other views,
    // widgets alone bring only the icon.
    const bool isShown = canvas.view.focusPlanes == FocusPlaneDisplay::Grid;
    if (isShown || canvas.IsSelected())
        DrawPlaneGrid(canvas, GetPlaneState(canvas, frame, side), plane.width.Get(), plane.height.Get(),
                      plane.gridWidth.Get(), plane.gridHeight.Get());
    if (isShown || HasIcon(canvas))
        DrawPlaneIcon(canvas, frame, canvas.resources.images.focusPlaneWidget, side);
}

void DrawReflectionPlane(BillboardCanvas& canvas, Model::Base::ReflectionPlane& plane) {
    const Matrix4f frame = canvas.GetFrame(plane);
    if (canvas.IsSelected()) {
        constexpr float Spacing = 4;
        const DrawingState state = GetPlaneState(canvas, frame, GetSeenSide(canvas, frame));
        DrawPlaneGrid(canvas, state, plane.width.Get(), plane.depth.Get(), Spacing, Spacing);
        // A short tick outwards at the -x edge. The grid looks the same from opposite ends, and
        // this tells them apart.
        const float edge = -plane.width.Get() / 2;
        canvas.world.AddLine(state, {edge, 0, 0}, {edge - 0.2f, 0, 0});
    }
    if (HasIcon(canvas)) // It mirrors on its upper side only.
        DrawPlaneIcon(canvas, frame, canvas.resources.images.reflectionPlaneWidget, 1);
}

// Space

void DrawGroup(BillboardCanvas& canvas, Model::Base::Group& group) {
    // The owner is read without a test, so a group must have one when it is drawn. Only the direct
    // owner counts here: inside a selected group, the cross of that group is enough.
    const Model::Base::DocumentNode& owner = *group.GetOwner();
    const bool isPartOfSelected = owner.GetTypeValue() == Model::Base::TypeValue::Group &&
                                  static_cast<const Model::Base::Group&>(owner).selected.Get();
    const auto isSelected = [](const Model::Base::Object& member) { return member.selected.Get(); };
    if (canvas.view.style == RenderStyle::Live || !canvas.view.selection || isPartOfSelected ||
        !(canvas.IsSelected() || group.members.FindIf(isSelected)))
        return;
    if (canvas.view.picksOnlySeen) // Who double-clicks a selected group means what is in it.
        return;
    const DrawingState state = GetObjectState(canvas, group);
    // Three lines of one metre, crossing at the origin of the group.
    for (const Vector3f& axis : {Vector3f{0.5f, 0, 0}, Vector3f{0, 0.5f, 0}, Vector3f{0, 0, 0.5f}})
        canvas.world.AddLine(state, axis * -1, axis);
}

namespace {

/// Of the cells that are drawn along the sides of a box.
std::array<int, 3> GetDivisions(const std::array<float, 3>& sizes) {
    constexpr float CellSize = 4;
    constexpr int Most = 100;
    // One side above 400 metres makes the cells ten times as long for all three, so that they stay
    // comparable. Sizes of 1000, 100 and 20 give 25, 2 and 1 divisions.
    const bool isLarge = std::ranges::any_of(sizes, [](float size) { return size / CellSize > Most; });
    std::array<int, 3> divisions{};
    std::ranges::transform(sizes, divisions.begin(), [isLarge](float size) {
        const float count = size / CellSize / (isLarge ? 10 : 1);
        // At least 1, also for sizes of zero, since the caller divides by this. At most 100, so
        // that a huge box doesn't flood the buffer with lines.
        return count > 1 ? static_cast<int>(std::min<float>(count, Most)) : 1;
    });
    return divisions;
}

} // namespace

void DrawSmoke(BillboardCanvas& canvas, Model::Base::Smoke& smoke) {
    DrawOwnIcon(canvas, smoke, canvas.resources.images.smokeWidget);
    if (!canvas.IsSelected())
        return;
    // In the order x, y, z, because the loops below use the index as the axis.
    const std::array<float, 3> sizes{smoke.width.Get(), smoke.height.Get(), smoke.depth.Get()};
    const std::array<int, 3> divisions = GetDivisions(sizes);
    const DrawingState state = GetObjectState(canvas, smoke);
    // Rings around each axis, from one end of the box to the other.
    for (size_t axis = 0; axis < 3; ++axis) {
        const size_t second = (axis + 1) % 3;
        const size_t third = (axis + 2) % 3;
        // Both ends are included: 4 divisions of a side of 16 make 5 rings, at -8, -4, 0, 4 and 8.
        for (int i = 0; i <= divisions[axis]; ++i) {
            Vector3f ring[5];
            // The fifth corner repeats the first and closes the strip.
            for (size_t corner = 0; corner < 5; ++corner) {
                std::array<float, 3> point;
                point[axis] =
                    (static_cast<float>(i) / static_cast<float>(divisions[axis]) - 0.5f) * sizes[axis];
                point[second] = (corner == 1 || corner == 2 ? 0.5f : -0.5f) * sizes[second];
                point[third] = (corner == 2 || corner == 3 ? 0.5f : -0.5f) * sizes[third];
                ring[corner] = {point[0], point[1], point[2]};
            }
            canvas.world.AddLineStrip(state, ring);
        }
    }
}

} // namespace UI::Gx
