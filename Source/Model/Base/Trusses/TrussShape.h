#pragma once

#include <cstdint>

namespace Model::Base {

/// The numbers that the mesh of a truss is made of, in metres and degrees.
struct TrussShape {
    /// Junctions have numbers of their own, see `TrussJunction`. Others are possible, and have no mesh.
    enum class Type : uint32_t {
        Tube = 100,
        TwoChords = 200,
        ThreeChords = 300, ///< The flat side is up.
        ClosePair = 350,   ///< Four chords: two close to each other on top, and two below.
        FourChords = 400,
        SingleChordInside = 512, ///< Three chords on their side, for curves.
        SingleChordOutside = 513,
        ThreeChordCorner = 309, ///< Of any angle.
        FourChordCorner = 408,
    };

    /// What closes the ends of four chords. Higher numbers count as the first.
    enum class Endings : uint32_t {
        BraceFrame,
        BraceCross,
        TubeFrame,
        FlatBars,
        CornerPlates,
        SidePlates,
        TopBottomPlates,
        EdgePlates,
    };

    /// How the braces of a face run. Higher numbers have none.
    enum class Bracings : uint32_t { Diagonal, Ladder, DiagonalLadder, ZigZagLadder, None };

    Type type{};
    Endings endings{};
    Bracings verticalBracings{};
    Bracings topBracings{};
    Bracings bottomBracings{};
    float tubeDiameter = 0;
    float braceDiameter = 0;
    float width = 0; ///< Of the cross-section, from outside to outside.
    float height = 0;
    float length = 0;
    float circleAngle = 0; ///< Of an arc, or of a corner.
    float circleDiameter = 0;
    float arms[6] = {}; ///< Of a junction, from its middle: back, right, front, left, down, up.
    // Of one face; 0 or less for as many as fit.
    int32_t verticalBracingCount = 0;
    int32_t topBracingCount = 0;
    int32_t bottomBracingCount = 0;

    // From the middle of the cross-section to the middle of its chords.

    float GetHalfWidth() const { return (width - tubeDiameter) / 2; }
    float GetHalfHeight() const { return (height - tubeDiameter) / 2; }
    /// From the ends of the chords to the braces between them.
    float GetBraceInset() const { return braceDiameter / 2 + tubeDiameter; }
};

} // namespace Model::Base
