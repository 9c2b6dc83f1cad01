/*
 * Sorts frames into slots of 300 milliseconds, which move on as time passes, and notes the
 * movement between frames.
 */
#include "UI/Gx/Frame/FrameRate.h"

#include <algorithm>
#include <numeric>

namespace UI::Gx {

void FrameRate::CountFrame(uint32_t now, uint32_t movementTime) {
    const uint32_t slot = now / SlotLength;
    const size_t passed = std::min<size_t>(slot - currentSlot_, slots_.size());
    std::ranges::move(slots_.begin() + passed, slots_.end(), slots_.begin());
    std::fill(slots_.end() - passed, slots_.end(), 0);
    currentSlot_ = slot;
    ++slots_.back();

    if (lastMovement_ != 0)
        movementTime_ = static_cast<float>(movementTime - lastMovement_) * 0.001f;
    lastMovement_ = movementTime;
}

uint32_t FrameRate::GetFramesPerSecond() const {
    // The last slot is still filling, so it is left out: 72 frames in the other four give 60.
    return std::accumulate(slots_.begin(), slots_.end() - 1, 0u) * 1000 / (4 * SlotLength);
}

} // namespace UI::Gx
