#pragma once

#include <cstdint>

namespace Model::RealTime {

/// Moves on by itself, beside the others: a jet, a video.
class RealTimeTask {
public:
    /// To this moment, in milliseconds. A worker calls it in each frame, while the main thread moves the
    /// fixtures and then waits. So it waits for nobody else, and the main thread's own calls never meet it.
    virtual void Step(uint32_t time) = 0;

protected:
    ~RealTimeTask() = default;
};

} // namespace Model::RealTime
