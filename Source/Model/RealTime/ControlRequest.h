#pragma once

#include <cstdint>

namespace Model::RealTime {

/// Asks the mechanics of a fixture or camera to do something with one of its features; the value comes with
/// it. The commands of a fixture's DMX modes are such requests, so projects store these numbers.
struct ControlRequest {
    /// "Cells", "heads", "wheels": the request names some of them by their index. "Group": and one of the two
    /// emitter groups of a cell, or halves of a head.
    enum Type : uint32_t {
        Dimmer = 1, ///< Level of the base emitter; cells, group.
        Blinder = 2,
        Shutter = 3, ///< The identifier says what it does; cells, group.
        Iris = 4,
        Zoom = 5,  ///< Cells.
        Frost = 6, ///< Filter 1 to 3.
        FlashDuration = 7,
        Focus = 8,
        TiltDirection = 9,
        Pan = 10, ///< 0 to 1 over the whole range; heads, group.
        Tilt = 11,
        Pitch = 12,
        HeadFadeTime = 13,
        PanMode = 14,
        PanSpeed = 15,
        TiltMode = 16,
        TiltSpeed = 17,
        HeadSpeed = 18, ///< Pan and tilt.
        PanDirection = 19,
        CyanFlag = 20,
        MagentaFlag = 21,
        YellowFlag = 22,
        WarmFlag = 23, ///< CTO
        ColdFlag = 24, ///< CTB
        FilamentAngle = 25,
        StrobeFrequency = 26, ///< Cells, group.
        StrobeOpen = 27,
        StrobeClosed = 28,
        FlashFraction = 29, ///< The open part of each period.
        WheelMode = 30,
        WheelPosition = 31, ///< Slots count from 1.
        WheelSpeed = 32,
        WheelDirection = 33,
        WheelInsertion = 34, ///< 1 is in the beam.
        WheelOrientation = 35,
        WheelRotationMode = 40,
        WheelRotation = 41, ///< Degrees.
        WheelRotationSpeed = 42,
        WheelRotationDirection = 43,
        BladeInsertion = 50, ///< Blades 1 to 4.
        BladeAngle = 51,
        BladeEndB = 52,
        BladeEndA = 53,
        FramingRotation = 54,
        MediaScaleX = 70,
        MediaScaleY = 71,
        MediaKeystoneX = 72,
        MediaKeystoneY = 73,
        MediaOffsetX = 74,
        MediaOffsetY = 75,
        MediaShiftX = 76,
        MediaShiftY = 77,
        Emitter1 = 100, ///< Red, green, blue, and then the auxiliary colours; cells, group.
        Emitter8 = 107,
        Intensity = 110,        ///< Of a group.
        CellLevel = 111,        ///< Of both groups.
        ColorMode = 112,        ///< One of the colour modes below.
        ColorTemperature = 113, ///< K
        Red = 114,
        Green = 115,
        Blue = 116,
        WhitePoint = 117, ///< K
        GroupLevel = 119,
        Hue = 120, ///< 0 to 1 for a whole turn.
        HsiIntensity = 121,
        Saturation = 122,
        XFraction = 123, ///< Within the range of the emitters.
        YFraction = 124,
        XyBrightness = 125,
        HoldRange = 190, ///< Only a mark in the modes of fixtures: the mechanics don't know it.
        ExtraChannel = 200,
    };

    enum Identifier : uint32_t {
        // What a shutter does
        OpenShutter = 30,
        CloseShutter = 31,
        Strobe = 32,
        SingleFlash = 33,
        Pulse = 34,
        Shutter35 = 35,
        RandomStrobe = 36,
        Shutter37 = 37,
        Shutter38 = 38,

        // How wheels and heads move
        Position = 40,
        Position42 = 42,
        Position44 = 44,
        Spin = 47,
        Forward = 60, ///< Any other direction is backward.

        // How the colour of a group is given
        EmitterLevels = 80,
        TemperatureColor = 81,
        RgbColor = 82,
        HsiColor = 83,
        RgbColor2 = 84,
        HsiColor2 = 85,
        TemperatureColor2 = 86,
        XyColor = 87,
    };

    uint32_t type = 0; ///< One of `Type`, or what no mechanics know.
    uint32_t identifier =
        0;               ///< What the request belongs to: a shutter's effect, a colour mode, a way to move.
    int32_t variant = 0; ///< Of a shutter's effect; all look the same.
    uint8_t group = 0;   ///< 0 or 1.
    uint16_t first = 0;  ///< The first index, from 1. 0 for features that a fixture has once.
    uint16_t last = 0;   ///< Inclusive.
    bool hold = false;   ///< From now on the feature ignores requests that don't hold, until it is released.
};

/// What became of a request.
enum class ControlResult : uint8_t {
    Ignored,          ///< The fixture has no such feature, or it is in another mode.
    Applied,          ///< Also when another request holds the feature.
    SelectionChanged, ///< The feature changed its mode, so requests that were ignored may now count.
};

} // namespace Model::RealTime
