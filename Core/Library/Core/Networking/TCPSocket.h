#pragma once

#include "Core/IO/Buffer.h"
#include "Core/Networking/WatchedSocket.h"

#include <cstdint>
#include <memory>
#include <mutex>

namespace Core::Networking {

/// A connection, or the listener that accepts them, on the thread of an event manager. Addresses and ports
/// are in the byte order of this machine. Destroying the socket closes it.
class TCPSocket : public WatchedSocket {
public:
    /// Called on the event manager's thread.
    class Handler {
    public:
        virtual ~Handler() = default;

        /// Gives the handler of a new connection, whose peer is known already; null refuses it.
        virtual Handler* OnAcceptConnection(TCPSocket& /*listener*/, TCPSocket& /*connection*/) {
            return nullptr;
        }
        /// The connection stands, and now belongs to this handler. Null when it failed.
        virtual void OnAccepted(std::unique_ptr<TCPSocket> /*connection*/) {}
        /// Bytes have arrived at the end of the buffer. The handler removes what it has used, and finds the
        /// rest in front of the next bytes.
        virtual void OnReceive(TCPSocket& /*socket*/, IO::Buffer& /*received*/) {}
        /// The connection is over. Comes once, after everything that was received; the handler may delete the
        /// socket.
        virtual void OnClose(TCPSocket& /*socket*/) {}
    };

    /// Beyond this a buffer counts as a broken connection: bytes missing from its middle would be worse.
    static constexpr uint32_t LargestBuffer = 64 << 20;

    ~TCPSocket() override { Close(); }

    /// Blocks the caller for so many milliseconds at most.
    bool Connect(EventManager& manager, Handler* handler, uint32_t address, uint16_t port,
                 uint32_t milliseconds);
    /// Port 0 lets the system choose.
    bool Listen(EventManager& manager, Handler* handler, uint16_t port);
    /// Drops what has not been sent. The handler is called no more.
    void Close();

    /// The handler is called on the thread of this manager from now on. It asks for that itself, at the very
    /// end of a call, and while nobody closes the socket. False: it is called no more.
    [[nodiscard]] bool MoveTo(EventManager& manager);

    /// Queues a copy, from any thread as long as the socket stays open. False when the connection is over.
    [[nodiscard]] bool Send(const void* data, uint32_t length);

    /// From any thread, too: what the peer hasn't made room for.
    uint32_t GetUnsentLength();

    /// 0 when it can't be told.
    uint16_t GetLocalPort() const { return Platform::GetLocalPort(socket_); }
    uint32_t GetPeerAddress() const { return peer_.address; }

private:
    bool SendQueued(int socket);
    void End();

    void OnAccept(int socket) override;
    void OnReceive(int socket) override;
    void OnSend(int socket) override;
    void OnClose(int socket) override;

    Handler* handler_ = nullptr;
    Platform::SocketAddress peer_;
    IO::Buffer received_;
    std::mutex sendMutex_;
    IO::Buffer unsent_;
    bool ended_ = false; ///< With the mutex, like the unsent bytes.
};

} // namespace Core::Networking
