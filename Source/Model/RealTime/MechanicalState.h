#pragma once

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"

#include <array>
#include <vector>

namespace Model::RealTime {

/// What comes out of the mechanics of a fixture or camera at one moment.
struct MechanicalState {
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    struct Cell {
        /// The shutter codes that are no frequency.
        static constexpr float Closing = -1; ///< Not quite open.
        static constexpr float Open = -2;

        Vector3f color;           ///< Linear ACEScg. White at full has 1 as its largest component.
        float closedFraction = 0; ///< The colour holds it already.
        float shutterCode = Open; ///< The frequency in Hz while the shutter has an effect.
        float zoom = 0;           ///< 0 wide, 1 narrow.

        friend bool operator==(const Cell&, const Cell&) = default;
    };
    struct Wheel {
        float position = 0;    ///< Slots from 0; 1.5 is between the second and the third.
        float rotation = 0;    ///< Degrees.
        float insertion = 1;   ///< 1 is in the beam.
        float orientation = 0; ///< Degrees.

        friend bool operator==(const Wheel&, const Wheel&) = default;
    };
    struct Blade {
        /// How far the two ends of its edge are in.
        struct Ends {
            float a = 0;
            float b = 0;
        };

        static Blade FromEnds(const Ends& ends);
        Ends GetEnds() const;

        float insertion = 0; ///< 0 (out), 1 (its edge at the beam's centre), 2 (right across).
        float angle = 0;     ///< Degrees.

        friend bool operator==(const Blade&, const Blade&) = default;
    };
    struct Head {
        float pan = 0; ///< -1 to 1 over the range, like the others.
        float tilt = 0;
        float pitch = 0;
        bool isSpinning = false;

        friend bool operator==(const Head&, const Head&) = default;
    };

    /// Adds what an accessory in front of the fixture, or its yoke, does to the light and to the heads. One
    /// at rest changes nothing. Wheels and extra channels stay those of the fixture.
    void Merge(const MechanicalState& accessory);

    /// What the iris, the blinder and the five colour flags leave of white light, given the flags' own
    /// colours.
    Vector3f GetFilteredColor(const std::array<Vector3f, 5>& flags) const;

    friend bool operator==(const MechanicalState&, const MechanicalState&) = default;

    std::vector<Cell> cells;
    float blinder = 0;
    std::array<float, 3> frost{};
    float focus = 1;
    float iris = 0; ///< 0 open, 1 closed.
    float filamentAngle = 0;
    std::vector<Wheel> wheels;
    std::array<Blade, 4> blades;
    float framingRotation = 0;
    Vector2f mediaOffset;
    Vector2f mediaScale;
    Vector2f mediaKeystone;
    Vector2f mediaShift;
    std::array<float, 5> colorFlags{}; ///< Cyan, magenta, yellow, warm, cold; 1 is in the beam.
    std::vector<Head> heads;
    std::vector<float> extraChannels;
};

} // namespace Model::RealTime
