#pragma once

#include <cstdint>

namespace Model::RealTime {

/// A value that moves towards its target no faster than its mechanics can. Times in seconds, speeds in units
/// per second.
struct MechanicalChannel {
    /// Moves on by some milliseconds; less than 0 puts it on its target. False when nothing has changed.
    bool Step(int32_t milliseconds);

    /// Sets the target, unless another request holds the channel and this one doesn't.
    void Request(float value, bool hold);
    /// Sets the target alone.
    void MoveTo(float value);
    /// The way to this target, and to those that follow, takes so long.
    void SetFadeTime(float seconds);
    /// Here and at rest, without a limit but that of the mechanics.
    void Reset(float value);

    /// What the mechanics, the fade and the speed limit allow; 0 when none of them sets a limit.
    float GetSpeed() const;

    float current = 0;
    float target = 0;
    float velocity = 0;
    float travelTime = 0;   ///< For one unit; 0: no limit.
    float speedLimit = 0;   ///< 0: none. Less than 0: the channel doesn't move.
    float fadeTime = 0;     ///< 0: no fade.
    float fadeRate = 0;     ///< The speed of the running fade.
    float acceleration = 0; ///< 0: the full speed at once.
    bool isHeld = false;

private:
    void Arrive();
    void Accelerate(double seconds, double greatestSpeed);
};

} // namespace Model::RealTime
