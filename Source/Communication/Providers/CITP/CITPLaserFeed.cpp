/*
 * Unpacks the frames of one laser into points and shows them through the stream's conduit. Late
 * frames are dropped by their sequence number, and the point buffer is kept from frame to frame.
 * The name has its own mutex, apart from the frames.
 */
#include "Communication/Providers/CITP/CITPLaserFeed.h"

#include "Communication/Providers/CITP/CITPSession.h"

namespace Communication::Providers {

using Core::Types::String;

namespace {

constexpr size_t PointLength = 5;

/// `u8 x 7-0 | u8 y 7-0 | u8 y 11-8, x 11-8 | u16 blue 5, green 6, red 5 bits`
Base::LaserImage::SourcePoint ReadPoint(const uint8_t* bytes) {
    constexpr float Unit = 1 / 4093.0f; // The ends lie a little outside.
    // The third byte holds the upper four bits of both. Bytes 34 12 A5 in hexadecimal give x =
    // 0x534 = 1332 and y = 0xA12 = 2578.
    const int x = (bytes[2] & 15) << 8 | bytes[0];
    const int y = bytes[2] >> 4 << 8 | bytes[1];
    // The low byte comes first. Each part is stretched so that its highest value becomes 255: a
    // blue of 16 becomes 16 * 255 / 31 = 131.
    const int color = bytes[4] << 8 | bytes[3];
    return {static_cast<float>(x) * Unit, static_cast<float>(y) * Unit,
            static_cast<uint8_t>((color & 31) * 255 / 31), static_cast<uint8_t>((color >> 5 & 63) * 255 / 63),
            static_cast<uint8_t>((color >> 11) * 255 / 31)};
}

} // namespace

CITPLaserFeed::CITPLaserFeed(Base::MediaServer& controller, const CITPSession& session, uint8_t index)
    : MediaStream(controller, Kind::Laser), session_(session), index_(index) {}

void CITPLaserFeed::SetName(const String& name) {
    const std::lock_guard lock(nameMutex_);
    name_ = name;
}

String CITPLaserFeed::GetDisplayName() const {
    const std::lock_guard lock(nameMutex_);
    return name_;
}

String CITPLaserFeed::GetPathKey() const {
    return session_.GetStreamKey(index_);
}

Base::MediaStream::Entry CITPLaserFeed::CreateEntry() const {
    return {.server = GetServer().GetIdentity(),
            .kind = GetKind(),
            .identity = GetIdentity(),
            .serverName = GetServer().GetName(),
            .displayName = GetDisplayName(),
            .pathKey = GetPathKey(),
            .number = static_cast<uint8_t>(index_ + 1)};
}

void CITPLaserFeed::HandleFrame(const CITPProtocol::QVEX_LaserFeedFrame& frame) {
    if (CITPProtocol::IsLate(frame.sequence, newestFrame_))
        return;
    newestFrame_ = frame.sequence;
    // The announced count isn't relied on: 10 points announced with 42 bytes give 8.
    const size_t count = std::min<size_t>(frame.pointCount, frame.points.size() / PointLength);
    if (points_.size() < count)
        points_.resize(count);
    for (size_t i = 0; i < count; ++i)
        points_[i] = ReadPoint(&frame.points[i * PointLength]);
    // The second number is the most points so far: after a frame of 300, one of 200 is shown with
    // 300.
    GetConduit().ShowPoints(std::span(points_).first(count), static_cast<uint32_t>(points_.size()));
}

} // namespace Communication::Providers
