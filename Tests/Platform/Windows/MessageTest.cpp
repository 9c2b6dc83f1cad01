/*
 * Checks in what order posted messages, calls from other threads and timers reach their windows,
 * with the test's own thread as the main thread. Other threads hand over work with PostCall, or
 * with Call, which waits for the result; it runs once the test's thread goes through Drain,
 * DrainModal, RunWaitingCalls or RunLoop. What windows received is then read from notes, where the
 * helpers here mark and pick out the program's own messages by id.
 */
#include "Tests/Platform/Windows/Desk.h"

#include <thread>

namespace Platform::Windows {

namespace {

class MessageTest : public Desk {
protected:
    static Message Private(uint32_t id) {
        Message message;
        message.code = Code::FirstOfProgram;
        message.id = id;
        return message;
    }

    /// The ids of the program's messages, in order of arrival.
    std::vector<uint32_t> Ids() const {
        std::vector<uint32_t> ids;
        for (const auto& note : notes)
            if (note.message.code == Code::FirstOfProgram)
                ids.push_back(note.message.id);
        return ids;
    }
};

TEST_F(MessageTest, CallsFromThreadsRunInOrderOnTheMainThread) {
    constexpr int Threads = 4;
    constexpr int Calls = 10'000;
    const Handle top = AddTop("top");
    const auto mainThread = std::this_thread::get_id();
    std::array<int, Threads> next{};
    std::atomic<int> finished = 0;
    bool isOrdered = true;
    std::vector<std::thread> threads;
    for (int thread = 0; thread < Threads; ++thread) {
        threads.emplace_back([&, thread] {
            for (int call = 0; call < Calls; ++call)
                PostCall(top, [&, thread, call] {
                    isOrdered = isOrdered && next[thread] == call && std::this_thread::get_id() == mainThread;
                    next[thread] = call + 1;
                });
            // Waits behind the thread's 10,000 posted calls, so once finished is 4 the posted ones
            // should have run too.
            EXPECT_TRUE(Call(top, [&] { ++finished; }));
        });
    }
    // The messages have to be worked off before the join: the threads wait in Call for this one,
    // so joining first would hang.
    while (finished < Threads) {
        Drain();
        WaitForMessages(1000);
    }
    Drain();
    for (auto& thread : threads)
        thread.join();
    EXPECT_TRUE(isOrdered);
    EXPECT_EQ(next, (std::array<int, Threads>{Calls, Calls, Calls, Calls}));
}

TEST_F(MessageTest, AModalLoopLeavesOtherWindowsTheirMessages) {
    const Handle top = AddTop("top");
    const Handle dialog = AddTop("dialog", {0, 0, 100, 100}, top);
    const Handle field = AddChild(dialog, "field", {0, 0, 10, 10});
    const Handle helper = AddTop("helper", {0, 0, 100, 100}, dialog);
    Drain();
    Post(top, Private(1));
    Post(field, Private(2));
    Post(top, Private(3));
    Post(helper, Private(4));
    PostQuit(5);
    std::atomic<bool> called = false;
    std::thread caller([&] { called = Call(top, [] {}); });
    while (!called) { // waited for by another thread, so it runs in every loop
        DrainModal(dialog);
        WaitForMessages(10);
    }
    caller.join();
    // field is a child of the dialog and helper is owned by it, so 2 and 4 arrive; 1 and 3 for top
    // stay queued, and so does the quit.
    EXPECT_EQ(Ids(), (std::vector<uint32_t>{2, 4}));
    Message message;
    bool hasQuit = false;
    while (NextMessage(message)) {
        hasQuit = hasQuit || (message.code == Code::Quit && message.id == 5);
        Dispatch(message);
    }
    EXPECT_EQ(Ids(), (std::vector<uint32_t>{2, 4, 1, 3}));
    EXPECT_TRUE(hasQuit);
}

TEST_F(MessageTest, NothingRunsForADeadWindow) {
    const Handle top = AddTop("top");
    auto held = std::make_shared<int>();
    const std::weak_ptr<int> record = held;
    PostCall(top, [held] { FAIL(); });
    // The queued call now has the last reference, so record expires when the call is thrown away.
    held.reset();
    std::thread other([&] { Destroy(top); });
    other.join();
    Drain();
    EXPECT_FALSE(Exists(top));
    EXPECT_TRUE(record.expired());
    std::thread late([&] { EXPECT_FALSE(Call(top, [] { FAIL(); })); });
    for (int i = 0; i < 100; ++i) {
        RunWaitingCalls();
        WaitForMessages(1);
    }
    Stop(); // whoever still waits is let go
    late.join();
}

TEST_F(MessageTest, WhatACallHoldsMayPostAtItsEnd) {
    const Handle top = AddTop("top");
    bool isPosted = false;
    const auto post = [&](void*) { PostCall(top, [&] { isPosted = true; }); };
    // A shared_ptr made from null with a deleter still runs the deleter, so post is called when
    // the finished call's captures are released.
    PostCall(top, [held = std::shared_ptr<void>(nullptr, post)] {});
    Drain();
    EXPECT_TRUE(isPosted);
}

TEST_F(MessageTest, TimersFireOnceForEachLook) {
    const Handle top = AddTop("top");
    Drain();
    StartTimer(top, 3, 1);
    StartTimer(top, 4, 100'000);
    // Timer 3 with its period of 1 runs out many times during the sleep, yet one "top" is
    // expected, not twenty.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    Drain();
    EXPECT_EQ(Who(Code::Timer), "top");
    EXPECT_EQ(Last(Code::Timer)->id, 3u);
    StopTimer(top, 3);
    notes.clear();
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    Drain();
    EXPECT_EQ(Who(Code::Timer), "");
}

TEST_F(MessageTest, ALoopOfItsOwnSleepsAndCounts) {
    const Handle top = AddTop("top");
    const uint32_t ended = ModalEndCount;
    bool done = false;
    int looks = 0;
    std::thread other([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        PostCall(top, [&] { done = true; });
    });
    RunLoop([&] {
        ++looks;
        EXPECT_EQ(ModalDepth, 1);
        return done;
    });
    other.join();
    EXPECT_EQ(ModalDepth, 0);
    EXPECT_EQ(ModalEndCount, ended + 1);
    // In the 100 milliseconds before done is set, a loop that didn't sleep between looks would
    // count far more than 20.
    EXPECT_LT(looks, 20);
}

} // namespace

} // namespace Platform::Windows
