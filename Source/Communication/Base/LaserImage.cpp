/*
 * Holds one frame of a closed path, works out how bright its lines look from the turns around
 * them, and packs frames into bytes and back. New points come in through SetPoints, which copies
 * them under the lock, then computes the weights and after them the length, whose average needs
 * the weights. Deserialize goes the same way, so weights are derived again and not stored. Readers
 * share the lock with SetPoints.
 */
#include "Communication/Base/LaserImage.h"

#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Types/Composite/Vector2f.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Communication::Base {

using Core::Types::Ref;
using Core::Types::Collections::ValBuffer;
using Core::Types::Composite::Vector2f;

namespace {

constexpr uint8_t StoredFormat = 1;

Vector2f GetWay(const LaserImage::Point& from, const LaserImage::Point& to) {
    return {to.x - from.x, to.y - from.y};
}

float GetLength(const Vector2f& way) {
    return std::sqrt(way.x * way.x + way.y * way.y);
}

/// 0 where a path goes straight on, 8 where it comes back, by the ways to a corner from both sides. 1 where
/// the beam stays.
float GetTurn(const Vector2f& before, const Vector2f& after) {
    // 8 / pi. Both ways point to the corner, so straight on they are opposite: acos gives pi, and
    // 8 - 8 = 0. A right angle gives 4, a way back 8.
    constexpr float EightByPi = 2.546479f;
    const double beforeLength = GetLength(before);
    const double afterLength = GetLength(after);
    if (beforeLength == 0)
        return 1;
    if (afterLength == 0)
        return 0;
    const double product = double{before.x} * after.x + double{before.y} * after.y;
    // Rounding may push the quotient a little past 1, where acos gives no number.
    const double cosine = std::clamp(product / (beforeLength * afterLength), -1.0, 1.0);
    return 8 - static_cast<float>(std::acos(cosine)) * EightByPi;
}

/// What foreign points give may be no number.
uint8_t ToWeight(float sum) {
    // Every comparison with NaN is false, so it ends as 255 and is not cast, which would be
    // undefined.
    return sum < 255 ? static_cast<uint8_t>(sum) : 255;
}

} // namespace

Ref<LaserImage> LaserImage::Create(uint32_t capacity) {
    const Ref<LaserImage> image(new LaserImage);
    return image->points_.TryReserve(capacity) ? image : nullptr;
}

bool LaserImage::Serialize(ValBuffer<uint8_t>& bytes) const {
    constexpr int Level = 6;
    const Core::CriticalSectionGuard guard(lock_);
    Core::IO::MemoryStreamWriter writer(bytes);
    writer.Write<uint8_t>(StoredFormat);
    writer.WriteUuid(identity);
    writer.Write<uint32_t>(pointsPerSecond);
    writer.Write<uint32_t>(points_.GetCount());
    // Only the points are compressed; the header before them stays plain.
    Core::IO::DeflateStreamWriter packer(writer, Level);
    for (const Point& point : points_)
        packer.Write<SourcePoint>({point.x, point.y, point.red, point.green, point.blue});
    // Writes out what the packer still holds, so the failures are asked for afterwards.
    packer.Finish();
    return !packer.IsFailed() && !writer.IsFailed();
}

Ref<LaserImage> LaserImage::Deserialize(std::span<const uint8_t> bytes) {
    Core::IO::MemoryStreamReader reader(bytes);
    if (reader.Read<uint8_t>() != StoredFormat)
        return nullptr;
    const Core::Types::Uuid identity = reader.ReadUuid();
    const auto pointsPerSecond = reader.Read<uint32_t>();
    const auto count = reader.Read<uint32_t>();
    // Keeps the size of the points within 32 bits: at 12 bytes each, 357913941 points at most.
    if (reader.IsFailed() || count > UINT32_MAX / sizeof(SourcePoint))
        return nullptr;
    Core::IO::InflateStreamReader unpacker(reader);
    ValBuffer<SourcePoint> points;
    // The points must unpack in full before the image is created, so a wrong count yields no
    // half-filled frame.
    if (unpacker.ReadBuffer(points, count * sizeof(SourcePoint)) != Core::IO::StreamReader::Result::Complete)
        return nullptr;
    const Ref<LaserImage> image = Create(count);
    if (!image)
        return nullptr;
    // Replaces the fresh identity that Create gave it.
    image->identity = identity;
    image->pointsPerSecond = pointsPerSecond;
    image->SetPoints({points.GetData(), points.GetCount()});
    return image;
}

void LaserImage::SetPoints(std::span<const SourcePoint> points) {
    const Core::CriticalSectionGuard guard(lock_);
    // Stays within the reserved room, so the points needn't move to new memory.
    points_.SetCount(static_cast<uint32_t>(std::min<size_t>(points.size(), points_.GetCapacity())));
    for (uint32_t i = 0; i < points_.GetCount(); ++i)
        points_[i] = {points[i].x, points[i].y, points[i].red, points[i].green, points[i].blue};
    ComputeWeights();
    ComputeLength();
    // Counted last and still under the lock: who sees the new number and then takes the lock finds
    // the new points.
    ++frameCounter_;
}

/// The path is closed, so any index will do.
const LaserImage::Point& LaserImage::GetPoint(int64_t index) const {
    const int64_t count = points_.GetCount();
    // The remainder of a negative index is negative, hence the second step: with 5 points, -1
    // gives -1 + 5 = 4. There must be at least one point; both Compute methods return early
    // without any.
    return points_[static_cast<uint32_t>((index % count + count) % count)];
}

float LaserImage::GetTurnAt(int64_t index) const {
    const Point& corner = GetPoint(index);
    return GetTurn(GetWay(GetPoint(index - 1), corner), GetWay(GetPoint(index + 1), corner));
}

/// The same of the two lines that follow a point, the second one measured from that point.
float LaserImage::GetTurnAfter(int64_t index) const {
    const Point& point = GetPoint(index);
    return GetTurn(GetWay(point, GetPoint(index + 1)), GetWay(GetPoint(index + 2), point));
}

/// A point shines by the three turns before it and three after it. The order of the additions decides about
/// the last bit.
void LaserImage::ComputeWeights() {
    constexpr float Straight = 43.35f;
    // A turn of 1 gives about 42.3, so a full way back, 8, gives about 339 and saturates a weight
    // alone.
    const auto scale = [](float turn) { return turn * 0.166f * 255; };
    if (points_.IsEmpty())
        return;
    // Two sliding windows: for point i, the turns at i - 3 to i - 1, and those after i to i + 2.
    // They start across the seam of the closed path.
    std::array<float, 3> before;
    std::array<float, 3> after;
    for (int i = 0; i < 3; ++i) {
        before[i] = scale(GetTurnAt(i - 3));
        after[i] = scale(GetTurnAfter(i));
    }
    for (uint32_t i = 0; i < points_.GetCount(); ++i) {
        // The start leaves out the farthest turn ahead, the end the farthest one behind. On a
        // straight path both are 43.35, cut to 43.
        points_[i].startWeight =
            ToWeight((before[0] + before[2] + before[1]) + ((after[1] + Straight) + after[0]));
        points_[i].endWeight =
            ToWeight((after[2] + Straight + after[1]) + (after[0] + before[1] + before[2]));
        // Moves both windows on by one point, so each step computes just two new turns.
        before = {before[1], before[2], scale(GetTurnAt(i))};
        after = {after[1], after[2], scale(GetTurnAfter(int64_t{i} + 3))};
    }
}

void LaserImage::ComputeLength() {
    // Two weights of 255 make 510, so this brings their sum to 0 to 1.
    constexpr float FullWeight = 1 / 510.0f;
    pathLength_ = 0;
    averageWeight_ = 1;
    if (points_.IsEmpty())
        return;
    float sum = 0;
    for (uint32_t i = 0; i <= points_.GetCount(); ++i) {
        const Point& point = GetPoint(i);
        const float length = GetLength(GetWay(GetPoint(int64_t{i} - 1), point));
        if (!std::isfinite(length)) // Foreign points may be no numbers.
            continue;
        pathLength_ += length;
        sum += static_cast<float>(point.startWeight + point.endWeight) * length * FullWeight;
    }
    // When all points coincide there is no length to divide by, and the average stays 1.
    if (pathLength_ != 0)
        averageWeight_ = std::min(1.0f, sum / pathLength_);
}

} // namespace Communication::Base
