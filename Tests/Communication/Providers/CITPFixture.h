/*
 * Gives CITP tests the far end of a connection: encoded messages as strings, a listener the
 * program can connect to, and a peer that sends and compares bytes. A test usually announces a
 * listener's port, builds a Peer from the listener, which waits for the connection, and then takes
 * turns sending and receiving. The sockets are closed by their owners' destructors.
 */
#pragma once

#include "Communication/Providers/CITP/CITP.h"
#include "ProviderFixture.h"

#include <poll.h>

namespace Communication::Providers {

using namespace CITPProtocol;

template <typename Message>
std::string Bytes(const Message& message, uint16_t requestIndex = 0) {
    const Core::IO::Buffer bytes = Encode(message, requestIndex);
    return {bytes.GetData(), bytes.GetData() + bytes.GetLength()};
}

/// Waits for the program to connect.
class Listener {
public:
    Listener() = default;
    // A copy would close the same socket a second time.
    Listener(const Listener&) = delete;
    Listener& operator=(const Listener&) = delete;
    ~Listener() { Platform::CloseSocket(socket_); }

    uint16_t GetPort() const { return Platform::GetLocalPort(socket_); }
    // Tries again until a connection is there. If none comes in time, the test fails and NoSocket
    // is returned.
    int Accept() const {
        int connection = Platform::NoSocket;
        Platform::SocketAddress peer;
        EXPECT_TRUE(HappensSoon([&] {
            connection = Platform::AcceptConnection(socket_, peer);
            return connection != Platform::NoSocket;
        }));
        return connection;
    }

private:
    // Port 0 lets the system choose a free one, which GetPort then reads back.
    const int socket_ = Platform::OpenListener(0);
};

/// The other end of a connection.
class Peer {
public:
    explicit Peer(uint16_t port) : socket_(Platform::OpenConnection({0x7F000001, port}, 5000)) {}
    explicit Peer(const Listener& listener) : socket_(listener.Accept()) {}
    Peer(const Peer&) = delete;
    Peer& operator=(const Peer&) = delete;
    ~Peer() { Close(); }

    // May be called early and again by the destructor, since the socket is forgotten when it is
    // closed.
    void Close() {
        if (socket_ != Platform::NoSocket)
            Platform::CloseSocket(std::exchange(socket_, Platform::NoSocket));
    }
    void Send(const std::string& bytes) {
        uint32_t sent = 0;
        ASSERT_TRUE(HappensSoon([&] {
            // A call may take just a part of the bytes, so the next one starts behind what has
            // gone.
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
            // Asks for no more than is still missing, so whatever follows stays in the socket for
            // the next call.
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
        // Stops once nothing has arrived for 200 ms.
        while (poll(&state, 1, 200) > 0)
            length += Platform::ReceiveBytes(socket_, chunk.data(), static_cast<uint32_t>(chunk.size()));
        return length;
    }

private:
    int socket_;
};

} // namespace Communication::Providers
