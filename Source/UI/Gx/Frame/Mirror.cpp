/*
 * Finds the mirrors that a view can see and makes the views that look into them. `GetMirrors`
 * gives each its place and plane, `GetMirroredView` reflects the world at that plane, and
 * `SetClipPlane` hands the plane to the encoder for the draws of such a view. Matrices act on row
 * vectors, so the left factor is applied first.
 */
#include "UI/Gx/Frame/Mirror.h"

#include "Model/Base/Scenery/ReflectionPlane.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Plane;
using Core::Types::Composite::Vector3f;

namespace {

// An eye on the plane or behind it sees no mirror. The rest is a coarse test with the sphere
// around the rectangle, which may keep a mirror that is just out of view.
bool IsSeen(const Mirror& mirror, const ViewState& view) {
    if (mirror.plane.GetDistance(view.eye) <= 0)
        return false;
    const Vector3f middle = mirror.place.TransformPoint({0.5f, 0, 0.5f});
    const float radius = (mirror.place.TransformPoint({0, 0, 0}) - middle).GetLength();
    return TestSphereAgainstPlanes(view.frustum.planes, middle, radius) !=
           Core::Types::Composite::PlaneTest::Outside;
}

/// Carries the world to the other side of the plane.
Matrix4f GetReflection(const Plane& plane) {
    // The normal must have length 1. For a plane at y = 3 it is (0, 1, 0) and d is -3, so m[5]
    // becomes -1 and m[13] becomes 6: a point at y = 5 lands at 1.
    const float normal[] = {plane.a, plane.b, plane.c};
    Matrix4f matrix;
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column)
            matrix.m[4 * row + column] -= 2 * normal[row] * normal[column];
        matrix.m[12 + row] = -2 * plane.d * normal[row];
    }
    return matrix;
}

} // namespace

std::vector<Mirror> GetMirrors(std::span<const Model::Base::ReflectionPlane* const> planes,
                               const ViewState& view) {
    std::vector<Mirror> mirrors;
    for (uint32_t i = 0; i < std::min<size_t>(planes.size(), Mirror::Maximum); ++i) {
        const Model::Base::ReflectionPlane& plane = *planes[i];
        const Matrix4f object = plane.GetTransformation(view.scene) * plane.GetRelativeTransformation();
        // Numbers count places in `planes`, not in the result: if the first isn't seen, the list
        // begins with 2 or later.
        Mirror mirror{.number = i + 1, .place = Matrix4f::CreateTranslation(-0.5f, 0, -0.5f), .plane = {}};
        Matrix4f size;
        size.m[0] = plane.width.Get();
        size.m[10] = plane.depth.Get();
        // With a width of 4 and a depth of 2, the corner (0, 0, 0) goes to (-2, 0, -1) before
        // `object` moves it.
        mirror.place = mirror.place * size * object;
        const Vector3f normal = object.GetAxis(1).GetNormalized();
        mirror.plane = {normal.x, normal.y, normal.z, -normal.Dot(object.GetTranslation())};
        if (IsSeen(mirror, view))
            mirrors.push_back(mirror);
    }
    return mirrors;
}

void SetClipPlane(RenderCommandEncoder& encoder, const ViewState& view) {
    if (!view.mirror)
        return;
    const Plane plane = view.mirror->GetClipPlane();
    encoder.fragmentGlobalParameters = encoder.AddParameters(&plane, sizeof(plane));
}

ViewState GetMirroredView(const ViewState& view, const Mirror& mirror) {
    const Matrix4f reflection = GetReflection(mirror.plane);
    ViewState mirrored = view;
    mirrored.pass = PassKind::Reflection;
    mirrored.mainLit = false;
    // Only the address is kept, so the mirror has to outlive this view and stay where it is in
    // memory.
    mirrored.mirror = &mirror;
    mirrored.mirrors = {}; // One doesn't show what others show.
    mirrored.view = reflection * view.view;
    mirrored.frustum = Core::Types::Composite::Frustum::FromMatrix(mirrored.view * mirrored.projection);
    // Has to follow `FromMatrix`, which would overwrite it.
    mirrored.frustum.planes[4] = mirror.GetClipPlane(); // It begins there, and not at the eye.
    mirrored.eye = reflection.TransformPoint(view.eye);
    mirrored.forward = reflection.TransformDirection(view.forward);
    mirrored.up = reflection.TransformDirection(view.up);
    return mirrored;
}

} // namespace UI::Gx
