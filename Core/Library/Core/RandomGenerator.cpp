#include "Core/RandomGenerator.h"

namespace Core {

void RandomGenerator::Seed(uint32_t seed) {
    index_ = 0;
    state_[0] = seed;
    for (uint32_t i = 1; i < 16; ++i)
        state_[i] = i + 1812433253 * (state_[i - 1] ^ state_[i - 1] >> 30);
}

uint32_t RandomGenerator::Next() {
    const uint32_t first = state_[index_];
    const uint32_t second = state_[(index_ + 13) % 16];
    const uint32_t mixed = first ^ second ^ first << 16 ^ second << 15;
    uint32_t third = state_[(index_ + 9) % 16];
    third ^= third >> 11;
    const uint32_t changed = state_[index_] = mixed ^ third;

    index_ = (index_ + 15) % 16;
    const uint32_t last = state_[index_];
    return state_[index_] =
               last ^ mixed ^ changed ^ (changed & 0xFED22169) << 5 ^ last << 2 ^ mixed << 18 ^ third << 28;
}

} // namespace Core
