#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <span>

/// IPv4 sockets, as the system numbers them. All are closed when another program is executed, and none
/// blocks.
namespace Platform {

constexpr int NoSocket = -1;

/// Both in the byte order of this machine.
struct SocketAddress {
    uint32_t address = 0;
    uint16_t port = 0;
};

// Each gives NoSocket when it fails.

/// Several may share a port. A broadcast then reaches them all, a multicast each one that joined its group,
/// and a unicast only the one bound last. Local address 0 takes what arrives on any address; a group's
/// address takes only that group.
int OpenDatagramSocket(SocketAddress local);
/// Port 0 lets the system choose.
int OpenListener(uint16_t port);
/// Blocks for this long at most.
int OpenConnection(SocketAddress peer, uint32_t milliseconds);
/// The next connection that waits at the listener.
int AcceptConnection(int listener, SocketAddress& peer);

void CloseSocket(int socket);

/// 0 when it can't be told.
uint16_t GetLocalPort(int socket);

constexpr uint32_t LargestDatagram = 65'507;

/// Where a datagram leaves this computer. The system chooses what is 0: for multicasts it needs a route then.
struct Origin {
    uint32_t interfaceIndex = 0;
    uint32_t address = 0;
    auto operator<=>(const Origin&) const = default;
};

/// NoRoom: try again when the socket reports room.
enum class SendResult { Sent, NoRoom, Failed };
SendResult SendDatagram(int socket, SocketAddress to, const void* data, uint32_t length, Origin origin = {});
/// The length, or 0 when there was none or an error.
uint32_t ReceiveDatagram(int socket, SocketAddress& from, void* data, uint32_t capacity);

struct Datagram {
    SocketAddress from;
    uint32_t to = 0; ///< an address of this computer or of a group, or a broadcast
    uint32_t interfaceIndex = 0;
    uint32_t length = 0;
    uint8_t data[LargestDatagram];
};
/// Takes up to 16 datagrams at once. Fewer than there is room for: no more have arrived so far.
size_t ReceiveDatagrams(int socket, std::span<Datagram> datagrams);

/// The number of bytes that were sent; 0 when there is no room, or no connection.
uint32_t SendBytes(int socket, const void* data, uint32_t length);
/// 0 when there are none.
uint32_t ReceiveBytes(int socket, void* data, uint32_t capacity);

/// Full: the system takes a few groups for each socket only, 20 if nobody has changed it.
enum class JoinResult { Joined, Full, Failed };
JoinResult JoinMulticastGroup(int socket, uint32_t group, uint32_t interfaceIndex);
void LeaveMulticastGroup(int socket, uint32_t group, uint32_t interfaceIndex);

} // namespace Platform
