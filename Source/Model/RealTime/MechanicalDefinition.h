#pragma once

#include "Model/RealTime/EmitterGroupState.h"
#include "Model/RealTime/MechanicalColorimetry.h"

#include <vector>

namespace Model::RealTime {

/// What a fixture or camera has that can move or shine, and how fast. Travel times are seconds over the whole
/// range; 0 knows no limit.
struct MechanicalDefinition {
    static constexpr uint32_t MostCells = 512;
    static constexpr uint32_t MostSlots = 255;

    /// A part that shines with a light of its own: a pixel, a segment, the one beam of a common fixture.
    struct Cell {
        uint32_t emitter = 0;                ///< Its place in `emitters`. One that isn't there is black.
        bool hasIndependentShutters = false; ///< Each group's shutter darkens this group alone.
        std::array<uint32_t, 2> colorModes{ControlRequest::EmitterLevels, ControlRequest::EmitterLevels};
        /// What requests mix the colour of each group with: bits as in `EmitterDefinition::flags`.
        std::array<uint16_t, 2> drivenEmitters{};
    };

    struct Wheel {
        uint8_t slotCount = 0;
        bool isLine = false; ///< A scroller: it doesn't go round.
        float turnTime = 0;  ///< To find a slot; for a whole turn, like all of these.
        float fastestSpinTime = 0;
        float slowestSpinTime = 0;
        float rotationTime = 0; ///< Of what is in the slots.
        float fastestRotationSpinTime = 0;
        float slowestRotationSpinTime = 0;
    };

    /// Four blades around the beam, clockwise. Opposite blades meet in the middle at best.
    struct Framing {
        /// Which blade of each pair gives way to the other: 0 or 2, 1 or 3.
        enum Layout : uint32_t { Yield23 = 1, Yield21 = 2, Yield03 = 3, Yield01 = 4 };

        bool isDirect = false;       ///< What moves the blades has no ends: barn doors.
        float greatestInsertion = 2; ///< 0 (out), 1 (the middle), 2 (right across). 0 as a limit: none.
        float greatestAngle = 0;     ///< Degrees.
        uint32_t layout = 0;
        float smallestGap = 0;
    };

    struct Axis {
        float fastestTime = 2;
        float slowestTime = 120;
        float spinRange = 1; ///< The part of the range that makes a whole turn.
    };
    struct Head {
        Axis pan;
        Axis tilt;
        float fastestPitchTime = 2;
    };

    std::vector<Cell> cells;
    std::vector<MechanicalColorimetry::EmitterDefinition> emitters;
    ShutterState::Range strobeFrequencies{1, 11};     ///< Hz
    ShutterState::Range flashDurations{0.06f, 0.06f}; ///< s
    float irisTime = 0.2f;
    float frostTime = 0.2f;
    float focusTime = 0.2f;
    float zoomTime = 0;
    float colorFlagTime = 0.2f;
    std::vector<Wheel> wheels;
    Framing framing;
    std::vector<Head> heads;
    uint32_t extraChannelCount = 0;
};

} // namespace Model::RealTime
