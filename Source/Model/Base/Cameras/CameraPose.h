#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {

/// Where a viewer stands and looks. Angles are in radians.
struct CameraPose {
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// Upright. Straight down, the top of the picture shows what lies at -z; straight up, what lies at +z.
    static CameraPose LookAt(const Vector3f& eye, const Vector3f& target);

    /// Moves within the view plane.
    void Pan(const Vector2f& offset);

    // Turn about the world's y axis first, and then about the pose's own x axis. A positive yaw turns the
    // view to the left, a positive pitch turns it down, until it looks straight down.

    /// About the focus point.
    void Orbit(float yaw, float pitch);
    /// About the eye.
    void Tilt(float yaw, float pitch);
    /// Takes out a roll. A pose that lies along the world's axes stays as it is.
    void Straighten();

    Vector3f GetEye() const { return transformation.GetTranslation(); }
    Vector3f GetFocusPoint() const;

    /// Rows: right, up, backwards, and the eye.
    Core::Types::Composite::Matrix4f transformation;
    float focalDistance = 0; ///< From the eye to what it looks at.

private:
    void Turn(float yaw, float pitch, const Vector3f& centre);
    Vector3f GetRow(int row) const;
};

} // namespace Model::Base
