#include "Communication/Providers/CITP/CITP.h"

#include "Communication/Providers/CITP/QVEXMessages.h"
#include "Communication/Providers/Levels/ArtNetUniverse.h"
#include "Communication/Providers/Levels/CompuliteVCUniverse.h"
#include "Communication/Providers/Levels/SACNUniverse.h"
#include "ProviderFixture.h"

#include <poll.h>
#include <sys/socket.h>

namespace Communication::Providers {
namespace {

using namespace CITPProtocol;

using Core::Types::Ref;

constexpr uint32_t Group = 0xE00000B4;

template <typename Message>
std::string Bytes(const Message& message, uint16_t requestIndex = 0) {
    const Core::IO::Buffer bytes = Encode(message, requestIndex);
    return {bytes.GetData(), bytes.GetData() + bytes.GetLength()};
}

/// Its end of a connection.
class Peer {
public:
    explicit Peer(uint16_t port) : socket_(Platform::OpenConnection({0x7F000001, port}, 5000)) {}
    Peer(const Peer&) = delete;
    Peer& operator=(const Peer&) = delete;
    ~Peer() { Close(); }

    void Close() {
        if (socket_ != Platform::NoSocket)
            Platform::CloseSocket(std::exchange(socket_, Platform::NoSocket));
    }
    void Send(const std::string& bytes) {
        uint32_t sent = 0;
        ASSERT_TRUE(HappensSoon([&] {
            sent +=
                Platform::SendBytes(socket_, bytes.data() + sent, static_cast<uint32_t>(bytes.size()) - sent);
            return sent == bytes.size();
        }));
    }
    /// Nothing else since the last time.
    bool Receives(const std::string& bytes) {
        std::string received;
        const bool isComplete = HappensSoon([&] {
            char chunk[1000];
            const size_t room = std::min(bytes.size() - received.size(), sizeof chunk);
            received.append(chunk, Platform::ReceiveBytes(socket_, chunk, static_cast<uint32_t>(room)));
            return received.size() == bytes.size();
        });
        return isComplete && received == bytes;
    }

    /// The number of bytes that come before a pause.
    size_t ReceiveAll() {
        std::vector<char> chunk(1 << 20);
        size_t length = 0;
        pollfd state{socket_, POLLIN, 0};
        while (poll(&state, 1, 200) > 0)
            length += Platform::ReceiveBytes(socket_, chunk.data(), static_cast<uint32_t>(chunk.size()));
        return length;
    }

private:
    int socket_;
};

class CITPTest : public ProviderFixture<CITP> {
protected:
    explicit CITPTest(std::string_view settings = "1\nc Provider CITP\nx MulticastInterface=74A0B613\n#\n")
        : ProviderFixture(settings) {
        const int listener = Platform::OpenDatagramSocket({0, port_});
        EXPECT_EQ(Platform::JoinMulticastGroup(listener, Group, 1), Platform::JoinResult::Joined);
        std::string announcement(1000, 0);
        Platform::SocketAddress from;
        EXPECT_TRUE(HappensSoon([&] {
            announcement.resize(Platform::ReceiveDatagram(listener, from, announcement.data(), 1000));
            return !announcement.empty() || (announcement.resize(1000), false);
        }));
        Platform::CloseSocket(listener);
        EXPECT_EQ(announcement.substr(16, 8), "PINFPLoc");
        listeningPort_ = static_cast<uint16_t>(static_cast<uint8_t>(announcement[24]) |
                                               static_cast<uint8_t>(announcement[25]) << 8);
        const std::string name = announcement.substr(37, announcement.find('\0', 37) - 37);
        EXPECT_EQ(announcement.substr(26),
                  "Visualizer" + FromHex("00") + name + FromHex("00") + "Running" + FromHex("00"));
        greeting_ = Bytes(PINF_PeerName{Core::Types::String::FromUtf8(name)}) +
                    Bytes(SDMX_Capabilities{{2, 3, 101, 102, 105}}) + Bytes(QVEX_GetLaserFeedList());
    }

    std::vector<std::string> GetSessions() const {
        std::vector<std::string> names;
        for (const Base::UserSession::Entry& session : manager_->GetUserSessions())
            names.push_back(session.name.ToStdString());
        return names;
    }
    bool HasSessions(const std::vector<std::string>& names) {
        return HappensSoon([&] { return GetSessions() == names; });
    }

    uint16_t listeningPort_ = 0;
    std::string greeting_;
};

TEST_F(CITPTest, AConsoleBringsItsNameAndItsLevels) {
    EXPECT_FALSE(provider_.IsReceiving());
    Peer desk(listeningPort_);
    EXPECT_TRUE(desk.Receives(greeting_));
    desk.Send(Bytes(SDMX_ChannelBlock{false, 1, 0, {9}}));
    EXPECT_TRUE(Shows(U"CITP/CITP Session 1/1", {9}));
    EXPECT_TRUE(GetSessions().empty());
    desk.Send(Bytes(PINF_PeerName{U"Big\nDesk"}) + Bytes(SDMX_ChannelBlock{false, 1, 1, {1, 2}}) +
              Bytes(SDMX_ChannelBlock{true, 1, 500, std::vector<uint8_t>(12, 5)}) +
              Bytes(SDMX_ChannelBlock{false, 1, 500, std::vector<uint8_t>(13, 5)})); // One too many.
    EXPECT_TRUE(HasSessions({"Big Desk (127.0.0.1)"}));
    std::vector<int> blind(500);
    blind.resize(512, 5);
    EXPECT_TRUE(Shows(U"CITP/Big Desk/1", {9, 1, 2}, blind));

    const Ref<Base::Universe> universe =
        manager_->FindUniverse(manager_->FindUniverseByPathKey(U"CITP/Big Desk/1"));
    EXPECT_EQ(universe->GetDisplayName(), U"Big Desk, Universe 2 (513 - 1024)");
    EXPECT_EQ(universe->GetShortKey(), U"Big Desk01");
    desk.Send(Bytes(SDMX_UniverseName{1, U"Floor"}) + Bytes(PINF_PeerName{U"Desk"}));
    EXPECT_TRUE(HasSessions({"Desk (127.0.0.1)"}));
    EXPECT_EQ(universe->GetDisplayName(), U"Desk, Floor");
    desk.Close();
    EXPECT_TRUE(HasSessions({}));
    EXPECT_TRUE(HappensSoon([&] { return !provider_.IsReceiving(); }));
    EXPECT_TRUE(manager_->GetUniverses().empty());
    EXPECT_EQ(universe->GetDisplayName(), U"Desk, Floor");
}

TEST_F(CITPTest, RefusesWhatItDoesNotKnow) {
    Peer desk(listeningPort_);
    EXPECT_TRUE(desk.Receives(greeting_));
    std::string twoParts = Bytes(QVEX_LaserFeedEncryption{U"?"}, 1);
    twoParts[12] = 2;
    desk.Send(twoParts + Bytes(QVEX_NACK()) + Bytes(QVEX_RecordCue()) + Bytes(FPTC_Unpatch()) +
              Bytes(MSEX_GetVideoSources()) + Bytes(QVEX_LaserFeedEncryption{U"?"}, 7));
    EXPECT_TRUE(desk.Receives(Bytes(QVEX_NACK{QVEX_NACK::UnknownMessage}, 7)));
}

TEST_F(CITPTest, FollowsTheUniversesThatAConsoleNames) {
    const std::array<uint8_t, 1> level{7};
    const auto send = [&](Base::Universe* universe) { universe->SetChannels(0, level, false); };
    const Ref<Base::Universe> artNet3 = new ArtNetUniverse(provider_, 0x03, 0, 0);
    manager_->RegisterUniverse(*artNet3);
    send(artNet3.Get());

    Peer desk(listeningPort_);
    desk.Send(Bytes(PINF_PeerName{U"Desk"}) + Bytes(SDMX_SetExternalUniverseSource{5, U"BSRE1.31/7/1"}) +
              Bytes(SDMX_SetExternalUniverseSource{6, U"ArtNet/0/2/1"}) +
              Bytes(SDMX_SetExternalUniverseSource{7, U"VC/2"}) +
              Bytes(SDMX_SetExternalUniverseSource{8, U"ArtNet/0/2/2"}) + // No whole universe.
              Bytes(SDMX_SetExternalSource{U"ArtNet/0/1/1"}));
    EXPECT_TRUE(Shows(U"CITP/Desk/2", {7})); // What has come before.

    const struct {
        Ref<Base::Universe> source;
        std::optional<int> index;
    } cases[] = {
        {new ArtNetUniverse(provider_, 0x02, 0, 0), 1}, // Not 6: the source of all decides.
        {new ArtNetUniverse(provider_, 0x11, 0, 0), 16},
        {new ArtNetUniverse(provider_, 0x00, 0, 0), std::nullopt},
        {new ArtNetUniverse(provider_, 0x105, 0, 0), std::nullopt},
        {new SACNUniverse(provider_, 7), 5},
        {new SACNUniverse(provider_, 8), std::nullopt},
        {new CompuliteVCUniverse(provider_, 1), 7},
    };
    std::set<int> shown{2};
    for (const auto& [source, index] : cases) {
        send(source.Get());
        if (index)
            shown.insert(*index);
        for (int i = 0; i < 256; ++i) {
            const auto channels = Read(Core::Types::Format(U"CITP/Desk/{0}", i));
            EXPECT_EQ(channels && channels->live == std::vector{7}, shown.contains(i))
                << source->GetPathKey().ToStdString() << " " << i;
        }
    }
    manager_->UnregisterUniverse(*artNet3);
}

TEST_F(CITPTest, APeerThatNeverReadsCostsLittle) {
    std::vector<std::unique_ptr<Peer>> peers;
    while (peers.size() < CITP::MostSessions)
        peers.push_back(std::make_unique<Peer>(listeningPort_));
    EXPECT_TRUE(peers.back()->Receives(greeting_));
    // Another one is closed at once.
    const int refused = Platform::OpenConnection({Loopback, listeningPort_}, 5000);
    char byte = 0;
    EXPECT_TRUE(HappensSoon([&] { return recv(refused, &byte, 1, MSG_DONTWAIT) == 0; }));
    Platform::CloseSocket(refused);

    constexpr size_t RequestCount = 400'000;
    std::string requests;
    while (requests.size() < RequestCount * 28 / 40)
        requests += Bytes(QVEX_LaserFeedEncryption{U"?"});
    for (int i = 0; i < 40; ++i)
        peers.front()->Send(requests);
    peers.front()->Send(Bytes(PINF_PeerName{U"Desk"})); // It has come through all of them.
    EXPECT_TRUE(HasSessions({"Desk (127.0.0.1)"}));
    // One megabyte, and what the system holds.
    EXPECT_LT(peers.front()->ReceiveAll(), RequestCount * 25 * 3 / 4);
}

} // namespace
} // namespace Communication::Providers
