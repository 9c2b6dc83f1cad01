/*
 * Builds the description of a fixture from which its mechanics are simulated, and sets their state
 * at the start. Describe gathers cells, emitters, wheels, framing and heads, whose places in their
 * lists serve as their numbers, so the order of the lists matters. ChooseColorModes fills in what
 * depends on the controllers' active modes, and can also be called alone on cells that exist
 * already. Start sends its requests through the fixture while it holds the handler lock.
 */
#include "Model/Base/Fixtures/LightingFixtureMechanics.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/RealTime/MechanicalHandlerLock.h"

#include <algorithm>

namespace Model::Base {

using AxisKind = LightingFixturePart::AxisKind;
using Command = FixtureControllerParameter::Command;
using Core::Types::XyColor;
using Emitters = RealTime::MechanicalColorimetry::EmitterDefinition;
using LightSource = LightingFixtureLightSource;
using RealTime::ControlRequest;
using RealTime::MechanicalDefinition;

namespace {

// Cells count from 1, so a source without apertures, or with cell 0, is taken to begin at cell 1.
uint16_t GetFirstCell(const LightSource& source) {
    return static_cast<uint16_t>(source.apertures.IsEmpty() ? 1 : std::max(source.apertures[0].cell, 1u));
}

/// Calls the function for each command of the active modes until it is true.
template <typename Predicate>
bool HasActiveCommand(const Fixture& fixture, Predicate predicate) {
    // A predicate that returns false throughout visits the commands of all active modes, which
    // ChooseColorModes relies on.
    for (const FixtureController* const controller : fixture.controllers) {
        const FixtureControllerMode* const mode = controller->GetActiveMode();
        if (mode && mode->HasCommand(predicate))
            return true;
    }
    return false;
}

// A dimmer belongs here because its command, too, names the colour mode that it works in.
bool SetsColor(uint32_t type) {
    return type == ControlRequest::Dimmer ||
           (ControlRequest::Emitter1 <= type && type <= ControlRequest::Emitter8) ||
           (ControlRequest::ColorMode <= type && type <= ControlRequest::Blue) ||
           (ControlRequest::Hue <= type && type <= ControlRequest::XyBrightness);
}

/// Bits as in `Emitters::flags`, without the base emitter: a dimmer mixes no colour.
uint16_t GetColorEmitters(uint32_t type) {
    // Bit 0 is the base emitter, so the first colour starts at 2: Emitter1 gives 2, Emitter8 gives
    // 256. Red shares its bit with Emitter1.
    if (ControlRequest::Emitter1 <= type && type <= ControlRequest::Emitter8)
        return static_cast<uint16_t>(2 << (type - ControlRequest::Emitter1));
    if (ControlRequest::Red <= type && type <= ControlRequest::Blue)
        return static_cast<uint16_t>(2 << (type - ControlRequest::Red));
    return 0;
}

void DescribeCells(const LightingFixture& fixture, MechanicalDefinition& definition) {
    std::vector<MechanicalDefinition::Cell>& cells = definition.cells;
    cells.resize(std::min(fixture.definition.cellCount, MechanicalDefinition::MostCells));
    // One past the last light source stands for none, and stays so for cells that no aperture
    // names.
    for (MechanicalDefinition::Cell& cell : cells)
        cell.emitter = fixture.lightSources.GetCount(); // None.
    // The first one that names a cell has it.
    for (uint32_t i = fixture.lightSources.GetCount(); i-- > 0;) {
        for (const LightSource::Aperture& aperture : fixture.lightSources.At(i)->apertures) {
            // The numbers are unsigned, so cell 0 wraps to a huge value and fails this check along
            // with cells beyond the end.
            if (aperture.cell - 1 < cells.size())
                cells[aperture.cell - 1].emitter = i;
        }
    }
    LightingFixtureMechanics::ChooseColorModes(fixture, cells);
}

/// Files without a lamp's technology say the same as those of bulbs. A filament of 3,700 K would melt.
bool IsIncandescent(const LightSource& source) {
    // The hotter the light, the smaller its x, so a greater x than that of this temperature means
    // a cooler source.
    constexpr float Hottest = 3700;
    return source.lampTechnology == 0 && source.white.x > XyColor::FromColorTemperature(Hottest).x;
}

Emitters DescribeEmitters(const LightingFixture& fixture, const LightSource& source) {
    Emitters emitters;
    // At least the base emitter is there, even when the fixture reports no colour controls.
    emitters.flags = std::max(fixture.GetCellColorControls(GetFirstCell(source), true), uint16_t{1});
    // A source that mixes colours doesn't count as thermal, whatever its white looks like.
    emitters.isThermal = IsIncandescent(source) && emitters.flags == Emitters::Base;
    if (const LightingFixtureOptics* const optics = source.GetActiveOptics())
        emitters.power = static_cast<float>(optics->rating);
    emitters.emitters[0] = source.white;
    emitters.emitters[1] = source.red;
    emitters.emitters[2] = source.green;
    emitters.emitters[3] = source.blue;
    // The first four places belong to white, red, green and blue, in the order of the flag bits.
    // Auxiliary colours that don't fit behind them are left out.
    const size_t count = std::min<size_t>(source.auxiliaryColors.GetCount(), emitters.emitters.size() - 4);
    std::copy_n(source.auxiliaryColors.begin(), count, emitters.emitters.begin() + 4);
    if (source.rgbModeModel == 1) {
        emitters.referenceTemperature = 3200;
        emitters.referencePrimaries = {{{0.7374f, 0.2653f}, {0.1596f, 0.8404f}, {0.0366f, 0.0001f}}};
    }
    // The range is stored by axis, the limits are wanted as two corners, so the middle values
    // change places.
    const auto& [smallestX, greatestX, smallestY, greatestY] = source.chromaticityRange;
    emitters.smallestXy = {smallestX, smallestY};
    emitters.greatestXy = {greatestX, greatestY};
    return emitters;
}

MechanicalDefinition::Wheel DescribeWheel(const LightingFixtureWheel& wheel) {
    // Finding a slot takes this long at most: a wheel with a minimum time of 2 seconds still turns
    // to a slot in 0.3, but spins at 2. One with 0.1 keeps 0.1 for both.
    constexpr float SlowestTurn = 0.3f; // To find a slot.
    const uint32_t frameCount = wheel.frameList.Get() ? wheel.frameList->frames.GetCount() : 0;
    return {.slotCount = static_cast<uint8_t>(std::min(frameCount, MechanicalDefinition::MostSlots)),
            .isLine = wheel.type == LightingFixtureWheel::ScrollerType,
            .turnTime = std::min(wheel.minimumTime, SlowestTurn),
            .fastestSpinTime = wheel.minimumTime,
            .slowestSpinTime = wheel.maximumTime,
            .rotationTime = std::min(wheel.minimumFrameTime, SlowestTurn),
            .fastestRotationSpinTime = wheel.minimumFrameTime,
            .slowestRotationSpinTime = wheel.maximumFrameTime};
}

uint32_t CountHeads(const LightingFixture& fixture) {
    const LightingFixtureDefinition& definition = fixture.definition;
    // Any axis of its own makes the fixture one head, which parts can raise but not lower.
    uint32_t count = definition.panRange != 0 || definition.tiltRange != 0 || definition.pitchRange != 0;
    for (const LightingFixturePart* const part : fixture.parts) {
        // Joints number their heads from 1, so the greatest number is the count: parts with axes 1
        // and 3 give 3 heads. Heads of accessories share these numbers and are not added up.
        if (part->joint.parentIndex != -1 && part->joint.axis != AxisKind::None)
            count = std::max(count, part->joint.axisIndex);
    }
    // The fixture moves with what its accessories do.
    for (const LightingFixture* const accessory : {fixture.frontMount.Get(), fixture.yoke.Get()}) {
        if (accessory)
            count = std::max(count, CountHeads(*accessory));
    }
    return std::min(count, LightingFixtureDefinition::MaxParts);
}

MechanicalDefinition::Head DescribeHead(const LightingFixture& fixture, uint32_t index) {
    const auto describe = [&](AxisKind kind, float time, float range) {
        // The number is counted from 1, as in the joints. A part that has this axis overrides the
        // fixture's own time and range, even with zeros.
        const LightingFixturePart* const part = fixture.parts.FindIf([&](const LightingFixturePart& item) {
            return item.joint.axis == kind && item.joint.axisIndex == index;
        });
        if (part) {
            time = part->joint.minimumTime;
            range = part->joint.range;
        }
        MechanicalDefinition::Axis axis;
        // Zero means not known, or no such axis, so the defaults of the axis stay, and a range of
        // 0 divides nothing.
        if (time != 0)
            axis.fastestTime = time;
        // One full turn as a share of the range: 540 degrees give about 0.67.
        if (range != 0)
            axis.spinRange = 360 / range;
        return axis;
    };
    const LightingFixtureDefinition& definition = fixture.definition;
    return {describe(AxisKind::Pan, definition.panMinimumTime, definition.panRange),
            describe(AxisKind::Tilt, definition.tiltMinimumTime, definition.tiltRange),
            describe(AxisKind::Pitch, definition.pitchMinimumTime, definition.pitchRange).fastestTime};
}

} // namespace

MechanicalDefinition LightingFixtureMechanics::Describe(const LightingFixture& fixture) {
    MechanicalDefinition mechanics;
    DescribeCells(fixture, mechanics);
    // One entry for each light source, in the same order, because the cells refer to emitters by
    // the number of their source.
    for (const LightSource* const source : fixture.lightSources)
        mechanics.emitters.push_back(DescribeEmitters(fixture, *source));
    const LightingFixtureDefinition& definition = fixture.definition;
    mechanics.strobeFrequencies = {definition.minimumStrobeFrequency, definition.maximumStrobeFrequency};
    mechanics.flashDurations = {definition.minimumStrobeDuration, definition.maximumStrobeDuration};
    for (const LightingFixtureWheel* const wheel : fixture.wheels)
        mechanics.wheels.push_back(DescribeWheel(*wheel));
    mechanics.framing = {.isDirect =
                             fixture.externalAccessory.Get() == LightingFixture::AccessoryTypes::BarnDoors,
                         .greatestAngle = definition.largestBladeAngle,
                         .layout = definition.bladeLayout,
                         .smallestGap = definition.smallestBladeGap};
    const uint32_t headCount = CountHeads(fixture);
    // Joints count heads from 1, the list from 0.
    for (uint32_t i = 0; i < headCount; ++i)
        mechanics.heads.push_back(DescribeHead(fixture, i + 1));
    return mechanics;
}

void LightingFixtureMechanics::ChooseColorModes(const Fixture& fixture,
                                                std::vector<MechanicalDefinition::Cell>& cells) {
    for (MechanicalDefinition::Cell& cell : cells) {
        // Cleared first, so that a second call after a change of mode doesn't keep or add to old
        // results. The emitter of a cell is left alone.
        cell.colorModes = {};
        cell.drivenEmitters = {};
    }
    HasActiveCommand(fixture, [&cells](const Command& command) {
        // The group is an index into the two arrays of the cell, so anything above 1 must not get
        // past here.
        if (!SetsColor(command.type) || command.hold || command.group > 1)
            return false;
        // Cells count from 1. A command for cells 0 to 9 on a fixture of 4 reaches cells 1 to 4.
        for (size_t i = std::max<size_t>(command.first, 1); i <= std::min<size_t>(command.last, cells.size());
             ++i) {
            uint32_t& mode = cells[i - 1].colorModes[command.group];
            mode = mode ? mode : command.identifier; // The first one counts.
            // Unlike the mode, emitters add up over the commands, including those whose mode came
            // too late to count.
            cells[i - 1].drivenEmitters[command.group] |= GetColorEmitters(command.type);
        }
        return false;
    });
    // Zero meant that no mode was found, which had to stay visible until the last command was
    // seen.
    for (MechanicalDefinition::Cell& cell : cells)
        std::ranges::replace(cell.colorModes, 0, ControlRequest::EmitterLevels);
}

void LightingFixtureMechanics::Start(LightingFixture& fixture) {
    // Held until the end of the function, since each request below hands it to ApplyControl.
    RealTime::MechanicalHandlerLock lock;
    const auto request = [&](const ControlRequest& what, float value) {
        fixture.ApplyControl(lock, what, value);
    };
    const bool hasMode = HasActiveCommand(fixture, [](const Command&) { return true; });
    for (const LightSource* const source : fixture.lightSources) {
        const uint16_t first = GetFirstCell(*source);
        // The first cell speaks for the whole source here, although the requests below go to each
        // of its apertures.
        const bool hasDimmer = HasActiveCommand(fixture, [first](const Command& command) {
            return command.type == ControlRequest::Dimmer && command.first <= first && first <= command.last;
        });
        // Discharge lamps are always lit, and dim with a shutter.
        if (!hasMode || hasDimmer || fixture.GetCellColorControls(first, true) > Emitters::Base)
            continue;
        for (const LightSource::Aperture& aperture : source->apertures) {
            // Request fields have 16 bits, so the number is limited before the cast, and 0 becomes
            // cell 1.
            const auto cell = static_cast<uint16_t>(std::clamp(aperture.cell, 1u, 65535u));
            request({.type = ControlRequest::Dimmer,
                     .identifier = ControlRequest::EmitterLevels,
                     .first = cell,
                     .last = cell},
                    1);
        }
    }
    // Independent of the lamps above: this runs even when no mode is active. Requests number
    // wheels from 1, the list from 0.
    for (uint16_t i = 0; i < fixture.wheels.GetCount(); ++i) {
        const auto number = static_cast<uint16_t>(i + 1);
        if (fixture.wheels.At(i)->HasOnlyTypeOneGobos())
            request({.type = ControlRequest::WheelInsertion, .first = number, .last = number}, 0);
    }
}

} // namespace Model::Base
