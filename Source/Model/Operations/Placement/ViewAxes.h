#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Scenery/Views.h"

#include <optional>

namespace Model::Operations {

/// Of the world; y is up.
enum class Axis : uint32_t { X = 0, Y = 1, Z = 2 };

inline float GetCoordinate(const Core::Types::Composite::Vector3f& point, Axis axis) {
    return axis == Axis::X ? point.x : axis == Axis::Y ? point.y : point.z;
}

/// What "left", "up" and "clockwise" mean in a view that is aligned with the world.
struct ViewAxes {
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// None for a view from anywhere else, and for one with perspective: `World`.
    static std::optional<ViewAxes> Find(Base::PlotSpace view);
    static std::optional<Axis> FindDepth(Base::PlotSpace view);

    /// Clockwise, in degrees about x, y and z, as the view shows it that looks along that axis.
    static Matrix4f CreateTurn(const Vector3f& angles);

    Vector3f GetRight() const { return GetDirection(horizontal); }
    Vector3f GetUp() const { return GetDirection(vertical) * (isDownwards ? -1.0f : 1.0f); }

    Axis horizontal = Axis::X; ///< to the right
    Axis vertical = Axis::Y;   ///< upwards
    Axis depth = Axis::Z;      ///< along which the view looks
    bool isDownwards = false;  ///< the vertical one

private:
    static Vector3f GetDirection(Axis axis);
};

} // namespace Model::Operations
