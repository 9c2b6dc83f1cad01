/*
 * Moves a channel towards its target by the shorter way round a circle, or turns it without end.
 * Step picks the case: spinning comes first, then a line is left to the base class, and what
 * remains goes round the circle.
 */
#include "Model/RealTime/MechanicalSlotChannel.h"

#include <algorithm>
#include <cmath>

namespace Model::RealTime {

float MechanicalSlotChannel::Wrap(float value, float length) {
    const float rest = std::fmod(value, length);
    const float wrapped = rest < 0 ? rest + length : rest;
    return wrapped < length ? wrapped : 0; // A small rest below 0 rounds up to the length.
}

bool MechanicalSlotChannel::Step(int32_t milliseconds) {
    if (mode == ControlRequest::Spin)
        return Spin(milliseconds);
    if (isLine)
        return MechanicalChannel::Step(milliseconds);
    const float speed = GetSpeed();
    if (current == target || !(length > 0) || (speed < 0 && milliseconds >= 0))
        return false;
    float way = target - current;
    // With length 8, from 7 to 1 the way is -6, which becomes 2: up through 0. Exactly half a
    // circle goes backwards.
    if (way >= length / 2)
        way -= length;
    else if (way < -length / 2)
        way += length;
    const float reach = speed * static_cast<float>(milliseconds) * 0.001f;
    // A negative time or a speed of 0 lands on the target at once.
    if (speed > 0 && milliseconds >= 0 && std::abs(way) > reach)
        current = Wrap(current + std::copysign(reach, way), length);
    else
        current = target;
    return true;
}

bool MechanicalSlotChannel::Spin(int32_t milliseconds) {
    float speed = spinStepTime > 0 ? 1 / spinStepTime : 0;
    if (speedLimit != 0)
        speed = std::min(speed, speedLimit);
    const float way = speed * static_cast<float>(milliseconds) * 0.001f;
    if (!(way > 0 && std::isfinite(way) && spinLength > 0))
        return false;
    const float rest = std::fmod(way, spinLength);
    // The target follows along, so no way is left over when the spin ends.
    current = target =
        Wrap(direction == ControlRequest::Forward ? current + rest : current - rest, spinLength);
    return true;
}

} // namespace Model::RealTime
