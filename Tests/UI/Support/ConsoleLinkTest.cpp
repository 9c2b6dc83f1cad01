/*
 * Checks which console a link chooses, how selections travel between it and the project, and what
 * else the two tell each other. Desks play the consoles: what they send waits until the test calls
 * HandleMessages on the link, and Take returns as text what they have been sent since it was last
 * called. Selections by the user go through a write transaction and reach the desk without
 * HandleMessages. ConsoleInbox, which drops waiting messages that later ones replace, has a test
 * of its own at the end.
 */
#include "UI/Support/Console/ConsoleLink.h"

#include "ConsoleLinkFixture.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Selection/Commands.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"
#include "Platform/Clock.h"

#include <gtest/gtest.h>

#include <thread>

namespace UI::Support {
namespace {

using Communication::Base::FixtureData;
using Communication::Base::FixtureStatus;
using Communication::Base::UserSession;
using Communication::Base::UserSessionHandler;
using Model::Base::DocumentWriteTransactionLock;
using Channels = UserSession::Channels;
using Identifiers = UserSession::Identifiers;

// The test is itself the link's handler, so that it can count changes and notice the complaint
// about universes.
class ConsoleLinkTest : public ConsoleLinkFixture, private ConsoleLinkHandler {
protected:
    std::unique_ptr<ConsoleLink> Link(bool isAutomatic = true) {
        auto link =
            std::make_unique<ConsoleLink>(*manager_, *project_, coordinator_, isAutomatic, false, nullptr);
        // The handler has to be there before the first messages are handled, or it would miss what
        // they bring, such as the complaint about missing universes.
        link->AddHandler(*this);
        link->HandleMessages();
        return link;
    }
    /// As a click does.
    void Select(const Channels& channels) {
        // Both loops share one transaction, so the desk hears of the outcome and not of the steps
        // between. The order of the channels counts: Select({4, 3}) is reported as "selected 4 3".
        const DocumentWriteTransactionLock transaction(project_.get());
        for (const auto& [channel, lamp] : lamps_)
            lamp->SetSelected(transaction, false, true);
        for (const uint16_t channel : channels)
            lamps_.at(channel)->SetSelected(transaction, true, true);
    }
    // The result is in ascending order, since lamps_ is sorted by channel; it doesn't tell in
    // which order the lamps were selected.
    std::string GetSelection() const {
        Channels channels;
        for (const auto& [channel, lamp] : lamps_) {
            if (lamp->IsSelected())
                channels.push_back(static_cast<uint16_t>(channel));
        }
        return Join(channels);
    }
    void HandleConsoleLinkChanged() override { ++changes_; }
    void HandleUnavailableUniverses(ConsoleLink&) override { areUniversesMissing_ = true; }

    int changes_ = 0;
    bool areUniversesMissing_ = false;
};

TEST_F(ConsoleLinkTest, TheFirstConsoleIsLinkedAndThenTheNext) {
    auto link = Link();
    EXPECT_EQ(link->GetState(), ConsoleFeedback::State::NoConsole);
    auto first = std::make_unique<Desk>(*manager_, universe_->GetIdentity(), UserSession::Type::InShow);
    Desk second(*manager_, universe_->GetIdentity());
    link->HandleMessages();
    // A desk that is in a show is also asked for its list; the second one, of the default type,
    // gets "show" alone.
    EXPECT_EQ(first->Take(), "show ; list?; ");
    EXPECT_EQ(link->GetState(), ConsoleFeedback::State::TakesLevels);
    EXPECT_EQ(second.Take(), "");
    first->Select({1}); // Nobody hears it any more.
    // The desk goes while its selection still waits. The link has to drop that message and turn to
    // the second desk, so no lamp gets selected.
    first = nullptr;
    link->HandleMessages();
    EXPECT_EQ(second.Take(), "show ; ");
    EXPECT_EQ(GetSelection(), "");
    // One change for the first desk and one for the second.
    EXPECT_EQ(changes_, 2);
    link = nullptr;
    EXPECT_EQ(second.Take(), "no show; ");
    // A link that isn't automatic leaves the waiting desk alone.
    link = Link(false);
    EXPECT_EQ(second.Take(), "");
    EXPECT_EQ(link->GetState(), ConsoleFeedback::State::NoConsole);
}

/// As a second desk, or a laser controller, that has connected before the one with the levels.
TEST_F(ConsoleLinkTest, WhoDrivesNothingMakesWay) {
    Desk idle(*manager_);
    const auto link = Link();
    Desk driver(*manager_, universe_->GetIdentity());
    driver.Select({1}); // Nobody hears it yet.
    link->HandleMessages();
    // The idle desk was linked while there was no other, and is let go as soon as one drives a
    // universe of the project.
    EXPECT_EQ(idle.Take(), "show ; no show; ");
    EXPECT_EQ(driver.Take(), "show ; ");
    driver.Select({2});
    link->HandleMessages();
    EXPECT_EQ(GetSelection(), "2");

    // The universe changes hands.
    const TestUniverse other(*manager_->GetProviders().front(), 2);
    Desk next(*manager_, other->GetIdentity());
    link->HandleMessages();
    EXPECT_EQ(next.Take(), "");
    // What decides is which universe the project follows: the newcomer gets nothing until the
    // project is bound to the universe that it drives.
    project_->universes.At(0)->BindExternalUniverse(other->GetIdentity(), other->GetPathKey());
    link->HandleMessages();
    EXPECT_EQ(driver.Take(), "no show; ");
    EXPECT_EQ(next.Take(), "show ; ");
    // Without any universe no desk is better than another, so the link stays where it is instead
    // of changing back and forth.
    project_->universes.At(0)->BindExternalUniverse({}, {});
    link->HandleMessages();
    link->HandleMessages();
    EXPECT_EQ(next.Take(), "") << "nobody is better";
}

/// An Eos desk says it before its levels come.
TEST_F(ConsoleLinkTest, TheSelectionWaitsForTheConsolesUniverses) {
    const auto link = Link();
    project_->universes.At(0)->BindExternalUniverse({}, {});
    // Otherwise the project could connect to the universe by itself, and the selection wouldn't
    // have to wait.
    project_->universes.At(0)->blockAutoConnection.Set(true, false);
    Desk desk(*manager_, universe_->GetIdentity());
    const auto follow = [&](const Core::Types::Uuid& universe) {
        project_->universes.At(0)->BindExternalUniverse(universe, U"Test/1");
        link->HandleMessages();
    };
    desk.Select({2, 3});
    link->HandleMessages();
    EXPECT_EQ(GetSelection(), "");
    // The selection that was held back is applied once the project follows the desk's universe.
    follow(universe_->GetIdentity());
    EXPECT_EQ(GetSelection(), "2 3");
    desk.Take();
    Select({4});
    follow({});
    // The desk's old selection has been used up and must not come back when the universe returns:
    // lamp 4, which the user has chosen since, stays selected, and the desk has heard of it once.
    follow(universe_->GetIdentity());
    EXPECT_EQ(GetSelection(), "4");
    EXPECT_EQ(desk.Take(), "selected 4 new 4 old 2 3 identifiers ; ");
}

/// Many ask for the patch, and tell their selection, right after their name and their first levels.
TEST_F(ConsoleLinkTest, ConsolesAreHeardFromTheirFirstMessageOn) {
    const auto link = Link();
    project_->universes.At(0)->BindExternalUniverse({}, {}); // The window hasn't seen its partner yet.
    Desk desk(*manager_, universe_->GetIdentity());
    // Both messages are sent before the link has chosen this desk. They have to be kept until it
    // has, and answered after "show".
    desk.Dispatch(&UserSessionHandler::HandleFixtureListRequest, Channels{3}, uint16_t{7});
    desk.Select({2});
    link->HandleMessages();
    link->HandleMessages(); // A busy machine takes them one by one.
    EXPECT_EQ(desk.Take(), "show ; list 7; ");
    EXPECT_EQ(GetSelection(), "2");
}

TEST_F(ConsoleLinkTest, SelectionsGoBothWaysAndNotInCircles) {
    Desk desk(*manager_, universe_->GetIdentity());
    const auto link = Link();
    EXPECT_FALSE(areUniversesMissing_);
    desk.Take();
    // Channel 11 comes twice and no lamp has the channel 700; neither may do harm. Nothing is
    // selected until the link handles its messages.
    desk.Select({2, 11, 11, 700});
    EXPECT_EQ(GetSelection(), "");
    link->HandleMessages();
    EXPECT_EQ(GetSelection(), "2 11");
    EXPECT_TRUE(project_->isSelectedByConsole);
    // With false the channels are added to the selection: 2 and 11, plus 3, minus 11, leaves 2 and
    // 3.
    desk.Select({3}, false);
    desk.Dispatch(&UserSessionHandler::HandleFixtureDeselection, Channels{11});
    {
        // As long as someone reads the document the link can't change it, so the messages have to
        // wait and must not get lost.
        const Model::Base::DocumentReadLock dialog(project_.get());
        link->HandleMessages();
        EXPECT_EQ(GetSelection(), "2 11");
    }
    link->HandleMessages();
    link->HandleMessages();
    EXPECT_EQ(GetSelection(), "2 3");
    // What came from the desk isn't reported back to it.
    EXPECT_EQ(desk.Take(), "");

    Select({4, 3});
    // Before, 2 and 3 were selected, so 4 is new and 2 is old. Lamp 3 is also named by its
    // identifier, 32.
    EXPECT_EQ(desk.Take(), "selected 4 3 new 4 old 2 identifiers 32; ");
    Select({4, 3});
    // The same selection again is no news.
    EXPECT_EQ(desk.Take(), "");
    EXPECT_FALSE(project_->isSelectedByConsole);
    Select({});
    EXPECT_EQ(desk.Take(), "selected  new  old 4 3 identifiers ; ");

    Select({1});
    desk.Take();
    // No lamp has the identifier 7, so it is passed over; 32 is lamp 3, which replaces lamp 1.
    desk.SelectIdentifiers({7, 32});
    link->HandleMessages();
    EXPECT_EQ(GetSelection(), "3");
    // An empty list deselects everything.
    desk.Dispatch(&UserSessionHandler::HandleFixtureDeselection, Channels());
    link->HandleMessages();
    EXPECT_EQ(GetSelection(), "");
}

TEST_F(ConsoleLinkTest, AGroupStaysSelectedAsLongAsAnyOfItsLamps) {
    Desk desk(*manager_, universe_->GetIdentity());
    const auto link = Link();
    Select({1, 2});
    const Model::Base::Group& group = *Model::Base::Selection::Group(*project_);
    // The group holds the lamps 1 and 2. With lamp 1 it stays selected, although lamp 2 isn't any
    // more; with lamp 3 none of its lamps is left.
    for (const uint16_t channel : {uint16_t{1}, uint16_t{3}}) {
        desk.Select({channel});
        link->HandleMessages();
        EXPECT_EQ(group.IsSelected(), channel == 1);
        EXPECT_TRUE(project_->isSelectedByConsole);
    }
}

/// It knows them by their identifiers only.
TEST_F(ConsoleLinkTest, LampsOfOtherUniversesAreLeftAlone) {
    Desk desk(*manager_);
    const auto link = Link();
    EXPECT_TRUE(areUniversesMissing_);
    desk.Take();
    Select({3, 4});
    // The channel lists are empty, as this desk drives none of the project's universes. Lamp 3 is
    // still named by its identifier, while lamp 4 has none and can't be named at all.
    EXPECT_EQ(desk.Take(), "selected  new  old  identifiers 32; ");
    desk.Select({1});
    link->HandleMessages();
    EXPECT_EQ(GetSelection(), "3 4");
}

TEST_F(ConsoleLinkTest, ConsolesReadThePatchAndMarkLamps) {
    Desk desk(*manager_, universe_->GetIdentity());
    const auto link = Link();
    desk.Take();
    desk.Dispatch(&UserSessionHandler::HandleFixtureListRequest, Channels{3, 12}, uint16_t{7});
    link->HandleMessages();
    EXPECT_EQ(desk.Take(), "list 7; ");
    ASSERT_EQ(desk.fixtures.size(), 2U);
    // The list was asked for as 3, 12, but lamp 12 comes first in the project.
    const FixtureData& lamp = desk.fixtures[1]; // In the project's order.
    EXPECT_EQ(lamp.consoleIdentifier, 32U);
    EXPECT_EQ(lamp.universe, universe_->GetIdentity());
    EXPECT_EQ(lamp.universeIndex, 3);
    EXPECT_EQ(lamp.patchChannel, lamps_.at(3)->controllers.At(0)->patch.channel.Get());
    EXPECT_EQ(lamp.channelCount, lamps_.at(3)->controllers.At(0)->GetChannelCount());
    EXPECT_EQ(lamp.fixtureIdentifier, lamps_.at(3)->GetIdentity());
    EXPECT_EQ(lamp.channel, 3);
    EXPECT_EQ(lamp.position.x, lamps_.at(3)->GetTransformation().GetTranslation().x);
    EXPECT_EQ(desk.fixtures[0].consoleIdentifier, FixtureData::NoConsoleIdentifier);
    // An empty list of channels asks for the whole patch.
    desk.Dispatch(&UserSessionHandler::HandleFixtureListRequest, Channels(), uint16_t{8});
    link->HandleMessages();
    EXPECT_GE(desk.fixtures.size(), lamps_.size());

    // No lamp has been given UINT32_MAX as its identifier, so the last entry must not mark those
    // without one, such as lamp 4.
    desk.Dispatch(&UserSessionHandler::HandleFixtureStatus,
                  std::vector<FixtureStatus>{{32, true, false}, {32, false, true}, {UINT32_MAX, true, true}});
    link->HandleMessages();
    EXPECT_EQ(lamps_.at(3)->consoleStatus1.Get(), 1);
    EXPECT_EQ(lamps_.at(3)->consoleStatus2.Get(), 0);
    EXPECT_EQ(lamps_.at(4)->consoleStatus1.Get(), 0);
}

TEST_F(ConsoleLinkTest, TheConsoleGetsTheLevelsOfItsUniverses) {
    auto desk = std::make_unique<Desk>(*manager_, universe_->GetIdentity());
    const auto link = Link();
    desk->Take();
    Model::Base::DmxUniverse& driven = *project_->universes.At(0);
    Model::Base::DmxUniverse other(project_.get());
    Model::Base::DmxUniverseFeedbackBuffer buffer;
    const auto fill = [&] {
        // A level of 0 counts as a change like any other and has to be sent. Channels count from 0
        // here, so 511 is the last one.
        buffer.SetLevel(driven, 511, 0);
        buffer.SetLevel(driven, 0, 7);
        buffer.SetLevel(other, 1, 8);
    };
    fill();
    buffer.AddPosition({4, 100, 200});
    link->SendDmxFeedback(buffer);
    // Points come before levels, and levels in the order of their channels, not in that of setting
    // them.
    EXPECT_EQ(desk->Take(), "point 4 100 200; level 0 7; level 511 0; ");
    // The link takes out the universes that the console drives. What stays in the buffer is left
    // to the caller.
    ASSERT_EQ(buffer.GetUniverses().size(), 1U);
    EXPECT_EQ(buffer.GetUniverses().front()->universe, &other);
    desk = nullptr; // The link doesn't know it yet.
    fill();
    link->SendDmxFeedback(buffer);
    // With the desk gone nobody would get the levels, so both universes have to stay in the
    // buffer, even before the link has handled the news.
    EXPECT_EQ(buffer.GetUniverses().size(), 2U);
}

/// For the thread sanitizer; `--gtest_repeat` makes it longer.
TEST_F(ConsoleLinkTest, ConsolesComeAndGoWhileTheUserWorks) {
    std::atomic<bool> isDone = false;
    std::vector<std::thread> desks;
    for (uint16_t i = 1; i <= 3; ++i) {
        // The number is captured by value, because the loop goes on while the thread runs.
        desks.emplace_back([&, i] {
            while (!isDone) {
                Desk desk(*manager_, universe_->GetIdentity());
                for (int selection = 0; selection < 50; ++selection) {
                    desk.Select({i});
                    desk.Dispatch(&UserSessionHandler::HandleSessionUniversesChanged);
                }
            }
        });
    }
    const uint64_t end = Platform::Milliseconds() + 200;
    while (Platform::Milliseconds() < end) {
        // A new link in each round, so that links, too, come and go while the desks are sending.
        const auto link = Link();
        for (int frame = 0; frame < 5; ++frame) {
            Select({4});
            link->HandleMessages();
        }
    }
    isDone = true;
    // The threads use the manager and the universe of the fixture, so they have to end before it
    // does.
    for (std::thread& desk : desks)
        desk.join();
}

TEST(ConsoleInboxTest, KeepsWhatMakesADifference) {
    using Kind = ConsoleMessage::Kind;
    ConsoleInbox inbox;
    const auto add = [&](std::initializer_list<Kind> kinds) {
        for (const Kind kind : kinds)
            inbox.Add({.session = {}, .kind = kind});
    };
    const auto take = [&] {
        std::vector<Kind> kinds;
        while (const std::optional<ConsoleMessage> message = inbox.Take())
            kinds.push_back(message->kind);
        return kinds;
    };
    // Without a message that replaces the selection, all are kept in their order.
    add({Kind::Select, Kind::Status, Kind::Deselect, Kind::ShowLeft});
    EXPECT_EQ(take(), (std::vector{Kind::Select, Kind::Status, Kind::Deselect, Kind::ShowLeft}));
    add({Kind::SelectIdentifiers, Kind::Select, Kind::Status, Kind::SelectOnly, Kind::Select});
    // SelectOnly makes the earlier Select pointless, but not the SelectIdentifiers, which may name
    // other lamps, nor the Status. The Select after it adds to it and stays.
    EXPECT_EQ(take(), (std::vector{Kind::SelectIdentifiers, Kind::Status, Kind::SelectOnly, Kind::Select}));
    add({Kind::SelectIdentifiers, Kind::Select, Kind::Status, Kind::SelectIdentifiers});
    // SelectIdentifiers replaces both kinds of earlier selection.
    EXPECT_EQ(take(), (std::vector{Kind::Status, Kind::SelectIdentifiers}));

    // Elements of 4 bytes each, so one such list takes half of MostBytes, and the ten below
    // together five times as much as the inbox holds.
    const std::vector<uint32_t> half(ConsoleInbox::MostBytes / 8);
    for (int i = 0; i < 10; ++i)
        inbox.Add({.session = {}, .kind = Kind::Status, .identifiers = half});
    EXPECT_EQ(take().size(), 1U);
    add({Kind::Status});
    // Once emptied, the inbox takes messages again.
    EXPECT_EQ(take().size(), 1U);
}

} // namespace
} // namespace UI::Support
