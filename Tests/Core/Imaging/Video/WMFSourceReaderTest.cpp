/*
 * Checks when the reader shows, drops or waits for frames, and when it asks its source for more.
 * The fixture opens a reader on a MadeUpVideo; a test then delivers samples by hand, calls Update
 * as the program's frame would, and looks at the picture and at the counted requests, flushes and
 * seeks. The clock runs in real time, so tests sleep to make frames late and use times like 100 s
 * for what must not come due. Samples can be delivered only while a source is open, since the
 * receiver is null otherwise.
 */
#include "Core/Imaging/Video/WMFSourceReader.h"

#include "Core/Imaging/Video/MadeUpSource.h"
#include "Platform/Clock.h"
#include "Platform/Threads.h"

#include <gtest/gtest.h>

#include <thread>

namespace Core::Imaging::Video {

using Mode = WMFSourceReader::Mode;
using Platform::Video::PixelLayout;

namespace {

// One unit is 100 ns.
constexpr int64_t Second = 10'000'000; ///< as a time of a stream

// Sleeps 2 ms, which is 20000 units of stream time, so that a frame with time 1 is late
// afterwards.
void PassTime() {
    Platform::SleepUntil(Platform::Nanoseconds() + 2'000'000);
}

} // namespace

class VideoClock : public testing::Test {
protected:
    void Open(Mode mode) {
        // The old reader has to go first: its source sets video.receiver to null when it is
        // destroyed, and would otherwise wipe out the receiver of the new one.
        reader = nullptr;
        reader = WMFSourceReader::Open(mode, video.GetOpener());
        reader->SetTarget(image);
    }

    bool Update() {
        bool hasNewFrame = false;
        EXPECT_TRUE(reader->Update(hasNewFrame));
        return hasNewFrame;
    }

    // Declared before the reader and so destroyed after it, because the source still writes to the
    // video in its destructor.
    MadeUpVideo video;
    std::unique_ptr<WMFSourceReader> reader;
    const Types::Ref<Image> image = MakeTarget();
};

TEST_F(VideoClock, StandsStillUntilTheFirstFrame) {
    Open(Mode::File);
    reader->ResetClock();
    for (int i = 0; i < 5; ++i) {
        PassTime();
        EXPECT_FALSE(Update());
    }
    EXPECT_EQ(video.requests, 1) << "one is on its way";
    video.Deliver(0, 1, 2, 3);
    EXPECT_TRUE(Update()) << "it is not late";
    // The last of the 4 x 4 pixels shows that the 2 x 1 picture fills the target. Blue 1, green 2
    // and red 3 read as 0xFF030201; the alpha is FF although the delivered pixels have 7 and 9
    // there.
    EXPECT_EQ(image->GetPixels()[15], 0xFF030201);
    EXPECT_FALSE(Update());
}

TEST_F(VideoClock, DropsLateFramesOfFilesOnly) {
    for (const Mode mode : {Mode::File, Mode::Device}) {
        bool isShown = false;
        // An attempt that took 100 ms or more on a busy machine proves nothing and is repeated.
        // The start value 0 lets the first attempt begin.
        for (uint64_t start = 0;
             Platform::Milliseconds() - start >= 100;) { // Then it would be shown all the same.
            start = Platform::Milliseconds();
            Open(mode);
            reader->ResetClock();
            video.Deliver(0, 0, 0, 0);
            PassTime();
            Update();
            video.requests = 0;
            video.Deliver(1, 0, 0, 0);
            isShown = Update();
        }
        EXPECT_EQ(isShown, mode == Mode::Device);
        // The comparison serves as a number: one skipped frame for a file, none for a device.
        EXPECT_EQ(reader->GetSkippedFrames(), mode == Mode::File);
        EXPECT_EQ(video.requests, 1) << "at once, or by the update";
    }
}

/// As when decoding is slower than playing.
TEST_F(VideoClock, ShowsALateFrameWhenThePictureStandsStill) {
    Open(Mode::File);
    reader->ResetClock();
    video.Deliver(0, 0, 0, 0);
    Update();
    // Just over the 100 ms after which a late frame is shown rather than dropped.
    Platform::SleepUntil(Platform::Nanoseconds() + 101'000'000);
    Update();
    video.Deliver(1, 0, 0, 0);
    EXPECT_TRUE(Update());
}

TEST_F(VideoClock, WaitsForFramesThatAreAhead) {
    Open(Mode::File);
    reader->ResetClock();
    video.Deliver(0, 0, 0, 0);
    PassTime();
    Update();
    // So far ahead that it can't come due during the test. The reader has to keep it and must not
    // ask for another that would take its place.
    video.Deliver(100 * Second, 0, 0, 0);
    video.requests = 0;
    PassTime();
    EXPECT_FALSE(Update());
    EXPECT_EQ(video.requests, 0);
}

/// It takes milliseconds, and another one would replace it before it is shown.
TEST_F(VideoClock, AsksForNothingWhileAFrameIsConverted) {
    Open(Mode::File);
    reader->ResetClock();
    video.Deliver(0, 0, 0, 0, 100 * Second);
    EXPECT_TRUE(Update());
    const int requests = video.requests;
    std::atomic<bool> isDone = false;
    // The sample comes from a second thread, as the conversion has to run while this one keeps
    // updating. The frame is this large so that several updates fall into that time.
    std::thread source([&] {
        const std::vector<uint8_t> bytes(4096 * 4096 * 3 / 2);
        const Platform::Video::Frame large{PixelLayout::Nv12, 4096, 4096, 4096, bytes};
        video.receiver->OnSample({.time = 100 * Second, .duration = Second, .frame = &large});
        isDone = true;
    });
    while (!isDone)
        Update();
    source.join();
    EXPECT_EQ(video.requests, requests);
}

/// As slides are. After a restart the clock goes on, so that the first one comes late.
TEST_F(VideoClock, ShowsLongFramesUntilTheyAreOver) {
    Open(Mode::File);
    reader->ResetClock();
    video.Deliver(0, 0, 0, 0);
    EXPECT_TRUE(Update());
    reader->Restart();
    PassTime();
    Update();
    // Reports that the flush is done; what is delivered from here on belongs to the time after the
    // restart.
    video.receiver->OnFlush();
    video.Deliver(0, 1, 1, 1, 100 * Second);
    EXPECT_TRUE(Update());
    // An end counts once the clock reaches its time. 100 s is far off, while the time 1 below has
    // already passed, so there the reader is at its end without another update.
    video.receiver->OnSample({.ended = true, .time = 100 * Second});
    Update();
    EXPECT_FALSE(reader->IsAtEnd());
    video.receiver->OnSample({.ended = true, .time = 1});
    EXPECT_TRUE(reader->IsAtEnd());
}

/// It took a while until it was complete.
TEST_F(VideoClock, BeginsAnewWithAnotherFile) {
    Open(Mode::File);
    reader->ResetClock();
    video.Deliver(0, 0, 0, 0);
    EXPECT_TRUE(Update());
    PassTime();
    Update();
    const std::vector<uint8_t> pixel(4);
    const Platform::Video::Frame frame{PixelLayout::Bgra, 1, 1, 4, pixel};
    // The old clock has run for at least 2 ms and this frame lasts only 100 ns. With isReplaced it
    // counts as the first of a new stream, so it is shown and not skipped.
    video.receiver->OnSample({.isReplaced = true, .duration = 1, .frame = &frame});
    EXPECT_TRUE(Update());
    EXPECT_EQ(reader->GetSkippedFrames(), 0u);
}

/// The first frame lies 12 s behind; so does the key frame that the jump finds.
TEST_F(VideoClock, JumpsOnceWhenAFileIsFarBehind) {
    Open(Mode::File);
    reader->ResetClock();
    video.Deliver(0, 0, 0, 0);
    PassTime();
    Update();
    // Three late frames in a row must lead to a single seek, or the reader would jump again and
    // again without getting on. The five requests are one for the first frame, one after it, and
    // one for each late frame.
    for (int i = 0; i < 3; ++i)
        video.Deliver(-12 * Second + i, 0, 0, 0);
    ASSERT_EQ(video.seeks.size(), 1u);
    EXPECT_GT(video.seeks[0], 0);
    EXPECT_EQ(video.requests, 5) << "it reads on";
}

TEST_F(VideoClock, APauseComesAfterTheFirstFrame) {
    Open(Mode::File);
    reader->ResetClock();
    reader->Pause();
    video.Deliver(0, 1, 1, 1);
    EXPECT_TRUE(Update());
    video.Deliver(Second, 9, 9, 9);
    EXPECT_FALSE(Update());
}

TEST_F(VideoClock, RestartShowsTheFirstFrameAlsoWhilePaused) {
    Open(Mode::File);
    reader->ResetClock();
    video.Deliver(0, 0, 0, 0);
    Update();
    reader->Pause();
    video.Deliver(Second, 9, 9, 9);
    EXPECT_FALSE(Update()) << "paused";

    reader->Restart();
    EXPECT_EQ(video.flushes, 1);
    video.Deliver(Second, 9, 9, 9);
    EXPECT_FALSE(Update()) << "from before the restart";
    // Until this call frames still count as old ones and are thrown away. Afterwards the seek to 0
    // has been made, and the next frame is shown in spite of the pause.
    video.receiver->OnFlush();
    EXPECT_EQ(video.seeks, (std::vector<int64_t>{0}));
    video.Deliver(0, 1, 1, 1);
    EXPECT_TRUE(Update());
    EXPECT_EQ(image->GetPixels()[0], 0xFF010101);
    video.Deliver(Second, 9, 9, 9);
    EXPECT_FALSE(Update()) << "still paused";
}

TEST_F(VideoClock, GoesOnAfterDamagedFrames) {
    Open(Mode::File);
    reader->ResetClock();
    video.receiver->OnSample({.succeeded = false});
    const std::vector<uint8_t> bytes(8);
    // Two rows of 8 bytes need 16, but there are 8, so the conversion refuses the frame. Like the
    // failed sample before it, it has to lead to a new request, or playing would stop for good.
    const Platform::Video::Frame tooShort{PixelLayout::Bgra, 2, 2, 8, bytes};
    Update();
    EXPECT_EQ(video.requests, 2);
    video.receiver->OnSample({.frame = &tooShort});
    EXPECT_FALSE(Update());
    PassTime();
    Update();
    EXPECT_EQ(video.requests, 3);
    video.Deliver(0, 1, 1, 1, Second);
    EXPECT_TRUE(Update());
}

} // namespace Core::Imaging::Video
