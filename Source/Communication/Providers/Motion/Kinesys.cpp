#include "Communication/Providers/Motion/Kinesys.h"

#include "Communication/Providers/Motion/KinesysConstruct.h"
#include "Communication/Providers/Packet.h"
#include "Core/Clock.h"

namespace Communication::Providers {

using Core::Types::Composite::Vector3f;

namespace {

constexpr std::string_view Signature("KINESYS NET", 12);
constexpr size_t RecordsOffset = 30;
constexpr size_t RecordLength = 10;

/// A controller that was silent for so long may have started again, and then counts from 0.
constexpr uint32_t LongestSilence = 1000;

/// `u16 100 * number + parameter | s32 value | s16 rate | 2 bytes`
void ReadRecord(KinesysConstruct& construct, const Packet& packet, size_t offset, bool isScaled,
                uint32_t now) {
    static constexpr KinesysConstruct::Axis Axes[] = {&Vector3f::x, &Vector3f::z, &Vector3f::y};
    const int parameter = packet.GetBig16(offset) % 100;
    const auto value = static_cast<float>(static_cast<int32_t>(packet.GetBig32(offset + 2)));
    const auto rate = static_cast<float>(static_cast<int16_t>(packet.GetBig16(offset + 6)));
    if (parameter < 3) {
        construct.SetPosition(Axes[parameter], value * 0.001f, now);
    } else if (parameter < 6) {
        const float unit = isScaled ? 0.01f : 1;
        const float sign = isScaled && parameter == 3 ? -1.0f : 1.0f; // Of the angle, not of the rate.
        construct.SetRotation(Axes[parameter - 3], value * unit * sign, rate * unit, now);
    }
}

} // namespace

/// `"KINESYS NET" 0 | u16 version | u16 scale | u16 kind | u16 sequence | u8 count | 9 bytes | records ...`
/// Numbers are big-endian. With a scale, angles come in hundredths of a degree.
void Kinesys::HandlePacket(const uint8_t* data, uint32_t length, uint32_t) {
    const Packet packet(data, length);
    const uint32_t now = Core::GetMilliseconds();
    if (length < RecordsOffset || !packet.Has(0, Signature) || packet.GetBig16(12) != 3 ||
        packet.GetBig16(16) > 1 || !TakeSequence(packet.GetBig16(18), now))
        return;
    const size_t count = std::min<size_t>(packet.GetByte(20), (length - RecordsOffset) / RecordLength);
    for (size_t i = 0; i < count; ++i) {
        const size_t offset = RecordsOffset + i * RecordLength;
        const auto number = static_cast<uint16_t>(packet.GetBig16(offset) / 100);
        if (KinesysConstruct* const construct = FindOrAdd<KinesysConstruct>(number))
            ReadRecord(*construct, packet, offset, packet.GetBig16(14) != 0, now);
    }
}

bool Kinesys::TakeSequence(uint16_t number, uint32_t now) {
    constexpr int WrapAround = 32000;
    if (number < lastSequence_ && number > lastSequence_ - WrapAround &&
        now - lastSequenceTime_ <= LongestSilence)
        return false;
    lastSequence_ = number;
    lastSequenceTime_ = now;
    return true;
}

} // namespace Communication::Providers
