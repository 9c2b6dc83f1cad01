#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types::Composite {

struct Triangle {
    Vector3f positions[3];
    Vector3f normals[3];

    /// Gives all three corners the normal of the plane. It stays zero when the corners lie on one line.
    void SetFaceNormal();
};

} // namespace Core::Types::Composite
