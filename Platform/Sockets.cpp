/*
 * Wraps the system's IPv4 sockets, turning addresses to and from network byte order and error
 * numbers into a few plain results. The functions that open a socket share one pattern: a chain of
 * steps that stops at the first failure, then CloseUnless, which keeps a half-prepared socket from
 * leaking. OpenConnection is the one that waits, with poll, as the sockets themselves don't block.
 * For datagrams, LocalEnd carries the interface and the local address in both directions.
 */
#include "Platform/Sockets.h"

#include "Platform/Clock.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <climits>

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Platform {

namespace {

/// The usual buffer holds 166 universes, and a frame of a large show brings more at once.
constexpr int ReceiveBufferSize = 1 << 20;

sockaddr_in ToSystem(SocketAddress address) {
    sockaddr_in result{};
    result.sin_family = AF_INET;
    result.sin_port = htons(address.port);
    result.sin_addr.s_addr = htonl(address.address);
    return result;
}

SocketAddress FromSystem(const sockaddr_in& address) {
    return {ntohl(address.sin_addr.s_addr), ntohs(address.sin_port)};
}

int Open(int type) {
    return socket(AF_INET, type | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
}

bool SetOption(int socket, int level, int option, int value) {
    return setsockopt(socket, level, option, &value, sizeof value) == 0;
}

/// For a connection: nothing waits to be sent for long, and a peer without power or cable counts as gone
/// after 5 seconds, with or without data on the way.
bool SetConnectionOptions(int socket) {
    // A silent connection is probed after 2 seconds, then 3 times at 1 second each: 2 + 3 * 1 = 5
    // seconds. Keepalive doesn't cover data that was sent and not acknowledged; the last option
    // limits that to 5,000 ms.
    return SetOption(socket, IPPROTO_TCP, TCP_NODELAY, 1) && SetOption(socket, SOL_SOCKET, SO_KEEPALIVE, 1) &&
           SetOption(socket, IPPROTO_TCP, TCP_KEEPIDLE, 2) &&
           SetOption(socket, IPPROTO_TCP, TCP_KEEPINTVL, 1) &&
           SetOption(socket, IPPROTO_TCP, TCP_KEEPCNT, 3) &&
           SetOption(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, 5000);
}

bool Bind(int socket, SocketAddress local) {
    const sockaddr_in address = ToSystem(local);
    return bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
}

/// Passes the socket on, or closes it.
int CloseUnless(bool good, int socket) {
    // NoSocket passes through, so callers needn't tell a socket that was never opened from one
    // that failed later.
    if (good || socket == NoSocket)
        return socket;
    CloseSocket(socket);
    return NoSocket;
}

bool WaitForRoom(int socket, uint32_t milliseconds) {
    // The end is fixed once, so a system signal doesn't prolong the wait: of 1,000 ms, interrupted
    // after 300, the next poll gets 700. The cap keeps the number from turning negative, which
    // would mean no limit.
    const uint64_t end = Milliseconds() + milliseconds;
    pollfd state{socket, POLLOUT, 0};
    for (;;) {
        const uint64_t now = Milliseconds();
        const uint64_t left = std::min<uint64_t>(end > now ? end - now : 0, INT_MAX);
        const int count = poll(&state, 1, static_cast<int>(left));
        if (count >= 0 || errno != EINTR)
            return count > 0;
    }
}

bool Connect(int socket, SocketAddress peer, uint32_t milliseconds) {
    const sockaddr_in address = ToSystem(peer);
    if (connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0)
        return true;
    // A socket that doesn't block reports EINPROGRESS while the connection is being made.
    if (errno != EINPROGRESS || !WaitForRoom(socket, milliseconds))
        return false;
    // A failed attempt also makes the socket writable; SO_ERROR tells the two apart.
    int error = 0;
    socklen_t size = sizeof error;
    return getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

// With index 0, the system chooses the interface by its routes.
bool SetMembership(int socket, int option, uint32_t group, uint32_t interfaceIndex) {
    ip_mreqn request{};
    request.imr_multiaddr.s_addr = htonl(group);
    request.imr_ifindex = static_cast<int>(interfaceIndex);
    return setsockopt(socket, IPPROTO_IP, option, &request, sizeof request) == 0;
}

/// The interface and the address here of a datagram, as the system tells them and is told: a `cmsghdr` with
/// its data.
struct LocalEnd {
    size_t length = CMSG_LEN(sizeof(in_pktinfo));
    int level = IPPROTO_IP;
    int type = IP_PKTINFO;
    in_pktinfo info{};
};
// The struct is handed to the system as it stands, so it must match the layout of a control
// message. On 64-bit Linux the header takes 16 bytes and in_pktinfo 12: the length says 28, and
// padding makes the whole 32.
static_assert(offsetof(LocalEnd, info) == CMSG_LEN(0) && sizeof(LocalEnd) == CMSG_SPACE(sizeof(in_pktinfo)));

} // namespace

int OpenDatagramSocket(SocketAddress local) {
    // With port 0, sharing is off during the bind and on afterwards, so the system picks a port
    // that is free, and later sockets can still join it.
    const int socket = Open(SOCK_DGRAM);
    // Else each socket on a port would get the groups that any other program has joined.
    const bool good = socket != NoSocket && SetOption(socket, IPPROTO_IP, IP_MULTICAST_ALL, 0) &&
                      SetOption(socket, IPPROTO_IP, IP_PKTINFO, 1) &&
                      SetOption(socket, SOL_SOCKET, SO_REUSEADDR, local.port != 0) &&
                      SetOption(socket, SOL_SOCKET, SO_BROADCAST, 1) && Bind(socket, local) &&
                      // Who shared any port before might be given that of another program.
                      SetOption(socket, SOL_SOCKET, SO_REUSEADDR, 1);
    // A larger buffer is a wish: its failure doesn't count, and the system may grant less than the
    // 1,048,576 bytes without an error.
    if (good)
        SetOption(socket, SOL_SOCKET, SO_RCVBUF, ReceiveBufferSize);
    return CloseUnless(good, socket);
}

int OpenListener(uint16_t port) {
    const int socket = Open(SOCK_STREAM);
    // Address reuse lets a restarted program bind the port while old connections on it are still
    // fading out.
    const bool good = socket != NoSocket && SetOption(socket, SOL_SOCKET, SO_REUSEADDR, 1) &&
                      Bind(socket, {0, port}) && listen(socket, SOMAXCONN) == 0;
    return CloseUnless(good, socket);
}

int OpenConnection(SocketAddress peer, uint32_t milliseconds) {
    const int socket = Open(SOCK_STREAM);
    const bool good =
        socket != NoSocket && SetConnectionOptions(socket) && Connect(socket, peer, milliseconds);
    return CloseUnless(good, socket);
}

int AcceptConnection(int listener, SocketAddress& peer) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    // On Linux an accepted socket doesn't inherit the listener's flags, so both are asked for
    // again.
    const int socket =
        accept4(listener, reinterpret_cast<sockaddr*>(&address), &size, SOCK_CLOEXEC | SOCK_NONBLOCK);
    if (socket == NoSocket)
        return NoSocket;
    // The peer is filled in before the options are set, so it may have changed even when the
    // result is NoSocket.
    peer = FromSystem(address);
    return CloseUnless(SetConnectionOptions(socket), socket);
}

void CloseSocket(int socket) {
    close(socket);
}

uint16_t GetLocalPort(int socket) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    return getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size) == 0 ? FromSystem(address).port
                                                                                  : 0;
}

SendResult SendDatagram(int socket, SocketAddress to, const void* data, uint32_t length, Origin origin) {
    sockaddr_in address = ToSystem(to);
    iovec buffer{const_cast<void*>(data), length};
    LocalEnd end;
    end.info.ipi_ifindex = static_cast<int>(origin.interfaceIndex);
    end.info.ipi_spec_dst.s_addr = htonl(origin.address);
    msghdr message{};
    message.msg_name = &address;
    message.msg_namelen = sizeof address;
    message.msg_iov = &buffer;
    message.msg_iovlen = 1;
    // Without an origin no control message goes along, and routing decides alone. With one, a
    // field left at 0 is still the system's choice.
    if (origin != Origin()) {
        message.msg_control = &end;
        message.msg_controllen = sizeof end;
    }
    if (sendmsg(socket, &message, MSG_NOSIGNAL) >= 0)
        return SendResult::Sent;
    return errno == EAGAIN ? SendResult::NoRoom : SendResult::Failed;
}

uint32_t ReceiveDatagram(int socket, SocketAddress& from, void* data, uint32_t capacity) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    // A datagram longer than the capacity is cut, and its rest is lost. An empty datagram gives 0
    // like an error, but after an error the sender is 0 with port 0.
    const ssize_t count = recvfrom(socket, data, capacity, 0, reinterpret_cast<sockaddr*>(&address), &size);
    from = FromSystem(address);
    return count > 0 ? static_cast<uint32_t>(count) : 0;
}

size_t ReceiveDatagrams(int socket, std::span<Datagram> datagrams) {
    std::array<mmsghdr, 16> messages{};
    std::array<sockaddr_in, 16> addresses;
    std::array<iovec, 16> buffers;
    std::array<LocalEnd, 16> ends;
    const size_t room = std::min(datagrams.size(), messages.size());
    // The headers point into the caller's datagrams, so the system writes the contents there
    // without a further copy. Addresses and control messages land in the local arrays first.
    for (size_t i = 0; i < room; ++i) {
        buffers[i] = {datagrams[i].data, sizeof datagrams[i].data};
        messages[i].msg_hdr.msg_name = &addresses[i];
        messages[i].msg_hdr.msg_namelen = sizeof addresses[i];
        messages[i].msg_hdr.msg_iov = &buffers[i];
        messages[i].msg_hdr.msg_iovlen = 1;
        // Filled in because OpenDatagramSocket turned IP_PKTINFO on. On a socket without it, the
        // address and the index stay 0.
        messages[i].msg_hdr.msg_control = &ends[i];
        messages[i].msg_hdr.msg_controllen = sizeof ends[i];
    }
    const int count = recvmmsg(socket, messages.data(), static_cast<unsigned>(room), 0, nullptr);
    // The count is -1 when nothing waits; the loop is then skipped, and the result is 0.
    for (int i = 0; i < count; ++i) {
        datagrams[i].from = FromSystem(addresses[i]);
        datagrams[i].length = messages[i].msg_len;
        datagrams[i].to = ntohl(ends[i].info.ipi_addr.s_addr);
        datagrams[i].interfaceIndex = static_cast<uint32_t>(ends[i].info.ipi_ifindex);
    }
    return static_cast<size_t>(std::max(count, 0));
}

uint32_t SendBytes(int socket, const void* data, uint32_t length) {
    // MSG_NOSIGNAL keeps a closed connection from ending the program with SIGPIPE. Fewer bytes
    // than asked for may go out; the caller has to send the rest.
    const ssize_t count = send(socket, data, length, MSG_NOSIGNAL);
    return count > 0 ? static_cast<uint32_t>(count) : 0;
}

uint32_t ReceiveBytes(int socket, void* data, uint32_t capacity) {
    // The end of the connection gives 0 as well; GetSocketInput can tell it from silence.
    const ssize_t count = recv(socket, data, capacity, 0);
    return count > 0 ? static_cast<uint32_t>(count) : 0;
}

JoinResult JoinMulticastGroup(int socket, uint32_t group, uint32_t interfaceIndex) {
    if (SetMembership(socket, IP_ADD_MEMBERSHIP, group, interfaceIndex))
        return JoinResult::Joined;
    // Joining the same group on the same interface twice gives another error, and so Failed.
    return errno == ENOBUFS ? JoinResult::Full : JoinResult::Failed;
}

void LeaveMulticastGroup(int socket, uint32_t group, uint32_t interfaceIndex) {
    // Group and index must be those of the join, or the membership stays.
    SetMembership(socket, IP_DROP_MEMBERSHIP, group, interfaceIndex);
}

} // namespace Platform
