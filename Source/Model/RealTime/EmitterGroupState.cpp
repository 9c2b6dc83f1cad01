/*
 * Holds the channels of one emitter group and computes the colour of its light. Requests reach the
 * channels through Find and change the mode through SetColorMode; Step then moves the channels on,
 * and ComputeColor reads their current values. The colour mode decides which channels count for
 * the colour, while Step moves them whatever the mode. Step also reports whether anything changed,
 * which includes a change of mode since the last step.
 */
#include "Model/RealTime/EmitterGroupState.h"

#include "Core/Types/Color.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Model::RealTime {

using Core::Types::Composite::Vector3f;

void EmitterGroupState::Reset(uint32_t newColorMode) {
    shutter.Reset();
    // Level and intensity are factors in ComputeColor, so they start at 1; at 0 the group would
    // stay dark until a request raised them.
    level.Reset(1);
    intensity.Reset(1);
    SetColorMode(newColorMode);
    isColorModeHeld = false;
    colorTemperature.Reset(0);
    whitePoint.Reset(0);
    ForEachLevel([](MechanicalChannel& channel) { channel.Reset(0); });
}

void EmitterGroupState::SetTravelTime(float seconds) {
    intensity.travelTime = seconds;
    ForEachLevel([seconds](MechanicalChannel& channel) { channel.travelTime = seconds; });
}

void EmitterGroupState::SetColorMode(uint32_t newColorMode) {
    // A change stays noted until the next step, even if the mode goes from 80 to 82 and back in
    // between.
    isColorChanged |= colorMode != newColorMode;
    colorMode = newColorMode;
}

bool EmitterGroupState::Step(uint32_t time, int32_t milliseconds) {
    bool isChanged = std::exchange(isColorChanged, false);
    isChanged |= shutter.Step(time, milliseconds);
    // The |= calls Step in any case; a short-circuiting || would leave channels unmoved once a
    // change was found.
    const auto step = [&](MechanicalChannel& channel) { isChanged |= channel.Step(milliseconds); };
    step(level);
    step(intensity);
    step(colorTemperature);
    step(whitePoint);
    ForEachLevel(step);
    return isChanged;
}

Vector3f EmitterGroupState::ComputeColor(const MechanicalColorimetry::EmitterDefinition& definition,
                                         const MechanicalColorimetry& colorimetry,
                                         uint16_t invertedEmitters) const {
    const float brightness = intensity.current * level.current;
    // For a thermal group with only its base emitter, the brightness goes into the filament's
    // level and doesn't scale the light afterwards, because a dimmed filament also changes its
    // colour.
    const Vector3f color = colorMode == ControlRequest::EmitterLevels && definition.isThermal &&
                                   definition.flags == definition.Base
                               ? colorimetry.GetFilamentLight(emitters[0].current * brightness)
                               : MixColor(definition, colorimetry, invertedEmitters) * brightness;
    // The sum can be finite only if all three parts are, so one check keeps NaN and infinity out
    // of the result.
    return std::isfinite(color.x + color.y + color.z) ? color : Vector3f();
}

Vector3f EmitterGroupState::MixColor(const MechanicalColorimetry::EmitterDefinition& definition,
                                     const MechanicalColorimetry& colorimetry,
                                     uint16_t invertedEmitters) const {
    const auto getLevel = [invertedEmitters](const MechanicalChannel& channel, size_t emitter) {
        // With 4 as the inverted emitters, emitter 2 is inverted: its level of 0.25 counts as
        // 0.75.
        return invertedEmitters >> emitter & 1 ? 1 - channel.current : channel.current;
    };
    const auto getVector = [](const std::array<MechanicalChannel, 3>& channels) {
        return Vector3f{channels[0].current, channels[1].current, channels[2].current};
    };
    switch (colorMode) {
    case ControlRequest::EmitterLevels: {
        MechanicalColorimetry::Levels levels;
        for (size_t i = 0; i < levels.size(); ++i)
            levels[i] = getLevel(emitters[i], i);
        return colorimetry.MixEmitters(levels, whitePoint.current);
    }
    case ControlRequest::TemperatureColor:
    case ControlRequest::TemperatureColor2:
        return colorimetry.GetTemperatureLight(colorTemperature.current);
    case ControlRequest::RgbColor:
    case ControlRequest::RgbColor2:
        // Bits 1 to 3 belong here because red, green and blue follow the base emitter, which has
        // bit 0.
        return colorimetry.GetRgbLight({getLevel(rgb[0], 1), getLevel(rgb[1], 2), getLevel(rgb[2], 3)},
                                       whitePoint.current);
    case ControlRequest::HsiColor:
    case ControlRequest::HsiColor2: {
        const auto [hue, lightness, saturation] = getVector(hsi); // White is half as bright as a pure colour.
        // A hue of 0.5 with full intensity and saturation becomes 180 degrees at a lightness of
        // 0.5, which is pure cyan.
        return colorimetry.GetRgbLight(Core::Types::ConvertHslToRgb({hue * 360, saturation, lightness / 2}),
                                       whitePoint.current);
    }
    case ControlRequest::XyColor: {
        const auto [x, y, luminance] = getVector(xy);
        return colorimetry.GetXyLight({std::lerp(definition.smallestXy.x, definition.greatestXy.x, x),
                                       std::lerp(definition.smallestXy.y, definition.greatestXy.y, y)},
                                      luminance);
    }
    }
    return {};
}

MechanicalChannel* EmitterGroupState::Find(uint32_t type) {
    switch (type) {
    case ControlRequest::Dimmer:
        return &emitters[0];
    case ControlRequest::Shutter:
        return &shutter.channel;
    case ControlRequest::Intensity:
        return &intensity;
    case ControlRequest::ColorTemperature:
        return &colorTemperature;
    case ControlRequest::WhitePoint:
        return &whitePoint;
    case ControlRequest::GroupLevel:
        return &level;
    }
    // Index 0 is the base emitter, so Emitter1 to Emitter8 land on 1 to 8.
    if (type >= ControlRequest::Emitter1 && type <= ControlRequest::Emitter8)
        return &emitters[type - ControlRequest::Emitter1 + 1];
    // Here and below the index is the distance between type numbers, which must stay consecutive:
    // Blue gives 116 - 114 = 2.
    if (type >= ControlRequest::Red && type <= ControlRequest::Blue)
        return &rgb[type - ControlRequest::Red];
    if (type >= ControlRequest::Hue && type <= ControlRequest::Saturation)
        return &hsi[type - ControlRequest::Hue];
    if (type >= ControlRequest::XFraction && type <= ControlRequest::XyBrightness)
        return &xy[type - ControlRequest::XFraction];
    return nullptr;
}

} // namespace Model::RealTime
