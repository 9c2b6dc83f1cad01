/*
 * Runs whole handlers against a test manager that supplies frames and time. A request given to
 * ApplyControlNow sets targets in the handler's channels, the manager's frames move them, and the
 * handler writes the result to its outputs. The tests compare these outputs after some time or
 * once everything has settled. They also cover merging two states, holding a handler's lock across
 * several requests, and a handler that has no manager.
 */
#include "Model/RealTime/MechanicalHandler.h"

#include "ExpectNear.h"
#include "Model/RealTime/MechanicalHandlerLock.h"
#include "TestMechanics.h"

#include <gtest/gtest.h>

#include <thread>

namespace Model::RealTime {
namespace {

using Request = ControlRequest;

// Indexes count from 1, so index 1 is element 0 of the outputs. The index fills two neighbouring
// fields, which makes the request concern a single part.
Request MakeRequest(uint32_t type, uint32_t identifier = 0, uint16_t index = 1, uint8_t group = 0) {
    return {type, identifier, 0, group, index, index, false};
}

// The smallest lamp that can shine and move: one cell, one emitter and one head, each reached by
// the default index of 1.
MechanicalDefinition MakeLamp() {
    MechanicalDefinition definition;
    definition.cells.resize(1);
    definition.emitters.resize(1);
    definition.emitters[0].flags = 1;
    definition.heads.resize(1);
    return definition;
}

class MechanicalHandlerTest : public testing::Test {
protected:
    /// Lets everything arrive.
    const MechanicalState& Settle(TestHandler& handler) {
        // The request makes sure that the outputs are written again even if no channel moves. The
        // result refers to the handler's own outputs, so a reference kept by a test shows later
        // changes too.
        handler.RequestUpdate();
        manager_.Run(10'000);
        return handler.outputs;
    }

    TestManager manager_;
};

TEST_F(MechanicalHandlerTest, MovesInFramesAndTellsItsOwner) {
    TestHandler lamp(manager_, MakeLamp());
    // Being set up may already have caused updates, so counting starts here.
    lamp.updates = 0;
    manager_.Run(100, 10);
    EXPECT_EQ(lamp.updates, 0);
    lamp.RequestUpdate();
    manager_.Run(100, 10);
    // One request gives a single update during the run.
    EXPECT_EQ(lamp.updates, 1);

    // Applying sets the target only; the output follows in the next frames, so pan is still 0
    // right after. Values from 0 to 1 become a pan from -1 to 1.
    EXPECT_EQ(lamp.ApplyControlNow(MakeRequest(Request::Pan, Request::Position), 1), ControlResult::Applied);
    EXPECT_EQ(lamp.outputs.heads[0].pan, 0);
    manager_.Run(500); // A quarter of the range
    // The whole range takes 2 s. In 500 ms the channel goes from its middle, 0.5, to 0.75, which
    // is a pan of 0.5.
    EXPECT_FLOAT_EQ(lamp.outputs.heads[0].pan, 0.5f);
    EXPECT_EQ(Settle(lamp).heads[0].pan, 1);

    // Unregistered it stands still.
    lamp.UnregisterFromManager();
    // The request is kept though nothing moves: once registered again, the lamp goes to -1.
    // Registering twice must do no more than registering once.
    lamp.ApplyControlNow(MakeRequest(Request::Pan, Request::Position), 0);
    EXPECT_EQ(Settle(lamp).heads[0].pan, 1);
    lamp.RegisterWithManager();
    lamp.RegisterWithManager();
    EXPECT_EQ(Settle(lamp).heads[0].pan, -1);
}

/// The first frame of all takes no time, and neither does one that follows within the same millisecond.
TEST_F(MechanicalHandlerTest, AWheelGoesOnTurningAfterAFrameWithoutTime) {
    MechanicalDefinition definition;
    definition.wheels.push_back({.slotCount = 8, .fastestRotationSpinTime = 1});
    TestHandler lamp(manager_, definition);
    lamp.ApplyControlNow(MakeRequest(Request::WheelRotationMode, Request::Spin), 0);
    // Brings the first frame, in which no time passes. The wheel must not count as at rest just
    // because it didn't move in it.
    manager_.RunFrame();
    manager_.Run(250);
    // At one turn in a second, 250 ms make a quarter of 360 degrees.
    EXPECT_FLOAT_EQ(lamp.outputs.wheels[0].rotation, 90);
}

/// Shutters work in both groups of a cell or in their own one.
TEST_F(MechanicalHandlerTest, ACellShinesAsItsGroupsSay) {
    MechanicalDefinition definition = MakeLamp();
    definition.cells.resize(2);
    definition.cells[1].hasIndependentShutters = true;
    TestHandler lamp(manager_, definition);
    for (const uint16_t cell : {1, 2}) {
        lamp.ApplyControlNow(MakeRequest(Request::Dimmer, Request::EmitterLevels, cell, 0), 1);
        lamp.ApplyControlNow(MakeRequest(Request::Dimmer, Request::EmitterLevels, cell, 1), 0.5f);
        lamp.ApplyControlNow(MakeRequest(Request::CellLevel, 0, cell), 0.5f);
    }
    const auto& cells = Settle(lamp).cells;
    // Group 0 at 1 times the cell level of 0.5. Adding group 1 plainly would give 1.5 * 0.5 =
    // 0.75.
    EXPECT_FLOAT_EQ(cells[0].color.z, 0.5f);
    EXPECT_EQ(cells[0].closedFraction, 0);
    EXPECT_EQ(cells[0].shutterCode, cells[0].Open);

    // Goes to group 0 only. The first cell gets dark altogether, as its shutter works in both
    // groups. The second keeps the light of group 1, 0.5 * 0.5 = 0.25, although its closed
    // fraction is 1.
    for (const uint16_t cell : {1, 2})
        lamp.ApplyControlNow(MakeRequest(Request::Shutter, Request::CloseShutter, cell), 0);
    Settle(lamp);
    EXPECT_EQ(cells[0].color.z, 0);
    EXPECT_FLOAT_EQ(cells[1].color.z, 0.25f);
    EXPECT_EQ(cells[1].closedFraction, 1);
    EXPECT_EQ(cells[1].shutterCode, cells[1].Closing);

    lamp.ApplyControlNow(MakeRequest(Request::Shutter, Request::Strobe), 0);
    EXPECT_EQ(Settle(lamp).cells[0].shutterCode, 1);
    // A request type of its own, yet it ends the strobe that was started through Shutter.
    lamp.ApplyControlNow(MakeRequest(Request::StrobeOpen), 0);
    EXPECT_EQ(Settle(lamp).cells[0].shutterCode, MechanicalState::Cell::Open);

    // There is just one emitter, so this index leads nowhere and the cell has to be black.
    definition.cells[0].emitter = 7;
    lamp.SetDefinition(definition);
    ExpectNear(Settle(lamp).cells[0].color, {});
    // What went and comes back is where it was.
    MechanicalDefinition smaller = definition;
    smaller.cells.resize(1);
    // Removes the second cell from the outputs, but its channels keep their values for the day it
    // returns.
    lamp.SetDefinition(smaller);
    EXPECT_EQ(Settle(lamp).cells.size(), 1u);
    lamp.SetDefinition(definition);
    EXPECT_FLOAT_EQ(Settle(lamp).cells[1].color.z, 0.25f);
}

// Opposite blades, 0 and 2 or 1 and 3, may add up to 2 less the smallest gap, and the layout names
// the one of each pair that gives way. With Yield23, 1.5 against 1 leaves 2 - 1.5 = 0.5 for blade
// 2. With a gap of 0.25, 1 against 1 leaves 0.75. A blade with nothing opposite may go in by 2,
// and direct framing limits neither insertion nor angle.
TEST_F(MechanicalHandlerTest, BladesMeetButDontOverlap) {
    using Framing = MechanicalDefinition::Framing;
    const struct {
        Framing framing;
        std::array<float, 4> insertions;
        float angle; ///< Of the first and the third blade.
        std::array<MechanicalState::Blade, 4> expected;
    } cases[] = {
        {{.greatestAngle = 60}, {0.5f, 0, 0, 0}, 45, {{{0.5f, 45}, {}, {0, 45}, {}}}},
        {{.greatestAngle = 60}, {2, 0, 0, 0}, 45, {{{2, 45}, {}, {0, 45}, {}}}},
        {{.greatestAngle = 30}, {}, -45, {{{0, -30}, {}, {0, -30}, {}}}},
        {{.isDirect = true}, {3, 0, 0, 0}, 45, {{{3, 45}, {}, {0, 45}, {}}}},
        {{.greatestAngle = 60, .layout = Framing::Yield23},
         {1.5f, 2, 1, 2},
         0,
         {{{1.5f, 0}, {2, 0}, {0.5f, 0}, {0, 0}}}},
        {{.greatestAngle = 60, .layout = Framing::Yield01},
         {1.5f, 2, 1, 2},
         0,
         {{{1, 0}, {0, 0}, {1, 0}, {2, 0}}}},
        {{.greatestAngle = 60, .layout = Framing::Yield21, .smallestGap = 0.25f},
         {1, 1, 1, 1},
         0,
         {{{1, 0}, {0.75f, 0}, {0.75f, 0}, {1, 0}}}},
        // Tilted blades don't touch, though one end of each reaches beyond the middle.
        {{.greatestAngle = 60, .layout = Framing::Yield23},
         {0.75f, 0, 0.75f, 0},
         26.565f,
         {{{0.75f, 26.565f}, {}, {0.75f, 26.565f}, {}}}},
    };
    for (const auto& [framing, insertions, angle, expected] : cases) {
        // A new lamp for each case, so no blade starts where the last case left it.
        MechanicalDefinition definition;
        definition.framing = framing;
        TestHandler lamp(manager_, definition);
        for (uint16_t i = 0; i < 4; ++i)
            lamp.ApplyControlNow(MakeRequest(Request::BladeInsertion, 0, i + 1), insertions[i]);
        for (const uint16_t blade : {1, 3})
            lamp.ApplyControlNow(MakeRequest(Request::BladeAngle, 0, blade), angle);
        for (size_t i = 0; i < 4; ++i) {
            EXPECT_NEAR(Settle(lamp).blades[i].insertion, expected[i].insertion, 1e-3f) << i;
            EXPECT_NEAR(lamp.outputs.blades[i].angle, expected[i].angle, 1e-2f) << i;
        }
    }

    // No steeper than the blade can: the end that is out follows.
    MechanicalDefinition definition;
    // The tangent of this angle is 0.25. End A at 1 with the other end at 0 would need an
    // insertion of 0.5 and a tangent of 0.5. Held to 0.25, the insertion becomes 1 - 0.25 = 0.75
    // and the other end is drawn in to 0.5.
    definition.framing.greatestAngle = 14.0362f;
    TestHandler lamp(manager_, definition);
    lamp.ApplyControlNow(MakeRequest(Request::BladeEndA), 1);
    EXPECT_NEAR(Settle(lamp).blades[0].insertion, 0.75f, 1e-3f);
    EXPECT_NEAR(lamp.outputs.blades[0].angle, 14.0362f, 1e-2f);
}

TEST_F(MechanicalHandlerTest, AnAccessoryAtRestChangesNothing) {
    // A media scale of 1 is the one that changes nothing: the lamp's 2 has to come through the
    // merge as 2.
    const auto setUp = [&](TestHandler& lamp) {
        for (const uint32_t type : {Request::MediaScaleX, Request::MediaScaleY})
            lamp.ApplyControlNow(MakeRequest(type), 1);
    };
    TestHandler accessory(manager_, MakeLamp());
    setUp(accessory);
    TestHandler lamp(manager_, MakeLamp());
    const std::pair<uint32_t, float> values[] = {{Request::Dimmer, 0.5f},
                                                 {Request::Blinder, 0.25f},
                                                 {Request::Iris, 0.25f},
                                                 {Request::Zoom, 0.25f},
                                                 {Request::Frost, 0.25f},
                                                 {Request::Focus, 0.25f},
                                                 {Request::Pan, 0.25f},
                                                 {Request::Tilt, 0.25f},
                                                 {Request::Pitch, 0.25f},
                                                 {Request::CyanFlag, 0.25f},
                                                 {Request::FilamentAngle, 0.25f},
                                                 {Request::BladeInsertion, 0.25f},
                                                 {Request::FramingRotation, 0.25f},
                                                 {Request::MediaScaleX, 2},
                                                 {Request::MediaKeystoneX, 0.25f},
                                                 {Request::MediaOffsetY, 0.25f},
                                                 {Request::MediaShiftX, 0.25f}};
    for (const auto& [type, value] : values) {
        // The dimmer belongs to a colour mode and is addressed by it; the other types are asked
        // for by position.
        const uint32_t identifier = type == Request::Dimmer ? Request::EmitterLevels : Request::Position;
        EXPECT_EQ(lamp.ApplyControlNow(MakeRequest(type, identifier), value), ControlResult::Applied) << type;
    }
    // A copy, so that merging leaves the lamp's own outputs as they are for the comparison.
    MechanicalState merged = Settle(lamp);
    // If both were equal from the start, the check after the merge would prove nothing.
    EXPECT_NE(merged, accessory.outputs);
    merged.Merge(Settle(accessory));
    EXPECT_EQ(merged, lamp.outputs);

    // One that works has its effect.
    accessory.ApplyControlNow(MakeRequest(Request::Shutter, Request::CloseShutter), 0);
    accessory.ApplyControlNow(MakeRequest(Request::Blinder), 0.5f);
    accessory.ApplyControlNow(MakeRequest(Request::MediaKeystoneX), 0.5f);
    accessory.ApplyControlNow(MakeRequest(Request::Pan, Request::Position), 1);
    // Merging a second time is fine here, since the first merge changed nothing.
    merged.Merge(Settle(accessory));
    EXPECT_EQ(merged.cells[0].closedFraction, 1);
    // Each blinder takes its part of the light that is left: 1 - 0.75 * 0.5 = 0.625. Keystones add
    // up instead: 0.25 + 0.5 = 0.75.
    EXPECT_FLOAT_EQ(merged.blinder, 0.625f);
    EXPECT_FLOAT_EQ(merged.mediaKeystone.x, 0.75f);
    // The accessory's pan replaces the lamp's; a sum would be -0.5 + 1 = 0.5. Its tilt was left
    // alone, so the lamp's stays.
    EXPECT_EQ(merged.heads[0].pan, 1);
    EXPECT_EQ(merged.heads[0].tilt, -0.5f);
}

TEST(MechanicalState, FlagsTakeColorAway) {
    MechanicalState state;
    const std::array<Core::Types::Composite::Vector3f, 5> flags{
        {{0, 1, 1}, {1, 0, 1}, {1, 1, 0}, {1, 0.75f, 0.5f}, {0.5f, 0.75f, 1}}};
    ExpectNear(state.GetFilteredColor(flags), {1, 1, 1});
    // Each flag goes from clear to its own colour by its value, and all of them multiply. Red is
    // 0.75 from the first, green 0.75 from the fourth, and blue 0.5 * 0.5 = 0.25 from the third
    // and fourth. The blinder then halves everything.
    state.colorFlags = {0.25f, 0, 0.5f, 1, 0};
    state.blinder = 0.5f;
    ExpectNear(state.GetFilteredColor(flags), {0.375f, 0.375f, 0.125f});
    // A fully closed iris leaves no light, whatever the flags do.
    state.iris = 1;
    ExpectNear(state.GetFilteredColor(flags), {});
}

TEST_F(MechanicalHandlerTest, AllRequestsUnderALockShareOneTime) {
    TestHandler lamp(manager_, MakeLamp());
    MechanicalHandlerLock lock;
    lock.Acquire(lamp);
    const uint32_t time = lock.GetTime();
    EXPECT_EQ(time, manager_.time);
    manager_.time += 10;
    // Acquiring the same handler again doesn't block, and it keeps the time of the first call
    // although the clock has moved on.
    lock.Acquire(lamp);
    EXPECT_EQ(lock.GetTime(), time);
    // Others wait.
    std::atomic<bool> isDone = false;
    std::thread other([&] {
        lamp.ApplyControlNow(MakeRequest(Request::Blinder), 1);
        isDone = true;
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    // A slow start of the other thread can't make this fail: it only keeps the value false for
    // longer.
    EXPECT_FALSE(isDone);
    // Has to come before the join, or both threads would wait for each other. One release ends
    // both acquisitions.
    lock.Release();
    other.join();
    EXPECT_EQ(lamp.GetChannels().Find(Request::Blinder)->target, 1);
}

/// Tests and tools have none.
TEST(MechanicalHandler, WorksWithoutAManager) {
    class Lamp : public MechanicalHandler {
        void Update() override {}
    } lamp;
    lamp.SetDefinition(MakeLamp());
    lamp.Reset();
    // Without a manager this has nothing to do and must not fail.
    lamp.RegisterWithManager();
    EXPECT_EQ(lamp.ApplyControlNow(MakeRequest(Request::Dimmer, Request::EmitterLevels), 1),
              ControlResult::Applied);
    MechanicalState outputs;
    lamp.ComputeCellOutputs(true, outputs);
    EXPECT_EQ(lamp.GetColorimetries().size(), 1u);
    EXPECT_EQ(outputs.heads[0].pan, 0);
}

} // namespace
} // namespace Model::RealTime
