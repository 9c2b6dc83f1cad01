/*
 * Checks how a capture session follows a camera that is plugged in and pulled out, and which
 * device links it accepts. Notices arrive as DevicesChanged messages to the notification window,
 * which Notify posts and lets settle. A session without a camera opens one on such a notice; one
 * whose source has failed lets go of it in Update and waits for the next notice.
 */
#include "Core/Imaging/Video/WMFVideoCaptureSession.h"

#include "Core/Imaging/Video/MadeUpSource.h"
#include "Core/Imaging/Video/WMFVideoFramework/NotificationWindow.h"
#include "Core/Windows/WindowFixture.h"

#include <thread>

namespace Core::Imaging::Video {

using WMFVideoFramework::NotificationWindow;

class VideoDevices : public Windows::WindowFixture {
protected:
    /// What the listening thread posts.
    void Notify() {
        Windows::Message message;
        message.code = NotificationWindow::DevicesChanged;
        Platform::Windows::Post(window->GetHandle(), message);
        Settle();
    }

    NotificationWindow* const window = NotificationWindow::Create();
    MadeUpVideo camera;
    Types::Ref<Image> image = MakeTarget();
    bool hasNewFrame = false;
};

TEST_F(VideoDevices, AppearGoAndComeBack) {
    ASSERT_TRUE(window);
    EXPECT_FALSE(window->IsShown());
    camera.isPresent = false;
    WMFVideoCaptureSession session(camera.GetOpener());
    // Opening fails for now, but the session stays usable: with its target set and Start called,
    // it needs only a notice to begin.
    EXPECT_FALSE(session.Open());
    session.SetTarget(image);
    session.Start();
    EXPECT_FALSE(session.Update(hasNewFrame));

    // The second round proves that a session recovers more than once. Its other blue, 0xFF030214
    // after 0xFF03020A, keeps an old picture from passing for a new one.
    for (const uint8_t blue : {10, 20}) {
        camera.isPresent = true;
        camera.hasFailed = false;
        Notify();
        ASSERT_TRUE(camera.receiver);
        camera.Deliver(0, blue, 2, 3);
        EXPECT_TRUE(session.Update(hasNewFrame));
        EXPECT_TRUE(hasNewFrame);
        EXPECT_EQ(image->GetPixels()[0], 0xFF030200 + blue);

        camera.isPresent = false;
        camera.hasFailed = true;
        EXPECT_FALSE(session.Update(hasNewFrame));
        EXPECT_FALSE(camera.receiver) << "the device is released";
        Notify();
    }
}

TEST_F(VideoDevices, NoticesLeaveOpenOnesAlone) {
    WMFVideoCaptureSession session(camera.GetOpener());
    EXPECT_TRUE(session.Open());
    // The same receiver afterwards means that the notice has not made the session open its camera
    // again.
    const Platform::Video::Receiver* const receiver = camera.receiver;
    Notify();
    EXPECT_EQ(camera.receiver, receiver);
}

TEST_F(VideoDevices, SessionsComeAndGoOnOtherThreadsDuringNotices) {
    std::atomic<bool> isDone = false;
    std::thread player([&] {
        for (int i = 0; i < 2000; ++i) {
            // Each session has a video of its own, declared first so that it outlives the session.
            // The main thread keeps posting notices while sessions come and go.
            MadeUpVideo own;
            WMFVideoCaptureSession session(own.GetOpener());
            session.Start();
        }
        isDone = true;
    });
    while (!isDone)
        Notify();
    player.join();
}

/// Projects may name anything.
TEST_F(VideoDevices, OnlyLinksOfVideoDevicesAreOpened) {
    // The second link begins like that of a camera, but its two steps up lead to /dev/null, so
    // comparing the beginning of the text is not enough.
    for (const char32_t* const link :
         {U"/dev/null", U"/dev/v4l/by-id/../../null", U"/dev/v4l/by-id/missing", U""}) {
        WMFVideoCaptureSession session(Types::String::FromUtf32(link));
        EXPECT_FALSE(session.Open());
    }
}

} // namespace Core::Imaging::Video
