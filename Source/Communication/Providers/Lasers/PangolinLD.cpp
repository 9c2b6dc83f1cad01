/*
 * Receives Pangolin laser packets, which come in two kinds: with a text identification or a binary
 * one. They differ in how they are scrambled and in whether they bring a name, and are read alike
 * after that. At the start only the first group of each projector is joined; the first packet
 * accepted for a projector makes ListenToProjector join the rest. The points of all sections in a
 * packet become one piece for the device.
 */
#include "Communication/Providers/Lasers/PangolinLD.h"

#include "Communication/Providers/Lasers/LaserConstants.h"
#include "Core/Clock.h"
#include "Core/Log.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"

#include <utility>

namespace Communication::Providers {

using Core::Types::String;

namespace {

constexpr char32_t CountKey[] = U"DeviceCount";

// Enough for the name and the projector, which is byte 15.
constexpr size_t ShortestPayload = 16;
constexpr size_t SectionsOffset = 30;
constexpr size_t SectionHeaderLength = 4;
constexpr size_t PointLength = 6;

/// `s16 x | s16 y, downwards | u16 red 5, green 6, blue 5 bits`
LaserDevice::SourcePoint ReadPoint(const Packet& payload, size_t offset) {
    constexpr float Unit = 1 / 65535.0f;
    const auto x = static_cast<int16_t>(payload.GetLittle16(offset));
    const auto y = static_cast<int16_t>(payload.GetLittle16(offset + 2));
    const uint16_t color = payload.GetLittle16(offset + 4);
    // x from -32768 to 32767 becomes 0 to 1. y is subtracted, since it counts downwards: 32767,
    // the lowest place, comes out near 0. Colours are multiplied before the division, so that
    // whole numbers keep their precision: red 16 of 31 gives 4080 / 31 = 131.
    return {static_cast<float>(x + 32768) * Unit, static_cast<float>(32768 - y) * Unit,
            static_cast<uint8_t>((color >> 11) * 255 / 31),
            static_cast<uint8_t>((color >> 5 & 63) * 255 / 63),
            static_cast<uint8_t>((color & 31) * 255 / 31)};
}

/// A section is `2 bytes | u16 count | points ...`. Returns how many points there are in all; those that the
/// payload has no room for don't count.
size_t ReadSections(const Packet& payload, std::span<LaserDevice::SourcePoint> points) {
    size_t count = 0;
    size_t offset = SectionsOffset;
    // Both counts come from the packet, so the payload's end stops the loops too. The span must
    // have room for the most that fits: one section with (1436 - 30 - 4) / 6 = 233 points.
    for (int sections = payload.GetLittle16(28); sections > 0 && offset < payload.GetLength(); --sections) {
        int left = payload.GetLittle16(offset + 2);
        offset += SectionHeaderLength;
        for (; left > 0 && offset + PointLength <= payload.GetLength(); --left, offset += PointLength)
            points[count++] = ReadPoint(payload, offset);
    }
    return count;
}

} // namespace

PangolinLD::PangolinLD(Base::CommunicationManager& manager, uint16_t port)
    : LaserProvider(manager, U"PangolinLD", port, PointsPerPacket),
      projectorCount_(Core::GetPhrase(U"Communication", U"PangolinNumberOfProjectors"), 10, 1, 256) {}

void PangolinLD::LoadSettings(const Core::Preferences& preferences) {
    LaserProvider::LoadSettings(preferences);
    projectorCount_.LoadFrom(preferences, CountKey);
}

void PangolinLD::SaveSettings(Core::Preferences& preferences) const {
    LaserProvider::SaveSettings(preferences);
    projectorCount_.SaveTo(preferences, CountKey);
}

std::vector<Core::Types::Property*> PangolinLD::GetSettingsProperties() {
    std::vector<Core::Types::Property*> properties = LaserProvider::GetSettingsProperties();
    properties.push_back(&projectorCount_);
    return properties;
}

void PangolinLD::CopySettings() {
    LaserProvider::CopySettings();
    // The groups are joined by this copy, so a changed setting has no effect on them until the
    // settings are copied again.
    countInUse_ = projectorCount_.GetValue();
}

bool PangolinLD::ListenToGroups() {
    // Forgets which projectors have their further groups, so that the next packet of each joins
    // them anew.
    isListeningTo_.reset();
    for (int projector = 0; projector < countInUse_; ++projector) {
        // One group for each projector: number 3 has 239.255.3.1.
        if (!ListenTo(static_cast<uint8_t>(projector), 1))
            return false;
    }
    return true;
}

/// Once, whether it succeeds or not. Anybody can send numbers, and each group has a socket of its own.
void PangolinLD::ListenToProjector(uint8_t projector) {
    if (!isRunning_ || isListeningTo_[projector] || projector >= countInUse_)
        return;
    // Set before the attempt, or a failure would be tried again and logged with every packet.
    isListeningTo_.set(projector);
    bool isGood = true;
    // ListenTo is on the right of &=, so it is called for all 19 groups even after one has failed,
    // and a failure is logged once for the projector.
    for (uint8_t group = 2; group <= 20; ++group)
        isGood &= ListenTo(projector, group);
    if (!isGood)
        Core::Log(Core::LogLevel::Error,
                  U"Communication::Providers::PangolinLD::InitializeDeviceNetworking()",
                  Core::Types::Format(U"Failed to initialize networking for device {0}", projector));
}

/// `15 bytes name | u8 projector | 4 bytes | u8 frame | u8 index | u8 count | u8 format | 4 bytes |
/// u16 number of sections | sections ...`
void PangolinLD::HandlePacket(const uint8_t* data, uint32_t length, uint32_t sender) {
    const Packet packet(data, length);
    const bool isText = packet.Has(0, LaserConstants::PangolinTextIdentification);
    if (!isText &&
        !std::ranges::equal(packet.GetBytes(0, SeedOffset), LaserConstants::PangolinIdentification))
        return;
    const uint32_t seed = packet.GetLittle32(SeedOffset);
    size_t index = seed;
    const auto getWord = [&] {
        constexpr auto& Words = LaserConstants::PangolinScramble;
        // The seed gives both the first place in the table and the step: with 2050 the step is 2,
        // and the words are those at 2, 4, 6 and so on, going around after 1023.
        return Words[std::exchange(index, index + (seed >> 10)) % Words.size()];
    };
    // Text packets use the seed itself for every word.
    const Packet payload = isText ? Unscramble(packet, [=] { return seed; }) : Unscramble(packet, getWord);
    if (payload.GetLength() < ShortestPayload)
        return;

    const uint8_t projector = payload.GetByte(15);
    // Only text packets have a name to read; the others get a fixed one. As a sender is known by
    // its address, its first packet decides the name.
    LaserDevice* const device = FindOrAdd(sender, isText ? payload.GetText(0, 15) : "Pangolin", projector);
    if (!device)
        return;
    // Comes after the check for a device, so that projectors beyond the limit open no sockets, and
    // before the format is looked at, so that any format will do to join the groups.
    ListenToProjector(projector);
    const uint8_t format = payload.GetByte(23);
    if (format != 1 && format != 100)
        return;
    std::array<SourcePoint, PointsPerPacket> points;
    const size_t count = ReadSections(payload, points);
    // The device copies the points before it returns, so the array may go with this call.
    device->HandlePiece({.frame = payload.GetByte(20),
                         .index = payload.GetByte(21),
                         .count = payload.GetByte(22),
                         .points = std::span(points).first(count)},
                        Core::GetMilliseconds());
}

} // namespace Communication::Providers
