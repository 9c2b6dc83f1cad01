/*
 * Bytes to send pass through unsent_ under a mutex: any thread appends and asks the manager for a
 * send event, and the manager's thread hands over as much as the system takes. Incoming bytes
 * collect in received_ until the handler removes them. When the manager reports the end or a
 * buffer overflows, End marks the connection, takes it from the manager and tells the handler; the
 * system's socket stays open until Close.
 */
#include "Core/Networking/TCPSocket.h"

#include "Platform/Clock.h"
#include "Platform/Threads.h"

#include <array>

namespace Core::Networking {

namespace {

// Comparing with the space left avoids a sum that could overflow. With 60 MiB in the buffer
// another 4 MiB fit, and one byte more doesn't.
bool Append(IO::Buffer& buffer, const void* data, uint32_t length) {
    return length <= TCPSocket::LargestBuffer - buffer.GetLength() && buffer.Append(data, length);
}

} // namespace

bool TCPSocket::Connect(EventManager& manager, Handler* handler, uint32_t address, uint16_t port,
                        uint32_t milliseconds) {
    if (IsOpen())
        return false;
    // Set before Register, because the first event may come on the manager's thread before that
    // returns.
    handler_ = handler;
    peer_ = {address, port};
    return Register(manager, Platform::OpenConnection(peer_, milliseconds));
}

bool TCPSocket::Listen(EventManager& manager, Handler* handler, uint16_t port) {
    if (IsOpen())
        return false;
    handler_ = handler;
    return Register(manager, Platform::OpenListener(port));
}

void TCPSocket::Close() {
    if (!IsOpen())
        return;
    // After this no event touches the buffers, so they are cleared without the mutex. Resetting
    // ended_ lets the same object connect or listen again.
    Unregister();
    received_.Clear();
    unsent_.Clear();
    ended_ = false;
}

/// The new manager reports room at once, so nothing waits that was queued meanwhile.
bool TCPSocket::MoveTo(EventManager& manager) {
    manager_->RemoveSocket(this, socket_);
    {
        const std::lock_guard lock(sendMutex_);
        manager_ = &manager;
    }
    return manager.AddSocket(this, socket_);
}

bool TCPSocket::Send(const void* data, uint32_t length) {
    bool queued = false;
    EventManager* manager = nullptr;
    {
        const std::lock_guard lock(sendMutex_);
        if (!IsOpen() || ended_)
            return false;
        queued = Append(unsent_, data, length);
        ended_ = !queued;
        manager = manager_;
    }
    // Needed even when the data didn't fit: the send event brings OnSend to the manager's thread,
    // which finds ended_ set and calls End there, not on the sender's thread.
    manager->RequestSend(this, socket_);
    return queued;
}

uint32_t TCPSocket::GetUnsentLength() {
    const std::lock_guard lock(sendMutex_);
    return unsent_.GetLength();
}

/// False when the connection is over.
bool TCPSocket::SendQueued(int socket) {
    const std::lock_guard lock(sendMutex_);
    uint32_t sent = 0;
    while (!ended_ && sent < unsent_.GetLength()) {
        const uint32_t count =
            Platform::SendBytes(socket, unsent_.GetData() + sent, unsent_.GetLength() - sent);
        // The system takes no more for now; the rest stays at the front of unsent_, in order.
        if (count == 0)
            break;
        sent += count;
    }
    unsent_.RemoveFront(sent);
    return !ended_;
}

/// Whoever ended the connection, nothing more is read or sent.
void TCPSocket::End() {
    {
        // The lock ends before the handler is called, since the handler may ask for the unsent
        // length, which locks again, or delete the socket together with its mutex.
        const std::lock_guard lock(sendMutex_);
        ended_ = true;
    }
    manager_->RemoveSocket(this, socket_);
    handler_->OnClose(*this);
}

void TCPSocket::OnAccept(int socket) {
    Platform::SocketAddress peer;
    const int accepted = Platform::AcceptConnection(socket, peer);
    if (accepted == Platform::NoSocket) {
        // It still waits when this process has no room for it, and would be reported again at once.
        Platform::SleepUntil(Platform::Nanoseconds() + 10'000'000);
        return;
    }
    auto connection = std::make_unique<TCPSocket>();
    connection->peer_ = peer;
    EventManager& manager = *manager_; // The handler may destroy the listener.
    Handler* const handler = handler_->OnAcceptConnection(*this, *connection);
    if (!handler) {
        Platform::CloseSocket(accepted);
        return;
    }
    connection->handler_ = handler;
    // When Register fails it has closed the accepted socket itself, so only the object is dropped
    // here and the handler gets null.
    if (!connection->Register(manager, accepted))
        connection = nullptr;
    handler->OnAccepted(std::move(connection));
}

void TCPSocket::OnReceive(int socket) {
    std::array<uint8_t, 65536> chunk;
    const uint32_t length = Platform::ReceiveBytes(socket, chunk.data(), chunk.size());
    // Nothing to read isn't taken for the end of the connection, which is reported through
    // OnClose.
    if (length == 0)
        return;
    if (Append(received_, chunk.data(), length))
        handler_->OnReceive(*this, received_);
    else
        End();
}

void TCPSocket::OnSend(int socket) {
    if (!SendQueued(socket))
        End();
}

void TCPSocket::OnClose(int) {
    End();
}

} // namespace Core::Networking
