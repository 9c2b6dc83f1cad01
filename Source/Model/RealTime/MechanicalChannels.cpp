/*
 * Keeps the moving state of a whole fixture and leads requests to it. SetDefinition sizes the
 * arrays and sets what the mechanics allow, Reset puts everything to its start, and Find gives the
 * channel that a request sets. Step moves all of them on by the same time and reports whether
 * something changed; CanRest looks for shutter effects that would go on regardless. Reset reads
 * the definition by the counts that SetDefinition left, so it has to follow it, with the same
 * definition.
 */
#include "Model/RealTime/MechanicalChannels.h"

#include <atomic>

namespace Model::RealTime {

namespace {

/// The warming of a lamp's filament.
constexpr float SecondsPerWatt = 0.00007f;

/// Scattered over ten seconds, and the same in each run of the program.
uint32_t ChoosePulsePhase() {
    // The running number goes into the generator, so the phase depends only on the order of
    // construction. It is atomic so that constructions on several threads still get numbers of
    // their own.
    static std::atomic<uint32_t> count = 0;
    return Core::RandomGenerator(++count).Next() % 10'000;
}

/// Times of a whole turn become those of one unit.
void SetCircle(MechanicalSlotChannel& channel, float length, float turnTime, float spinTime) {
    // A wheel of 8 slots that turns once in 4 s needs 0.5 s for each slot. A length of 0 gives
    // times of 0 instead of a division by 0; for travelTime that means no limit.
    channel.length = channel.spinLength = length;
    channel.travelTime = length > 0 ? turnTime / length : 0;
    channel.spinStepTime = length > 0 ? spinTime / length : 0;
}

// Unlike a circle, an axis has its whole range as one unit, with 0.5 in the middle, so the time
// needs no division.
void SetAxis(MechanicalSlotChannel& channel, float time, float spinRange) {
    channel.isLine = true;
    channel.travelTime = channel.spinStepTime = time;
    channel.spinLength = spinRange;
}

// A mode or direction from earlier requests must not outlive the reset.
void Reset(MechanicalSlotChannel& channel, float value) {
    channel.Reset(value);
    channel.mode = ControlRequest::Position;
    channel.direction = ControlRequest::Forward;
}

} // namespace

MechanicalChannels::MechanicalChannels() : pulsePhase(ChoosePulsePhase()) {}

void MechanicalChannels::SetDefinition(const MechanicalDefinition& definition) {
    // Growing may move the elements, so pointers that Find gave to cells, wheels, heads or extra
    // channels hold only until here.
    cells.SetCount(definition.cells.size());
    for (size_t i = 0; i < cells.GetCount(); ++i) {
        const uint32_t emitter = definition.cells[i].emitter;
        const bool isThermal = emitter < definition.emitters.size() && definition.emitters[emitter].isThermal;
        // A thermal emitter of 1000 W takes 0.07 s for the whole way. Others, and cells whose
        // emitter index is out of range, get 0 and follow at once.
        const float time = isThermal ? definition.emitters[emitter].power * SecondsPerWatt : 0;
        cells[i].level.travelTime = time;
        cells[i].zoom.travelTime = definition.zoomTime;
        for (EmitterGroupState& group : cells[i].groups) {
            group.SetTravelTime(time);
            group.shutter.frequencies = definition.strobeFrequencies;
            group.shutter.flashDurations = definition.flashDurations;
        }
    }
    iris.travelTime = definition.irisTime;
    focus.travelTime = definition.focusTime;
    for (MechanicalChannel& channel : frost)
        channel.travelTime = definition.frostTime;
    for (MechanicalChannel& channel : colorFlags)
        channel.travelTime = definition.colorFlagTime;

    wheels.SetCount(definition.wheels.size());
    for (size_t i = 0; i < wheels.GetCount(); ++i) {
        const MechanicalDefinition::Wheel& wheel = definition.wheels[i];
        SetCircle(wheels[i].position, wheel.slotCount, wheel.turnTime, wheel.fastestSpinTime);
        SetCircle(wheels[i].rotation, 360, wheel.rotationTime, wheel.fastestRotationSpinTime);
        wheels[i].position.isLine = wheel.isLine;
    }
    heads.SetCount(definition.heads.size());
    for (size_t i = 0; i < heads.GetCount(); ++i) {
        const MechanicalDefinition::Head& head = definition.heads[i];
        for (HeadHalf& half : heads[i]) {
            SetAxis(half[0], head.pan.fastestTime, head.pan.spinRange);
            SetAxis(half[1], head.tilt.fastestTime, head.tilt.spinRange);
            SetAxis(half[2], head.fastestPitchTime, 1);
        }
    }
    extraChannels.SetCount(definition.extraChannelCount);
}

void MechanicalChannels::Reset(const MechanicalDefinition& definition) {
    for (size_t i = 0; i < cells.GetCount(); ++i) {
        cells[i].level.Reset(1);
        cells[i].zoom.Reset(0);
        for (size_t group = 0; group < 2; ++group)
            cells[i].groups[group].Reset(definition.cells[i].colorModes[group]);
    }
    ForEachOfFixture([](MechanicalChannel& channel) { channel.Reset(0); });
    // Has to come after the loop, which has just set it to 0 with the others.
    focus.Reset(1);
    for (Wheel& wheel : wheels) {
        // The namespace is needed: inside the class, the plain name finds only the member
        // function.
        RealTime::Reset(wheel.position, 0);
        RealTime::Reset(wheel.rotation, 0);
        wheel.insertion.Reset(1);
        wheel.orientation.Reset(0);
    }
    for (Head& head : heads)
        for (HeadHalf& half : head)
            for (MechanicalSlotChannel& axis : half)
                RealTime::Reset(axis, 0.5f);
    for (MechanicalChannel& channel : extraChannels)
        channel.Reset(0);
}

bool MechanicalChannels::Step(uint32_t time, int32_t milliseconds) {
    bool isChanged = false;
    // With |= each channel gets its step; a || would stop at the first change and leave the rest
    // where they are. Because the parameter is auto, a MechanicalSlotChannel is stepped as its own
    // type and not as its base.
    const auto step = [&](auto& channel) { isChanged |= channel.Step(milliseconds); };
    for (Cell& cell : cells) {
        step(cell.level);
        step(cell.zoom);
        for (EmitterGroupState& group : cell.groups)
            isChanged |= group.Step(time, milliseconds);
    }
    ForEachOfFixture(step);
    for (Wheel& wheel : wheels) {
        step(wheel.position);
        step(wheel.rotation);
        step(wheel.insertion);
        step(wheel.orientation);
    }
    for (Head& head : heads)
        for (HeadHalf& half : head)
            for (MechanicalSlotChannel& axis : half)
                step(axis);
    for (MechanicalChannel& channel : extraChannels)
        step(channel);
    return isChanged;
}

bool MechanicalChannels::CanRest() const {
    // An effect of the shutter runs on with time, even when a single step happens to change
    // nothing.
    for (const Cell& cell : cells)
        for (const EmitterGroupState& group : cell.groups)
            if (group.shutter.effect != ShutterState::Effect::None)
                return false;
    return true;
}

MechanicalChannel* MechanicalChannels::Find(uint32_t type, uint32_t index, uint32_t group) {
    using Request = ControlRequest;
    // 0 minus 1 wraps round to 4294967295, which fails each comparison below, so a single check
    // covers both ends of a range.
    const uint32_t place = index - 1; // Without an index it is out of any range.
    switch (type) {
    case Request::Blinder:
        return &blinder;
    case Request::Iris:
        return &iris;
    case Request::Focus:
        return &focus;
    case Request::FilamentAngle:
        return &filamentAngle;
    case Request::FramingRotation:
        return &framingRotation;
    case Request::Frost:
        return place < frost.size() ? &frost[place] : nullptr;
    case Request::CellLevel:
        return place < cells.GetCount() ? &cells[place].level : nullptr;
    case Request::Zoom:
        return place < cells.GetCount() ? &cells[place].zoom : nullptr;
    case Request::Pan:
    case Request::Tilt:
    case Request::Pitch:
        // Pan, Tilt and Pitch must have consecutive values in the order of HeadHalf. The ranges
        // below depend on the order of their arrays in the same way.
        return place < heads.GetCount() && group < 2 ? &heads[place][group][type - Request::Pan] : nullptr;
    case Request::WheelPosition:
        return place < wheels.GetCount() ? &wheels[place].position : nullptr;
    case Request::WheelRotation:
        return place < wheels.GetCount() ? &wheels[place].rotation : nullptr;
    case Request::WheelInsertion:
        return place < wheels.GetCount() ? &wheels[place].insertion : nullptr;
    case Request::WheelOrientation:
        return place < wheels.GetCount() ? &wheels[place].orientation : nullptr;
    case Request::ExtraChannel:
        return place < extraChannels.GetCount() ? &extraChannels[place] : nullptr;
    }
    if (type >= Request::CyanFlag && type <= Request::ColdFlag)
        return &colorFlags[type - Request::CyanFlag];
    if (type >= Request::MediaScaleX && type <= Request::MediaShiftY)
        return &media[type - Request::MediaScaleX];
    if (type >= Request::BladeInsertion && type <= Request::BladeEndA)
        return place < blades.size() ? &blades[place][type - Request::BladeInsertion] : nullptr;
    // What is left can only belong to an emitter group, which has the last word on whether it
    // knows the type.
    return place < cells.GetCount() && group < 2 ? cells[place].groups[group].Find(type) : nullptr;
}

// Reset and Step both go through here, so a new channel of this kind has to be added, or it is
// neither reset nor moved. Cells, wheels, heads and extra channels are handled by the callers,
// since their number depends on the definition.
template <typename Function>
void MechanicalChannels::ForEachOfFixture(Function function) {
    for (MechanicalChannel* const channel : {&blinder, &filamentAngle, &iris, &focus, &framingRotation})
        function(*channel);
    for (MechanicalChannel& channel : frost)
        function(channel);
    for (Blade& blade : blades)
        for (MechanicalChannel& channel : blade)
            function(channel);
    for (MechanicalChannel& channel : media)
        function(channel);
    for (MechanicalChannel& channel : colorFlags)
        function(channel);
}

} // namespace Model::RealTime
