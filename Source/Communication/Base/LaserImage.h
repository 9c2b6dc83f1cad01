#pragma once

#include "Core/CriticalSection.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Uuid.h"

#include <atomic>
#include <cstdint>
#include <span>

namespace Communication::Base {

/// One frame of a laser show: a closed path of coloured points in the unit square. Where a point is black,
/// the beam is off on its way there.
///
/// Frames follow each other in the same object as long as there is room for their points, so that a running
/// show allocates nothing.
class LaserImage : public Core::ReferenceCounted {
public:
    /// A point as it is delivered.
    struct SourcePoint {
        float x = 0;
        float y = 0;
        uint8_t red = 0;
        uint8_t green = 0;
        uint8_t blue = 0;
        uint8_t reserved = 0;
    };
    static_assert(sizeof(SourcePoint) == 12, "stored frames consist of them");

    /// The scanner is slow in sharp turns, so they are bright: the weights tell how much of its colour the
    /// point shows at the start and at the end of the line that leads to it. 43 is straight on.
    struct Point {
        float x = 0;
        float y = 0;
        uint8_t red = 0;
        uint8_t green = 0;
        uint8_t blue = 0;
        uint8_t startWeight = 0;
        uint8_t endWeight = 0;
    };

    /// An empty frame with room for so many points, for all its life. Null when there is no memory.
    static Core::Types::Ref<LaserImage> Create(uint32_t capacity);

    /// Appends the frame as snapshots store it:
    ///
    ///   u8 1 | uuid identity | u32 points per second | u32 count | zlib stream of source points ...
    ///
    /// On failure a part is appended.
    [[nodiscard]] bool Serialize(Core::Types::Collections::ValBuffer<uint8_t>& bytes) const;
    /// Null when the bytes are no such frame.
    static Core::Types::Ref<LaserImage> Deserialize(std::span<const uint8_t> bytes);

    /// The next frame. Points beyond the capacity are dropped.
    void SetPoints(std::span<const SourcePoint> points);

    uint32_t GetCapacity() const { return points_.GetCapacity(); }

    /// Moves with each new frame.
    uint32_t GetFrameCounter() const { return frameCounter_; }

    /// Hold it while you read what follows.
    Core::CriticalSection& GetLock() const { return lock_; }
    std::span<const Point> GetPoints() const { return {points_.GetData(), points_.GetCount()}; }
    /// Once around; the line from the last point to the first counts twice.
    float GetPathLength() const { return pathLength_; }
    /// Of the whole path, 0 to 1.
    float GetAverageWeight() const { return averageWeight_; }

    Core::Types::Uuid identity = Core::Types::Uuid::Create();
    uint32_t pointsPerSecond = 30000;

private:
    LaserImage() = default;

    const Point& GetPoint(int64_t index) const;
    float GetTurnAt(int64_t index) const;
    float GetTurnAfter(int64_t index) const;
    void ComputeWeights();
    void ComputeLength();

    mutable Core::CriticalSection lock_;
    Core::Types::Collections::ValBuffer<Point> points_;
    float pathLength_ = 0;
    float averageWeight_ = 1;
    std::atomic<uint32_t> frameCounter_ = 0;
};

} // namespace Communication::Base
