/*
 * Reads datagrams of nested chunks and hands what they tell to trackers, which are found or added
 * by number. `HandlePacket` checks the outer length and chooses by kind: places go through
 * `ReadTrackerChunk` into positions, velocities and rotations, names into `SetNames`.
 * `ForEachChunk` walks one level, and its callbacks open the next. Chunks of an unknown kind are
 * passed over.
 */
#include "Communication/Providers/Motion/PosiStageNet.h"

#include "Communication/Providers/Motion/PosiStageNetTracker.h"
#include "Core/Clock.h"

#include <bit>

namespace Communication::Providers {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint16_t PlacesPacket = 0x6755;
constexpr uint16_t NamesPacket = 0x6756;
constexpr size_t HeaderLength = 4;

// What is in the packets, and in what they tell of each tracker.

enum PlacesChunk : uint16_t { PlacesList = 1 };
enum NamesChunk : uint16_t { SystemName = 1, NamesList = 2 };
enum TrackerChunk : uint16_t { Position = 0, Velocity = 1, Orientation = 2 };
constexpr uint16_t TrackerName = 0;

/// A chunk is `u16 kind or number | u16 length | content ...`, little-endian. The top bit of the length says
/// that there are chunks in it.
size_t GetContentLength(const Packet& packet, size_t offset) {
    // 0x8010 is a length of 16 with chunks inside. The readers tell by the kind what to expect, so
    // the bit is dropped.
    return packet.GetLittle16(offset + 2) & 0x7FFFU;
}

/// Ends before a chunk that is longer than what it is in.
template <typename Function>
void ForEachChunk(const Packet& content, Function function) {
    size_t offset = 0;
    // Each round moves on by at least the 4 bytes of a header, so an empty chunk can't hold it up.
    while (offset + HeaderLength <= content.GetLength()) {
        const size_t length = GetContentLength(content, offset);
        const auto chunk = content.GetBytes(offset + HeaderLength, length);
        if (chunk.size() < length)
            return;
        function(content.GetLittle16(offset), Packet(chunk));
        offset += HeaderLength + length;
    }
}

float GetFloat(const Packet& packet, size_t offset) {
    return std::bit_cast<float>(packet.GetLittle32(offset));
}

String GetText(const Packet& packet) {
    const auto bytes = packet.GetBytes(0, packet.GetLength());
    return String::FromLatin1(reinterpret_cast<const char*>(bytes.data()),
                              static_cast<int32_t>(bytes.size()));
}

/// The vector is the axis, and its length the angle. The longest ones have no length.
Matrix4f CreateTurn(const Vector3f& vector) {
    const float angle = std::hypot(vector.x, vector.y, vector.z);
    // Without a length there is no axis to divide out. Finite components can still give an
    // infinite length, and dividing by that would make the axis zero.
    if (angle == 0 || std::isinf(angle))
        return {};
    return Matrix4f::CreateRotation({vector.x / angle, vector.y / angle, vector.z / angle}, -angle);
}

void ReadTrackerChunk(PosiStageNetTracker& tracker, uint16_t kind, const Packet& content, uint32_t now) {
    if (kind > Orientation || content.GetLength() < 12)
        return;
    // Its z axis points away from the audience.
    const Vector3f vector{GetFloat(content, 0), GetFloat(content, 4), -GetFloat(content, 8)};
    // A NaN differs even from itself, so it would look like a change with every packet. Leaving
    // here also keeps `lastSeen` as it was.
    if (!Tracker::IsFinite(vector))
        return;
    if (kind == Position)
        tracker.SetPosition(vector, now);
    else if (kind == Velocity)
        tracker.SetVelocity(vector, now);
    else
        tracker.SetRotation(CreateTurn(vector), now);
}

} // namespace

void PosiStageNet::HandlePacket(const uint8_t* data, uint32_t length, uint32_t) {
    const Packet packet(data, length);
    // The header must account for the whole datagram: a content length of 100 takes exactly 104
    // bytes.
    if (length != HeaderLength + GetContentLength(packet, 0))
        return;
    const Packet content(packet.GetBytes(HeaderLength, length));
    if (packet.GetLittle16(0) == PlacesPacket)
        HandlePlaces(content);
    else if (packet.GetLittle16(0) == NamesPacket)
        HandleNames(content);
}

void PosiStageNet::HandlePlaces(const Packet& content) {
    const uint32_t now = Core::GetMilliseconds();
    ForEachChunk(content, [&](uint16_t kind, const Packet& list) {
        if (kind != PlacesList)
            return;
        ForEachChunk(list, [&](uint16_t number, const Packet& chunks) {
            PosiStageNetTracker* const tracker = FindOrAdd<PosiStageNetTracker>(number);
            // When there is no room for another tracker, only this one is skipped; known ones
            // further on are still updated.
            if (!tracker)
                return;
            ForEachChunk(chunks, [&](uint16_t what, const Packet& value) {
                ReadTrackerChunk(*tracker, what, value, now);
            });
        });
    });
}

void PosiStageNet::HandleNames(const Packet& content) {
    String system;
    ForEachChunk(content, [&](uint16_t kind, const Packet& part) {
        // Holds for the lists after it in the same packet, so the order of the chunks counts.
        if (kind == SystemName)
            system = GetText(part);
        if (kind != NamesList)
            return;
        ForEachChunk(part, [&](uint16_t number, const Packet& chunks) {
            String name;
            ForEachChunk(chunks, [&](uint16_t what, const Packet& value) {
                if (what == TrackerName)
                    name = GetText(value);
            });
            // A name that the packet lacks is passed as null and replaces the earlier one. Names
            // don't touch `lastSeen`, so they alone don't keep a tracker.
            if (PosiStageNetTracker* const tracker = FindOrAdd<PosiStageNetTracker>(number))
                tracker->SetNames(system, name);
        });
    });
}

} // namespace Communication::Providers
