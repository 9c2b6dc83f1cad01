/*
 * Checks how brokers tie a binding to a live media stream or motion construct, and how they let go
 * of it. TestManager takes the place of the communication manager and keeps its sources in two
 * registries, which count attachments and know who is attached. A broker asks it to attach by
 * identity or key, gets its binding completed, and is told when the source goes. Tests add and
 * remove sources and watch what the broker shows or reports, once with several threads at work.
 */
#include "Communication/Base/CommunicationManager.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/MediaStreamBroker.h"
#include "Model/Base/Resources/MotionConstructBroker.h"
#include "Model/Base/Resources/Services.h"
#include "TestWall.h"

#include <gtest/gtest.h>

#include <chrono>
#include <mutex>
#include <thread>

namespace Model::Base {
namespace {

using Communication::Base::LaserImage;
using Communication::Base::LiveBinding;
using Communication::Base::MediaConduit;
using Communication::Base::MediaStreamConsumer;
using Communication::Base::MotionConstructHandler;
using Core::Types::MakeRef;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

/// Sources of one sort under one lock, each with those who are attached.
template <typename Consumer>
class Registry {
public:
    struct Source {
        LiveBinding binding;
        // Attach hands out a reference to it, so a consumer may hold it longer than the source
        // exists.
        Ref<MediaConduit> conduit;
        std::vector<Consumer*> consumers;
    };

    Uuid Add(const String& key) {
        const std::lock_guard guard(lock_);
        const Uuid identity = Uuid::Create();
        sources_.push_back({{identity, key, key + U" live"}, MakeRef<MediaConduit>(), {}});
        return identity;
    }
    template <typename Function>
    void Remove(const Uuid& identity, Function tell) {
        // Consumers are told under the lock, so none of them can be detached halfway through. In
        // return, a callback mustn't attach or detach in this registry, since the mutex isn't
        // recursive. The identity has to exist.
        const std::lock_guard guard(lock_);
        Source* const source = Find(identity, nullptr);
        std::for_each(source->consumers.begin(), source->consumers.end(), tell);
        sources_.erase(sources_.begin() + (source - sources_.data()));
    }
    Ref<MediaConduit> Attach(LiveBinding& binding, Consumer& consumer) {
        const std::lock_guard guard(lock_);
        Source* const source = Find(binding.identity, binding.pathKey);
        if (!source)
            return nullptr;
        // Counts successes and isn't reduced by Detach, so tests can tell a renewed attachment
        // from one that lasted.
        ++attachments;
        source->consumers.push_back(&consumer);
        // Completes the caller's binding: one with just a key learns identity and name, and one
        // with an outdated identity gets the current one.
        binding.identity = source->binding.identity;
        binding.displayName = source->binding.displayName;
        return source->conduit;
    }
    void Detach(const Uuid& identity, Consumer& consumer) {
        const std::lock_guard guard(lock_);
        // The source may be gone before its consumer detaches. Then there is nothing left to do.
        if (Source* const source = Find(identity, nullptr))
            std::erase(source->consumers, &consumer);
    }
    // Takes no lock and gives a reference into the vector. Call it with an existing identity from
    // the thread that adds and removes sources, and drop the reference before the next Add or
    // Remove.
    Source& Get(const Uuid& identity) { return *Find(identity, nullptr); }

    int attachments = 0;

private:
    // Attach, Detach and Remove call this with the lock held. A matching identity wins over a key
    // in all sources, and the key leads back to a stream that has returned under another identity.
    // With null for the key the second loop finds nothing here, as the tests add their sources
    // under real keys.
    Source* Find(const Uuid& identity, const String& key) {
        for (Source& source : sources_) {
            if (source.binding.identity == identity)
                return &source;
        }
        for (Source& source : sources_) {
            if (source.binding.pathKey == key)
                return &source;
        }
        return nullptr;
    }

    std::mutex lock_;
    std::vector<Source> sources_;
};

class TestManager : public Communication::Base::CommunicationManager {
public:
    // Brokers look the manager up in the services, so it has to be created before them and outlive
    // them.
    TestManager() { GetServices().communicationManager = this; }
    ~TestManager() override { GetServices().communicationManager = nullptr; }

    Ref<MediaConduit> AttachMediaStreamConsumer(LiveBinding& binding,
                                                MediaStreamConsumer& consumer) override {
        return streams.Attach(binding, consumer);
    }
    void DetachMediaStreamConsumer(const Uuid& stream, MediaStreamConsumer& consumer) override {
        streams.Detach(stream, consumer);
    }
    bool AttachMotionConstructHandler(LiveBinding& binding, MotionConstructHandler& handler) override {
        // The conduit isn't used for motion. Its presence just tells that the source was found.
        return !!constructs.Attach(binding, handler);
    }
    void DetachMotionConstructHandler(const Uuid& construct, MotionConstructHandler& handler) override {
        constructs.Detach(construct, handler);
    }

    void RemoveStream(const Uuid& identity) {
        streams.Remove(identity, [](MediaStreamConsumer* consumer) { consumer->HandleMediaStreamGone(); });
    }
    void RemoveConstruct(const Uuid& identity) {
        constructs.Remove(identity,
                          [](MotionConstructHandler* handler) { handler->HandleMotionConstructGone(); });
    }

    Registry<MediaStreamConsumer> streams;
    Registry<MotionConstructHandler> constructs;
};

LiveBinding MakeBinding(const String& key) {
    // Has no identity, so the source is found by its key.
    return {Uuid(), key, nullptr};
}

TEST(MediaStreamBrokerTest, ShowsTheStreamThatItsKeyNames) {
    TestManager manager;
    MediaStreamBroker broker;
    broker.SetBinding(MakeBinding(U"Server/1"));
    EXPECT_FALSE(broker.GetFrame());
    const Uuid stream = manager.streams.Add(U"Server/1");
    const auto live = LaserImage::Create(1);
    manager.streams.Get(stream).conduit->SetFrame(live);

    // Setting the key that is already set doesn't try again, even though the stream exists by now.
    // Connect does, and it has no effect while the broker is attached.
    broker.SetBinding(MakeBinding(U"Server/1")); // The same key.
    EXPECT_EQ(manager.streams.attachments, 0);
    broker.Connect();
    broker.Connect();
    EXPECT_EQ(manager.streams.attachments, 1);
    EXPECT_EQ(broker.GetFrame(), live);
    EXPECT_EQ(broker.GetBinding(), (LiveBinding{stream, U"Server/1", U"Server/1 live"}));

    // A snapshot that is played back has the precedence.
    const auto stored = LaserImage::Create(1);
    // The live stream stays attached during playback, so clearing it brings the live frame back
    // without another attachment.
    broker.SetPlayback(nullptr, stored);
    EXPECT_EQ(broker.GetFrame(), stored);
    EXPECT_FALSE(broker.GetImage());
    broker.ClearPlayback();
    EXPECT_EQ(broker.GetFrame(), live);

    // The stream comes back as another one.
    manager.RemoveStream(stream);
    // The notice of the removal is enough to drop the frame.
    EXPECT_FALSE(broker.GetFrame());
    const Uuid next = manager.streams.Add(U"Server/1");
    // The binding still holds the identity of the old stream, so the new one is found by key and
    // its identity taken over.
    broker.Connect();
    EXPECT_EQ(broker.GetBinding().identity, next);
    broker.SetBinding({});
    EXPECT_TRUE(manager.streams.Get(next).consumers.empty());
    // One for each of the two streams.
    EXPECT_EQ(manager.streams.attachments, 2);
}

TEST(MediaStreamBrokerTest, MaterialsAreBoundWhileTheyAreAttached) {
    TestManager manager;
    const Uuid stream = manager.streams.Add(U"Server/1");
    // Refers into the registry, which holds because no stream is added or removed from here on.
    const std::vector<MediaStreamConsumer*>& consumers = manager.streams.Get(stream).consumers;
    const std::unique_ptr<Project> project = Project::Create();
    auto wall = std::make_unique<TestWall>(project.get());
    wall->surface.material.Set(std::make_unique<Material>(project.get()), false);
    // Stays valid when the wall is moved into the project, for that passes on the pointer and not
    // the object.
    Material& material = *wall->surface.material.Get();
    material.videoStream.Set(MakeBinding(U"Server/1"), false);
    EXPECT_EQ(consumers.size(), 0);
    project->objects.Append(std::move(wall));
    EXPECT_EQ(consumers.size(), 1);
    // Set with true, unlike above, so that Undo can bring the binding back.
    material.videoStream.Set({}, true);
    EXPECT_EQ(consumers.size(), 0);
    project->GetUndo().Undo();
    EXPECT_EQ(consumers.size(), 1);
    // Leaving the project detaches the material, although its binding is still set.
    project->objects.RemoveAt(0);
    EXPECT_EQ(consumers.size(), 0);
}

/// For the thread sanitizer. `--gtest_repeat` makes it longer.
TEST(MediaStreamBrokerTest, StreamsMayGoAtAnyTime) {
    TestManager manager;
    std::atomic<bool> done = false;
    std::thread server([&] {
        // Sources come and go without a pause, so a removal may fall into any stage of the
        // attaching and detaching below.
        while (!done) {
            const Uuid stream = manager.streams.Add(U"Server/1");
            const Uuid construct = manager.constructs.Add(U"Tracker/1");
            manager.streams.Get(stream).conduit->SetFrame(LaserImage::Create(1));
            manager.RemoveStream(stream);
            manager.RemoveConstruct(construct);
        }
    });
    struct Owner : MotionConstructBrokerHandler {
        void HandleMotion(MotionConstructBroker&, const Matrix4f&, bool) override {}
        void HandleMotionLost(MotionConstructBroker&) override { ++losses; }
        // Atomic because a loss is reported by the server's thread on removal and by the test's
        // thread on a new binding.
        std::atomic<int> losses = 0;
    } owner;
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(100);
    while (std::chrono::steady_clock::now() < end) {
        MediaStreamBroker broker;
        MotionConstructBroker motionBroker(owner);
        std::thread renderer([&broker] {
            for (int i = 0; i < 10; ++i)
                broker.GetFrame();
        });
        for (int i = 0; i < 100; ++i) {
            // Even rounds unbind and odd ones bind. The last round is 99, so the brokers may still
            // be attached after the loop.
            broker.SetBinding(i % 2 ? MakeBinding(U"Server/1") : LiveBinding());
            broker.Connect();
            motionBroker.SetBinding(i % 2 ? MakeBinding(U"Tracker/1") : LiveBinding());
            motionBroker.Connect();
        }
        // Ends an attachment left from the last round in a way that reports it as lost, for the
        // count at the end.
        motionBroker.SetBinding({});
        // The thread uses the broker by reference, so it has to finish before the broker goes out
        // of scope.
        renderer.join();
    }
    done = true;
    // The server uses the manager, so it has to end first. After this both counters stand still
    // and can be compared.
    server.join();
    // Each attachment has to end in exactly one loss, whichever thread ended it. Both reporting
    // the same one, or neither, would upset the balance.
    EXPECT_EQ(owner.losses, manager.constructs.attachments);
}

TEST(MotionConstructBrokerTest, FollowsTheConstructThatItsKeyNames) {
    struct Owner : MotionConstructBrokerHandler {
        void HandleMotion(MotionConstructBroker&, const Matrix4f& transformation, bool absolute) override {
            // Element 12 is the shift along X. A wrong flag would show as a wrong sign.
            x = absolute ? transformation.m[12] : -transformation.m[12];
        }
        void HandleMotionLost(MotionConstructBroker&) override {
            ++losses;
            x = 0;
        }
        float x = 0;
        int losses = 0;
    } owner;
    TestManager manager;
    const Uuid first = manager.constructs.Add(U"Tracker/1");
    const Uuid second = manager.constructs.Add(U"Tracker/2");
    // Acts as the server and sends a shift along X to those who are attached to the construct.
    const auto move = [&manager](const Uuid& construct, float x) {
        for (MotionConstructHandler* const handler : manager.constructs.Get(construct).consumers)
            handler->HandleTransformationChanged(Matrix4f::CreateTranslation(x, 0, 0), true);
    };
    MotionConstructBroker broker(owner);
    broker.SetBinding(MakeBinding(U"Tracker/1"));
    move(first, 1);
    EXPECT_EQ(owner.x, 1);
    // From one to another at once.
    broker.SetBinding(MakeBinding(U"Tracker/2"));
    EXPECT_EQ(broker.GetBinding().identity, second);
    // The change of key reports the loss of the first construct, which resets x to 0, and attaches
    // to the second without a call of Connect.
    EXPECT_EQ(owner.losses, 1);
    move(first, 2);
    // Nobody is attached to the first construct any longer, so the 2 doesn't arrive.
    EXPECT_EQ(owner.x, 0);
    move(second, 3);
    EXPECT_EQ(owner.x, 3);
    manager.RemoveConstruct(second);
    EXPECT_EQ(owner.losses, 2);
    // The loss was already reported when the construct was removed, so disconnecting adds no third
    // one.
    broker.Disconnect();
    EXPECT_EQ(owner.losses, 2);
}

} // namespace
} // namespace Model::Base
