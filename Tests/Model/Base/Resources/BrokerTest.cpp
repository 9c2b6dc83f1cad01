/*
 * Checks how brokers tie a stored binding to a live source, and what happens when the source
 * appears, changes or goes away. A binding names its source by key, the broker looks it up and
 * fills in the identity, and an empty binding lets go of it. Media brokers are asked for their
 * frame, while motion brokers call a handler when the construct moves or is lost. The tests count
 * consumers and losses to see that each connection is made and ended once, also while another
 * thread creates and destroys the sources.
 */
#include "LiveSources.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/MediaStreamBroker.h"
#include "Model/Base/Resources/MotionConstructBroker.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Base/TestWall.h"
#include "Model/RealTime/RealTimeManager.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <chrono>
#include <thread>

namespace Model::Base {
namespace {

using Communication::Base::LaserImage;
using Communication::Base::LiveBinding;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

// The identity is left at its default, so the key alone has to find the source.
LiveBinding MakeBinding(const String& key) {
    return {Uuid(), key, nullptr};
}

TEST(MediaStreamBrokerTest, ShowsTheStreamThatItsKeyNames) {
    const LiveManager manager;
    TestServer server(*manager);
    MediaStreamBroker broker;
    broker.SetBinding(MakeBinding(U"Server/1"));
    EXPECT_FALSE(broker.GetFrame());
    auto stream = std::make_unique<TestStream>(server, U"Server/1");
    const auto live = LaserImage::Create(1);
    stream->GetConduit().SetFrame(live);

    broker.SetBinding(MakeBinding(U"Server/1")); // The same key.
    // Setting an equal binding again does nothing, though the stream exists by now. It takes a
    // call of Connect to find it.
    EXPECT_EQ(stream->CountConsumers(false), 0);
    broker.Connect();
    // A second call must not register the broker twice.
    broker.Connect();
    EXPECT_EQ(stream->CountConsumers(false), 1);
    EXPECT_EQ(broker.GetFrame(), live);
    // Connecting completes the binding with the identity and the display name of the stream that
    // was found.
    EXPECT_EQ(broker.GetBinding(),
              (LiveBinding{stream->GetIdentity(), U"Server/1", U"Server - Server/1 live"}));

    // A snapshot that is played back has the precedence.
    const auto stored = LaserImage::Create(1);
    // There is a frame but no image here, so GetImage stays empty instead of falling back to the
    // live stream.
    broker.SetPlayback(nullptr, stored);
    EXPECT_EQ(broker.GetFrame(), stored);
    EXPECT_FALSE(broker.GetImage());
    broker.ClearPlayback();
    EXPECT_EQ(broker.GetFrame(), live);

    // The stream comes back as another one.
    stream = nullptr;
    EXPECT_FALSE(broker.GetFrame());
    stream = std::make_unique<TestStream>(server, U"Server/1");
    broker.Connect();
    // The key is still the same, but the identity is now that of the new stream.
    EXPECT_EQ(broker.GetBinding().identity, stream->GetIdentity());
    EXPECT_EQ(stream->CountConsumers(false), 1);
    broker.SetBinding({});
    EXPECT_EQ(stream->CountConsumers(false), 0);
}

TEST(MediaStreamBrokerTest, FilmsStandStillWithTheClock) {
    const LiveManager manager;
    // The clock reads this variable by reference, so the test moves time by changing it.
    uint32_t time = 10;
    RealTime::RealTimeManager clock([&time] { return time; });
    // The services are global and the clock is local, so the pointer has to be taken back before
    // the test ends. Nothing may return early in between.
    GetServices().realTimeManager = &clock;
    TestServer server(*manager);
    TestStream stream(server, U"Server/1");
    MediaStreamBroker broker;
    broker.SetBinding(MakeBinding(U"Server/1"));
    // Each call makes a new frame, so comparing the pointers tells which one is shown.
    const auto show = [&stream] {
        const auto frame = LaserImage::Create(1);
        stream.GetConduit().SetFrame(frame);
        return frame;
    };
    for (int still = 0; still < 2; ++still) {
        const auto chosen = show();
        clock.FreezeClock();
        EXPECT_EQ(broker.GetFrame(), chosen);
        // A frame that arrives while the clock stands must not replace the one that was chosen.
        const auto later = show();
        EXPECT_EQ(broker.GetFrame(), chosen);
        clock.ResumeClock();
        // In the first round no one asks for a frame while the clock runs. The second freeze must
        // then drop the old still by itself and not show the frame of the first round.
        if (still == 1) { // After the first, nobody looks until the next one.
            EXPECT_EQ(broker.GetFrame(), later);
        }
        // The clock stands at 10 in the first round and at 11 in the second, which makes them two
        // different freezes.
        ++time;
    }
    GetServices().realTimeManager = nullptr;
}

TEST(MediaStreamBrokerTest, MaterialsAreBoundWhileTheyAreAttached) {
    const LiveManager manager;
    TestServer server(*manager);
    const TestStream stream(server, U"Server/1");
    const std::unique_ptr<Project> project = Project::Create();
    auto wall = std::make_unique<TestWall>(project.get());
    wall->surface.material.Set(std::make_unique<Material>(project.get()), false);
    Material& material = *wall->surface.material.Get();
    material.videoStream.Set(MakeBinding(U"Server/1"), false);
    // The material has its binding, but its wall isn't part of the project yet, so nothing is
    // connected.
    EXPECT_EQ(stream.CountConsumers(false), 0);
    project->objects.Append(std::move(wall));
    EXPECT_EQ(stream.CountConsumers(false), 1);
    // Recorded, unlike the first binding, so that the undo below can restore the stream and
    // connect it again.
    material.videoStream.Set({}, true);
    EXPECT_EQ(stream.CountConsumers(false), 0);
    project->GetUndo().Undo();
    EXPECT_EQ(stream.CountConsumers(false), 1);
    project->objects.RemoveAt(0);
    EXPECT_EQ(stream.CountConsumers(false), 0);
}

/// For the thread sanitizer. `--gtest_repeat` makes it longer.
TEST(MediaStreamBrokerTest, StreamsMayGoAtAnyTime) {
    const LiveManager manager(std::array{TestProvider::Create});
    TestServer server(*manager);
    std::atomic<bool> done = false;
    // Makes and destroys both sources without pause, so they can vanish at any point of the main
    // thread's work.
    std::thread source([&] {
        while (!done) {
            TestStream stream(server, U"Server/1");
            TestConstruct construct(*manager->GetProviders().front(), U"Tracker/1");
            stream.GetConduit().SetFrame(LaserImage::Create(1));
            construct.SetTransformation(Matrix4f::CreateTranslation(1, 0, 0));
        }
    });
    struct Owner : MotionConstructBrokerHandler {
        void HandleMotion(MotionConstructBroker&, const Matrix4f&, bool) override {}
        void HandleMotionLost(MotionConstructBroker&) override { ++losses; }
        // Atomic, as a loss can come from the source thread, where the construct is destroyed, or
        // from the main thread, which unbinds.
        std::atomic<int> losses = 0;
    } owner;
    int attachments = 0;
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(100);
    while (std::chrono::steady_clock::now() < end) {
        MediaStreamBroker broker;
        MotionConstructBroker motionBroker(owner);
        // A third thread asks for frames while the main thread changes the binding. It is joined
        // before the broker goes out of scope.
        std::thread renderer([&broker] {
            for (int i = 0; i < 10; ++i)
                broker.GetFrame();
        });
        for (int i = 0; i < 100; ++i) {
            // Odd passes bind and even ones let go, so each connection is made and ended many
            // times.
            broker.SetBinding(i % 2 ? MakeBinding(U"Server/1") : LiveBinding());
            broker.Connect();
            motionBroker.SetBinding(i % 2 ? MakeBinding(U"Tracker/1") : LiveBinding());
            const Uuid construct = motionBroker.GetBinding().identity;
            motionBroker.Connect();
            // Counts the constructs that were attached in this pass. Found by SetBinding and kept
            // gives 1 + 0, found only by Connect gives 0 + 1, and one construct replaced by
            // another gives 1 + 1 = 2.
            attachments += !construct.IsNil() + (motionBroker.GetBinding().identity != construct);
        }
        // The last pass, 99, is odd and leaves the broker bound. Letting go here makes sure that
        // this attachment is lost and counted too.
        motionBroker.SetBinding({});
        renderer.join();
    }
    done = true;
    source.join();
    EXPECT_GE(owner.losses, attachments); // A construct that goes while it moves is lost twice.
}

TEST(MotionConstructBrokerTest, FollowsTheConstructThatItsKeyNames) {
    struct Owner : MotionConstructBrokerHandler {
        void HandleMotion(MotionConstructBroker&, const Matrix4f& transformation, bool absolute) override {
            // A motion that isn't absolute would turn the sign, so the checks of x also check the
            // flag.
            x = absolute ? transformation.m[12] : -transformation.m[12];
        }
        void HandleMotionLost(MotionConstructBroker&) override {
            ++losses;
            x = 0;
        }
        float x = 0;
        int losses = 0;
    } owner;
    const LiveManager manager(std::array{TestProvider::Create});
    Communication::Base::Provider& provider = *manager->GetProviders().front();
    TestConstruct first(provider, U"Tracker/1");
    auto second = std::make_unique<TestConstruct>(provider, U"Tracker/2");
    const auto move = [](TestConstruct& construct, float x) {
        construct.SetTransformation(Matrix4f::CreateTranslation(x, 0, 0));
    };
    MotionConstructBroker broker(owner);
    broker.SetBinding(MakeBinding(U"Tracker/1"));
    move(first, 1);
    EXPECT_EQ(owner.x, 1);
    // From one to another at once.
    broker.SetBinding(MakeBinding(U"Tracker/2"));
    EXPECT_EQ(broker.GetBinding().identity, second->GetIdentity());
    EXPECT_EQ(owner.losses, 1);
    move(first, 2);
    // The 0 was set when the first construct was lost. A 2 would mean that the broker still
    // listens to it.
    EXPECT_EQ(owner.x, 0);
    move(*second, 3);
    EXPECT_EQ(owner.x, 3);
    second = nullptr;
    // Destroying the bound construct reports the loss without any call to the broker.
    EXPECT_EQ(owner.losses, 2);
    broker.Disconnect();
    // The loss was already reported, so disconnecting afterwards must not report it again.
    EXPECT_EQ(owner.losses, 2);
}

} // namespace
} // namespace Model::Base
