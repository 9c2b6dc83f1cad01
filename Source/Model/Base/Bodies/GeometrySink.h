#pragma once

#include "Core/Types/Composite/Triangle.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"

#include <cstdint>

namespace Core::Imaging {
class Image;
}

namespace Model::Base {

/// Takes the geometry of objects, each in its own space: `Object::GetTransformation` places it.
class GeometrySink {
public:
    virtual void AddLine(const Core::Types::Composite::Vector3f& start,
                         const Core::Types::Composite::Vector3f& end) = 0;
    /// With the normals of its plane. Bits 0 to 2 are set for the outlines from corner 0 to 1, 1 to 2, and 2
    /// to 0.
    virtual void AddTriangle(const Core::Types::Composite::Triangle& triangle, uint8_t edges) = 0;

    /// A picture that lies flat and faces up: its lower left corner in the origin, its right side along x,
    /// and its upper one at -z.
    virtual void AddImage(float /*width*/, float /*height*/,
                          const Core::Types::Ref<Core::Imaging::Image>& /*image*/,
                          const Core::Types::String& /*name*/) {}

protected:
    ~GeometrySink() = default;
};

} // namespace Model::Base
