/*
 * Sends levels from test sources into universes and checks what comes out. A packet waits until
 * the project takes the received levels; then the universe mixes it with levels set by hand,
 * overrides and blind levels, and tells the objects patched to it. Other tests follow the binding
 * to a source: by number, by the key of the user's choice, and through undo, renumbering and
 * sources that vanish. Each test gets its own providers and project from the fixture.
 */
#include "Model/Base/Universes/DmxUniverse.h"

#include "Core/Clock.h"
#include "Core/Phrases.h"
#include "LiveSources.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/TestObject.h"

#include <gtest/gtest.h>

#include <atomic>
#include <optional>
#include <random>
#include <thread>

namespace Model::Base {
namespace {

using Communication::Base::UniverseHandler;
using Core::Types::String;
using Levels = DmxUniverse::Levels;
using Mask = DmxUniverse::Mask;
using Mode = DmxUniverse::BlindLevelsMode;

constexpr Levels Fill(uint8_t level) {
    Levels levels{};
    levels.fill(level);
    return levels;
}

/// Keeps the level of channel 1 of each output that it is told of.
class Follower : public TestObject {
public:
    Follower(Project* project, DmxUniverse& universe) : TestObject(project) {
        patch.universe.Set(&universe, false);
    }

    void ReferencedItemPropertyChanged(DocumentNode& node, uint32_t propertyId, ChangeFlags flags) override {
        TestObject::ReferencedItemPropertyChanged(node, propertyId, flags);
        // The level is copied during the call: a frame that brings several packets shows the
        // output of each in turn, and afterwards only the last one could be read.
        if (propertyId == DmxUniverse::OutputMixed || propertyId == DmxUniverse::OutputReceived)
            levels.push_back(static_cast<const DmxUniverse&>(node).GetOutput()[0]);
    }

    UniversePatchProperty patch{this, 0x7B0002};
    std::vector<int> levels;
};

class DmxUniverseTest : public testing::Test {
protected:
    DmxUniverseTest() {
        // Texts come back as their own keys, so tests can compare them without a language. The
        // source is global and is taken away again in the destructor.
        Core::SetPhraseSource([](const String&, const String& key) { return key; });
    }
    ~DmxUniverseTest() override { Core::SetPhraseSource(nullptr); }

    DmxUniverse& Add(uint32_t number) {
        auto universe = std::make_unique<DmxUniverse>(project.get());
        universe->patchBase.Store(number);
        return *project->universes.Append(std::move(universe));
    }
    static void Send(TestUniverse& source, uint8_t level, bool isBlind = false) {
        source->SetChannels(0, Fill(level), isBlind);
    }
    int Take(const DmxUniverse& universe) {
        project->TakeReceivedLevels();
        return universe.GetOutput()[0];
    }

    // Two providers of the same kind, so that one number can exist twice and their order decides.
    static constexpr LiveManager::Manager::CreateProvider Providers[] = {&TestProvider::Create,
                                                                         &TestProvider::Create};
    // Declared before the project and therefore destroyed after it, so the providers outlive the
    // universes bound to them.
    const LiveManager manager{Providers};
    Communication::Base::Provider& provider = *manager->GetProviders()[0];
    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(DmxUniverseTest, BlindLevelsCountWhileTheyCome) {
    DmxUniverse& universe = Add(1);
    TestUniverse source(provider, 7);
    universe.BindExternalUniverse(source->GetIdentity(), source->GetPathKey());
    const auto receive = [&](uint32_t blindAge, uint8_t flags) {
        // Straight into the handler, past the source, so that the blind levels can be given an
        // age. Live is 10 and blind 200, so the output tells which of them won.
        static_cast<UniverseHandler&>(universe).OnLevels(*source, Fill(10), Fill(200),
                                                         Core::GetMilliseconds() - blindAge, flags);
        return Take(universe);
    };
    const uint32_t start = Core::GetMilliseconds();
    const int output = receive(0, UniverseHandler::Everything);
    if (Core::GetMilliseconds() - start < 1500) { // A machine that stalls has missed them.
        EXPECT_EQ(output, 200);
    }
    // From 1500 ms on the blind levels are too old. The age is unsigned: 0xFFFFFFFF puts their
    // time 1 ms into the future, and that counts as expired, too.
    for (const uint32_t age : {1500u, 0x80000000u, 0xFFFFFFFFu}) // The clock wraps after 49 days.
        EXPECT_EQ(receive(age, UniverseHandler::LiveReceived), 10) << age;

    // The console is switched off while it previews.
    receive(1450, UniverseHandler::BlindReceived);
    // 1450 ms and 60 more pass the limit of 1500, so the output must fall back to 10 although no
    // further packet comes.
    std::this_thread::sleep_for(std::chrono::milliseconds(60));
    EXPECT_EQ(Take(universe), 10);

    universe.blindLevelsMode.Set(Mode::Only, false);
    EXPECT_EQ(universe.GetOutput()[0], 200);
    universe.blindLevelsMode.Set(Mode::Never, false);
    EXPECT_EQ(universe.GetOutput()[0], 10);
    EXPECT_EQ(receive(0, UniverseHandler::BlindReceived), 10);
}

TEST_F(DmxUniverseTest, LevelsSetHereYieldToNewOnesAndOverridesDont) {
    DmxUniverse& universe = Add(1);
    TestUniverse source(provider, 1);
    project->ReconnectUniverses();
    Send(source, 10);
    EXPECT_EQ(Take(universe), 10);

    // The mask has bits 0 and 2, so index 1 is free for the 78 and index 3 keeps the received 10.
    // Index 512 lies behind the last channel.
    universe.SetLevels(Fill(77), Mask(0b101));
    universe.SetChannelLevel(1, 78);
    universe.SetChannelLevel(512, 79);
    Send(source, 10); // No change.
    Take(universe);
    EXPECT_EQ(universe.GetOutput()[0], 77);
    EXPECT_EQ(universe.GetOutput()[1], 78);
    EXPECT_EQ(universe.GetOutput()[2], 77);
    EXPECT_EQ(universe.GetOutput()[3], 10);

    // Beside a console that stands still, its next live levels count, and only those.
    universe.blindLevelsMode.Set(Mode::Never, false);
    // After the reset the blind packet leaves 0. The live 10 then counts although the source had
    // sent the same before, but a second 10 is no change and can't displace the 77.
    universe.ResetLevels();
    Send(source, 10, true);
    EXPECT_EQ(Take(universe), 0);
    Send(source, 10);
    EXPECT_EQ(Take(universe), 10);
    universe.SetChannelLevel(0, 77);
    Send(source, 10);
    EXPECT_EQ(Take(universe), 77);

    // Overrides cover indexes 0 and 1 and hold against the new 20. Releasing bit 0 uncovers the 20
    // that was received meanwhile, with no further packet.
    universe.SetOverrides(Fill(50), Mask(0b11));
    Send(source, 20);
    Take(universe);
    EXPECT_EQ(universe.GetOutput()[0], 50);
    EXPECT_EQ(universe.GetOutput()[2], 20);
    universe.ReleaseOverrides(Mask(0b01));
    EXPECT_EQ(universe.GetOutput()[0], 20);
    EXPECT_EQ(universe.GetOutput()[1], 50);

    project->universes.RemoveAt(0); // While a snapshot plays, whose end it won't hear of.
    project->GetUndo().Undo();
    // The same object returns from undo, but without its overrides: index 1 shows the received 20
    // and not 50.
    EXPECT_EQ(universe.GetOutput()[1], 20);
}

TEST_F(DmxUniverseTest, FollowsTheUniverseOfItsNumber) {
    DmxUniverse& universe = Add(3);
    Communication::Base::Provider& second = *manager->GetProviders()[1];
    const TestUniverse later(second, 3);
    TestUniverse other(provider, 4);
    project->ReconnectUniverses();
    EXPECT_EQ(universe.GetExternalUniverse(), later->GetIdentity());

    std::optional<TestUniverse> source(std::in_place, provider, 3);
    project->ReconnectUniverses();
    EXPECT_EQ(universe.GetExternalUniverse(), (*source)->GetIdentity()) << "of the first provider";
    Send(*source, 10);
    EXPECT_EQ(Take(universe), 10);

    Send(*source, 20);
    universe.patchBase.Set(3 + 256, false);
    EXPECT_TRUE(universe.GetExternalUniverse().IsNil()) << "259 isn't 3";
    universe.patchBase.Set(3, false);
    // This packet is still waiting when the number changes. It must not reach the output under
    // number 4, whose source has sent nothing, but shows after undo has bound the first one again.
    Send(*source, 20);
    universe.patchBase.Set(4, true);
    EXPECT_EQ(universe.GetExternalUniverse(), other->GetIdentity());
    EXPECT_EQ(Take(universe), 0) << "and nothing of the old one";
    project->GetUndo().Undo();
    EXPECT_EQ(Take(universe), 20);

    source.reset();
    EXPECT_TRUE(universe.GetExternalUniverse().IsNil());
    EXPECT_EQ(Take(universe), 20) << "the last levels stay";

    project->universes.RemoveAt(0);
    EXPECT_TRUE(universe.GetExternalUniverse().IsNil());
    project->GetUndo().Undo();
    EXPECT_EQ(universe.GetExternalUniverse(), later->GetIdentity());
}

TEST_F(DmxUniverseTest, SearchesForTheUsersChoice) {
    DmxUniverse& universe = Add(1);
    const TestUniverse ofItsNumber(provider, 1);
    universe.blockAutoConnection.Set(true, false);
    // Only the key is known, not an identity, so each new source of that key will do. Number 1
    // exists, but with automatic connection blocked it is passed over.
    universe.externalUniverseKey = U"Test/5";
    for (const uint8_t level : {1, 2}) {
        EXPECT_EQ(universe.GetExternalUniverseText(), U"SearchingForExternalUniverse");
        std::optional<TestUniverse> source(std::in_place, provider, 5); // Another one each time.
        project->ReconnectUniverses();
        EXPECT_EQ(universe.GetExternalUniverseText(), U"Test Universe 5");
        Send(*source, level);
        source.reset();
        project->ReconnectUniverses();
        EXPECT_EQ(Take(universe), level) << "the last thing it said";
    }
    universe.BindExternalUniverse(Core::Types::Uuid::Create(), U"Test/6");
    EXPECT_EQ(universe.GetExternalUniverseText(), U"SearchingForExternalUniverse") << "it has just gone";
    const TestUniverse chosen(provider, 6);
    universe.UpdateBinding();
    EXPECT_EQ(universe.GetExternalUniverse(), chosen->GetIdentity());
    // An empty identity ends the search. With automatic connection blocked nothing is left to
    // show, until unblocking binds number 1.
    universe.BindExternalUniverse({}, nullptr);
    EXPECT_TRUE(universe.GetExternalUniverseText().IsNull());
    universe.blockAutoConnection.Set(false, false);
    EXPECT_EQ(universe.GetExternalUniverseText(), U"Test Universe 1");
}

TEST_F(DmxUniverseTest, PatchedObjectsSeeEachPacket) {
    DmxUniverse& universe = Add(1);
    Follower& follower =
        static_cast<Follower&>(*project->objects.Append(std::make_unique<Follower>(project.get(), universe)));
    TestUniverse source(provider, 1);
    project->ReconnectUniverses();
    project->TakeReceivedLevels();
    follower.levels.clear();

    for (const uint8_t level : {10, 255, 20, 20})
        Send(source, level);
    EXPECT_TRUE(follower.levels.empty()) << "only in the frame";
    project->TakeReceivedLevels();
    EXPECT_EQ(follower.levels, (std::vector{10, 255, 20}));
    project->TakeReceivedLevels();
    EXPECT_EQ(follower.levels.size(), 3);

    // A stalled program keeps the first ones, and the newest.
    follower.levels.clear();
    // Of 100 packets 32 are seen: indexes 0 to 30 hold levels 1 to 31, and the last place holds
    // 100, so the final output is up to date.
    for (uint8_t level = 1; level <= 100; ++level)
        Send(source, level);
    project->TakeReceivedLevels();
    ASSERT_EQ(follower.levels.size(), 32);
    EXPECT_EQ(follower.levels[30], 31);
    EXPECT_EQ(follower.levels[31], 100);
}

/// Sources send, come and go on four threads, while the main thread edits, closes and opens the project.
TEST_F(DmxUniverseTest, KeepsUpWithBusyLinks) {
    std::atomic<bool> isRunning = true;
    std::vector<std::thread> senders;
    for (uint32_t first = 1; first <= 64; first += 16) {
        senders.emplace_back([this, first, &isRunning] {
            std::optional<TestUniverse> sources[16];
            for (uint32_t round = 0; isRunning; ++round) {
                for (uint32_t i = 0; i < 16; ++i) {
                    if (!sources[i])
                        sources[i].emplace(provider, first + i);
                    else if ((round + i) % 40 == 0)
                        sources[i].reset();
                    else
                        Send(*sources[i], static_cast<uint8_t>(round), round % 5 == 0);
                }
                std::this_thread::yield();
            }
        });
    }
    std::mt19937 random(1);
    for (int frame = 0; frame < 600; ++frame) {
        if (frame % 200 == 0) {
            // The assignment destroys the old project while the senders go on, so its universes
            // must let go of sources that may be sending at that moment.
            project = Project::Create();
            for (uint32_t number = 1; number <= 64; ++number)
                project->objects.Append(std::make_unique<Follower>(project.get(), Add(number)));
        }
        project->ReconnectUniverses();
        project->TakeReceivedLevels();
        // Each branch leaves 64 universes behind, so an index below 60 is valid in every frame.
        const uint32_t index = random() % 60;
        DmxUniverse& universe = *project->universes.At(index);
        switch (frame % 4) {
        case 0:
            universe.patchBase.Set(random() % 64 + 1, true);
            break;
        case 1:
            static_cast<Follower&>(*project->objects.At(index)).patch.universe.Set(&universe, true);
            break;
        case 2:
            project->universes.RemoveAt(index);
            project->GetUndo().Undo();
            break;
        default:
            project->universes.RemoveAtWithoutUndo(index);
            Add(index + 1);
        }
    }
    isRunning = false;
    for (std::thread& sender : senders)
        sender.join();
}

} // namespace
} // namespace Model::Base
