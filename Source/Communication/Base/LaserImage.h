#pragma once

#include "Core/CriticalSection.h"
#include "Core/ReferenceCounted.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Communication::Base {

/// One frame of a laser show: a closed path of coloured points in the unit square. Where a point is black,
/// the beam is off on its way there.
class LaserImage : public Core::ReferenceCounted {
public:
    struct Point {
        float x = 0;
        float y = 0;
        uint8_t red = 0;
        uint8_t green = 0;
        uint8_t blue = 0;
    };

    void SetPoints(std::span<const Point> points) {
        const Core::CriticalSectionGuard guard(lock_);
        points_.assign(points.begin(), points.end());
    }

    /// Hold it while you read the points.
    Core::CriticalSection& GetLock() const { return lock_; }
    std::span<const Point> GetPoints() const { return points_; }

private:
    mutable Core::CriticalSection lock_;
    std::vector<Point> points_;
};

} // namespace Communication::Base
