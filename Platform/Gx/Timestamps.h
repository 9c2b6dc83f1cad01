#pragma once

#include "Platform/Gx/Backlog.h"

#include <array>
#include <cstdint>

namespace Platform::Gx {

class Device;

/// Marks in the stream of work. Each learns when the device got there; the answer comes a frame or two later.
class Timestamps {
public:
    static constexpr uint32_t Count = 8;

    explicit Timestamps(Device& device);

    void Mark(uint32_t index);
    /// Nanoseconds of the device's own clock. Waits when the device isn't there yet.
    uint64_t Read(uint32_t index) const;

private:
    std::array<ObjectName, Count> queries_;
};

} // namespace Platform::Gx
