/*
 * Turns a request and its value into changes of a fixture's mechanical channels, and later frees
 * what a request held. The type chooses the path: wheels, heads, colours, shutter and flashes have
 * setters of their own, and what is left goes straight to the channel found for it. Results for
 * several indexes are merged with std::max, which relies on the order Ignored, Applied,
 * SelectionChanged. Many requests count only while the feature is in the mode that their
 * identifier names, so the mode has to be set before its values.
 */
#include "Model/RealTime/ApplyRequest.h"

#include "Model/RealTime/MechanicalChannels.h"

#include <algorithm>
#include <cmath>

namespace Model::RealTime {

namespace {

using Request = ControlRequest;
using Result = ControlResult;
using Effect = ShutterState::Effect;

constexpr float Stopped = -1; ///< As a value for speeds, and as a speed limit.

/// Calls the function for each index that is meant, counted from 0, as long as there are such.
template <typename Function>
Result ForEachIndex(const Request& request, size_t count, Function function) {
    Result result = Result::Ignored;
    // A first index of 0 is raised to 1, since index - 1 would wrap around otherwise. Indexes 3 to
    // 9 with a count of 5 reach the function as 2, 3 and 4.
    for (size_t index = std::max<size_t>(request.first, 1); index <= std::min<size_t>(request.last, count);
         ++index)
        result = std::max(result, function(index - 1));
    return result;
}

template <typename Function>
Result ForEachGroup(const Request& request, MechanicalChannels& channels, Function function) {
    // The group is an index into the two groups of a cell, so anything above 1 has to stop here.
    if (request.group > 1)
        return Result::Ignored;
    return ForEachIndex(request, channels.cells.GetCount(),
                        [&](size_t cell) { return function(channels.cells[cell].groups[request.group]); });
}

/// For the channels that requests of this type set.
template <typename Function>
Result ForEachChannel(const Request& request, MechanicalChannels& channels, Function function) {
    if (MechanicalChannel* const channel = channels.Find(request.type))
        return function(*channel);
    Result result = Result::Ignored;
    for (uint32_t index = std::max<uint32_t>(request.first, 1); index <= request.last; ++index) {
        MechanicalChannel* const channel = channels.Find(request.type, index, request.group);
        // The first index without a channel ends the loop, so a long range costs no more than the
        // channels there are. If the very first is missing, the request is ignored.
        if (!channel)
            break;
        result = std::max(result, function(*channel));
    }
    return result;
}

Result SetTarget(const Request& request, float value, MechanicalChannel& channel) {
    channel.Request(value, request.hold);
    return Result::Applied;
}

Result SetMode(const Request& request, MechanicalSlotChannel& channel) {
    const bool isChanged = channel.mode != request.identifier;
    channel.mode = request.identifier;
    return isChanged ? Result::SelectionChanged : Result::Applied;
}

/// Values from 0 to 1 lead from the slowest time to the fastest.
void SetSpeed(float value, float slowest, float fastest, float length, MechanicalChannel& channel) {
    // Times of 10 and 2 with a value of 0.25 give 10 - 8 * 0.25 = 8, and a length of 1 then gives
    // a limit of 0.125.
    const float time = value == Stopped ? 0 : slowest - (slowest - fastest) * value;
    // A time of 0 or less means Stopped, which also keeps the division away from 0.
    channel.speedLimit = time > 0 ? length / time : Stopped;
    channel.fadeTime = 0;
}

// Cells

bool IsBetween(uint32_t type, uint32_t first, uint32_t last) {
    return type >= first && type <= last;
}

/// The colour mode that a holding request of this type chooses by itself; 0: none.
uint32_t GetImpliedColorMode(uint32_t type) {
    if (type == Request::Dimmer || IsBetween(type, Request::Emitter1, Request::Emitter8))
        return Request::EmitterLevels;
    if (type == Request::ColorTemperature)
        return Request::TemperatureColor;
    if (IsBetween(type, Request::Red, Request::Blue))
        return Request::RgbColor;
    return 0;
}

/// What counts in one colour mode only.
bool IsColor(uint32_t type) {
    return GetImpliedColorMode(type) != 0 || type == Request::WhitePoint ||
           IsBetween(type, Request::Hue, Request::XyBrightness);
}

Result SetColor(const Request& request, float value, EmitterGroupState& group) {
    const uint32_t impliedMode = GetImpliedColorMode(request.type);
    // A holding request that implies a mode switches the group to it and holds the mode too, even
    // if another mode was held before.
    if (request.hold && impliedMode != 0) {
        group.isColorModeHeld = true;
        group.SetColorMode(impliedMode);
    }
    // Holding levels of emitters and of red, green and blue skip the comparison, as the mode was
    // just set for them. For the rest the identifier must name the current mode.
    const bool needsMode = !request.hold || impliedMode == 0 || request.type == Request::ColorTemperature;
    if (needsMode && group.colorMode != request.identifier)
        return Result::Ignored;
    // Find isn't checked for null here, because the types that IsColor lets in all have a channel
    // in the group. A new colour type needs an entry in both.
    return SetTarget(request, value, *group.Find(request.type));
}

Result SetColorMode(const Request& request, EmitterGroupState& group) {
    if (group.isColorModeHeld && !request.hold)
        return Result::Applied;
    // Set before the comparison below, so that a request for the current mode can still start to
    // hold it.
    group.isColorModeHeld = request.hold;
    if (group.colorMode == request.identifier)
        return Result::Applied;
    group.SetColorMode(request.identifier);
    // A colour temperature from the earlier mode isn't kept, unless a request holds it.
    if (!group.colorTemperature.isHeld)
        group.colorTemperature.MoveTo(0);
    return Result::SelectionChanged;
}

/// A flash begins anew with each level that is set.
void RestartFlashes(const Request& request, uint32_t time, MechanicalChannels& channels) {
    ForEachIndex(request, channels.cells.GetCount(), [&](size_t cell) {
        EmitterGroupState& group = channels.cells[cell].groups[0];
        // A holding request counts in any colour mode. Others need the group to be in the mode
        // that they name and a shutter that nothing holds.
        const bool isMeant =
            request.hold || (group.colorMode == request.identifier && !group.shutter.channel.isHeld);
        if (isMeant && group.shutter.effect == Effect::SingleFlash)
            group.shutter.requestTime = time;
        return Result::Applied;
    });
}

Effect GetEffect(uint32_t identifier) {
    switch (identifier) {
    case Request::Strobe:
        return Effect::Strobe;
    case Request::SingleFlash:
        return Effect::SingleFlash;
    case Request::Pulse:
        return Effect::Pulse;
    case Request::Shutter35:
        return Effect::Effect5;
    case Request::RandomStrobe:
        return Effect::Random;
    case Request::Shutter37:
        return Effect::Effect4;
    case Request::Shutter38:
        return Effect::Effect6;
    }
    return Effect::None;
}

// Pulses take the phase handed in, which is the same for all groups of a fixture. Random effects
// draw a phase of their own, and the others take it from the clock: a time of 12345 gives 345.
uint32_t ChoosePhase(Effect effect, uint32_t time, uint32_t pulsePhase, ShutterState& shutter) {
    switch (effect) {
    case Effect::Pulse:
        return pulsePhase;
    case Effect::Random:
        return shutter.random.Next() % 1000;
    default:
        return time % 1000;
    }
}

Result SetShutter(const Request& request, uint32_t time, uint32_t pulsePhase, ShutterState& shutter) {
    const bool isEffect = !IsBetween(request.identifier, Request::OpenShutter, Request::CloseShutter);
    const Effect effect = GetEffect(request.identifier);
    if (isEffect && effect == Effect::None)
        return Result::Ignored;
    if (shutter.channel.isHeld && !request.hold)
        return Result::Applied;
    shutter.channel.isHeld = request.hold;
    // Asking again for the effect that already runs only renews its request time and keeps its
    // phase. Another effect starts with a newly chosen phase.
    if (!isEffect)
        shutter.SetOpen(request.identifier == Request::OpenShutter);
    else if (effect == shutter.effect)
        shutter.requestTime = time;
    else
        shutter.StartEffect(effect, ChoosePhase(effect, time, pulsePhase, shutter), time);
    return Result::Applied;
}

Result SetFlashes(const Request& request, float value, ShutterState& shutter) {
    // Settings of flashes have no hold of their own but share that of the shutter, so a held
    // shutter effect also blocks them, and the reverse.
    if (shutter.channel.isHeld && !request.hold)
        return Result::Applied;
    shutter.channel.isHeld = request.hold;
    switch (request.type) {
    case Request::FlashDuration:
        shutter.flashDuration = shutter.flashDurations.At(value);
        // A duration takes the place of a fraction that was set before.
        shutter.flashFraction = ShutterState::NoFraction;
        break;
    case Request::FlashFraction:
        shutter.SetFlashFraction(value);
        break;
    case Request::StrobeFrequency:
        shutter.SetFrequency(shutter.frequencies.At(value));
        break;
    case Request::StrobeOpen:
        shutter.SetFrequency(ShutterState::AlwaysOpen);
        break;
    case Request::StrobeClosed:
        shutter.SetFrequency(ShutterState::AlwaysClosed);
        break;
    }
    return Result::Applied;
}

// Heads

Result SetHead(const Request& request, float value, const MechanicalDefinition::Head& definition,
               MechanicalChannels::HeadHalf& half) {
    MechanicalSlotChannel& pan = half[0];
    MechanicalSlotChannel& tilt = half[1];
    const auto setMode = [&](MechanicalSlotChannel& axis) {
        // Each request for Position drops the speed limit and the fade time of the axis, even if
        // it was in that mode already. For wheels only a change of mode does so.
        if (request.identifier == Request::Position)
            axis.speedLimit = axis.fadeTime = 0;
        return SetMode(request, axis);
    };
    const auto setSpeed = [&](MechanicalSlotChannel& axis, const MechanicalDefinition::Axis& times) {
        if (axis.mode != request.identifier)
            return Result::Ignored;
        // The length is 1 because pan and tilt go from 0 to 1, so the times are those of the whole
        // range.
        SetSpeed(value, times.slowestTime, times.fastestTime, 1, axis);
        return Result::Applied;
    };
    switch (request.type) {
    case Request::Pitch:
        return SetTarget(request, value, half[2]);
    case Request::Pan:
        return pan.mode == request.identifier ? SetTarget(request, value, pan) : Result::Ignored;
    case Request::Tilt:
        return tilt.mode == request.identifier ? SetTarget(request, value, tilt) : Result::Ignored;
    case Request::PanDirection:
        pan.direction = request.identifier;
        return Result::Applied;
    case Request::TiltDirection:
        tilt.direction = request.identifier;
        return Result::Applied;
    case Request::PanMode:
        return setMode(pan);
    case Request::TiltMode:
        return setMode(tilt);
    case Request::PanSpeed:
        return setSpeed(pan, definition.pan);
    case Request::TiltSpeed:
        return setSpeed(tilt, definition.tilt);
    case Request::HeadSpeed:
        return std::max(setSpeed(pan, definition.pan), setSpeed(tilt, definition.tilt));
    // Goes through the whole half, pitch included, and reports Applied even when no axis is in the
    // mode.
    case Request::HeadFadeTime:
        for (MechanicalSlotChannel& axis : half)
            if (axis.mode == request.identifier)
                axis.SetFadeTime(value);
        return Result::Applied;
    }
    return Result::Ignored;
}

// Wheels

Result SetWheel(const Request& request, float value, const MechanicalDefinition::Wheel& definition,
                MechanicalChannels::Wheel& wheel) {
    const bool isRotation = request.type >= Request::WheelRotationMode;
    const uint32_t identifier = request.identifier;
    MechanicalSlotChannel& channel = isRotation ? wheel.rotation : wheel.position;
    // Without a length there is nothing to wrap or to derive a speed from, so such channels ignore
    // positions and speeds.
    const bool isMeant = channel.mode == identifier && channel.length > 0;
    switch (request.type) {
    case Request::WheelMode:
    case Request::WheelRotationMode: {
        const Result result = SetMode(request, channel);
        if (result == Result::SelectionChanged && identifier == Request::Position)
            channel.speedLimit = 0; // It was that of a spin.
        return result;
    }
    case Request::WheelDirection:
    case Request::WheelRotationDirection:
        channel.direction = identifier;
        return Result::Applied;
    case Request::WheelPosition:
    case Request::WheelRotation:
        if (!isMeant)
            return Result::Ignored;
        // Slots count from 1 but the channel from 0, so slot 3 becomes 2 before it is wrapped to
        // the length. Angles go in unshifted.
        return SetTarget(request, MechanicalSlotChannel::Wrap(isRotation ? value : value - 1, channel.length),
                         channel);
    case Request::WheelSpeed:
        if (!isMeant)
            return Result::Ignored;
        // With the same time at both ends, the value has no effect unless it is Stopped: a turn
        // time of 2 and a length of 8 give a limit of 4 for 0, 0.5 and 1 alike.
        if (identifier == Request::Position || identifier == Request::Position42 ||
            identifier == Request::Position44)
            SetSpeed(value, definition.turnTime, definition.turnTime, channel.length, channel);
        else
            SetSpeed(value, definition.slowestSpinTime, definition.fastestSpinTime, channel.length, channel);
        return Result::Applied;
    case Request::WheelRotationSpeed:
        if (!isMeant)
            return Result::Ignored;
        if (identifier == Request::Position)
            SetSpeed(value, definition.rotationTime, definition.rotationTime, channel.length, channel);
        else
            SetSpeed(value, definition.slowestRotationSpinTime, definition.fastestRotationSpinTime,
                     channel.length, channel);
        return Result::Applied;
    case Request::WheelInsertion:
        return definition.slotCount != 0 ? SetTarget(request, value, wheel.insertion) : Result::Ignored;
    case Request::WheelOrientation:
        return definition.slotCount != 0 ? SetTarget(request, value, wheel.orientation) : Result::Ignored;
    }
    return Result::Ignored;
}

bool IsOfFlashes(uint32_t type) {
    return type == Request::FlashDuration ||
           IsBetween(type, Request::StrobeFrequency, Request::FlashFraction);
}

} // namespace

ControlResult ApplyRequest(const ControlRequest& request, float value, uint32_t time,
                           const MechanicalDefinition& definition, MechanicalChannels& channels) {
    constexpr float GreatestValue = 1e6f; // No feature needs more; what is no number fails, too.
    // The negation matters: comparisons with NaN are false, so testing for a greater value would
    // let it through.
    if (!(std::abs(value) <= GreatestValue))
        return Result::Ignored;

    const uint32_t type = request.type;
    const bool isWheel = IsBetween(type, Request::WheelMode, Request::WheelRotationDirection);
    const bool canHold = !isWheel && !IsBetween(type, Request::BladeInsertion, Request::FramingRotation) &&
                         type != Request::ExtraChannel;
    // Holding requests for wheels, blades, framing and the extra channel are refused outright, not
    // applied without the hold.
    if (request.hold && !canHold)
        return Result::Ignored;
    if (isWheel)
        return ForEachIndex(request, channels.wheels.GetCount(), [&](size_t wheel) {
            return SetWheel(request, value, definition.wheels[wheel], channels.wheels[wheel]);
        });
    if (IsBetween(type, Request::TiltDirection, Request::PanDirection)) {
        // The head speed always goes to the first half, whatever group the request names.
        const uint8_t half = type == Request::HeadSpeed ? 0 : request.group;
        if (half > 1)
            return Result::Ignored;
        return ForEachIndex(request, channels.heads.GetCount(), [&](size_t head) {
            return SetHead(request, value, definition.heads[head], channels.heads[head][half]);
        });
    }

    const auto setGroups = [&](auto set) { return ForEachGroup(request, channels, set); };
    if (IsColor(type)) {
        const Result result =
            setGroups([&](EmitterGroupState& group) { return SetColor(request, value, group); });
        if (type == Request::Dimmer)
            RestartFlashes(request, time, channels);
        return result;
    }
    if (type == Request::ColorMode)
        return setGroups([&](EmitterGroupState& group) { return SetColorMode(request, group); });
    if (type == Request::Shutter)
        return setGroups([&](EmitterGroupState& group) {
            return SetShutter(request, time, channels.pulsePhase, group.shutter);
        });
    if (IsOfFlashes(type))
        return setGroups([&](EmitterGroupState& group) { return SetFlashes(request, value, group.shutter); });
    return ForEachChannel(request, channels,
                          [&](MechanicalChannel& channel) { return SetTarget(request, value, channel); });
}

void ReleaseRequest(const ControlRequest& request, const MechanicalDefinition& definition,
                    MechanicalChannels& channels) {
    const uint32_t type = request.type;
    // A request for the colour mode frees it in any case; one for a colour channel only if it
    // held, since only then did it take the mode along.
    if (request.group <= 1 &&
        (type == Request::ColorMode || (request.hold && GetImpliedColorMode(type) != 0)))
        ForEachIndex(request, channels.cells.GetCount(), [&](size_t cell) {
            EmitterGroupState& group = channels.cells[cell].groups[request.group];
            group.isColorModeHeld = false;
            // The group returns to the mode of its definition, not to the one it had before the
            // hold.
            group.SetColorMode(definition.cells[cell].colorModes[request.group]);
            return Result::Applied;
        });
    ControlRequest held = request;
    // The hold of flash settings lies on the shutter's channel, so that is what has to be freed.
    if (IsOfFlashes(type))
        held.type = Request::Shutter;
    ForEachChannel(held, channels, [](MechanicalChannel& channel) {
        channel.isHeld = false;
        return Result::Applied;
    });
}

} // namespace Model::RealTime
