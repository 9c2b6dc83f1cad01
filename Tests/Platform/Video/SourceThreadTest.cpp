#include "Platform/Video/SourceThread.h"

#include "Waiting.h"

#include <gtest/gtest.h>

#include <thread>

namespace Platform::Video {

namespace {

/// A file on a disk that stalls: nothing interrupts the system while it reads.
class HangingReader : public FrameReader {
public:
    HangingReader(std::atomic<bool>& isOpening, std::shared_ptr<std::atomic<bool>> isStalled)
        : isOpening_(isOpening), isStalled_(std::move(isStalled)) {}

    bool Open() override {
        isOpening_ = true;
        return HappensSoon([this] { return !*isStalled_; });
    }
    Progress Read(Sample&) override { return Progress::Failed; }

private:
    std::atomic<bool>& isOpening_;
    const std::shared_ptr<std::atomic<bool>> isStalled_;
};

struct NoReceiver : Receiver {
    void OnSample(const Sample&) override { ADD_FAILURE(); }
    void OnFlush() override { ADD_FAILURE(); }
};

} // namespace

TEST(VideoSource, NobodyWaitsForAStalledDisk) {
    std::thread([] {}).join(); // With the first one, the thread sanitizer starts another for itself.
    const size_t threads = CountThreads();
    NoReceiver receiver;
    std::atomic<bool> isOpening = false;
    const auto isStalled = std::make_shared<std::atomic<bool>>(true);
    auto source =
        std::make_unique<SourceThread>(std::make_unique<HangingReader>(isOpening, isStalled), receiver);
    source->Request();
    source->Flush();
    ASSERT_TRUE(HappensSoon([&] { return isOpening.load(); }));
    EXPECT_FALSE(source->HasFailed());
    source = nullptr; // Closing waits neither: the disk still stalls.
    *isStalled = false;
    EXPECT_TRUE(HappensSoon([&] { return CountThreads() <= threads; }));
}

} // namespace Platform::Video
