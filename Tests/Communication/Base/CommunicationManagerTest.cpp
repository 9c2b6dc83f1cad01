/*
 * Checks how the manager connects universes and media streams of its providers with those who
 * listen to them. The fixture makes a manager with two test providers; universes register with one
 * of them for as long as their objects live. Listeners write each notice into a log, which the
 * tests compare as text. The last two tests let sources come and go on a second thread while the
 * main thread attaches and detaches.
 */
#include "Core/Clock.h"
#include "LiveSources.h"
#include "Waiting.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <numeric>
#include <string>
#include <thread>
#include <vector>

namespace Communication::Base {
namespace {

using Core::Types::String;
using Core::Types::Uuid;

/// Writes down what it is told.
struct Listener : UniverseHandler {
    // Without a shared string the listener writes into its own. With one, several listeners fill
    // the same log, which shows the order in which they were told.
    explicit Listener(std::string name = {}, std::string* shared = nullptr)
        : log(shared ? *shared : own), name(std::move(name)) {}

    void OnUniverseGone(Universe&) override { log += name + "gone "; }
    void OnLevels(Universe&, const Levels& live, const Levels& blind, uint32_t time, uint8_t flags) override {
        // The flags are written as one number: 1 and 2 say that live levels changed and arrived, 4
        // and 8 the same of blind ones. So 3 is live levels that differ, and 2 is the same ones
        // again.
        log += name + std::to_string(flags) + " ";
        lastLive = live;
        lastBlind = blind;
        blindTime = time;
    }
    std::string Take() { return std::exchange(log, {}); }

    std::string own;
    std::string& log;
    const std::string name;
    Levels lastLive{};
    Levels lastBlind{};
    uint32_t blindTime = 0;
};

class CommunicationManagerTest : public testing::Test {
protected:
    // The plus turns the lambda into a function pointer, so that both elements of the array have
    // the same type.
    const LiveManager manager_{std::array{TestProvider::Create, +[](CommunicationManager& manager) {
                                              return std::unique_ptr<Provider>(
                                                  std::make_unique<TestProvider>(manager, U"Second"));
                                          }}};
    Provider& first_ = *manager_->GetProviders()[0];
    Provider& second_ = *manager_->GetProviders()[1];
};

TEST_F(CommunicationManagerTest, UniversesTellWhatArrivesAndWhatIsNew) {
    Listener listener;
    TestUniverse universe(first_, 1);
    ASSERT_TRUE(manager_->AddUniverseHandler(universe->GetIdentity(), listener));
    // A new handler is told the current state at once, with all four flags, before any level has
    // arrived.
    EXPECT_EQ(listener.Take(), "15 ");
    EXPECT_EQ(listener.blindTime, 0);

    Levels ramp;
    // The bytes wrap around: channel 255 gets 0 and channel 256 gets 1 again.
    std::iota(ramp.begin(), ramp.end(), uint8_t{1});
    const std::span<const uint8_t> all(ramp);
    const uint32_t start = Core::GetMilliseconds();
    // Ranges beyond channel 512 are dropped without notice: 500 + 13 is one too many, and
    // 0xFFFFFFFF + 2 would wrap to 1 in 32 bits. Nothing at 512 just fits and still counts as an
    // arrival. Writing 1 and 2 at 10 changes what the ramp left there; writing them again only
    // arrives.
    const struct {
        uint32_t first;
        std::span<const uint8_t> levels;
        bool isBlind;
        const char* told;
    } cases[] = {
        {500, all.first(13), false, ""},
        {0xFFFFFFFF, all.first(2), false, ""},
        {512, all.first(0), false, "2 "},
        {0, all, false, "3 "},
        {0, all, false, "2 "},
        {10, all.first(2), false, "3 "},
        {10, all.first(2), false, "2 "},
        {0, all.first(0), true, "8 "},
        {510, all.first(2), true, "12 "},
        {510, all.first(2), true, "8 "},
    };
    for (const auto& [first, levels, isBlind, told] : cases) {
        universe->SetChannels(first, levels, isBlind);
        EXPECT_EQ(listener.Take(), told) << first << " " << levels.size() << " " << isBlind;
    }
    EXPECT_EQ(listener.lastLive[9], 10);
    EXPECT_EQ(listener.lastLive[10], 1);
    EXPECT_EQ(listener.lastBlind[511], 2);
    EXPECT_LE(start, listener.blindTime);

    Listener second;
    TestUniverse mirror(second_, 1);
    ASSERT_TRUE(manager_->AddUniverseHandler(mirror->GetIdentity(), second));
    mirror->CopyLevelsFrom(*universe, UniverseHandler::LiveChanged);
    // 15 is from the attachment. The copy then reports 5, the changes of live and blind levels,
    // without claiming that any arrived.
    EXPECT_EQ(second.Take(), "15 5 ");
    EXPECT_EQ(second.lastLive, listener.lastLive);
    EXPECT_EQ(second.lastBlind, listener.lastBlind);
    EXPECT_EQ(second.blindTime, listener.blindTime);

    // The source was away, and begins anew at 0. The mirror keeps the blind levels that it got itself.
    mirror->SetChannels(0, all.first(1), true);
    second.Take();
    const TestUniverse next(first_, 1);
    mirror->CopyLevelsFrom(*next, UniverseHandler::LiveReceived);
    mirror->CopyLevelsFrom(*next, UniverseHandler::LiveReceived);
    // The first copy turns the live levels to 0, which is a change; the second finds them equal.
    EXPECT_EQ(second.Take(), "3 2 ");
    EXPECT_EQ(second.lastLive, Levels{});
    EXPECT_EQ(second.lastBlind[0], 1);
}

TEST_F(CommunicationManagerTest, HandlersAreToldInOrderUntilTheUniverseGoes) {
    // Held by pointer, so that the test can end the universe while its handlers are still
    // attached.
    auto universe = std::make_unique<TestUniverse>(first_, 1);
    const Uuid identity = (*universe)->GetIdentity();
    std::string log;
    Listener a("a", &log);
    Listener b("b", &log);
    Listener c("c", &log);
    for (Listener* const listener : {&a, &b, &c})
        ASSERT_TRUE(manager_->AddUniverseHandler(identity, *listener));
    manager_->RemoveUniverseHandler(identity, b);
    // Drops what the three attachments wrote.
    log.clear();
    (*universe)->SetChannels(0, {}, false);
    universe = nullptr;
    EXPECT_EQ(log, "a2 c2 agone cgone ");
    // With the universe gone, its identity is unknown and can't be attached to. Removing a handler
    // from it is still permitted.
    EXPECT_FALSE(manager_->AddUniverseHandler(identity, a));
    manager_->RemoveUniverseHandler(identity, a);
}

TEST_F(CommunicationManagerTest, FindsTheUniversesThatProjectsName) {
    const TestUniverse late(second_, 1);
    const TestUniverse same(second_, 1);
    // Two universes share this key and number; the one made first is found.
    EXPECT_EQ(manager_->FindUniverseByPathKey(U"Test/1"), late->GetIdentity());
    // The number counts from 0, those of the universes from 1: 0 finds universe 1, and 256 finds
    // universe 257.
    EXPECT_EQ(manager_->FindUniverseByNumber(0), late->GetIdentity());
    // The very number comes before one that only has the same low byte, whose ever it is.
    const TestUniverse early(first_, 257);
    EXPECT_EQ(manager_->FindUniverseByNumber(0), late->GetIdentity());
    // The first provider's come first, whenever they do.
    const TestUniverse exact(first_, 1);
    EXPECT_EQ(manager_->FindUniverseByNumber(0), exact->GetIdentity());
    EXPECT_EQ(manager_->FindUniverseByNumber(256), early->GetIdentity());
    // Universe 513 isn't another one's universe 1.
    EXPECT_TRUE(manager_->FindUniverseByNumber(512).IsNil());
    EXPECT_TRUE(manager_->FindUniverseByNumber(1).IsNil());
    EXPECT_TRUE(manager_->FindUniverseByPathKey(nullptr).IsNil());
    EXPECT_EQ(manager_->FindUniverse(early->GetIdentity())->GetDisplayName(), String(U"Test Universe 257"));
    EXPECT_EQ(manager_->FindProvider(U"Second"), &second_);
    // Names of providers are compared with their case.
    EXPECT_FALSE(manager_->FindProvider(U"second"));
}

/// For the thread sanitizer. `--gtest_repeat` makes it longer.
TEST_F(CommunicationManagerTest, UniversesMayGoAtAnyTime) {
    struct Observer : CommunicationManagerHandler {
        void HandleUniversesChanged() override { ++changes; }
        std::atomic<int> changes = 0;
    } observer;
    manager_->AddHandler(observer);
    std::atomic<bool> done = false;
    int appeared = 0;
    // Only this thread changes the plain counter, and the main thread reads it after the join.
    std::thread source([&] {
        for (; !done; ++appeared) {
            const TestUniverse universe(first_, 1);
            universe->SetChannels(0, Levels{}, false);
        }
    });
    for (int i = 0; i < 2000; ++i) {
        Listener listener; // Its end right after the detachment is what matters.
        // The universe may be missing already, or go before the next line. Both are allowed, and
        // the result of the attachment tells which it was.
        const Uuid identity = manager_->FindUniverseByNumber(0);
        const bool attached = manager_->AddUniverseHandler(identity, listener);
        manager_->NotifyAllUniversesChanged();
        manager_->RemoveUniverseHandler(identity, listener);
        // The first notice has to be the full one, and must be there if and only if the attachment
        // succeeded.
        EXPECT_EQ(listener.log.starts_with("15 "), attached);
    }
    done = true;
    source.join();
    // One change for each coming and one for each going. NotifyAllUniversesChanged must not add to
    // them.
    EXPECT_EQ(observer.changes, 2 * appeared);
    manager_->RemoveHandler(observer);
}

/// For the thread sanitizer, too.
TEST_F(CommunicationManagerTest, StreamsMayGoAtAnyTime) {
    struct Consumer : MediaStreamConsumer {
        // Detaches from within the notice, so the manager has to allow this call while it is
        // telling its consumers.
        void HandleMediaStreamGone() override { manager->DetachMediaStreamConsumer(binding.identity, *this); }
        CommunicationManager* manager = nullptr;
        LiveBinding binding{{}, U"Server/1", {}};
    };
    std::atomic<bool> done = false;
    std::thread source([&] {
        TestServer server(*manager_);
        while (!done) {
            const TestStream stream(server, U"Server/1");
            stream.GetConduit().SetFrame(LaserImage::Create(1));
        }
    });
    for (int i = 0; i < 2000; ++i) {
        Consumer consumer;
        consumer.manager = &*manager_;
        const auto conduit = manager_->AttachMediaStreamConsumer(consumer.binding, consumer);
        manager_->DetachMediaStreamConsumer(consumer.binding.identity, consumer);
        // There is no conduit if no stream was there at that moment. Otherwise a frame must come,
        // but perhaps a little later, as the attachment can precede SetFrame.
        EXPECT_TRUE(!conduit ||
                    HappensSoon([&] { return !!conduit->GetFrame(); })); // It outlives its stream.
    }
    done = true;
    source.join();
}

} // namespace
} // namespace Communication::Base
