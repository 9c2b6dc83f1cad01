/*
 * Tests that a Thread runs only after its initialisation has succeeded, and that RunAtFixedRate
 * keeps its pace, sleeps between calls and drops the calls it missed. RecordingThread notes what
 * was executed, and the test reads the notes once Start or Join has returned. The loops are
 * measured in real time, so their limits are wide.
 */
#include "Core/Thread.h"

#include "Platform/Clock.h"
#include "Platform/Threads.h"
#include "Waiting.h"

#include <gtest/gtest.h>

#include <fstream>
#include <string>
#include <vector>

using namespace Core;

namespace {

class RecordingThread : public Thread {
public:
    RecordingThread(Types::String name, bool ready) : Thread(std::move(name)), ready_(ready) {}
    // Joins here because Run writes members of this class, which are gone by the time a base
    // destructor runs.
    ~RecordingThread() override { Join(); }

    bool initialised = false;
    bool run = false;
    std::string name;

protected:
    bool Initialise() override {
        initialised = true;
        return ready_;
    }
    void Run() override {
        run = true;
        std::getline(std::ifstream("/proc/thread-self/comm"), name);
    }

private:
    bool ready_;
};

} // namespace

TEST(Thread, StartsAfterItsInitialisation) {
    RecordingThread thread(U"Lights of the ä show", true);
    ASSERT_TRUE(thread.Start());
    EXPECT_TRUE(thread.initialised);
    thread.Join();
    // Joining again must do nothing, as the destructor joins once more.
    thread.Join();
    EXPECT_TRUE(thread.run);
    EXPECT_EQ(thread.name, "Lights of the "); // The 15th byte would cut the "ä" in two.

    RecordingThread failing(nullptr, false);
    EXPECT_FALSE(failing.Start());
    EXPECT_TRUE(failing.initialised);
    EXPECT_FALSE(failing.run);
}

TEST(PacedLoop, KeepsItsRateAndSleeps) {
    const uint64_t begin = Platform::Nanoseconds();
    const double processor = ProcessorSeconds();
    int calls = 0;
    RunAtFixedRate(100, [&] { return ++calls < 51; });
    const double seconds = static_cast<double>(Platform::Nanoseconds() - begin) / 1e9;
    EXPECT_EQ(calls, 51);
    EXPECT_GE(seconds, 0.5); // The first call came at once, and none came early.
    EXPECT_LT(seconds, 5);   // A busy machine is slow, but never ten times so.
    // A loop that spins instead of sleeping would use about 0.5 s.
    EXPECT_LT(ProcessorSeconds() - processor, 0.25);
}

TEST(PacedLoop, LateCallsAreNotMadeUp) {
    std::vector<uint64_t> begins;
    RunAtFixedRate(50, [&] {
        begins.push_back(Platform::Nanoseconds());
        // A period is 20 ms, so sleeping until 90 ms misses the calls due at 20, 40, 60 and 80 ms.
        // Made up, these would all come at 90 ms and the sixth call at 100 ms. Dropped, they leave
        // four full periods between the second call and the sixth.
        if (begins.size() == 1)
            Platform::SleepUntil(begins[0] + 90'000'000);
        return begins.size() < 6;
    });
    EXPECT_GE(begins[5] - begins[1], 50'000'000u); // 80 ms; 10 ms if four calls were made up.

    int calls = 0;
    // A rate of zero has no finite period, yet the first call must come and its false must end the
    // loop.
    RunAtFixedRate(0, [&] { return ++calls < 1; });
    EXPECT_EQ(calls, 1);
}
