#pragma once

#include "Core/Types/Composite/Triangle.h"
#include "Core/Types/Composite/Vector3f.h"

#include <cstdint>

namespace Model::Base {

/// Takes the geometry of objects, as it stands in the venue.
class GeometrySink {
public:
    virtual void AddLine(const Core::Types::Composite::Vector3f& start,
                         const Core::Types::Composite::Vector3f& end) = 0;
    /// With the normals of its plane. Bits 0 to 2 are set for the outlines from corner 0 to 1, 1 to 2, and 2
    /// to 0.
    virtual void AddTriangle(const Core::Types::Composite::Triangle& triangle, uint8_t edges) = 0;

protected:
    ~GeometrySink() = default;
};

} // namespace Model::Base
