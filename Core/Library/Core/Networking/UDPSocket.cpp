#include "Core/Networking/UDPSocket.h"

namespace Core::Networking {

using Platform::SendResult;

bool UDPSocket::Open(EventManager& manager, Handler* handler, uint16_t port, uint32_t localAddress) {
    if (IsOpen())
        return false;
    handler_ = handler;
    return Register(manager, Platform::OpenDatagramSocket({localAddress, port}));
}

void UDPSocket::Close() {
    if (!IsOpen())
        return;
    Unregister();
    received_ = nullptr;
    queue_.clear();
}

bool UDPSocket::Send(uint32_t address, uint16_t port, const void* data, uint32_t length) {
    if (!IsOpen() || length > Platform::LargestDatagram)
        return false;
    const auto* bytes = static_cast<const uint8_t*>(data);
    {
        const std::lock_guard lock(queueMutex_);
        queue_.push_back({{address, port}, {bytes, bytes + length}});
    }
    manager_->RequestSend(this, socket_);
    return true;
}

bool UDPSocket::JoinMulticastGroup(uint32_t group, uint32_t interfaceIndex) {
    return Platform::JoinMulticastGroup(socket_, group, interfaceIndex);
}

bool UDPSocket::LeaveMulticastGroup(uint32_t group, uint32_t interfaceIndex) {
    return Platform::LeaveMulticastGroup(socket_, group, interfaceIndex);
}

bool UDPSocket::SetMulticastInterface(uint32_t interfaceIndex) {
    return Platform::SetMulticastInterface(socket_, interfaceIndex);
}

void UDPSocket::OnReceive(int socket) {
    if (!received_)
        received_ = std::make_unique_for_overwrite<uint8_t[]>(Platform::LargestDatagram);
    Platform::SocketAddress from;
    const uint32_t length =
        Platform::ReceiveDatagram(socket, from, received_.get(), Platform::LargestDatagram);
    if (length > 0)
        handler_->OnDatagram(*this, from.address, from.port, received_.get(), length);
}

/// What the system has no room for stays in the queue until it reports room. A datagram that it refuses is
/// dropped.
void UDPSocket::OnSend(int socket) {
    const std::lock_guard lock(queueMutex_);
    while (!queue_.empty()) {
        const Message& message = queue_.front();
        const auto length = static_cast<uint32_t>(message.data.size());
        if (Platform::SendDatagram(socket, message.to, message.data.data(), length) == SendResult::NoRoom)
            return;
        queue_.pop_front();
    }
}

} // namespace Core::Networking
