#pragma once

#include <array>
#include <cstdint>

namespace UI::Gx {

/// Counts the frames of a view, and measures the time between them.
class FrameRate {
public:
    /// Times in milliseconds. The clock of what moves stands still while a still image is made.
    void CountFrame(uint32_t now, uint32_t movementTime);

    /// Of the last 1.2 seconds.
    uint32_t GetFramesPerSecond() const;
    /// Seconds of movement from the last frame to this one.
    float GetMovementTime() const { return movementTime_; }

private:
    static constexpr uint32_t SlotLength = 300; ///< milliseconds

    std::array<uint32_t, 5> slots_{}; ///< frames, the latest at the end
    uint32_t currentSlot_ = 0;
    uint32_t lastMovement_ = 0; ///< 0: there was no frame
    float movementTime_ = 1.0f / 60;
};

} // namespace UI::Gx
