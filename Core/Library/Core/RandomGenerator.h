#pragma once

#include <cstdint>

namespace Core {

/// Numbers that look random and repeat exactly for the same seed (WELL512a). Take them modulo your range.
class RandomGenerator {
public:
    explicit RandomGenerator(uint32_t seed) { Seed(seed); }

    void Seed(uint32_t seed);
    uint32_t Next();

    const uint32_t (&GetState() const)[16] { return state_; }

private:
    uint32_t state_[16];
    uint32_t index_ = 0;
};

} // namespace Core
