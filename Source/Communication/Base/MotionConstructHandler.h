#pragma once

#include "Core/Types/Composite/Matrix4f.h"

namespace Communication::Base {

/// Follows something that trackers or motors move. The calls come on the thread that moves it and under the
/// manager's locks, so don't call the manager back.
class MotionConstructHandler {
public:
    virtual void HandleMotionConstructGone() = 0;
    /// Trackers tell an absolute place; motors, how far they have moved from their own.
    virtual void HandleTransformationChanged(const Core::Types::Composite::Matrix4f& transformation,
                                             bool absolute) = 0;

protected:
    ~MotionConstructHandler() = default;
};

} // namespace Communication::Base
