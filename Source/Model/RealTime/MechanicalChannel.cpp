/*
 * Moves one value towards its target, step by step. Requests set the target and, with a fade time,
 * the rate; Step asks GetSpeed for the limit and then jumps, goes on evenly or hands over to
 * Accelerate. The velocity is kept between steps for Accelerate, and Arrive clears it.
 */
#include "Model/RealTime/MechanicalChannel.h"

#include <algorithm>
#include <cmath>

namespace Model::RealTime {

bool MechanicalChannel::Step(int32_t milliseconds) {
    if (current == target)
        return false;
    // Below 0 the channel is frozen, while 0 means no limit and a jump to the target. A negative
    // time jumps even when frozen.
    const float speed = GetSpeed();
    if (speed < 0 && milliseconds >= 0)
        return false;
    const float way = speed * static_cast<float>(milliseconds) * 0.001f;
    if (speed <= 0 || milliseconds < 0)
        Arrive();
    else if (acceleration > 0 && std::isfinite(acceleration))
        Accelerate(milliseconds * 0.001, speed);
    else if (std::abs(target - current) > way)
        current += target > current ? way : -way;
    else
        Arrive();
    return true;
}

float MechanicalChannel::GetSpeed() const {
    // A fade time replaces the speed limit. With a travelTime of 2 the mechanics allow 0.5 per
    // second: a limit of 0.2 wins, one of 0.8 doesn't, and a negative one wins in any case.
    const float limit = fadeTime != 0 ? fadeRate : speedLimit;
    const float natural = travelTime > 0 ? 1 / travelTime : 0;
    return limit != 0 && (natural == 0 || limit < natural) ? limit : natural;
}

void MechanicalChannel::Request(float value, bool hold) {
    if (isHeld && !hold)
        return;
    isHeld = hold;
    MoveTo(value);
}

void MechanicalChannel::MoveTo(float value) {
    // Repeating a target must not slow its fade: halfway from 0 to 1 in 2 s, a new rate would be
    // 0.25 instead of 0.5.
    if (value == target)
        return;
    target = value;
    if (fadeTime != 0)
        fadeRate = std::abs(value - current) / fadeTime;
}

void MechanicalChannel::SetFadeTime(float seconds) {
    fadeTime = std::max(seconds, 0.0f);
    if (fadeTime != 0)
        fadeRate = std::abs(target - current) / fadeTime;
}

void MechanicalChannel::Reset(float value) {
    // The travel time belongs to the mechanics and survives; the hold, the fade and the limits go.
    const float time = travelTime;
    *this = {};
    current = target = value;
    travelTime = time;
}

void MechanicalChannel::Arrive() {
    current = target;
    velocity = 0;
}

/// Speeds up, goes on at the greatest speed, and brakes in time to stand still on the target. All of these
/// may fall into one step. Seen along the way to the target, so a speed below 0 leads away from it.
void MechanicalChannel::Accelerate(double seconds, double greatestSpeed) {
    constexpr double Near = 0.00001;
    constexpr int MostPhases = 16; // Four do, but for rounding.

    const double sign = target > current ? 1 : -1;
    const double a = acceleration;
    double distance = (static_cast<double>(target) - current) * sign;
    double speed = velocity * sign;
    for (int phase = 0; phase < MostPhases && seconds > 0; ++phase) {
        const double stoppingDistance = speed * speed / (2 * a);
        double change = 0; // Of the speed, per second.
        double duration = 0;
        if (speed < 0) {
            change = a;
            duration = -speed / a;
        } else if (stoppingDistance + Near >= distance) {
            change = -a;
            duration = speed / a;
        } else if (speed >= greatestSpeed) {
            duration = (distance - stoppingDistance) / speed;
        } else {
            // Speeding up to the peak and braking again must fill the distance. From rest, with an
            // acceleration of 2 and 0.5 to go, the peak is 1 per second, after 0.5 s.
            const double peak = std::sqrt(speed * speed / 2 + a * distance);
            change = a;
            duration = (std::min(peak, greatestSpeed) - speed) / a;
        }
        const bool isBraking = change < 0;
        const double time = std::min(duration, seconds);
        distance -= speed * time + change * time * time / 2;
        speed += change * time;
        seconds -= time;
        if (isBraking && (time == duration || distance <= 0))
            return Arrive();
    }
    // Time left after the last phase means that rounding kept the loop busy; the target then
    // counts as reached.
    if (seconds > 0)
        return Arrive();
    current = static_cast<float>(target - distance * sign);
    velocity = static_cast<float>(speed * sign);
}

} // namespace Model::RealTime
