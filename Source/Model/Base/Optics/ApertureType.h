#pragma once

#include "Model/Base/Optics/LuminosityImage.h"

#include <cstdint>

namespace Model::Base {

/// What the number of an aperture type stands for. Projects store the number; whoever wants to know more of
/// it finds it here, in one row for each type.
struct ApertureType {
    /// What the dimensions of its openings mean.
    enum class OpeningShape {
        None,
        Round,      ///< With the diameter A.
        Rectangle,  ///< A by B.
        RingSector, ///< From the inner diameter A to the outer diameter B, and from C to D degrees.
        Tube,
    };

    /// From the middle of the beam to its edge. Levels are parts of the brightest.
    struct FallOff {
        enum class Curve { Dark, Even, Spot, Flat, Soft, Oval, Diffuse, Peaked, Centred, Lowered };
        Curve curve = Curve::Dark; ///< Of the built-in images.

        // With photometric data:

        LuminosityImage::Photometric::Shaping shaping = LuminosityImage::Photometric::Shaping::None;
        float extentThreshold = 0.03f;
        float cutOffThreshold = 0.015f;

        // With built-in images:

        float extentRatio = 1; ///< How much wider the image is at the extent angle than at the field angle,
        float builtInExtentThreshold = 0.1f;
        float cutOffRatio = 1; ///< and at the cut-off angle than at the extent angle.
        float builtInCutOffLevel = 0.1f;
    };

    struct Shadows {
        float softness = 0; ///< From 0 to 1.
        float softnessByFrost = 0;
    };

    /// In pixels, of what a single opening throws.
    struct Picture {
        uint32_t size = 128;
        uint32_t sizeWithGobos = 128;
    };

    /// Unknown numbers have a type, too: it is dark and has no shape.
    static const ApertureType& Get(uint32_t number);

    /// The type of the oldest fixtures with a rectangular opening.
    static constexpr uint32_t EvenRectangle = 1;

    uint32_t number = 0;
    OpeningShape shape = OpeningShape::None;
    float edgeWidth = 0; ///< Of the beam, in degrees; 0 for types without an edge.
    FallOff fallOff{};
    Shadows shadows{};
    Picture picture{};
    bool canBeOval = false;    ///< Its beam may be wider than high, or higher than wide.
    bool isRibbed = false;     ///< Its glass has a pattern.
    bool isStriped = false;    ///< A stripe every C metres, D wide.
    bool holdsIris = false;    ///< As an accessory.
    uint32_t firstVersion = 0; ///< Projects of older versions get the type 0 in its place.
};

} // namespace Model::Base
