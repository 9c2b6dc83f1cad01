#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Model/RealTime/ControlRequest.h"
#include "Model/RealTime/MechanicalColorimetry.h"
#include "Model/RealTime/ShutterState.h"

#include <array>

namespace Model::RealTime {

/// Emitters of a cell that share a shutter and one way to mix their colour.
struct EmitterGroupState {
    /// The shutter open, the level and the intensity at full, all colours at 0.
    void Reset(uint32_t newColorMode);
    /// A lamp's filament takes its time. What is given in kelvin changes at once.
    void SetTravelTime(float seconds);
    void SetColorMode(uint32_t newColorMode);
    /// False when nothing has changed.
    bool Step(uint32_t time, int32_t milliseconds);

    /// The channel that requests of this type set; null when there is none.
    MechanicalChannel* Find(uint32_t type);

    /// Linear ACEScg; the white of all emitters at full has 1 as its largest component. The shutter has no
    /// part in it. The levels of inverted emitters (bits as in `EmitterDefinition::flags`) take colour away.
    Core::Types::Composite::Vector3f ComputeColor(const MechanicalColorimetry::EmitterDefinition& definition,
                                                  const MechanicalColorimetry& colorimetry,
                                                  uint16_t invertedEmitters) const;

    ShutterState shutter;
    MechanicalChannel level;
    MechanicalChannel intensity;

    uint32_t colorMode = ControlRequest::EmitterLevels;
    bool isColorModeHeld = false;
    bool isColorChanged = false;               ///< Since the last step.
    std::array<MechanicalChannel, 9> emitters; ///< The base emitter, red, green, blue, auxiliary colours.
    MechanicalChannel colorTemperature;        ///< In K; 0: that of the base emitter.
    MechanicalChannel whitePoint;              ///< In K; 0: that of the emitters.
    std::array<MechanicalChannel, 3> rgb;
    std::array<MechanicalChannel, 3> hsi; ///< Hue, intensity, saturation.
    std::array<MechanicalChannel, 3> xy;  ///< Parts of the emitters' range, and the brightness.

private:
    /// At full brightness.
    Core::Types::Composite::Vector3f MixColor(const MechanicalColorimetry::EmitterDefinition& definition,
                                              const MechanicalColorimetry& colorimetry,
                                              uint16_t invertedEmitters) const;

    /// Those that mix the colour from 0 to 1.
    template <typename Function>
    void ForEachLevel(Function function) {
        for (MechanicalChannel& channel : emitters)
            function(channel);
        for (auto* const channels : {&rgb, &hsi, &xy})
            for (MechanicalChannel& channel : *channels)
                function(channel);
    }
};

} // namespace Model::RealTime
