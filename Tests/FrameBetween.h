#pragma once

#include <benchmark/benchmark.h>

#include <cstdint>
#include <vector>

/// Stands for the frame that is drawn before the user's next step: it leaves nothing else in the processor's
/// caches. Without it, a small project is measured in them and a large one isn't.
class FrameBetween {
public:
    void Draw(benchmark::State& state) {
        state.PauseTiming();
        for (size_t i = 0; i < memory_.size(); i += 64)
            ++memory_[i];
        state.ResumeTiming();
    }

private:
    std::vector<uint8_t> memory_ = std::vector<uint8_t>(64 << 20);
};
