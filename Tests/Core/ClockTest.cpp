/*
 * Checks that the millisecond clock first reads from 10,000 up to below 1,000,000, and that less
 * than 600,000 pass between two calls.
 */
#include "Core/Clock.h"

#include <gtest/gtest.h>

TEST(ProcessClock, NeverSaysNever) {
    const uint32_t first = Core::GetMilliseconds();
    EXPECT_GE(first, 10'000);
    EXPECT_LT(first, 1'000'000);
    EXPECT_LT(Core::GetMilliseconds() - first, 600'000);
}
