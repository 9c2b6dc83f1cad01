/*
 * Carries one conversation over either a TCP socket or a USB device, whichever Open was given.
 * Received bytes from both go through HandleStream, which hands whole messages to the subclass and
 * returns how many bytes they took, so that the caller removes just those and an unfinished
 * message waits for its rest. Outgoing bytes pass through SendBytes under the mutex that also
 * guards the open flag.
 */
#include "Communication/Providers/CITP/CITPConnection.h"

namespace Communication::Providers {

using Core::Networking::TCPSocket;

namespace {

constexpr size_t MostUnsentAnswers = 1 << 20; ///< bytes

} // namespace

void CITPConnection::Open(std::unique_ptr<TCPSocket> socket) {
    const std::lock_guard lock(mutex_);
    socket_ = std::move(socket);
    isOpen_ = true;
}

void CITPConnection::Open(Base::VCPDevice& device) {
    device.AddHandler(*this);
    device.SetOwner(*this);
    const std::lock_guard lock(mutex_);
    device_ = &device;
    isOpen_ = true;
}

/// The lock is given back first: closing waits for handlers that may want it.
void CITPConnection::Close() {
    {
        const std::lock_guard lock(mutex_);
        isOpen_ = false;
    }
    if (socket_)
        socket_->Close();
    if (device_)
        device_->RemoveHandler(*this);
}

void CITPConnection::SendBytes(const Core::IO::Buffer& bytes) {
    const std::lock_guard lock(mutex_);
    // The flag also vouches for the pointers: it is set only after a socket or device has been
    // stored, so neither is checked for null below.
    if (!isOpen_ || bytes.GetLength() == 0)
        return;
    if (device_)
        device_->Send({bytes.GetData(), bytes.GetLength()});
    else
        static_cast<void>(socket_->Send(bytes.GetData(), bytes.GetLength())); // A failure closes it.
}

bool CITPConnection::IsFlooded() {
    const std::lock_guard lock(mutex_);
    if (!isOpen_)
        return true;
    return (device_ ? device_->GetUnsentLength() : socket_->GetUnsentLength()) >= MostUnsentAnswers;
}

/// Once it has moved, the other thread may already have deleted it.
void CITPConnection::OnReceive(TCPSocket& socket, Core::IO::Buffer& received) {
    received.RemoveFront(static_cast<uint32_t>(HandleStream({received.GetData(), received.GetLength()})));
    // Taken and cleared in one step, so that one request moves the socket once.
    Core::EventManager* const thread = std::exchange(nextThread_, nullptr);
    if (!thread)
        return;
    {
        const std::lock_guard lock(mutex_);
        if (!isOpen_ || socket.MoveTo(*thread))
            return;
    }
    // Only a failed move gets here. The lock has been given back by now, so that what is called
    // can take it, as Close does.
    OnClose(socket);
}

void CITPConnection::HandleDataRead(Base::VCPDevice&, std::vector<uint8_t>& received) {
    const size_t count = HandleStream(received);
    received.erase(received.begin(), received.begin() + static_cast<ptrdiff_t>(count));
}

size_t CITPConnection::HandleStream(std::span<const uint8_t> stream) {
    const size_t count = CITPProtocol::SplitStream(
        stream, [this](std::span<const uint8_t> message) { HandleCITPMessage(message); });
    HandleMessagesEnd();
    return count;
}

} // namespace Communication::Providers
