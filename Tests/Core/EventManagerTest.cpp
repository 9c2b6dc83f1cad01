/*
 * Tests timers and sockets whose handlers run on the thread of an event manager while the test
 * runs on another. The main concern is removal: once it returns, the handler must not be running
 * or be called again, as the tests then touch or destroy what it uses. Removal may also come from
 * the handler itself, and the main thread has to serve other threads while it waits for one.
 */
#include "Core/EventManager.h"

#include "Core/MainThread.h"
#include "LogLines.h"
#include "Platform/Sockets.h"
#include "Waiting.h"

#include <gtest/gtest.h>

#include <atomic>
#include <functional>

using namespace Core;

namespace {

class Timer : public EventManager::TimerHandler {
public:
    explicit Timer(std::function<void(int)> function) : function_(std::move(function)) {}
    void OnTimer(int id) override { function_(id); }

private:
    std::function<void(int)> function_;
};

/// Two datagram sockets on loopback that know each other.
struct Pair {
    // Runs after the member initialisers below, so both sockets are open. The receiver was bound
    // to port 0, for which the system picks a free one, hence the question for its port. The
    // datagram sent here makes the receiver readable from the start.
    Pair() {
        const Platform::SocketAddress address{0x7F000001, Platform::GetLocalPort(receiver)};
        Platform::SendDatagram(sender, address, "light", 5);
    }
    ~Pair() {
        Platform::CloseSocket(receiver);
        Platform::CloseSocket(sender);
    }

    int receiver = Platform::OpenDatagramSocket({0x7F000001, 0});
    int sender = Platform::OpenDatagramSocket({0x7F000001, 0});
};

} // namespace

TEST(EventManager, TimersFireOncePerPeriod) {
    const auto manager = EventManager::Create(U"Test");
    ASSERT_TRUE(manager);
    std::atomic<uint64_t> calls = 0;
    Timer timer([&](int id) {
        EXPECT_EQ(id, 7);
        calls++;
    });
    const uint64_t begin = Platform::Nanoseconds();
    manager->AddTimer(&timer, 7, 5);
    // With the longest period this timer must not fire during the test; if it did, the check of
    // the id would fail.
    manager->AddTimer(&timer, 8, UINT32_MAX);
    EXPECT_TRUE(HappensSoon([&] { return calls >= 20; }));
    manager->RemoveTimer(&timer, 7);
    // Allows one call for each full 10 ms, although a period of 5 was asked for, so 20 calls take
    // at least 200 ms. The timer is removed first, so the count stands still.
    EXPECT_LE(calls, (Platform::Nanoseconds() - begin) / 10'000'000);
    manager->RemoveTimer(&timer, 8);
}

TEST(EventManager, ARemovedTimerNeverFiresAgain) {
    const auto manager = EventManager::Create(U"Test");
    for (int round = 0; round < 20; round++) {
        int calls = 0; // Not atomic: the thread sanitizer sees a handler that still runs.
        Timer timer([&](int) { calls++; });
        manager->AddTimer(&timer, 1, 10);
        // The waits go from 9 to 10.9 ms in steps of 0.1, so over the rounds the removal falls
        // just before, during and just after the first call.
        Platform::SleepUntil(Platform::Nanoseconds() + 9'000'000 + round * 100'000);
        manager->RemoveTimer(&timer, 1);
        // RemoveTimer must have waited for a running handler, or this write would race with it.
        // The timer itself goes right after.
        calls = 0;
    }
}

TEST(EventManager, AHandlerMayRemoveTimersOfItsPass) {
    const auto manager = EventManager::Create(U"Test");
    std::atomic<int> calls = 0;
    Timer timer([&](int) {
        calls++;
        // Removes the timer that is firing and two more that are due in the same pass, which must
        // then be skipped. Removing from inside a handler must not wait for that handler.
        for (int id = 0; id < 3; id++)
            manager->RemoveTimer(&timer, id);
        // Keeps the handler running while the test already sees its call and goes on to remove the
        // blocker.
        Platform::SleepUntil(Platform::Nanoseconds() + 30'000'000);
    });
    // All are due together, because the first one to fire keeps the thread busy.
    Timer blocker([&](int) { Platform::SleepUntil(Platform::Nanoseconds() + 50'000'000); });
    // The blocker fires at 10 ms and sleeps for 50, so the three timers due at 20 ms are overdue
    // together when it returns.
    manager->AddTimer(&blocker, 0, 10);
    for (int id = 0; id < 3; id++)
        manager->AddTimer(&timer, id, 20);
    EXPECT_TRUE(HappensSoon([&] { return calls > 0; }));
    manager->RemoveTimer(&blocker, 0);
    EXPECT_EQ(calls, 1);
}

TEST(EventManager, ASocketRemovedByItsHandlerHearsNoMore) {
    struct Handler : EventManager::SocketHandler {
        bool OnDatagrams(int socket) override {
            received++;
            // The datagram is never read, so the socket stays readable and only the removal keeps
            // this from being called again.
            manager->RemoveSocket(this, socket);
            return true;
        }
        // Adds the received count, which is 1 by then, so a call after the removal shows up as a
        // sent count that is not 0.
        void OnSend(int) override { sent += received; }
        EventManager* manager = nullptr;
        std::atomic<int> received = 0;
        std::atomic<int> sent = 0;
    };
    Pair pair;
    // Declared before the manager and therefore destroyed after it, when no more calls can come.
    Handler handler;
    const auto manager = EventManager::Create(U"Test");
    handler.manager = manager.get();
    ASSERT_TRUE(manager->AddSocket(&handler, pair.receiver));
    EXPECT_TRUE(HappensSoon([&] { return handler.received > 0; }));
    // The handler has already removed the socket, so this request and the second removal must both
    // do nothing.
    manager->RequestSend(&handler, pair.receiver);
    manager->RemoveSocket(&handler, pair.receiver);
    EXPECT_EQ(handler.received, 1);
    EXPECT_EQ(handler.sent, 0);
}

TEST(EventManager, TheMainThreadServesOthersWhileItWaits) {
    // Static, because the service is a lambda without captures and could not reach a local
    // variable.
    static std::atomic<bool> served;
    SetMainThreadService([] {
        served = true;
        served.notify_all();
    });
    auto manager = EventManager::Create(U"Test");
    std::atomic<int> waiting = 0;
    Timer timer([&](int) {
        // The order matters: the flag is cleared before the count tells the test to go on, so the
        // answer of the service cannot be overwritten.
        served = false;
        waiting++;
        served.wait(false); // As a handler does that wants a picture of the main window.
    });
    manager->AddTimer(&timer, 1, 10);
    EXPECT_TRUE(HappensSoon([&] { return waiting == 1; }));
    // Waits for the handler, which in turn waits for the service. Unless the waiting main thread
    // runs the service, neither gets further.
    manager->RemoveTimer(&timer, 1);

    manager->AddTimer(&timer, 1, 10);
    EXPECT_TRUE(HappensSoon([&] { return waiting == 2; }));
    // The same with the destructor, which finds the timer still registered and its handler
    // blocked.
    manager = nullptr;
    SetMainThreadService(nullptr);
}

TEST(EventManager, SocketsLeftBehindAreLoggedAndDropped) {
    LogLines log;
    Pair pair;
    struct : EventManager::SocketHandler {
    } handler;
    // The manager is a temporary and goes at the end of this statement, with the socket still
    // registered. The handler and the sockets outlive it.
    EventManager::Create(U"Test")->AddSocket(&handler, pair.receiver);
    EXPECT_EQ(log.lines,
              std::vector<std::string>{"5 Core::EventManager::~EventManager: Registered sockets left!"});
}
