#include "Platform/Video/SourceThread.h"

#include "Waiting.h"

#include <gtest/gtest.h>

namespace Platform::Video {

namespace {

/// A file on a server that doesn't answer.
class HangingReader : public FrameReader {
public:
    explicit HangingReader(std::atomic<bool>& isOpening) : isOpening_(isOpening) {}

    bool Open() override {
        isOpening_ = true;
        return HappensSoon([this] { return IsInterrupted(); });
    }
    Progress Read(Sample&) override { return Progress::Failed; }

private:
    std::atomic<bool>& isOpening_;
};

struct NoReceiver : Receiver {
    void OnSample(const Sample&) override { ADD_FAILURE(); }
    void OnFlush() override { ADD_FAILURE(); }
};

} // namespace

TEST(VideoSource, NobodyWaitsForASlowFile) {
    NoReceiver receiver;
    std::atomic<bool> isOpening = false;
    const uint64_t start = Milliseconds();
    {
        SourceThread source(std::make_unique<HangingReader>(isOpening), receiver);
        source.Request();
        source.Flush();
        ASSERT_TRUE(HappensSoon([&] { return isOpening.load(); }));
        EXPECT_FALSE(source.HasFailed());
    }
    EXPECT_LT(Milliseconds() - start, 10'000u) << "closing waits neither";
}

} // namespace Platform::Video
