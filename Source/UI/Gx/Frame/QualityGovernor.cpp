/*
 * Steers the scale of the drawing by two signals: sudden jumps of the estimated cost, and the time
 * that frames take. Update runs once per frame, compares the cost with a history, and lets either
 * Reduce or FollowTime change the scale. After a change it pauses, so that the effect can show
 * before the next one.
 */
#include "UI/Gx/Frame/QualityGovernor.h"

#include <algorithm>
#include <numeric>

namespace UI::Gx {

namespace {

constexpr float Step = 0.001f;

struct Limits {
    // Jumps of the cost

    float jump;
    float strongJump;
    float extremeJump;
    float jumpScale; ///< after an extreme jump

    // Times in seconds

    double tooLong; ///< at once down to `longScale`
    float longScale;
    double fallFast;
    double fall;
    double rise;
    double riseFast;
    float fastSteps;
    float steps;
};

// Values go by position, so the order of the fields matters. Between `rise` and `fall` nothing
// changes: here from 0.0225 to 0.0308 seconds, which keeps the scale from swinging.
constexpr Limits SpeedLimits{5, 10, 20, 0.1f, 0.0975, 0, 0.0375, 0.030833333, 0.0225, 0.014166667, 10, 5};
constexpr Limits LevelLimits[] = {
    SpeedLimits,
    SpeedLimits,
    {7, 10, 13, 0.1f, 0.1975, 0.05f, 0.0475, 0.030833333, 0.029758065, 0.023815789, 10, 5},
    {15, 20, 30, 0.3f, 0.125, 0.1f, 1.0 / 17, 1.0 / 25, 1.0 / 30, 1.0 / 32, 6.6666667f, 3.3333333f},
    {15, 20, 30, 0.3f, 0.125, 0.1f, 1.0 / 17, 1.0 / 20, 1.0 / 26, 1.0 / 30, 6.6666667f, 3.3333333f},
};

const Limits& GetLimits(int quality) {
    return LevelLimits[std::clamp<int>(quality, 0, std::size(LevelLimits) - 1)];
}

} // namespace

bool QualityGovernor::Update(const Frame& frame) {
    const Limits& limits = GetLimits(frame.quality);
    // Called even during a pause, because it also records the cost for the mean.
    const float jump = CompareCost(frame);
    const bool hasJumped = jump > limits.jump;
    scale_ = std::min(scale_, frame.nativeScale);
    // Two frames are skipped after a change, unless the cost jumps or a frame takes far too long.
    if (pause_ > 0 && !hasJumped && frame.time <= limits.tooLong * frame.share) {
        --pause_;
        return false;
    }
    if (hasJumped)
        Reduce(jump, frame.quality);
    if (hasJumped || FollowTime(frame))
        pause_ = 2;
    return hasJumped;
}

float QualityGovernor::CompareCost(const Frame& frame) {
    const auto width = static_cast<float>(frame.width);
    const float cost =
        width * width * std::max(0.01f * static_cast<float>(frame.lightingLoad), 10.0f) * 1.25e-7f;
    // Taken before the new cost is stored, so that a jump is measured against earlier frames
    // alone. The lower bound of 0.1 below prevents a division by 0.
    const float mean =
        std::accumulate(costs_.begin(), costs_.end(), 0.0f) / static_cast<float>(costs_.size());
    costs_[nextCost_] = cost;
    nextCost_ = (nextCost_ + 1) % costs_.size();
    return cost / std::max(mean, 0.1f);
}

void QualityGovernor::Reduce(float jump, int quality) {
    const Limits& limits = GetLimits(quality);
    // With the first limits, a jump of 25 sets the scale to 0.1, one of 16 halves it, and one of 8
    // takes off 0.001.
    if (jump > limits.extremeJump)
        scale_ = limits.jumpScale;
    else if (jump > 1.5f * limits.strongJump)
        scale_ *= 0.5f;
    else
        scale_ = std::max(scale_ - Step, 0.0f);
}

bool QualityGovernor::FollowTime(const Frame& frame) {
    const Limits& limits = GetLimits(frame.quality);
    // Made comparable for a full share: 0.02 seconds at a share of 0.5 count as 0.04, which at
    // level 0 lowers the scale by 10 steps, or 0.01.
    const double time = frame.time / frame.share;
    const bool canRise = scale_ < frame.nativeScale;
    if (time > limits.tooLong && scale_ > limits.longScale)
        scale_ = limits.longScale;
    else if (time > limits.fallFast && scale_ > 0)
        scale_ = std::max(scale_ - Step * limits.fastSteps, 0.0f);
    else if (time > limits.fall && scale_ > 0)
        scale_ = std::max(scale_ - Step * limits.steps, 0.0f);
    else if (time < limits.riseFast && canRise)
        scale_ = std::min(scale_ + Step * limits.steps, 1.0f);
    else if (time < limits.rise && canRise)
        scale_ = std::min(scale_ + Step, 1.0f);
    else
        return false;
    return true;
}

} // namespace UI::Gx
