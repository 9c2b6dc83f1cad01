/*
 * Drives mechanical handlers with random definitions, requests and time steps, and checks after
 * each frame that no output has become infinite or NaN. ChooseDefinition makes up a fixture,
 * ApplyAnything sends it a request, and FindWrongPart looks through the outputs. All choices draw
 * from one shared generator, so adding, removing or moving a single draw changes everything that
 * is chosen after it.
 */
#include "Core/RandomGenerator.h"
#include "TestMechanics.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <string>

namespace Model::RealTime {
namespace {

/// Goes on where the last test ended: to search for longer, run with --gtest_repeat.
Core::RandomGenerator& GetRandom() {
    // The fixed seed makes a new process repeat the same choices, so a failure can be found again.
    static Core::RandomGenerator random(1);
    return random;
}

// Gives 0 to count - 1. The count must not be 0, as it is the divisor.
uint32_t Choose(uint32_t count) {
    return GetRandom().Next() % count;
}

/// Mostly what a fixture may have, and sometimes what only a damaged file holds.
float ChooseNumber(float greatest) {
    constexpr float Infinity = std::numeric_limits<float>::infinity();
    constexpr float Wrong[] = {0, -1, -1e30f, 1e-38f, 1e-30f, 1e30f, 3e38f, Infinity, -Infinity, NAN};
    // One draw in 20 takes an entry of Wrong; the others give one of 1001 even steps from 0 up to
    // and including greatest. For 2000 these are 0, 2, 4 and so on.
    return Choose(20) == 0 ? Wrong[Choose(std::size(Wrong))]
                           : greatest * static_cast<float>(Choose(1001)) / 1000;
}

void Fill(std::initializer_list<float*> numbers, float greatest) {
    for (float* const number : numbers)
        *number = ChooseNumber(greatest);
}

// Lists may come out empty, and limits that belong together are drawn apart, so a minimum may well
// be above its maximum. Code that takes a definition has to bear both.
MechanicalDefinition ChooseDefinition() {
    MechanicalDefinition definition;
    definition.cells.resize(Choose(5));
    for (auto& cell : definition.cells)
        cell = {Choose(4), Choose(2) == 0, {80 + Choose(9), 80 + Choose(9)}};
    definition.emitters.resize(Choose(3));
    for (auto& emitters : definition.emitters) {
        // Nine definitions of emitters in ten keep one of these four values and the default
        // colours. The tenth gets any nine bits, 0 to 511, and perhaps emitters, a temperature,
        // primaries or limits of its own.
        constexpr uint16_t Flags[] = {0, 1, 14, 15};
        emitters.flags = Flags[Choose(std::size(Flags))];
        emitters.isThermal = Choose(2) == 0;
        emitters.power = ChooseNumber(2000);
        if (Choose(10) != 0)
            continue; // New colours take their time.
        emitters.flags = static_cast<uint16_t>(Choose(512));
        if (Choose(2) == 0)
            for (auto& emitter : emitters.emitters)
                emitter = {ChooseNumber(0.7f), ChooseNumber(0.8f), ChooseNumber(1)};
        if (Choose(2) == 0)
            emitters.referenceTemperature = ChooseNumber(9000);
        if (Choose(4) == 0)
            emitters.referencePrimaries[Choose(3)] = {ChooseNumber(1), ChooseNumber(1)};
        if (Choose(4) == 0)
            Fill({&emitters.smallestXy.x, &emitters.greatestXy.y}, 1);
    }
    Fill({&definition.strobeFrequencies.minimum, &definition.strobeFrequencies.maximum}, 50);
    Fill({&definition.flashDurations.minimum, &definition.flashDurations.maximum, &definition.irisTime,
          &definition.frostTime, &definition.focusTime, &definition.zoomTime, &definition.colorFlagTime},
         1);
    definition.wheels.resize(Choose(3));
    for (auto& wheel : definition.wheels) {
        wheel.slotCount = static_cast<uint8_t>(Choose(10));
        wheel.isLine = Choose(3) == 0;
        Fill({&wheel.turnTime, &wheel.fastestSpinTime, &wheel.slowestSpinTime, &wheel.rotationTime,
              &wheel.fastestRotationSpinTime, &wheel.slowestRotationSpinTime},
             10);
    }
    auto& framing = definition.framing;
    framing.isDirect = Choose(4) == 0;
    framing.layout = Choose(6);
    Fill({&framing.greatestInsertion, &framing.smallestGap}, 2);
    framing.greatestAngle = ChooseNumber(100);
    definition.heads.resize(Choose(3));
    for (auto& head : definition.heads)
        Fill({&head.pan.fastestTime, &head.pan.slowestTime, &head.pan.spinRange, &head.tilt.fastestTime,
              &head.tilt.slowestTime, &head.tilt.spinRange, &head.fastestPitchTime},
             10);
    // At least 1, because StayFinite starts moves on extra channel 0.
    definition.extraChannelCount = 1 + Choose(3);
    return definition;
}

// Sends one request that need not fit the handler's definition: type, identifier, group and range
// are drawn without a look at what the fixture has.
void ApplyAnything(MechanicalHandler& handler) {
    ControlRequest request;
    request.type = Choose(130);
    // Types 0 to 128 stay as they are, and 129 is turned into ExtraChannel.
    request.type = request.type < 129 ? request.type : static_cast<uint32_t>(ControlRequest::ExtraChannel);
    const uint32_t firstIdentifiers[] = {30, 40, 60, 80};
    request.identifier = firstIdentifiers[Choose(4)] + Choose(10);
    request.group = static_cast<uint8_t>(Choose(3));
    request.first = static_cast<uint16_t>(Choose(4));
    // The range does not run backwards, but it may reach 3 + 3 = 6, beyond the end of any list
    // that ChooseDefinition makes.
    request.last = static_cast<uint16_t>(request.first + Choose(4));
    request.hold = Choose(8) == 0;
    // These two types take numbers up to 20,000, where the others get a fraction from 0 to 1.
    const bool isKelvin =
        request.type == ControlRequest::ColorTemperature || request.type == ControlRequest::WhitePoint;
    handler.ApplyControlNow(request, ChooseNumber(isKelvin ? 20'000 : 1));
    // The release follows whether or not this request was a hold, so releasing what is not held
    // gets tried too.
    if (Choose(8) == 0)
        handler.ReleaseHolds(request);
}

/// The part of the outputs that holds something else than a number; empty when all are fine.
std::string FindWrongPart(const MechanicalState& state) {
    // When several parts are wrong, the last one checked gives its name.
    std::string wrong;
    const auto check = [&](const char* part, std::initializer_list<float> numbers) {
        for (const float number : numbers)
            if (!std::isfinite(number))
                wrong = part;
    };
    for (const auto& cell : state.cells)
        check("cells",
              {cell.color.x, cell.color.y, cell.color.z, cell.closedFraction, cell.shutterCode, cell.zoom});
    for (const auto& wheel : state.wheels)
        check("wheels", {wheel.position, wheel.rotation, wheel.insertion, wheel.orientation});
    for (const auto& blade : state.blades)
        check("blades", {blade.insertion, blade.angle});
    for (const auto& head : state.heads)
        check("heads", {head.pan, head.tilt, head.pitch});
    for (const auto& vector : {state.mediaScale, state.mediaKeystone, state.mediaOffset, state.mediaShift})
        check("media", {vector.x, vector.y});
    check("fixture", {state.blinder, state.frost[0], state.frost[1], state.frost[2], state.focus, state.iris,
                      state.filamentAngle, state.framingRotation});
    for (const float number : state.colorFlags)
        check("colour flags", {number});
    for (const float number : state.extraChannels)
        check("extra channels", {number});
    return wrong;
}

TEST(RandomMechanics, StayFinite) {
    TestManager manager;
    for (int definition = 0; definition < 20; ++definition) {
        TestHandler handler(manager, ChooseDefinition());
        for (int tick = 0; tick < 200; ++tick) {
            for (uint32_t count = Choose(8); count > 0; --count)
                ApplyAnything(handler);
            // The definition changes in the middle of a run and without a Reset, so state from the
            // old one meets lists of other lengths.
            if (Choose(50) == 0)
                handler.SetDefinition(ChooseDefinition());
            if (Choose(20) == 0)
                handler.StartMove(0, ChooseNumber(2), ChooseNumber(4));
            // A third of the steps take 0 to 5000 ms. Time may thus stand still, for which Run
            // would not do: it runs no frame when there is no time to pass.
            manager.time += Choose(3) == 0 ? Choose(5001) : 16;
            // The outputs are written in Update, so without this request the check below could
            // read those of an earlier frame.
            handler.RequestUpdate();
            manager.RunFrame();
            ASSERT_EQ(FindWrongPart(handler.outputs), "");
        }
    }
}

} // namespace
} // namespace Model::RealTime
