/*
 * Checks UDPSocket over loopback: sizes, order, multicast groups on a shared port, and sending
 * while a handler is busy. Most tests send from the fixture's sender, collect the texts in a
 * Receiver and wait until the expected number has come. They then compare the whole list, so a
 * datagram that should have stayed away but was delivered by then shows as well. The fixture looks
 * up a free port anew for each test.
 */
#include "Core/Networking/UDPSocket.h"

#include "FreePort.h"
#include "Waiting.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <vector>

using namespace Core;
using Networking::UDPSocket;

namespace {

constexpr uint32_t Loopback = 0x7F000001;
// The index is all that is set; SendText sends over it and SetGroups joins on it.
const Networking::Network::HostInterface LoopbackNetwork{.index = Networking::Network::LoopbackIndex};

class Receiver : public UDPSocket::Handler {
public:
    void OnDatagram(UDPSocket&, uint32_t sender, uint16_t, const uint8_t* data, uint32_t length) override {
        // Datagrams come in on another thread while the test reads, so the getters copy under the
        // same lock.
        const std::lock_guard lock(mutex_);
        sender_ = sender;
        texts_.emplace_back(data, data + length);
    }

    std::vector<std::string> GetTexts() {
        const std::lock_guard lock(mutex_);
        return texts_;
    }
    uint32_t GetSender() {
        const std::lock_guard lock(mutex_);
        return sender_;
    }

private:
    std::mutex mutex_;
    uint32_t sender_ = 0;
    std::vector<std::string> texts_;
};

class UDPSocketTest : public testing::Test {
protected:
    void SendText(uint32_t address, const std::string& text) {
        // Naming the interface makes a datagram to a group leave over loopback and not by the
        // system's default route.
        EXPECT_TRUE(sender.Send(address, port, text.data(), static_cast<uint32_t>(text.size()),
                                {.interfaceIndex = LoopbackNetwork.index}));
    }
    static bool SetGroups(UDPSocket& socket, const std::vector<uint32_t>& groups) {
        return socket.SetGroups(groups, {&LoopbackNetwork, 1});
    }

    // Outlives the sockets: members are destroyed in reverse order, and a test's locals go before
    // them.
    const std::unique_ptr<EventManager> manager = EventManager::Create(U"Test");
    const uint16_t port = FindFreePort();
    Receiver nobody;
    UDPSocket sender;
};

} // namespace

TEST_F(UDPSocketTest, SendsAndReceives) {
    Receiver receiver;
    UDPSocket socket;
    EXPECT_FALSE(sender.Send(Loopback, port, "", 0)); // Not open yet.
    ASSERT_TRUE(socket.Open(*manager, &receiver, port));
    ASSERT_TRUE(sender.Open(*manager, &nobody, 0));
    EXPECT_FALSE(sender.Open(*manager, &nobody, 0));

    // The most that UDP over IPv4 can carry: 65535 less 20 bytes for the IP header and 8 for the
    // UDP header.
    const std::string largest(65'507, 'x');
    SendText(Loopback, largest);
    EXPECT_FALSE(sender.Send(Loopback, port, std::string(65'508, 'x').data(), 65'508));
    SendText(Loopback, "last");
    EXPECT_TRUE(HappensSoon([&] { return receiver.GetTexts().size() == 2; }));
    EXPECT_EQ(receiver.GetTexts(), (std::vector<std::string>{largest, "last"}));
    EXPECT_EQ(receiver.GetSender(), Loopback);
}

/// To ten receivers that read later, so that none has to hold more than its buffer does.
TEST_F(UDPSocketTest, ABurstLeavesWholeAndInOrder) {
    std::array<int, 10> receivers;
    std::array<uint16_t, 10> ports;
    for (size_t i = 0; i < receivers.size(); i++) {
        receivers[i] = Platform::OpenDatagramSocket({Loopback, 0});
        ports[i] = Platform::GetLocalPort(receivers[i]);
    }
    ASSERT_TRUE(sender.Open(*manager, &nobody, 0));
    // Dealt out in turn: receiver 3 gets 3, 13, 23 and so on, which makes 100 datagrams for each.
    for (uint32_t number = 0; number < 1000; number++)
        ASSERT_TRUE(sender.Send(Loopback, ports[number % 10], &number, sizeof number));
    for (uint32_t number = 0; number < 1000; number++) {
        // Outside 0 to 999, so a value that was not filled in can't pass.
        uint32_t received = UINT32_MAX;
        Platform::SocketAddress from;
        ASSERT_TRUE(HappensSoon([&] {
            return Platform::ReceiveDatagram(receivers[number % 10], from, &received, sizeof received) > 0;
        }));
        EXPECT_EQ(received, number);
    }
    for (const int socket : receivers)
        Platform::CloseSocket(socket);
}

TEST_F(UDPSocketTest, SocketsOnOnePortGetTheirOwnGroups) {
    constexpr uint32_t GroupA = 0xEFFF0001; // 239.255.0.1
    constexpr uint32_t GroupB = 0xEFFF0002;
    ASSERT_TRUE(sender.Open(*manager, &nobody, 0));

    // The one for group B is opened first, then last, and takes nothing but its group each time.
    for (const bool first : {true, false}) {
        Receiver a;
        Receiver b;
        UDPSocket socketA;
        UDPSocket socketB;
        // In the first pass B opens here. In the second, first is false, the call is skipped, and
        // B opens after A.
        const bool early = first && socketB.Open(*manager, &b, port, GroupB);
        ASSERT_TRUE(socketA.Open(*manager, &a, port));
        ASSERT_TRUE(early || socketB.Open(*manager, &b, port, GroupB));
        ASSERT_TRUE(SetGroups(socketA, {GroupA}));
        ASSERT_TRUE(SetGroups(socketB, {GroupB}));
        SendText(GroupA, "A");
        SendText(GroupB, "B");
        // Socket B is opened on its group's address, so a datagram to the host itself goes to A
        // alone.
        SendText(Loopback, "unicast");
        ASSERT_TRUE(HappensSoon([&] { return a.GetTexts().size() >= 2 && !b.GetTexts().empty(); }));
        EXPECT_EQ(a.GetTexts(), (std::vector<std::string>{"A", "unicast"}));
        EXPECT_EQ(b.GetTexts(), (std::vector<std::string>{"B"}));
    }

    // Now neither socket is opened on an address. Each still gets its own group and not the
    // other's, but a broadcast reaches both.
    Receiver a;
    Receiver b;
    UDPSocket socketA;
    UDPSocket socketB;
    ASSERT_TRUE(socketA.Open(*manager, &a, port) && socketB.Open(*manager, &b, port));
    ASSERT_TRUE(SetGroups(socketA, {GroupA}));
    ASSERT_TRUE(SetGroups(socketB, {GroupB}));
    SendText(GroupA, "A");
    SendText(GroupB, "B");
    SendText(0x7FFFFFFF, "broadcast");
    ASSERT_TRUE(HappensSoon([&] { return a.GetTexts().size() >= 2 && b.GetTexts().size() >= 2; }));
    EXPECT_EQ(a.GetTexts(), (std::vector<std::string>{"A", "broadcast"}));
    EXPECT_EQ(b.GetTexts(), (std::vector<std::string>{"B", "broadcast"}));
}

/// The system's limit for one socket is 20.
TEST_F(UDPSocketTest, TakesAnyNumberOfGroups) {
    constexpr uint32_t FirstGroup = 0xEFFF0100; // 239.255.1.0
    // The end is not included: 50 and 150 give 100 groups, the last with offset 149.
    const auto getGroups = [](uint32_t first, uint32_t end) {
        std::vector<uint32_t> groups;
        for (uint32_t i = first; i < end; ++i)
            groups.push_back(FirstGroup + i);
        return groups;
    };
    Receiver receiver;
    UDPSocket socket;
    EXPECT_FALSE(SetGroups(socket, getGroups(0, 1))); // Not open yet.
    ASSERT_TRUE(socket.Open(*manager, &receiver, port));
    ASSERT_TRUE(sender.Open(*manager, &nobody, 0));
    EXPECT_FALSE(SetGroups(socket, {Loopback})); // Not a group.

    // Groups that are left make room, and those that stay are still there only once.
    EXPECT_TRUE(SetGroups(socket, getGroups(0, 100)));
    // Groups 0 to 49 are left, 50 to 99 stay, and 100 to 149 are new. A group joined twice could
    // deliver its datagram twice.
    EXPECT_TRUE(SetGroups(socket, getGroups(50, 150)));
    std::vector<std::string> sent;
    for (uint32_t i = 0; i < 150; ++i) {
        SendText(FirstGroup + i, std::to_string(i));
        // The groups that were left are sent to as well, but their texts must not arrive.
        if (i >= 50)
            sent.push_back(std::to_string(i));
    }
    sent.push_back("unicast");
    SendText(Loopback, "unicast");
    ASSERT_TRUE(HappensSoon([&] { return receiver.GetTexts().size() >= sent.size(); }));
    std::vector<std::string> received = receiver.GetTexts();
    // The order of arrival is not what is tested, so both lists are sorted the same way, as text.
    std::ranges::sort(received);
    std::ranges::sort(sent);
    EXPECT_EQ(received, sent);
    // An empty list gives false even on an open socket.
    EXPECT_FALSE(SetGroups(socket, {}));
}

TEST_F(UDPSocketTest, SendingDoesNotWaitForAHandler) {
    struct Handler : UDPSocket::Handler {
        void OnDatagram(UDPSocket&, uint32_t, uint16_t, const uint8_t*, uint32_t) override {
            // Set before locking, so the test knows that the handler has been entered and can't
            // get past the mutex.
            waits = true;
            const std::lock_guard lock(mutex);
            calls++;
        }
        std::mutex mutex;
        std::atomic<bool> waits = false;
        std::atomic<int> calls = 0;
    } handler;
    struct : EventManager::TimerHandler {
        void OnTimer(int) override {}
    } timer;
    UDPSocket socket;
    ASSERT_TRUE(socket.Open(*manager, &handler, port, Loopback));
    ASSERT_TRUE(sender.Open(*manager, &nobody, 0));
    SendText(Loopback, "first");
    {
        const std::lock_guard lock(handler.mutex);
        ASSERT_TRUE(HappensSoon([&] { return handler.waits.load(); }));
        // The handler is stuck until this block ends. If Send or AddTimer needed a lock that is
        // held during the handler's call, the test would hang here.
        EXPECT_TRUE(socket.Send(Loopback, port, "second", 6));
        manager->AddTimer(&timer, 1, 10);
    }
    EXPECT_TRUE(HappensSoon([&] { return handler.calls == 2; }));
    // The manager outlives the timer handler, which is local to this test.
    manager->RemoveTimer(&timer, 1);
}
