/*
 * Crosses two edges from the first corner, so swapping two corners flips the normal.
 */
#include "Core/Types/Composite/Triangle.h"

namespace Core::Types::Composite {

void Triangle::SetFaceNormal() {
    const Vector3f normal = (positions[1] - positions[0]).Cross(positions[2] - positions[0]).GetNormalized();
    normals[0] = normals[1] = normals[2] = normal;
}

} // namespace Core::Types::Composite
