/*
 * Runs a DeviceReader on a SourceThread against a FakeCamera and looks at the samples that come
 * out. The fixture is the receiver: Get asks for a frame, OnSample keeps its contents and raises a
 * counter, and Get waits for that counter. A test creates the camera first, then calls Open, and
 * feeds pictures with Show.
 */
#include "Platform/Video/DeviceReader.h"

#include "Clips.h"
#include "Platform/Video/SourceThread.h"
#include "Tests/Platform/Video/FakeCamera.h"
#include "Waiting.h"

#include <gtest/gtest.h>

#include <linux/videodev2.h>

namespace Platform::Video {

/// Keeps what arrives.
class VideoCamera : public testing::Test, public Receiver {
protected:
    void Open() {
        source = std::make_unique<SourceThread>(std::make_unique<DeviceReader>(camera->GetPath()), *this);
    }

    /// Asks for a frame and waits for it.
    bool Get() {
        // Taken before the request, since the frame may arrive before Request has returned.
        const int before = count;
        source->Request();
        return HappensSoon([&] { return count > before; });
    }

    void OnSample(const Sample& sample) override {
        // A failed sample must bring a frame too, since this reads it without asking.
        frame = *sample.frame;
        bytes.assign(frame.bytes.begin(), frame.bytes.end());
        time = sample.time;
        hasSucceeded = sample.succeeded;
        // Comes last, because the test waits for it and then reads the other fields. The atomic
        // makes sure that it sees them complete.
        ++count;
    }
    void OnFlush() override {}

    std::unique_ptr<FakeCamera> camera;
    Frame frame;
    std::string bytes;
    int64_t time = 0;
    bool hasSucceeded = false;
    std::atomic<int> count = 0;
    // Stands last to be destroyed first, while the camera and the fields that OnSample writes
    // still exist.
    std::unique_ptr<VideoSource> source;
};

TEST_F(VideoCamera, GivesTheNewestFrameInTheFirstKnownFormat) {
    // The unknown format has to be skipped, and of the other two the first wins. Two rows of 6
    // bytes make pictures of 12 bytes, 2 in each row being padding.
    camera = std::make_unique<FakeCamera>(
        std::vector<FakeCamera::Format>{{v4l2_fourcc('?', '?', '?', '?'), 2, 2, 2},
                                        {V4L2_PIX_FMT_YUYV, 2, 2, 6},
                                        {V4L2_PIX_FMT_BGR24, 2, 2, 6}});
    Open();
    for (const char* const picture : {"old old old ", "older older ", "Y0U0Y1V0..yu"})
        camera->Show(picture);
    // The reader must take pictures off the camera without being asked. Once all are gone, the
    // request can only get the last.
    ASSERT_TRUE(HappensSoon([&] { return camera->HasShownAll(); }));
    ASSERT_TRUE(Get());
    EXPECT_EQ(frame.layout, PixelLayout::Yuy2);
    EXPECT_EQ(frame.width, 2u);
    EXPECT_EQ(frame.stride, 6);
    EXPECT_EQ(bytes, "Y0U0Y1V0..yu");
    // The camera stamps its pictures 1000, 1001 and 1002 s. The third is thus 2 s after the first,
    // in units of 100 ns.
    EXPECT_EQ(time, 2 * 10'000'000) << "from the first frame";

    source->Request();
    // Nine bytes instead of 12 arrive as a sample that has failed, not as silence.
    camera->Show("too short");
    ASSERT_TRUE(HappensSoon([&] { return count == 2; }));
    EXPECT_FALSE(hasSucceeded);
    for (int i = 0; i < 20; ++i) { // buffers go round
        camera->Show(std::string(12, static_cast<char>('a' + i)));
        ASSERT_TRUE(Get());
        ASSERT_EQ(bytes[0], 'a' + i);
    }
}

/// Films of that height mean BT.709, but most cameras BT.601.
TEST_F(VideoCamera, ChoosesItsColoursInHighDefinition) {
    camera = std::make_unique<FakeCamera>(std::vector<FakeCamera::Format>{{V4L2_PIX_FMT_YUYV, 2, 720, 4}});
    Open();
    camera->Show(std::string(4 * 720, 'a'));
    ASSERT_TRUE(Get());
    EXPECT_EQ(frame.layout, PixelLayout::Yuy2);
}

TEST_F(VideoCamera, DecodesWhatItCompresses) {
    const Clips clips;
    for (const bool isSingle : {true, false}) {
        source = nullptr;
        // The old camera's destructor clears the pointer that ioctl uses. If the new one were
        // assigned directly, it would register first and then be cleared away by the old one.
        camera = nullptr; // there is only one at a time
        camera = std::make_unique<FakeCamera>(
            std::vector<FakeCamera::Format>{{isSingle ? V4L2_PIX_FMT_MJPEG : V4L2_PIX_FMT_H264, 64, 48, 0}});
        Open();
        const std::string path =
            isSingle
                ? clips.Make("grey.mjpeg", "-f lavfi -i color=gray:s=64x48 -frames:v 1")
                : clips.Make("grey.h264",
                             "-f lavfi -i color=gray:s=64x48 -frames:v 1 -c:v libx264 -tune zerolatency");
        camera->Show(clips.folder.Read(path.substr(path.rfind('/') + 1)));
        ASSERT_TRUE(Get());
        EXPECT_TRUE(hasSucceeded);
        EXPECT_EQ(frame.layout, PixelLayout::Nv12);
        EXPECT_EQ(frame.height, 48u);
        // Grey is 128 of 255, which makes 16 + 128 * 219 / 255 = 126 in video range.
        EXPECT_NEAR(static_cast<uint8_t>(bytes[0]), 126, 2) << "in video range";
    }
}

TEST_F(VideoCamera, FollowsItsSignalUntilItIsUnplugged) {
    camera = std::make_unique<FakeCamera>(std::vector<FakeCamera::Format>{{V4L2_PIX_FMT_BGR24, 1, 1, 3}});
    Open();
    camera->Show("abc");
    ASSERT_TRUE(Get());
    camera->ChangeSignal(2, 1, 6);
    ASSERT_TRUE(HappensSoon([&] {
        // Shown again at each attempt, since pictures may be used up before the reader has taken
        // over the new size.
        camera->Show("abcdef");
        return Get() && frame.width == 2;
    }));
    EXPECT_FALSE(source->HasFailed());
    camera->Unplug();
    EXPECT_TRUE(HappensSoon([&] { return source->HasFailed(); }));
}

} // namespace Platform::Video
