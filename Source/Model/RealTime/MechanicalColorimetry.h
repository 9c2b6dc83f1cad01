#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/ColorMatrix.h"
#include "Core/Types/XyColor.h"
#include "Model/RealTime/EmitterMixTable.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace Model::RealTime {

/// What the emitters of a light source can do together: which colours they reach, and how bright. It never
/// changes, so all cells with the same emitters share one.
///
/// Colours of light are linear ACEScg. The white of all emitters at full has 1 as its largest component.
class MechanicalColorimetry : public Core::ReferenceCounted {
public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using XyColor = Core::Types::XyColor;
    using XyyColor = Core::Types::XyyColor;

    static constexpr size_t MostEmitters = EmitterMixTable::MostEmitters;
    using Levels = std::array<float, MostEmitters>; ///< By emitter, present or not.

    struct EmitterDefinition {
        /// Bits of `flags`.
        enum Flags : uint16_t { Base = 1, Rgb = 14, Wrgb = 15 };

        /// Emitters that are no colours become black: definitions come from files.
        void BlackenFalseColors();
        /// Whether both give the same colours.
        bool HasSameEmitters(const EmitterDefinition& other) const;
        bool HasEmitter(size_t emitter) const { return (flags >> emitter & 1) != 0; }

        bool isThermal = false; ///< A lamp whose colour and output follow its filament.
        float power = 0;        ///< W. The more, the slower a filament.
        uint16_t flags = 0;     ///< Bit k: there is an emitter k.
        /// The base emitter, which is white in most cases, red, green, blue, auxiliary colours.
        std::array<XyyColor, MostEmitters> emitters{{{0.3127159f, 0.3290015f, 1},
                                                     {0.6400746f, 0.3299705f, 0.2126f},
                                                     {0.3f, 0.6f, 0.7152f},
                                                     {0.1500166f, 0.0600066f, 0.0722f},
                                                     {0.3127159f, 0.3290015f, 1},
                                                     {0.3127159f, 0.3290015f, 1},
                                                     {0.3127159f, 0.3290015f, 1},
                                                     {0.3127159f, 0.3290015f, 1},
                                                     {0.3127159f, 0.3290015f, 1}}};
        // Controls of red, green and blue mean these primaries, and this white where all are at full.
        float referenceTemperature = 6500; ///< K
        std::array<XyColor, 3> referencePrimaries{
            {{0.6400746f, 0.3299705f}, {0.3f, 0.6f}, {0.1500166f, 0.0600066f}}};
        XyColor smallestXy{0, 0}; ///< The range of controls of x and y.
        XyColor greatestXy{0.85f, 0.85f};
    };

    /// Without false colours.
    explicit MechanicalColorimetry(const EmitterDefinition& definition);
    const EmitterDefinition& GetDefinition() const { return definition_; }

    // The light for what is asked for. A white point of 0 kelvin is that of the emitters.

    Vector3f MixEmitters(const Levels& levels, float whitePoint) const;
    /// A lamp gets redder as it dims.
    Vector3f GetFilamentLight(float level) const;
    /// 0 kelvin: that of the base emitter.
    Vector3f GetTemperatureLight(float kelvin) const;
    Vector3f GetRgbLight(const Vector3f& rgb, float whitePoint) const;
    Vector3f GetXyLight(const XyColor& color, float brightness) const;

    /// The part of the luminance of all emitters that they reach together in this colour.
    float GetLuminance(const XyColor& color) const { return mixes_.GetLuminance(color); }
    /// The levels for this colour, one for each present emitter. False, and all are 0, for what is no colour.
    bool SolveEmitterLevels(const XyColor& color, std::span<float> levels) const {
        return mixes_.GetLevels(color, levels);
    }

    bool IsInGamut(const XyColor& color) const;
    /// Brings a colour straight towards a white until the emitters reach it.
    XyyColor ClipToGamut(const XyyColor& color, float whiteTemperature) const;

private:
    bool IsRgbSet() const { return (definition_.flags | EmitterDefinition::Base) == EmitterDefinition::Wrgb; }
    /// How controls of red, green and blue become XYZ under this white.
    Core::Types::ColorMatrix CreateReference(const Vector3f& white) const;
    void CorrectWhite();
    /// Red, green and blue as in the reference, when the emitters themselves make another white.
    Vector3f GetReferenceMix(const Vector3f& rgb, float whitePoint) const;
    /// As bright as the emitters get in this colour.
    Vector3f GetBrightestLight(const XyColor& color) const;

    const EmitterDefinition definition_;
    std::vector<XyColor> gamut_; ///< Corners, anticlockwise.
    EmitterMixTable mixes_;
    std::optional<EmitterMixTable>
        rgbMixes_; ///< Without the base emitter, when it joins red, green and blue.

    std::array<Vector3f, MostEmitters> lights_; ///< At full.
    float greatest_ = 0;                        ///< The largest component of all together.
    float baseTemperature_ = 6503;              ///< K
    Core::Types::ColorMatrix referenceToXyz_;
    /// Makes the white of red, green and blue that of the reference. Only where both are much the same.
    std::optional<Core::Types::ColorMatrix> whiteCorrection_;
};

} // namespace Model::RealTime
