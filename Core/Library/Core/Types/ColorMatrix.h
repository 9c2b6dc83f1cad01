#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/XyColor.h"

namespace Core::Types {

/// Nine numbers, row by row, for row vectors: a colour c becomes c * M. A new matrix is the identity.
struct ColorMatrix {
    float m[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1};

    /// How colours of these primaries become XYZ, and the way back. Primaries on one line give two
    /// identities.
    static void FromPrimaries(const XyColor& red, const XyColor& green, const XyColor& blue,
                              const Composite::Vector3f& white, ColorMatrix& toXyz, ColorMatrix& toRgb);
    /// The product second * first.
    static ColorMatrix Multiply(const ColorMatrix& first, const ColorMatrix& second);

    Composite::Vector3f Transform(const Composite::Vector3f& color) const;
    /// False, and no change, when there is no inverse.
    bool Invert();
};

/// What makes colours seen under one white (XYZ) look the same under another.
ColorMatrix CreateBradfordAdaptation(const Composite::Vector3f& source,
                                     const Composite::Vector3f& destination);

// Linear, and under the same white.

Composite::Vector3f ConvertXyzToAp0(const Composite::Vector3f& xyz); ///< ACES2065-1
Composite::Vector3f ConvertXyzToAp1(const Composite::Vector3f& xyz); ///< ACEScg
Composite::Vector3f ConvertAp1ToXyz(const Composite::Vector3f& color);
/// Coloured light as the renderer takes it: AP1, without components below 0 and a little less saturated.
/// White stays white.
Composite::Vector3f ConvertXyzToLight(const Composite::Vector3f& xyz);

/// As the screen shows it. Colours outside sRGB are clipped.
Color ConvertXyzToColor(const Composite::Vector3f& xyz);

} // namespace Core::Types
