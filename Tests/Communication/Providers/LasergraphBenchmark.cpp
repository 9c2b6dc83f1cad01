#include "Communication/Providers/Lasers/LasergraphDSP.h"
#include "LasergraphPacket.h"
#include "LiveSources.h"

#include <benchmark/benchmark.h>

namespace Communication::Providers {
namespace {

constexpr size_t PointsPerPacket = 235;
constexpr size_t PointCount = 1000;

/// The frame's own work, which the next benchmark has in it.
void SetPoints(benchmark::State& state) {
    std::vector<LaserDevice::SourcePoint> points(PointCount);
    for (size_t i = 0; i < PointCount; ++i)
        points[i].x = static_cast<float>(i * 7 % 100) / 100;
    const auto image = Base::LaserImage::Create(PointCount);
    for (auto _ : state)
        image->SetPoints(points);
}
BENCHMARK(SetPoints)->Unit(benchmark::kMicrosecond);

/// From its datagrams to the stream: at most twice as long.
void ReceiveFrame(benchmark::State& state) {
    const LiveManager manager;
    LasergraphDSP provider(*manager); // It isn't started, so nothing else comes.
    std::vector<std::string> packets;
    for (size_t first = 0; first < PointCount; first += PointsPerPacket) {
        std::string points;
        for (size_t i = first; i < std::min(first + PointsPerPacket, PointCount); ++i)
            points += {static_cast<char>(i * 7), 0, 0, 1, 1, 1};
        packets.push_back(MakeLasergraphPacket(1, static_cast<int>(packets.size()) + 1, 5, points));
    }
    Core::Networking::UDPSocket socket;
    for (auto _ : state) {
        for (const std::string& packet : packets)
            provider.OnDatagram(socket, 1, 0, reinterpret_cast<const uint8_t*>(packet.data()),
                                static_cast<uint32_t>(packet.size()));
    }
}
BENCHMARK(ReceiveFrame)->Unit(benchmark::kMicrosecond);

} // namespace
} // namespace Communication::Providers
