/*
 * Checks when a shutter is open or closed under strobe, random, pulse and single flash effects,
 * and which share of recent time it was closed. StartAt0 sets frequency and flash duration before
 * it starts the effect at time 0, so the times in the tests are also times since the start. Step
 * then moves the shutter to a time in milliseconds, after which its channel tells the present
 * state and GetClosedShare the average.
 */
#include "Model/RealTime/ShutterState.h"

#include <gtest/gtest.h>

#include <vector>

namespace Model::RealTime {
namespace {

using Effect = ShutterState::Effect;

ShutterState StartAt0(Effect effect, float frequency, float flashDuration) {
    ShutterState shutter;
    shutter.frequency = frequency;
    shutter.flashDuration = flashDuration;
    shutter.StartEffect(effect, 0, 0);
    return shutter;
}

TEST(ShutterState, AFastStrobeShowsAsDimmedLight) {
    ShutterState shutter = StartAt0(Effect::Strobe, 10, 0.06f);
    const struct {
        uint32_t time;
        float share;
        bool isClosed;
    } cases[] = {{50, 0, false}, {60, 0, true}, {100, 1, false}, {120, 0.5f, false}, {1080, 0.5f, true}};
    for (const auto& [time, share, isClosed] : cases) {
        EXPECT_TRUE(shutter.Step(time, 10)); // The owner has to show it in each frame.
        EXPECT_NEAR(shutter.GetClosedShare(), share, 0.03f) << time;
        EXPECT_EQ(shutter.channel.current, isClosed) << time;
    }
    // At 200 Hz and half open, every frame sees half of the light.
    shutter = StartAt0(Effect::Strobe, 200, 0.0025f);
    for (uint32_t time = 1000; time < 1040; ++time) {
        shutter.Step(time, 1);
        EXPECT_NEAR(shutter.GetClosedShare(), 0.5f, 0.15f);
    }
    // Flashes that are longer than the period leave it some darkness.
    shutter = StartAt0(Effect::Strobe, 20, 0.06f);
    for (const auto& [time, isClosed] : {std::pair(1020u, false), {1035u, true}, {1055u, false}}) {
        shutter.Step(time, 10);
        EXPECT_EQ(shutter.channel.current, isClosed) << time;
    }
    // Half of the 40 ms before 1050 is dark, which fits a flash cut from 60 to 30 ms of the 50 ms
    // period. The time also goes back here, from 1055.
    shutter.Step(1050, 10);
    EXPECT_NEAR(shutter.GetClosedShare(), 0.5f, 0.03f);
}

TEST(ShutterState, ThePulsePatternRepeats) {
    constexpr uint32_t Length = 86'992; // At 1 Hz
    ShutterState shutter = StartAt0(Effect::Pulse, 1, 0.06f);
    std::vector<uint32_t> flashes;
    // Starts as closed so that a shutter open at time 0 counts as a flash.
    bool wasClosed = true;
    for (uint32_t time = 0; time < 2 * Length; ++time) {
        shutter.Step(time, 1);
        const bool isClosed = shutter.channel.current == 1;
        if (wasClosed && !isClosed)
            flashes.push_back(time);
        wasClosed = isClosed;
    }
    // Two rounds of 42 flashes. The loop below reads up to index 83, so it must not run with
    // fewer.
    ASSERT_EQ(flashes.size(), 84u);
    for (size_t i = 0; i < 42; ++i) {
        EXPECT_EQ(flashes[i] + Length, flashes[i + 42]);
        EXPECT_GE(flashes[i + 1] - flashes[i], 1000u);
        EXPECT_LE(flashes[i + 1] - flashes[i], 3000u);
    }
    // Gaps go from 1000 to 3000 ms in steps of 2000 / 255; this one is 1000 + 415.
    EXPECT_EQ(flashes[1], 1000u + 53 * 2000 / 255);
}

// The last loop covers 2^33 ms, so the 32-bit clock wraps twice. At steps 1024 and 2048 it shows
// 1030 again, 30 ms after the request and within the 60 ms flash. That the flash is over has to be
// remembered, not worked out from the time.
TEST(ShutterState, ASingleFlashOpensOnce) {
    ShutterState shutter = StartAt0(Effect::SingleFlash, 1, 0.06f);
    shutter.requestTime = 1000;
    for (const auto& [time, isClosed] :
         {std::pair(999u, false), {1000u, false}, {1060u, false}, {1061u, true}, {9000u, true}}) {
        shutter.Step(time, 10);
        EXPECT_EQ(shutter.GetClosedShare(), isClosed) << time;
    }
    EXPECT_FALSE(shutter.Step(9010, 10));
    // It stays closed for 100 days, in which the clock passes the request's time again.
    for (uint32_t step = 1; step <= 2048; ++step)
        EXPECT_FALSE(shutter.Step(1030 + step * (1u << 22), 10)) << step;
}

TEST(ShutterState, KeepsItsPlaceInThePeriod) {
    ShutterState shutter = StartAt0(Effect::Strobe, 1, 0.3f);
    shutter.Step(1250, 10); // A quarter of the period
    shutter.SetFlashFraction(0.3f);
    shutter.SetFrequency(10);
    EXPECT_FLOAT_EQ(shutter.flashDuration, 0.03f);
    // A quarter of the new 100 ms period has passed at 1250. The flash of 30 ms thus ends 5 ms
    // later, at 1255, and the next begins at 1325.
    for (const auto& [time, isClosed] :
         {std::pair(1250u, false), {1254u, false}, {1256u, true}, {1324u, true}, {1326u, false}}) {
        shutter.Step(time, 1);
        EXPECT_EQ(shutter.channel.current, isClosed) << time;
    }
}

/// Too fast for milliseconds, or standing still.
TEST(ShutterState, SurvivesEveryFrequency) {
    const struct {
        float frequency;
        float share;
    } cases[] = {
        {2000, 0}, {ShutterState::AlwaysOpen, 0}, {ShutterState::AlwaysClosed, 1}, {0, 1}, {1e-30f, 0}};
    for (const auto& [frequency, share] : cases) {
        for (const Effect effect : {Effect::Strobe, Effect::Random}) {
            ShutterState shutter = StartAt0(effect, 5, 0.06f);
            shutter.SetFrequency(frequency);
            shutter.Step(50, 10);
            EXPECT_EQ(shutter.GetClosedShare(), share) << frequency;
        }
    }
}

} // namespace
} // namespace Model::RealTime
