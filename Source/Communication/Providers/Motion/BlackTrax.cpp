/*
 * Reads tracking packets and passes positions, rotations and velocities to trackers found by name.
 * HandlePacket walks the outer modules; for a trackable it reads the name and has
 * ReadTrackerModule take the nested modules one by one. Both share one ModuleReader, whose offset
 * moves on with each read. Its first failure is lasting: later reads give 0, and the loops end.
 */
#include "Communication/Providers/Motion/BlackTrax.h"

#include "Communication/Providers/Motion/BlackTraxTracker.h"
#include "Communication/Providers/Packet.h"
#include "Core/Clock.h"

#include <array>
#include <bit>

namespace Communication::Providers {

using Core::Types::String;
using Core::Types::Composite::Vector3f;

namespace {

enum ModuleType : uint8_t {
    PositionModule = 0x02,
    AnglesModule = 0x04,
    VelocityModule = 0x20,
    TrackableModule = 0x01,
    TimedTrackableModule = 0x51,
};

constexpr size_t HeaderLength = 18;
constexpr uint16_t Version = 2;
constexpr uint16_t XyzOrder = 0x0123;

/// Reads on from module to module. Whole numbers and others have a byte order each.
class ModuleReader {
public:
    /// Fails for what is no packet of this protocol.
    ///
    /// `"AT" or "TA" | "C4" or "4C" | version | 5 bytes | u16 length at 11 | 4 bytes | u8 count of modules`
    explicit ModuleReader(const Packet& packet)
        : packet_(packet), areIntegersBig_(packet.Has(0, "AT")), areFloatsBig_(packet.Has(2, "C4")) {
        const bool isSigned =
            (areIntegersBig_ || packet.Has(0, "TA")) && (areFloatsBig_ || packet.Has(2, "4C"));
        // Read works here because the packet and both byte orders are declared, and so set, before
        // the offset. The length at 11 has to match that of the datagram. Then the offset goes to
        // 17, where the count of modules is.
        offset_ = 11;
        isGood_ = packet.GetLength() >= HeaderLength && isSigned && packet.GetBig16(4) == Version &&
                  Read<uint16_t>() == packet.GetLength();
        offset_ = HeaderLength - 1;
    }

    bool IsGood() const { return isGood_; }

    /// 0 when there is none any more.
    template <typename T>
    T Read() {
        std::array<uint8_t, sizeof(T)> bytes{};
        const auto found = packet_.GetBytes(offset_, bytes.size());
        // Skip finds out whether these bytes exist. As a failure lasts, callers can read several
        // fields and ask IsGood once.
        Skip(bytes.size());
        if (!isGood_)
            return T();
        std::ranges::copy(found, bytes.begin());
        // The cast expects the order of a little-endian computer: big-endian 01 23 is turned into
        // 23 01 and gives 0x0123.
        if (std::is_integral_v<T> ? areIntegersBig_ : areFloatsBig_)
            std::ranges::reverse(bytes);
        return std::bit_cast<T>(bytes);
    }

    template <typename T>
    Vector3f ReadVector() {
        const T x = Read<T>();
        const T y = Read<T>();
        const T z = Read<T>();
        return {static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)};
    }

    String ReadText() {
        const size_t length = Read<uint8_t>();
        const auto bytes = packet_.GetBytes(offset_, length);
        Skip(length);
        return String::FromUtf8(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
    }

    void Skip(size_t count) {
        // A bad reader stops before the subtraction, which would wrap for a packet that ends
        // before the offset.
        isGood_ = isGood_ && count <= packet_.GetLength() - offset_;
        if (isGood_)
            offset_ += count;
    }

    /// After its type and size. The size counts these three bytes, too.
    void SkipModule(uint16_t size) {
        // A size below 3 would make the subtraction wrap. A size of 11 leaves 8 bytes to skip.
        isGood_ = isGood_ && size >= 3;
        if (isGood_)
            Skip(size - 3U);
    }

private:
    const Packet packet_;
    const bool areIntegersBig_;
    const bool areFloatsBig_;
    size_t offset_ = 0; ///< never behind the end while all is good
    bool isGood_ = true;
};

/// Without a tracker, it only reads on. A module with a coordinate that is no number changes nothing.
void ReadTrackerModule(ModuleReader& reader, Tracker* tracker, uint32_t now) {
    const auto type = reader.Read<uint8_t>();
    const auto size = reader.Read<uint16_t>();
    const auto isUsable = [&](const Vector3f& vector) {
        // Missing coordinates read as 0, which is finite. Without IsGood, a cut-off packet would
        // move the tracker to the origin.
        return tracker && reader.IsGood() && Tracker::IsFinite(vector);
    };
    switch (type) {
    case PositionModule: {
        reader.Skip(2); // The latency.
        const Vector3f position = reader.ReadVector<double>();
        if (isUsable(position))
            tracker->SetPosition(position, now);
        break;
    }
    case AnglesModule: {
        reader.Skip(2);
        const auto order = reader.Read<uint16_t>();
        const Vector3f angles = reader.ReadVector<double>();
        // The angles have been read for other orders, too, or the next module would start in the
        // wrong place.
        if (order == XyzOrder && isUsable(angles))
            tracker->SetRotation(Tracker::CreateRotation(angles), now);
        break;
    }
    case VelocityModule: {
        const Vector3f position = reader.ReadVector<double>();
        reader.ReadVector<float>(); // The acceleration.
        const Vector3f velocity = reader.ReadVector<float>();
        // Both are checked before either is set, so a bad velocity does not leave the tracker with
        // half of the module.
        if (isUsable(position) && isUsable(velocity)) {
            tracker->SetPosition(position, now);
            tracker->SetVelocity(velocity, now);
        }
        break;
    }
    default:
        reader.SkipModule(size);
    }
}

} // namespace

void BlackTrax::HandlePacket(const uint8_t* data, uint32_t length, uint32_t) {
    ModuleReader reader(Packet(data, length));
    const uint32_t now = Core::GetMilliseconds();
    for (int modules = reader.Read<uint8_t>(); modules > 0 && reader.IsGood(); --modules) {
        const auto type = reader.Read<uint8_t>();
        const auto size = reader.Read<uint16_t>();
        if (type != TrackableModule && type != TimedTrackableModule) {
            reader.SkipModule(size);
            continue;
        }
        const String name = reader.ReadText();
        if (type == TimedTrackableModule)
            reader.Skip(4);
        int parts = reader.Read<uint8_t>();
        // Comes before FindOrAdd, so that a cut-off name adds no tracker.
        if (!reader.IsGood())
            return;
        for (Tracker* const tracker = FindOrAdd<BlackTraxTracker>(name); parts > 0 && reader.IsGood();
             --parts)
            ReadTrackerModule(reader, tracker, now);
    }
}

} // namespace Communication::Providers
