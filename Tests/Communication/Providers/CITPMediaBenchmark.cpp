/*
 * Measures how long a level takes from a sender to a universe handler while video streams keep the
 * program busy. Network starts a manager with both providers and plays the console, the Art-Net
 * sender and the media server. One thread sends pictures at a steady pace while the main one sends
 * a level over each link in turn, waits for its handler to see it and notes the delay. The server
 * and its conduits have to be set up before the picture thread starts, as nothing locks them.
 */
#include "Communication/Providers/CITP/CITP.h"
#include "Communication/Providers/Levels/ArtNet.h"
#include "Core/Imaging/Jpeg.h"
#include "FreePort.h"
#include "LiveSources.h"
#include "Waiting.h"

#include <benchmark/benchmark.h>

#include <cstring>
#include <thread>

namespace Communication::Providers {
namespace {

using namespace CITPProtocol;

using Core::Types::Ref;
using Core::Types::String;

constexpr uint32_t Loopback = 0x7F000001;
constexpr uint16_t Width = 1920;
constexpr uint16_t Height = 1080;
constexpr size_t FragmentLength = 8000;

/// Waits for the next level of a universe.
struct LevelClock : Base::UniverseHandler {
    void OnUniverseGone(Base::Universe&) override {}
    void OnLevels(Base::Universe&, const Base::Levels& live, const Base::Levels&, uint32_t,
                  uint8_t) override {
        // The time is stored before the level. Whoever sees the new level therefore also finds its
        // time, and how often the waiting side looks doesn't add to the delay.
        time = Platform::Nanoseconds();
        level = live[0];
    }
    std::atomic<uint64_t> time = 0;
    std::atomic<uint8_t> level = 0;
};

struct Consumer : Base::MediaStreamConsumer {
    void HandleMediaStreamGone() override {}
};

std::vector<uint8_t> MakePicture() {
    const auto image = Core::Imaging::Image::Create({}, Width, Height, Core::Imaging::Alpha::Opaque,
                                                    Core::Imaging::PixelFormat::Bgra8);
    uint32_t place = 0;
    for (uint32_t& pixel : image->GetPixels()) {
        const uint32_t x = place % Width;
        const uint32_t y = place++ / Width;
        // Red grows with x and green with y, and blue is a chequerboard of 16 x 16 squares: 255 at
        // (16, 0) and 0 again at (16, 16).
        pixel =
            0xFF000000 | (x * 255 / Width) << 16 | (y * 255 / Height) << 8 | ((x / 16 ^ y / 16) & 1) * 255;
    }
    Core::Imaging::ImageData::Bytes bytes;
    static_cast<void>(Core::Imaging::EncodeJpeg(*image, bytes));
    return {bytes.begin(), bytes.end()};
}

/// Both links, and what others on the network send to them.
class Network {
public:
    // The listening port is known only once the manager has made its providers, so the console
    // connects here and not in its initializer.
    Network() { console_ = Platform::OpenConnection({Loopback, GetCITP().GetListeningPort()}, 5000); }
    ~Network() {
        for (const int socket : {console_, server_, listener_, sender_})
            Platform::CloseSocket(socket);
    }

    Base::CommunicationManager& GetManager() { return *manager_; }

    /// A server with so many sources, of which somebody watches each.
    void AddServer(uint16_t sourceCount) {
        // The datagram names the listener's port, and the program then connects to it by itself.
        SendDatagram(citpPort_, Encode(PINF_PeerLocation{Platform::GetLocalPort(listener_), U"MediaServer",
                                                         U"Test", U"Running"}));
        Platform::SocketAddress peer;
        HappensSoon([&] { return (server_ = Platform::AcceptConnection(listener_, peer)) != -1; });
        SendBytes(server_,
                  Encode(MSEX_ServerInformation2{id_, U"Player", 1, 0, 0, {}, 0, {}, {Tag("fJPG")}, {}}));
        MSEX_VideoSources sources;
        for (uint16_t i = 0; i < sourceCount; ++i)
            sources.sources.push_back({i, U"Out", 0, 0, 0, Width, Height});
        SendBytes(server_, Encode(sources));
        // Watching needs the streams to exist, and the messages are handled in another thread.
        HappensSoon([&] { return manager_->GetMediaStreams().size() == sourceCount; });
        for (uint16_t i = 0; i < sourceCount; ++i) {
            Base::LiveBinding binding{{}, Core::Types::Format(U"CITP/Test/{0}", i), {}};
            conduits_.push_back(manager_->AttachMediaStreamConsumer(binding, consumer_));
        }
    }
    void SendPictures(uint32_t number) {
        // Encoded once, at the first call, and sent again under new numbers after that.
        static const std::vector<uint8_t> picture = MakePicture();
        // Rounds up: 16001 bytes make three fragments, the last with a single byte.
        const auto count = static_cast<uint16_t>((picture.size() + FragmentLength - 1) / FragmentLength);
        for (uint16_t source = 0; source < conduits_.size(); ++source) {
            for (uint16_t i = 0; i < count; ++i) {
                const auto offset = static_cast<uint32_t>(i * FragmentLength);
                // Each fragment starts with the picture's number, the number of fragments at byte
                // 4 and its own offset at byte 8. Bytes 6 and 7 stay zero.
                std::vector<uint8_t> data(12);
                std::memcpy(&data[0], &number, 4);
                std::memcpy(&data[4], &count, 2);
                std::memcpy(&data[8], &offset, 4);
                const size_t end = std::min(picture.size(), offset + FragmentLength);
                data.insert(data.end(), &picture[offset], &picture[end]);
                SendDatagram(citpPort_, Encode(MSEX_StreamFrame2{
                                            id_, {source, Tag("fJPG"), Width, Height, std::move(data)}}));
            }
        }
    }
    uint32_t CountPictures() const {
        uint32_t count = 0;
        // A stream without a picture yet has no image and counts as none.
        for (const Ref<Base::MediaConduit>& conduit : conduits_)
            count += conduit->GetImage() ? conduit->GetImage()->GetChangeCounter() : 0;
        return count;
    }

    void SendByConsole(uint8_t level) {
        SendBytes(console_, Encode(SDMX_ChannelBlock{false, 0, 0, {level}}));
    }
    void SendByArtNet(uint8_t level) {
        // The opcode 0x5000 comes low byte first. The length, high byte first, is 2: the level and
        // a zero behind it.
        const uint8_t packet[] = {'A', 'r', 't', '-', 'N', 'e', 't', 0, 0,     0x50,
                                  0,   14,  0,   0,   0,   0,   0,   2, level, 0};
        Platform::SendDatagram(sender_, {Loopback, artNetPort_}, packet, sizeof packet);
    }

private:
    // The factories get nothing but the manager, so they leave the chosen port in a static member
    // for the senders to use.
    static std::unique_ptr<Base::Provider> CreateCITP(Base::CommunicationManager& manager) {
        return std::make_unique<CITP>(manager, citpPort_ = FindFreePort());
    }
    static std::unique_ptr<Base::Provider> CreateArtNet(Base::CommunicationManager& manager) {
        return std::make_unique<ArtNet>(manager, artNetPort_ = FindFreePort());
    }
    // Relies on CITP being the first factory in the list given to manager_.
    CITP& GetCITP() { return static_cast<CITP&>(*manager_->GetProviders().front()); }

    static void SendBytes(int socket, const Core::IO::Buffer& bytes) {
        Platform::SendBytes(socket, bytes.GetData(), bytes.GetLength());
    }
    void SendDatagram(uint16_t port, const Core::IO::Buffer& bytes) {
        Platform::SendDatagram(sender_, {Loopback, port}, bytes.GetData(), bytes.GetLength());
    }

    static inline uint16_t citpPort_ = 0;
    static inline uint16_t artNetPort_ = 0;

    const Core::Types::Uuid id_ = Core::Types::Uuid::Create();
    LiveManager manager_{std::array{CreateCITP, CreateArtNet},
                         "1\nc Provider CITP\nx MulticastInterface=74A0B613\n"
                         "c Provider ArtNet\nx MulticastInterface=74A0B613\n#\n"};
    const int listener_ = Platform::OpenListener(0);
    const int sender_ = Platform::OpenDatagramSocket({Loopback, 0});
    int console_ = -1;
    int server_ = -1;
    Consumer consumer_;
    std::vector<Ref<Base::MediaConduit>> conduits_;
};

/// How long levels take from their console to their universe, beside so many streams: the 99th percentile, in
/// milliseconds. Streams may add two.
void DeliverLevels(benchmark::State& state) {
    constexpr int LevelCount = 1000;
    Network network;
    if (state.range(0) > 0)
        network.AddServer(static_cast<uint16_t>(state.range(0)));
    std::atomic<bool> isDone = false;
    std::thread pictures([&] {
        uint64_t next = Platform::Nanoseconds();
        for (uint32_t number = 1; !isDone; ++number) {
            // Uses the same sender_ socket as the Art-Net levels of the main thread. Without a
            // server there are no conduits, and nothing is sent.
            network.SendPictures(number);
            // Counts from the planned time and not from now, so slow sending doesn't lower the
            // rate of 25 pictures a second.
            Platform::SleepUntil(next += 40'000'000);
        }
    });

    const struct {
        const char* name;
        String key;
        void (Network::*send)(uint8_t level);
    } links[] = {{"CITP", U"CITP/CITP Session 1/0", &Network::SendByConsole},
                 {"Art-Net", U"ArtNet/0", &Network::SendByArtNet}};
    std::vector<uint64_t> delays[std::size(links)];
    for (auto _ : state) {
        LevelClock clocks[std::size(links)];
        for (size_t link = 0; link < std::size(links); ++link) {
            (network.*links[link].send)(255);
            HappensSoon([&] {
                return network.GetManager().AddUniverseHandler(
                    network.GetManager().FindUniverseByPathKey(links[link].key), clocks[link]);
            });
        }
        for (int i = 0; i < LevelCount; ++i) {
            for (size_t link = 0; link < std::size(links); ++link) {
                // Neighbouring levels differ, even when 200 is followed by 1, so a level left from
                // the round before doesn't end the wait.
                const auto level = static_cast<uint8_t>(i % 200 + 1);
                const uint64_t start = Platform::Nanoseconds();
                (network.*links[link].send)(level);
                HappensSoon([&] { return clocks[link].level == level; });
                delays[link].push_back(clocks[link].time - start);
            }
            Platform::SleepUntil(Platform::Nanoseconds() + 3'000'000);
        }
        for (size_t link = 0; link < std::size(links); ++link)
            network.GetManager().RemoveUniverseHandler(
                network.GetManager().FindUniverseByPathKey(links[link].key), clocks[link]);
    }
    // The thread uses the network, so it has to end before the pictures are counted and the
    // network goes.
    isDone = true;
    pictures.join();
    for (size_t link = 0; link < std::size(links); ++link) {
        std::ranges::sort(delays[link]);
        // With 1000 sorted delays this is number 990, turned from nanoseconds into milliseconds.
        state.counters[links[link].name] =
            static_cast<double>(delays[link][delays[link].size() * 99 / 100]) / 1e6;
    }
    state.counters["pictures"] = network.CountPictures();
}
// No stream gives the value to compare with, four streams the load. The one iteration already
// holds a thousand levels per link.
BENCHMARK(DeliverLevels)->Arg(0)->Arg(4)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
} // namespace Communication::Providers
