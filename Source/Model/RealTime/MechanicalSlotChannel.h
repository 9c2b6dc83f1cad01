#pragma once

#include "Model/RealTime/ControlRequest.h"
#include "Model/RealTime/MechanicalChannel.h"

namespace Model::RealTime {

/// A channel that may go round in a circle and spin without end: the slots of a wheel, its rotation, an axis
/// of a head.
struct MechanicalSlotChannel : MechanicalChannel {
    /// Takes the shorter way round, or spins on.
    bool Step(int32_t milliseconds);

    /// What remains of a value on a circle, from 0 to less than the length.
    static float Wrap(float value, float length);

    uint32_t mode = ControlRequest::Position;     ///< Only `Spin` is another one.
    uint32_t direction = ControlRequest::Forward; ///< Of the spin.
    float spinStepTime = 0;                       ///< For one unit; 0: it can't spin.
    float length = 1;                             ///< Of the circle: slots, degrees, or the range of an axis.
    float spinLength = 1;                         ///< The same while it spins.
    bool isLine = false;                          ///< It goes from end to end, and round only when it spins.

private:
    bool Spin(int32_t milliseconds);
};

} // namespace Model::RealTime
