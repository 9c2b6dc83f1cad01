#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Plane.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Model::Base {
class ReflectionPlane;
class Scene;
} // namespace Model::Base

namespace UI::Gx {

class RenderCommandEncoder;
struct ViewState;

/// A rectangle that shows what stands before it.
struct Mirror {
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Plane = Core::Types::Composite::Plane;

    static constexpr uint32_t Maximum = 16;

    uint32_t number = 0; ///< from 1 on
    Matrix4f place;      ///< in the world, of the unit square between x and z
    Plane plane;         ///< with its front on the positive side

    /// Surfaces so near to the plane send on what it shows, and aren't seen in it themselves.
    static constexpr float Thickness = 0.02f;

    Plane GetClipPlane() const { return {plane.a, plane.b, plane.c, plane.d - Thickness}; }
};

/// Those of the first 16 that the view sees from the front.
std::vector<Mirror> GetMirrors(std::span<const Model::Base::ReflectionPlane* const> planes,
                               const ViewState& view);

/// For the draws that follow: what lies behind the mirror of the view isn't seen through it.
void SetClipPlane(RenderCommandEncoder& encoder, const ViewState& view);

/// The view as it is seen through the mirror.
ViewState GetMirroredView(const ViewState& view, const Mirror& mirror);

} // namespace UI::Gx
