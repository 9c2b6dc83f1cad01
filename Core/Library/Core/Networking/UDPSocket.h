#pragma once

#include "Core/Networking/Network.h"
#include "Core/Networking/WatchedSocket.h"

#include <compare>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace Core::Networking {

/// Sends and receives datagrams on the thread of an event manager. What comes once more over another network
/// is dropped. Addresses and ports are in the byte order of this machine.
class UDPSocket : public WatchedSocket {
public:
    class Handler {
    public:
        virtual ~Handler() = default;

        /// On the event manager's thread. The data are gone after the call.
        virtual void OnDatagram(UDPSocket& socket, uint32_t senderAddress, uint16_t senderPort,
                                const uint8_t* data, uint32_t length) = 0;
    };

    ~UDPSocket() override { Close(); }

    /// False when it is open already, or can't be opened; it may be tried again then.
    ///
    /// Several sockets may share a port. Each gets all broadcasts, and the multicasts of the groups that it
    /// joined, but only the last one opened gets the unicasts. One that wants a single group and nothing else
    /// passes the group's address as the local one; unicasts then go to the others.
    bool Open(EventManager& manager, Handler* handler, uint16_t port, uint32_t localAddress = 0);
    /// Drops what has not been sent. The handler is called no more.
    void Close();

    /// Queues a copy, from any thread as long as the socket stays open. False when it is longer than a
    /// datagram can be (65,507 bytes).
    bool Send(uint32_t address, uint16_t port, const void* data, uint32_t length,
              Platform::Origin origin = {});

    /// Joins these groups in all these networks, and leaves what it had joined besides. Networks come and go,
    /// so it has to be told again and again: from one thread at a time, and never while another one closes
    /// the socket. False when it is in no group.
    ///
    /// The system takes 20 groups for each of its sockets, so this one opens up to 199 more on its port. Its
    /// handler then gets each broadcast several times; all else still comes once. Where that isn't enough,
    /// the last networks go without.
    bool SetGroups(std::span<const uint32_t> groups, std::span<const Network::HostInterface> networks);
    static constexpr size_t MostMemberships = 4000; ///< of all networks together

private:
    struct Message {
        Platform::SocketAddress to;
        Platform::Origin origin;
        std::vector<uint8_t> data;
    };

    /// One of the system.
    struct GroupSocket {
        int number = Platform::NoSocket;
        bool isFull = false;
    };
    struct Membership {
        uint32_t group = 0;
        uint32_t interfaceIndex = 0;
        auto operator<=>(const Membership&) const = default;
    };

    void Join(const Membership& membership);
    bool OpenGroupSocket();
    bool OnDatagrams(int socket) override;
    void OnSend(int socket) override;

    Handler* handler_ = nullptr;
    Platform::SocketAddress local_;
    std::vector<GroupSocket> groupSockets_;    ///< The first one is the one that also sends.
    std::map<Membership, size_t> memberships_; ///< Each with the index of its socket.
    std::shared_ptr<bool> isOpen_;             ///< Outlives the socket while a call is under way.
    std::mutex queueMutex_;
    std::deque<Message> queue_;
};

} // namespace Core::Networking
