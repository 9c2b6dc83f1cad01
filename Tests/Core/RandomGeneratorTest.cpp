/*
 * Compares the generator with a second, literal implementation of WELL512a. Both continue from the
 * same sixteen words of state and must give the same hundred numbers.
 */
#include "Core/RandomGenerator.h"

#include <gtest/gtest.h>

using namespace Core;

namespace {

/// The generator as its authors published it: one expression for each step, with the state in a ring.
struct PublishedWell512a {
    uint32_t state[16];
    uint32_t index = 0;

    uint32_t Next() {
        const auto at = [this](uint32_t offset) -> uint32_t& { return state[(index + offset) & 15]; };
        const auto left = [](int shift, uint32_t value) { return value ^ value << shift; };
        const auto right = [](int shift, uint32_t value) { return value ^ value >> shift; };
        const uint32_t z0 = at(15);
        const uint32_t z1 = left(16, at(0)) ^ left(15, at(13));
        const uint32_t z2 = right(11, at(9));
        const uint32_t newV1 = at(0) = z1 ^ z2;
        at(15) = left(2, z0) ^ left(18, z1) ^ z2 << 28 ^ newV1 ^ (newV1 << 5 & 0xDA442D24);
        // Adding 15 modulo 16 steps back by one, from 0 to 15, so the word just written at offset
        // 15 is the one returned.
        index = (index + 15) & 15;
        return state[index];
    }
};

} // namespace

TEST(RandomGenerator, IsWell512aWithTheSeedingOfTheMersenneTwister) {
    RandomGenerator random(5489);
    // Nothing has been drawn yet, so this is the bare seeding: 5489 * 1812433253 + 1, cut to 32
    // bits.
    EXPECT_EQ(random.GetState()[1], 1301868182);

    PublishedWell512a published;
    std::copy_n(random.GetState(), 16, published.state);
    for (int i = 0; i < 100; ++i)
        EXPECT_EQ(random.Next(), published.Next());
}
