#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"

#include <optional>

namespace Model::Base {

class LightingFixture;

/// Where the axes of a lighting fixture have to be for its beam to pass through a point of the world.
class LightingFixtureAim {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// From -1 to 1, as they are asked for. Nothing for an axis that the fixture doesn't have.
    struct Axes {
        std::optional<float> pan{};
        std::optional<float> tilt{};
    };

    /// Of several ways the one that is nearest to where the fixture is. A point out of reach is neared as far
    /// as the axes go. Nothing for a fixture that can't turn its beam.
    static std::optional<Axes> FindAxes(const LightingFixture& fixture, const Vector3f& point);
    /// For a fixture that is turned by hand: its place, with its origin where it is.
    static Matrix4f FindPlace(const LightingFixture& fixture, const Vector3f& point);

    /// How consoles know a head: the tilt axis that carries its beam, with the pan in the middle.
    struct BeamAxis {
        Vector3f origin{}; ///< In the fixture.
        bool isPanInverse = false;
        bool isTiltInverse = false;
        float angle = 0; ///< About the vertical, in radians: from the x axis, in the sense of the pan.
    };
    static BeamAxis GetBeamAxis(const LightingFixture& fixture);
    /// The fixture's place in the world, turned so that the tilt axis is x.
    static Matrix4f GetBeamAxisPlace(const LightingFixture& fixture);
    /// The inverse: the fixture's place for which that one is as wanted.
    static Matrix4f FindPlaceForBeamAxis(const LightingFixture& fixture, const Matrix4f& beamAxisPlace);
};

} // namespace Model::Base
