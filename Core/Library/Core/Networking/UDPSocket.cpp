#include "Core/Networking/UDPSocket.h"

#include <array>

namespace Core::Networking {

using Platform::JoinResult;
using Platform::SendResult;

namespace {

constexpr size_t MostGroupSockets = 200;

} // namespace

bool UDPSocket::Open(EventManager& manager, Handler* handler, uint16_t port, uint32_t localAddress) {
    if (IsOpen())
        return false;
    handler_ = handler;
    const int socket = Platform::OpenDatagramSocket({localAddress, port});
    local_ = {localAddress, Platform::GetLocalPort(socket)};
    groupSockets_ = {{socket}};
    isOpen_ = std::make_shared<bool>(true);
    return Register(manager, socket); // From now on the handler may join groups.
}

void UDPSocket::Close() {
    if (!IsOpen())
        return;
    for (size_t i = 1; i < groupSockets_.size(); ++i) {
        manager_->RemoveSocket(this, groupSockets_[i].number);
        Platform::CloseSocket(groupSockets_[i].number);
    }
    Unregister();
    groupSockets_.clear();
    memberships_.clear();
    *isOpen_ = false;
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
    const Membership membership{group, interfaceIndex};
    if (!IsOpen() || memberships_.contains(membership))
        return false;
    for (size_t i = 0; i < groupSockets_.size() || OpenGroupSocket(); ++i) {
        GroupSocket& socket = groupSockets_[i];
        if (socket.isFull)
            continue;
        const JoinResult result = Platform::JoinMulticastGroup(socket.number, group, interfaceIndex);
        if (result == JoinResult::Joined)
            memberships_[membership] = i;
        if (result != JoinResult::Full)
            return result == JoinResult::Joined;
        socket.isFull = true;
    }
    return false;
}

void UDPSocket::LeaveMulticastGroup(uint32_t group, uint32_t interfaceIndex) {
    const auto found = memberships_.find({group, interfaceIndex});
    if (found == memberships_.end())
        return;
    GroupSocket& socket = groupSockets_[found->second];
    Platform::LeaveMulticastGroup(socket.number, group, interfaceIndex);
    socket.isFull = false;
    memberships_.erase(found);
}

bool UDPSocket::OpenGroupSocket() {
    if (groupSockets_.size() == MostGroupSockets)
        return false;
    const int socket = Platform::OpenDatagramSocket(local_);
    if (socket == Platform::NoSocket)
        return false;
    if (!manager_->AddSocket(this, socket)) {
        Platform::CloseSocket(socket);
        return false;
    }
    groupSockets_.push_back({socket});
    return true;
}

bool UDPSocket::SetMulticastInterface(uint32_t interfaceIndex, uint32_t address) {
    return Platform::SetMulticastInterface(socket_, interfaceIndex, address);
}

/// A handler may close or delete the socket, and then gets no further datagram.
bool UDPSocket::OnDatagrams(int socket) {
    // It has a megabyte, so all sockets of a thread share it.
    using Received = std::array<Platform::Datagram, 16>;
    static thread_local const auto received = std::make_unique_for_overwrite<Received>();
    const std::shared_ptr<bool> isOpen = isOpen_;
    const size_t count = Platform::ReceiveDatagrams(socket, *received);
    for (size_t i = 0; i < count && *isOpen; ++i) {
        const Platform::Datagram& datagram = (*received)[i];
        if (datagram.length > 0)
            handler_->OnDatagram(*this, datagram.from.address, datagram.from.port, datagram.data,
                                 datagram.length);
    }
    return count == received->size();
}

/// What the system has no room for stays in the queue until it reports room. A datagram that it refuses is
/// dropped.
void UDPSocket::OnSend(int socket) {
    if (socket != socket_)
        return;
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
