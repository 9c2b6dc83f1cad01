#include "Model/RealTime/ShutterState.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <iterator>
#include <utility>

namespace Model::RealTime {

namespace {

using Effect = ShutterState::Effect;

/// Numbers instead of addresses: so each run of the program gives the same pictures.
uint32_t CountShutters() {
    static std::atomic<uint32_t> count = 0;
    return ++count;
}

/// Limited to what leaves room for a whole cycle.
uint32_t Truncate(float milliseconds) {
    return milliseconds > 0 ? static_cast<uint32_t>(std::min(milliseconds, 1e7f)) : 0;
}

// In milliseconds

constexpr uint32_t LongestLead = 1000;
constexpr uint32_t LongAgo = 1 << 30; ///< Longer than any flash.

/// Of so many periods, in milliseconds; 0 when the frequency is not above 0, or too high.
uint32_t GetDuration(float frequency, float periods = 1) {
    return frequency > 0 ? Truncate(periods * 1000 / frequency) : 0;
}

/// What a running effect repeats: intervals that each begin with a flash. A strobe has one; the others have
/// 42 of one to three periods.
class Cycle {
public:
    struct Place {
        uint32_t interval;
        uint32_t position; ///< In the interval, in milliseconds.
    };

    Cycle(Effect effect, float frequency) {
        const uint32_t shortest = GetDuration(frequency);
        const uint32_t longest = GetDuration(frequency, 3);
        if (shortest == 0)
            return;
        if (effect == Effect::Strobe)
            Add(shortest);
        else
            for (const uint8_t part : Pattern)
                Add(shortest + static_cast<uint32_t>(part * static_cast<float>(longest - shortest) / 255));
    }

    /// The frequency is above 1000 Hz.
    bool IsEmpty() const { return count_ == 0; }

    Place Find(uint32_t time) const {
        Place place{0, time % length_};
        while (place.position >= intervals_[place.interval])
            place.position -= intervals_[place.interval++];
        return place;
    }
    Place GetEndBefore(uint32_t interval) const {
        const uint32_t previous = (interval + count_ - 1) % count_;
        return {previous, intervals_[previous]};
    }

private:
    static constexpr uint8_t Pattern[] = {53,  221, 84,  99,  9,   153, 234, 215, 42,  57,  124,
                                          84,  146, 20,  186, 30,  232, 69,  148, 28,  202, 128,
                                          221, 144, 194, 184, 110, 85,  170, 176, 162, 239, 139,
                                          228, 175, 69,  185, 233, 167, 35,  62,  197};

    void Add(uint32_t interval) {
        intervals_[count_++] = interval;
        length_ += interval;
    }

    std::array<uint32_t, std::size(Pattern)> intervals_{};
    uint32_t count_ = 0;
    uint32_t length_ = 0;
};

/// How much of the time from `begin` to `end` of an interval is closed, in milliseconds. Both ends count.
float GetClosedTime(uint32_t begin, uint32_t end, uint32_t openTime) {
    if (openTime >= end)
        return 0;
    const auto length = static_cast<float>(end - begin);
    return begin >= openTime ? length : length * static_cast<float>(end - openTime) / (length + 1);
}

} // namespace

ShutterState::ShutterState() : random(CountShutters()) {}

void ShutterState::Reset() {
    channel.Reset(0);
    effect = Effect::None;
    isEffectChanged = false;
    frequency = 1;
    flashDuration = 0.06f;
    flashFraction = NoFraction;
}

void ShutterState::SetOpen(bool isOpen) {
    isEffectChanged |= effect != Effect::None;
    effect = Effect::None;
    channel.MoveTo(isOpen ? 0 : 1);
}

void ShutterState::StartEffect(Effect newEffect, uint32_t newPhase, uint32_t time) {
    effect = newEffect;
    phase = newPhase;
    requestTime = referenceTime = time;
    isEffectChanged = true;
}

void ShutterState::SetFrequency(float newFrequency) {
    if (newFrequency == frequency || !std::isfinite(newFrequency))
        return;
    const uint32_t period = GetDuration(frequency);
    const uint32_t newPeriod = GetDuration(newFrequency);
    if (period != 0 && newPeriod != 0) {
        const float part = static_cast<float>((phase + referenceTime) % period) / static_cast<float>(period);
        phase = static_cast<uint32_t>(part * static_cast<float>(newPeriod)) + newPeriod -
                referenceTime % newPeriod;
    }
    frequency = newFrequency;
    if (flashFraction != NoFraction)
        SetFlashFraction(flashFraction);
    isEffectChanged = true;
}

void ShutterState::SetFlashFraction(float fraction) {
    flashFraction = fraction;
    flashDuration = frequency > 0 ? fraction / frequency : 0;
}

bool ShutterState::Step(uint32_t time, int32_t milliseconds) {
    if (effect != Effect::None)
        channel.target = IsClosedAt(time) ? 1 : 0;
    // A flash that is over doesn't come again when the clock has gone round.
    if (effect == Effect::SingleFlash && channel.target == 1)
        requestTime = time - std::min(time - requestTime, LongAgo);
    const bool hasMoved = channel.Step(milliseconds);
    referenceTime = time;
    return std::exchange(isEffectChanged, false) || hasMoved || IsPeriodic();
}

uint32_t ShutterState::GetOpenTime() const {
    const bool isLimited = IsPeriodic() && frequency > 0 && flashFraction == NoFraction;
    const float longest = isLimited ? 0.6f / frequency : flashDuration;
    return Truncate(std::min(flashDuration, longest) * 1000);
}

bool ShutterState::IsClosedAt(uint32_t time) const {
    const uint32_t openTime = GetOpenTime();
    if (effect == Effect::SingleFlash) // The request may be younger than the frame.
        return time - requestTime + LongestLead > openTime + LongestLead;
    if (!(frequency > 0))
        return frequency != AlwaysOpen;
    const Cycle cycle(effect, frequency);
    return !cycle.IsEmpty() && cycle.Find(phase + time).position >= openTime;
}

float ShutterState::GetClosedShare() const {
    if (!IsPeriodic())
        return channel.current;
    if (frequency == AlwaysOpen || frequency == AlwaysClosed)
        return frequency == AlwaysClosed;
    if (!(frequency > 0) || flashDuration <= 0)
        return channel.current;
    const Cycle cycle(effect, frequency);
    if (cycle.IsEmpty())
        return channel.current;

    // Back through the window, one interval after the other.
    const uint32_t openTime = GetOpenTime();
    float closedTime = 0;
    Cycle::Place place = cycle.Find(phase + referenceTime);
    for (uint32_t rest = ExposureTime;; place = cycle.GetEndBefore(place.interval)) {
        const uint32_t piece = std::min(rest, place.position);
        closedTime += GetClosedTime(place.position - piece, place.position, openTime);
        rest -= piece;
        if (rest == 0)
            return closedTime / ExposureTime;
    }
}

} // namespace Model::RealTime
