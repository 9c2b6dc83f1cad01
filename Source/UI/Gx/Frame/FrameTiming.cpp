/*
 * Measures frames with three timers in turn, and keeps the last eight valid times in a ring.
 */
#include "UI/Gx/Frame/FrameTiming.h"

#include <algorithm>

namespace UI::Gx {

FrameTiming::FrameTiming(Renderer& renderer) : renderer_(renderer) {
    for (Ref<TimerHandle>& timer : timers_)
        timer = renderer.CreateTimer();
}

void FrameTiming::End(uint32_t modalEnds) {
    renderer_.EndTimer(timers_[current_]);
    current_ = (current_ + 1) % timers_.size();
    // After the step, this is the oldest timer, and the next that Begin starts, so it is read
    // before that.
    const TimerResults* const results = renderer_.ReadTimer(*timers_[current_]);
    if (std::exchange(modalEnds_, modalEnds) != modalEnds)
        skipped_ = 10;
    if (skipped_ != 0) {
        // This frame is the first of the ten.
        --skipped_;
        return;
    }
    if (!results)
        return;
    const double time = results->sinceFirst[6] - results->sincePrevious[1];
    times_[next_] = time > 0 ? time : 0; // a mark that wasn't set is no number
    next_ = (next_ + 1) % times_.size();
}

double FrameTiming::GetLongestTime() const {
    return *std::ranges::max_element(times_);
}

} // namespace UI::Gx
