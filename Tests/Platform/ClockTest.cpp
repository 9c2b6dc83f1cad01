/*
 * Checks that the clock doesn't run backwards, that milliseconds and nanoseconds count from the
 * same start, and that the local date is plausible.
 */
#include "Platform/Clock.h"

#include <gtest/gtest.h>

using namespace Platform;

TEST(Clock, RunsForwardAndKnowsTheDate) {
    const uint64_t before = Nanoseconds();
    EXPECT_GE(Nanoseconds(), before);
    // Allows a second between the two readings.
    EXPECT_NEAR(static_cast<double>(Milliseconds()), static_cast<double>(before) / 1e6, 1000);

    const DateTime now = LocalTime();
    EXPECT_GE(now.year, 2026);
    EXPECT_TRUE(now.month >= 1 && now.month <= 12 && now.day >= 1 && now.day <= 31);
}
