#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/ColorMatrix.h"
#include "Core/Types/XyColor.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Model::RealTime {

/// What the emitters of a light source can do together: which colours they reach, and how bright. It never
/// changes, so all cells with the same emitters share one.
class MechanicalColorimetry : public Core::ReferenceCounted {
public:
    using XyColor = Core::Types::XyColor;
    using XyyColor = Core::Types::XyyColor;

    struct EmitterDefinition {
        /// Bits of `flags`.
        enum Flags : uint16_t { Base = 1, Red = 2, Green = 4, Blue = 8, Rgb = 14, Wrgb = 15 };

        bool isThermal = false; ///< A lamp whose colour and output follow its filament.
        float power = 0;        ///< W. The more, the slower a filament.
        uint16_t flags = 0;     ///< Bit k: there is an emitter k.
        std::array<XyyColor, 9> emitters{{{0.3127159f, 0.3290015f, 1},
                                          {0.6400746f, 0.3299705f, 0.2126f},
                                          {0.3f, 0.6f, 0.7152f},
                                          {0.1500166f, 0.0600066f, 0.0722f},
                                          {0.3127159f, 0.3290015f, 1},
                                          {0.3127159f, 0.3290015f, 1},
                                          {0.3127159f, 0.3290015f, 1},
                                          {0.3127159f, 0.3290015f, 1},
                                          {0.3127159f, 0.3290015f, 1}}};
        float referenceTemperature = 6500; ///< K. Of the white that red, green and blue make together.
        std::array<XyColor, 3> referencePrimaries{
            {{0.6400746f, 0.3299705f}, {0.3f, 0.6f}, {0.1500166f, 0.0600066f}}};
        XyColor smallestXy{0, 0}; ///< The range that controls of x and y cover.
        XyColor greatestXy{0.85f, 0.85f};
    };
};

} // namespace Model::RealTime
