/*
 * Checks TCPSocket over loopback: accepting, refusing, sending, closing and running out of room.
 * The fixture's listening socket asks a Listener for the handler of a new connection, and the Peer
 * it names then gets the connection, its data and its close notice. These calls come from another
 * thread, so tests wait on atomic members before they look at the rest. Some tests use a plain
 * Platform socket as the far end, to control when it sends, reads or closes.
 */
#include "Core/Networking/TCPSocket.h"

#include "Waiting.h"

#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <thread>
#include <vector>

#include <sys/resource.h>
#include <unistd.h>

using namespace Core;
using Networking::TCPSocket;

namespace {

constexpr uint32_t Loopback = 0x7F000001;

/// One end of a connection. It keeps what arrives, or leaves it to the socket.
class Peer : public TCPSocket::Handler {
public:
    void OnAccepted(std::unique_ptr<TCPSocket> connection) override {
        // Stored before the flag is set, so a test that has seen accepted may use the socket.
        socket = std::move(connection);
        accepted = true;
    }
    void OnReceive(TCPSocket&, IO::Buffer& buffer) override {
        if (!consumes)
            return;
        received.insert(received.end(), buffer.GetData(), buffer.GetData() + buffer.GetLength());
        buffer.RemoveFront(buffer.GetLength());
        // Comes last, so that a test that has waited for a count finds that many bytes in
        // received.
        count = received.size();
    }
    // Counted and not just flagged, so that a second notice would show.
    void OnClose(TCPSocket&) override { closed++; }

    std::unique_ptr<TCPSocket> socket;
    bool consumes = true;
    std::vector<uint8_t> received; ///< Read it when nothing more comes.
    std::atomic<size_t> count = 0;
    std::atomic<bool> accepted = false;
    std::atomic<int> closed = 0;
};

class Listener : public TCPSocket::Handler {
public:
    TCPSocket::Handler* OnAcceptConnection(TCPSocket&, TCPSocket& connection) override {
        asked++;
        EXPECT_EQ(connection.GetPeerAddress(), Loopback);
        // Null refuses the connection; a test names a Peer with Accept to take it.
        return accepts;
    }

    Peer* accepts = nullptr;
    std::atomic<int> asked = 0;
};

class TCPSocketTest : public testing::Test {
protected:
    void SetUp() override {
        // Port 0 lets the system choose a free port, which Connect then reads back.
        ASSERT_TRUE(listening.Listen(*manager, &listener, 0));
        ASSERT_NE(listening.GetLocalPort(), 0);
    }
    void Accept(Peer& peer) { listener.accepts = &peer; }
    bool Connect(TCPSocket& socket, TCPSocket::Handler& handler) {
        return socket.Connect(*manager, &handler, Loopback, listening.GetLocalPort(), 5000);
    }

    // Declared first and so destroyed last: the sockets, here and local to a test, are gone before
    // their manager.
    const std::unique_ptr<EventManager> manager = EventManager::Create(U"Test");
    Listener listener;
    TCPSocket listening;
};

} // namespace

TEST_F(TCPSocketTest, AllBytesArriveBeforeTheCloseNotice) {
    std::vector<uint8_t> data(1'000'003);
    for (size_t i = 0; i < data.size(); i++)
        data[i] = static_cast<uint8_t>(i * i >> 7);
    Peer server;
    Accept(server);

    // The peer sends as fast as it can and closes at once.
    const int peer = Platform::OpenConnection({Loopback, listening.GetLocalPort()}, 5000);
    ASSERT_NE(peer, Platform::NoSocket);
    for (size_t sent = 0; sent < data.size();)
        sent += Platform::SendBytes(peer, data.data() + sent, static_cast<uint32_t>(data.size() - sent));
    Platform::CloseSocket(peer);

    // Nothing comes after the close notice, so received can then be compared without a lock.
    ASSERT_TRUE(HappensSoon([&] { return server.closed > 0; }));
    EXPECT_TRUE(server.received == data);
    EXPECT_FALSE(server.socket->Send("x", 1));

    // The closed connection stays open here, and one more has nothing to say: neither costs anything.
    Peer quiet;
    Accept(quiet);
    TCPSocket client;
    ASSERT_TRUE(Connect(client, quiet));
    ASSERT_TRUE(HappensSoon([&] { return quiet.accepted.load(); }));
    const double before = ProcessorSeconds();
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    // An event loop that kept waking for the closed connection would use about 0.3 s here.
    EXPECT_LT(ProcessorSeconds() - before, 0.1);
    EXPECT_EQ(server.closed, 1);
}

TEST_F(TCPSocketTest, MuchIsSentInPieces) {
    Peer server;
    Peer client;
    Accept(server);
    TCPSocket socket;
    ASSERT_TRUE(Connect(socket, client));
    ASSERT_TRUE(HappensSoon([&] { return server.accepted.load(); }));
    std::vector<uint8_t> expected;
    for (int part = 0; part < 20; part++) {
        const std::vector<uint8_t> bytes(1'000'000, static_cast<uint8_t>(part));
        // The parts differ in their byte, so one in the wrong place shows among the 20 MB.
        expected.insert(expected.end(), bytes.begin(), bytes.end());
        ASSERT_TRUE(socket.Send(bytes.data(), static_cast<uint32_t>(bytes.size())));
    }
    ASSERT_TRUE(HappensSoon([&] { return server.count == expected.size(); }));
    EXPECT_TRUE(server.received == expected);
}

TEST_F(TCPSocketTest, NobodyListens) {
    const uint16_t port = listening.GetLocalPort();
    Peer peer;
    {
        TCPSocket other;
        ASSERT_TRUE(other.Listen(*manager, &listener, 0));
        // A socket that is already listening can neither listen again nor connect.
        EXPECT_FALSE(other.Listen(*manager, &listener, 0));
        EXPECT_FALSE(other.Connect(*manager, &peer, Loopback, port, 50));
    }
    // Takes a port from the system and gives it back, so that nothing should be listening there.
    const int freed = Platform::OpenListener(0);
    const uint16_t nobody = Platform::GetLocalPort(freed);
    Platform::CloseSocket(freed);
    TCPSocket client;
    EXPECT_FALSE(client.Connect(*manager, &peer, Loopback, nobody, 5000));
    EXPECT_FALSE(client.IsOpen());
    // Neither a failed attempt nor Close uses the socket up. Connecting succeeds though no Peer is
    // named, because the system completes a connection before the listener is asked.
    EXPECT_TRUE(Connect(client, peer));
    client.Close();
    EXPECT_TRUE(Connect(client, peer));
}

TEST_F(TCPSocketTest, ARefusedConnectionIsClosedAtThePeer) {
    Peer client;
    TCPSocket socket;
    ASSERT_TRUE(Connect(socket, client));
    // No Peer is named, so the listener refuses, and the client learns of it as a close.
    ASSERT_TRUE(HappensSoon([&] { return client.closed > 0; }));
    const double before = ProcessorSeconds();
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    EXPECT_LT(ProcessorSeconds() - before, 0.1);
    EXPECT_EQ(listener.asked, 1);

    Peer server; // The listener still listens.
    Accept(server);
    TCPSocket next;
    ASSERT_TRUE(Connect(next, client));
    EXPECT_TRUE(HappensSoon([&] { return server.accepted.load(); }));
}

TEST_F(TCPSocketTest, WithoutRoomForAConnectionTheListenerWaits) {
    // One first: the sanitizer needs descriptors of its own when it sees a class for the first time.
    Peer first;
    Accept(first);
    TCPSocket client;
    ASSERT_TRUE(Connect(client, first));
    ASSERT_TRUE(HappensSoon([&] { return first.accepted.load(); }));

    Peer server;
    Accept(server);
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    const int last = dup(0); // The lowest number that is free.
    rlimit none = limit;
    // The limit is one above the highest number allowed: if 20 is the lowest free one, 21 leaves
    // room for a single descriptor. The connection below takes it, and the listener has none left
    // to accept with.
    none.rlim_cur = static_cast<rlim_t>(last) + 1;
    close(last);
    setrlimit(RLIMIT_NOFILE, &none);
    const int peer = Platform::OpenConnection({Loopback, listening.GetLocalPort()}, 5000);
    ASSERT_NE(peer, Platform::NoSocket);

    const double before = ProcessorSeconds();
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    // The waiting connection keeps the listener ready to accept, so trying again without a pause
    // would keep a processor busy.
    EXPECT_LT(ProcessorSeconds() - before, 0.1);
    EXPECT_FALSE(server.accepted);
    setrlimit(RLIMIT_NOFILE, &limit);
    // The connection has waited in the system's queue and is taken up without a new attempt by the
    // peer.
    EXPECT_TRUE(HappensSoon([&] { return server.accepted.load(); }));
    Platform::CloseSocket(peer);
}

TEST_F(TCPSocketTest, AFullBufferEndsTheConnection) {
    const std::vector<uint8_t> bytes(1 << 20);

    // A handler that never uses what arrives.
    Peer server;
    server.consumes = false;
    Accept(server);
    const int peer = Platform::OpenConnection({Loopback, listening.GetLocalPort()}, 5000);
    uint64_t sent = 0;
    while (server.closed == 0)
        sent += Platform::SendBytes(peer, bytes.data(), 1 << 20);
    // The system's buffers hold bytes too, so more may be sent than the socket's own buffer takes.
    EXPECT_GE(sent, TCPSocket::LargestBuffer);
    Platform::CloseSocket(peer);

    // A peer that never reads.
    const int deaf = Platform::OpenListener(0);
    Peer client;
    TCPSocket socket;
    ASSERT_TRUE(socket.Connect(*manager, &client, Loopback, Platform::GetLocalPort(deaf), 5000));
    // The system completes the connection though nobody accepts it, so what is sent piles up. The
    // first false means that no more fits, and the connection ends.
    while (socket.Send(bytes.data(), 1 << 20)) {
    }
    ASSERT_TRUE(HappensSoon([&] { return client.closed > 0; }));
    EXPECT_FALSE(socket.Send("x", 1));
    Platform::CloseSocket(deaf);
    EXPECT_EQ(client.closed, 1);
    EXPECT_EQ(server.closed, 1);
}
