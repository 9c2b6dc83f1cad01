/*
 * Drives single channels and slot channels by milliseconds and compares their positions with ones
 * worked out by hand. A test sets limits and a target, then calls Step, which moves current
 * towards target and tells whether it moved. The cases go from plain speed limits through
 * acceleration to the way round a ring and turning without end.
 */
#include "Model/RealTime/MechanicalChannel.h"

#include "Model/RealTime/MechanicalSlotChannel.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Model::RealTime {
namespace {

// The slowest limit counts. A travel time of 2 s allows 0.5 in a second, so 16 ms give 0.008, and
// a speed limit of 0.25 halves that. Zero means no limit, a negative speed limit holds the channel
// still, and negative milliseconds jump to the target even then.
TEST(MechanicalChannel, MovesAsFastAsItMay) {
    const struct {
        float travelTime;
        float speedLimit;
        float fadeTime;
        int32_t milliseconds;
        float expected;
    } cases[] = {
        {0, 0, 0, 16, 1},      {2, 0, 0, 16, 0.008f}, {2, 0.25f, 0, 16, 0.004f}, {2, 5, 0, 16, 0.008f},
        {2, -1, 0, 16, 0},     {2, -1, 0, -1, 1},     {0, 0.25f, 0, 16, 0.004f}, {2, 0, 10, 1000, 0.1f},
        {2, 0, 1, 1000, 0.5f}, {2, 0, 0, 5000, 1},    {0, 0, 4, 1000, 0.25f},
    };
    for (const auto& [travelTime, speedLimit, fadeTime, milliseconds, expected] : cases) {
        MechanicalChannel channel;
        channel.travelTime = travelTime;
        channel.speedLimit = speedLimit;
        channel.SetFadeTime(fadeTime);
        channel.Request(1, false);
        EXPECT_EQ(channel.Step(milliseconds), expected != 0);
        EXPECT_FLOAT_EQ(channel.current, expected) << travelTime << " " << speedLimit << " " << fadeTime;
    }
}

/// Where an accelerated channel stands after each tick.
TEST(MechanicalChannel, SpeedsUpAndBrakes) {
    for (const int32_t tick : {1, 16, 33, 700, 5000}) {
        MechanicalChannel channel;
        channel.target = 1;
        channel.speedLimit = 2 / 3.0f;
        channel.acceleration = 4 / 3.0f;
        int32_t time = 0;
        // Ends with the first step that moves nothing. One tick may span several phases, so a step
        // can't use one speed throughout: 700 ms must give (0.7 - 0.25) * 2 / 3 = 0.3.
        for (float previous = 0; channel.Step(tick); previous = channel.current) {
            time += tick;
            // Half a second up to full speed, one at it, half a second down again
            const float t = static_cast<float>(std::min(time, 2000)) / 1000;
            const float expected = t < 0.5f   ? t * t * 2 / 3
                                   : t < 1.5f ? (t - 0.25f) * 2 / 3
                                              : 1 - (2 - t) * (2 - t) * 2 / 3;
            EXPECT_NEAR(channel.current, expected, 1e-3f) << time << " by " << tick;
            EXPECT_GE(channel.current, previous);
        }
        EXPECT_EQ(channel.current, 1);
        EXPECT_NEAR(time, 2000, std::max(tick, 2)) << tick;
    }
}

TEST(MechanicalChannel, TurnsBackWithoutAJump) {
    MechanicalChannel channel;
    channel.target = 1;
    channel.speedLimit = 1;
    channel.acceleration = 1;
    float greatest = 0;
    // After 0.8 s at an acceleration of 1 the speed is 0.8 and the position 0.32, still too early
    // to brake for the target.
    for (int time = 0; time < 800; ++time)
        channel.Step(1);
    channel.target = 0;
    for (float previous = channel.current; channel.Step(1); previous = channel.current) {
        // The speed limit allows 0.001 in a tick; the rest is for rounding.
        EXPECT_LT(std::abs(channel.current - previous), 0.0011f);
        greatest = std::max(greatest, channel.current);
    }
    // 0.32 on the way, and once more as much to stop
    EXPECT_NEAR(greatest, 0.64f, 1e-3f);
    EXPECT_EQ(channel.current, 0);
}

TEST(MechanicalSlotChannel, TakesTheShorterWayRound) {
    const struct {
        float from;
        float to;
        int32_t milliseconds; ///< At one slot in a second.
        float expected;
    } cases[] = {
        {7.5f, 0.5f, 250, 7.75f},
        {7.5f, 0.5f, 750, 0.25f},
        {7.5f, 0.5f, 1000, 0.5f},
        {0.5f, 7.5f, 750, 7.75f},
        {1, 4, 500, 1.5f},
        {4, 1, 500, 3.5f},
        {4, 1, 0, 4},
        {4, 1, -1, 1},
    };
    // On a ring of 8 slots, 7.5 and 0.5 lie one apart over the end: after 750 ms, 8.25 wraps to
    // 0.25.
    for (const auto& [from, to, milliseconds, expected] : cases) {
        MechanicalSlotChannel channel;
        channel.length = 8;
        channel.travelTime = 1;
        channel.current = from;
        channel.target = to;
        channel.Step(milliseconds);
        EXPECT_FLOAT_EQ(channel.current, expected) << from << " to " << to;
    }
    MechanicalSlotChannel scroller;
    scroller.length = 8;
    // A line has no way over its end, so the scroller goes down from 7.5.
    scroller.isLine = true;
    scroller.travelTime = 1;
    scroller.current = 7.5f;
    EXPECT_TRUE(scroller.Step(500));
    EXPECT_EQ(scroller.current, 7);
}

TEST(MechanicalSlotChannel, Spins) {
    MechanicalSlotChannel channel;
    channel.spinLength = 8;
    channel.mode = ControlRequest::Spin;
    EXPECT_FALSE(channel.Step(1000));
    channel.spinStepTime = 0.5f;
    // At 0.5 s a slot, 5 s make 10 slots, which wrap to 2.
    EXPECT_TRUE(channel.Step(5000));
    EXPECT_EQ(channel.current, 2);
    channel.direction = 61;
    // Now it turns down: 2 - 3 = -1 wraps to 7, and the target goes along.
    EXPECT_TRUE(channel.Step(1500));
    EXPECT_EQ(channel.current, 7);
    EXPECT_EQ(channel.target, 7);
    channel.speedLimit = 1;
    // The speed limit halves the two slots in a second that the step time allows.
    EXPECT_TRUE(channel.Step(1000));
    EXPECT_EQ(channel.current, 6);
    // A spinning channel has no target to jump to, so negative time leaves it alone.
    EXPECT_FALSE(channel.Step(-1));
    channel.spinLength = 0; // A wheel without slots
    EXPECT_FALSE(channel.Step(1000));
}

} // namespace
} // namespace Model::RealTime
