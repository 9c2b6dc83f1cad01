/*
 * One socket on a port sends and receives; further ones on the same port are opened only to hold
 * more group memberships. Any thread may append to queue_ under its mutex, and the manager's
 * thread empties it into the first socket. Whatever arrives on any of the sockets passes a
 * duplicate filter and goes to the one handler. Memberships refer to their socket by index, so
 * sockets are only added while open, and Close drops both lists together.
 */
#include "Core/Networking/UDPSocket.h"

#include "Core/Clock.h"
#include "Core/Networking/DuplicateFilter.h"

#include <algorithm>
#include <array>

namespace Core::Networking {

using Platform::JoinResult;
using Platform::SendResult;

namespace {

// 4000 memberships at 20 for each socket make 200 sockets, the first one included.
constexpr size_t MostGroupSockets = UDPSocket::MostMemberships / 20;

} // namespace

bool UDPSocket::Open(EventManager& manager, Handler* handler, uint16_t port, uint32_t localAddress) {
    if (IsOpen())
        return false;
    handler_ = handler;
    const int socket = Platform::OpenDatagramSocket({localAddress, port});
    // Read back because for port 0 the system chooses one, and the further group sockets must open
    // on the same port.
    local_ = {localAddress, Platform::GetLocalPort(socket)};
    groupSockets_ = {{socket}};
    // Each opening gets its own flag. A receive loop that is still running from an earlier one
    // holds the old flag, which stays false.
    isOpen_ = std::make_shared<bool>(true);
    return Register(manager, socket); // From now on the handler may join groups.
}

void UDPSocket::Close() {
    if (!IsOpen())
        return;
    // Starts at 1 because the first entry is socket_ itself, which Unregister removes and closes.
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

// True means only that the datagram was queued; OnSend may still drop it when the system refuses
// it.
bool UDPSocket::Send(uint32_t address, uint16_t port, const void* data, uint32_t length,
                     Platform::Origin origin) {
    if (!IsOpen() || length > Platform::LargestDatagram)
        return false;
    const auto* bytes = static_cast<const uint8_t*>(data);
    {
        const std::lock_guard lock(queueMutex_);
        queue_.push_back({{address, port}, origin, {bytes, bytes + length}});
    }
    manager_->RequestSend(this, socket_);
    return true;
}

/// After a loose cable it joins anew, though that takes a moment: switches that send groups only to their
/// members have forgotten it, and the system doesn't tell them again.
bool UDPSocket::SetGroups(std::span<const uint32_t> groups,
                          std::span<const Network::HostInterface> networks) {
    if (!IsOpen())
        return false;
    std::vector<Membership> wanted;
    for (const Network::HostInterface& network : networks) {
        for (const uint32_t group : groups)
            wanted.push_back({group, network.index});
    }
    // Cut before sorting, while the list still runs network by network: 50 groups in 100 networks
    // make 5000 entries, so the last 20 networks are dropped. Sorting is needed for the binary
    // search below.
    wanted.resize(std::min(wanted.size(), MostMemberships));
    std::ranges::sort(wanted);
    std::erase_if(memberships_, [&](const auto& entry) {
        const auto& [membership, index] = entry;
        if (std::ranges::binary_search(wanted, membership))
            return false;
        Platform::LeaveMulticastGroup(groupSockets_[index].number, membership.group,
                                      membership.interfaceIndex);
        // A place has become free, so Join may try this socket again. That is why leaving comes
        // before joining.
        groupSockets_[index].isFull = false;
        return true;
    });
    for (const Membership& membership : wanted) {
        // Only successful joins are recorded, so one that failed is tried again on the next call,
        // and one that holds is left undisturbed.
        if (!memberships_.contains(membership))
            Join(membership);
    }
    return !memberships_.empty();
}

void UDPSocket::Join(const Membership& membership) {
    // When i passes the last socket, OpenGroupSocket appends one and this pass tries it. If none
    // can be opened, the loop ends and the membership is left out.
    for (size_t i = 0; i < groupSockets_.size() || OpenGroupSocket(); ++i) {
        // The reference is good for this pass only, as opening another socket may move the
        // elements of the vector.
        GroupSocket& socket = groupSockets_[i];
        if (socket.isFull)
            continue;
        const JoinResult result =
            Platform::JoinMulticastGroup(socket.number, membership.group, membership.interfaceIndex);
        if (result == JoinResult::Joined)
            memberships_[membership] = i;
        // Only a full socket is a reason to try the next one; any other result, success included,
        // settles the matter.
        if (result != JoinResult::Full)
            return;
        socket.isFull = true;
    }
}

bool UDPSocket::OpenGroupSocket() {
    if (groupSockets_.size() == MostGroupSockets)
        return false;
    const int socket = Platform::OpenDatagramSocket(local_);
    if (socket == Platform::NoSocket)
        return false;
    // The socket enters groupSockets_ only once it is watched, so Close never has to deal with one
    // that the manager doesn't know.
    if (!manager_->AddSocket(this, socket)) {
        Platform::CloseSocket(socket);
        return false;
    }
    groupSockets_.push_back({socket});
    return true;
}

/// A handler may close or delete the socket, and then gets no further datagram.
bool UDPSocket::OnDatagrams(int socket) {
    // They are large, so all sockets of a thread share them.
    using Received = std::array<Platform::Datagram, 16>;
    static thread_local const auto received = std::make_unique_for_overwrite<Received>();
    static thread_local DuplicateFilter filter;
    // Close clears the flag through isOpen_. This copy keeps it readable after a handler has
    // deleted the socket, when no member may be touched any more.
    const std::shared_ptr<bool> isOpen = isOpen_;
    const uint16_t port = local_.port;
    const uint32_t now = GetMilliseconds();
    const size_t count = Platform::ReceiveDatagrams(socket, *received);
    for (size_t i = 0; i < count && *isOpen; ++i) {
        const Platform::Datagram& datagram = (*received)[i];
        // Empty datagrams are skipped and never reach the handler.
        if (datagram.length > 0 && !filter.IsDuplicate(datagram, port, now))
            handler_->OnDatagram(*this, datagram.from.address, datagram.from.port, datagram.data,
                                 datagram.length);
    }
    // A full batch of 16 suggests that more datagrams are waiting.
    return count == received->size();
}

/// What the system has no room for stays in the queue until it reports room. A datagram that it refuses is
/// dropped.
void UDPSocket::OnSend(int socket) {
    // Room on one of the further group sockets doesn't matter, because the queue is sent through
    // the first socket alone.
    if (socket != socket_)
        return;
    const std::lock_guard lock(queueMutex_);
    while (!queue_.empty()) {
        // The message stays in the queue while it is being sent, and the mutex keeps other threads
        // from changing the queue under this reference.
        const Message& message = queue_.front();
        const auto length = static_cast<uint32_t>(message.data.size());
        if (Platform::SendDatagram(socket, message.to, message.data.data(), length, message.origin) ==
            SendResult::NoRoom)
            return;
        queue_.pop_front();
    }
}

} // namespace Core::Networking
