/*
 * Maps the views that are aligned with the world to its axes, and builds turns from angles in
 * degrees.
 */
#include "Model/Operations/Placement/ViewAxes.h"

#include <numbers>

namespace Model::Operations {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

std::optional<ViewAxes> ViewAxes::Find(Base::PlotSpace view) {
    switch (view) {
    case Base::PlotSpace::Top:
        return ViewAxes{Axis::X, Axis::Z, Axis::Y, true};
    case Base::PlotSpace::Front:
        return ViewAxes{Axis::X, Axis::Y, Axis::Z};
    case Base::PlotSpace::Section:
        return ViewAxes{Axis::Z, Axis::Y, Axis::X};
    default:
        return std::nullopt;
    }
}

std::optional<Axis> ViewAxes::FindDepth(Base::PlotSpace view) {
    const std::optional<ViewAxes> axes = Find(view);
    return axes ? std::optional(axes->depth) : std::nullopt;
}

Matrix4f ViewAxes::CreateTurn(const Vector3f& angles) {
    const Vector3f turn = angles * (std::numbers::pi_v<float> / 180);
    // Turns about z first, then y, then x. Right, up and the axis itself have one handedness in
    // the top and front views and the other in the section view, so x alone changes its sign.
    return Matrix4f::CreateRotation({0, 0, 1}, turn.z) * Matrix4f::CreateRotation({0, 1, 0}, turn.y) *
           Matrix4f::CreateRotation({1, 0, 0}, -turn.x);
}

Vector3f ViewAxes::GetDirection(Axis axis) {
    return {axis == Axis::X ? 1.0f : 0, axis == Axis::Y ? 1.0f : 0, axis == Axis::Z ? 1.0f : 0};
}

} // namespace Model::Operations
