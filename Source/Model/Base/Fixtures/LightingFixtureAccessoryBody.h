#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Model/Base/Bodies/Body.h"

#include <array>

namespace Model::Base {

/// What is mounted before the aperture of a lighting fixture. It is never stored: the fixture sets its shape
/// again after reading.
class LightingFixtureAccessoryBody : public Body {
public:
    enum class Kind : uint32_t { None, TopHat, HalfTopHat, Snoot, BarnDoors, FlaredHood };

    /// What the mesh is generated from. Angles are in degrees.
    struct Shape {
        Kind kind = Kind::None;
        Core::Types::Color color{};
        Core::Types::Composite::Vector3f offset{}; ///< The aperture point of the fixture's body.
        float width = 0;                           ///< Of the opening, along x.
        float height = 0;                          ///< Along z.
        // Of barn doors:
        std::array<float, 4> leaves{}; ///< 0 open to 1 closed: below, -x, above, +x.
        float openAngle = 0;           ///< Between an open leaf and the beam.
        float rotation = 0;
    };

    explicit LightingFixtureAccessoryBody(Project* project) : Body(project) {}

    const Shape& GetShape() const { return shape_; }
    /// Finds or generates the mesh.
    void SetShape(const Shape& shape);

private:
    Shape shape_;
};

} // namespace Model::Base
