/*
 * Plays a lighting console against a project and checks that their fixture patches stay in step
 * both ways. A test sends messages through the desk, lets the link work them off with
 * HandleMessages, and then looks at the project or at the text in which the desk has noted what it
 * was told. Reading that text empties it, so an expectation covers just what came since the last
 * look. Lists are compared with the project first. Single changes, removals and exchanges then
 * find their lamp by its console identifier, or by its channel for plain consoles.
 */
#include "UI/Support/Console/PatchSynchronization.h"

#include "ConsoleLinkFixture.h"
#include "LogLines.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "PackedLibrary.h"
#include "UI/Support/Console/ConsoleLink.h"

#include <algorithm>
#include <limits>

namespace UI::Support {
namespace {

using Communication::Base::FixtureData;
using Communication::Base::FixtureIdentificationData;
using Communication::Base::FixtureModificationData;
using Communication::Base::UserSessionHandler;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::Fixture;
using Model::Base::LightingFixture;
using Fixtures = std::vector<FixtureData>;
using Change = FixtureModificationData;
using Identifiers = UserSession::Identifiers;
using ListKind = UserSessionHandler::FixtureListKind;

/// A console that has just entered its show. Lamp 3 has the identifier 32.
class PatchSynchronizationTest : public ConsoleLinkFixture, private ConsoleLinkHandler {
protected:
    // The handler is added before the first messages are worked off, so that it misses no
    // notification. What the link says on connecting is thrown away at the end, and the tests
    // begin with an empty text.
    PatchSynchronizationTest() {
        link_.AddHandler(*this);
        link_.HandleMessages();
        desk_.Take();
    }

    void SendList(const Fixtures& fixtures, ListKind kind) {
        desk_.Dispatch(&UserSessionHandler::HandleFixtureList, fixtures, kind);
        link_.HandleMessages();
    }
    void Modify(const std::vector<Change>& changes) {
        desk_.Dispatch(&UserSessionHandler::HandleFixtureModify, changes);
        link_.HandleMessages();
    }
    /// Of lamp 3.
    static Change MakeChange(uint8_t changes) {
        Change change{changes, {}};
        // The link finds the lamp by this identifier. The channel of the change stays at its
        // default and plays no part here.
        change.fixture.consoleIdentifier = 32;
        return change;
    }
    void EnterShow() {
        desk_.Dispatch(&UserSessionHandler::HandleShowEntered, Core::Types::String(U"Tour"));
        link_.HandleMessages();
    }
    /// What the console reads of the project.
    Fixtures ReadList() {
        desk_.Dispatch(&UserSessionHandler::HandleFixtureListRequest, UserSession::Channels(), uint16_t{1});
        link_.HandleMessages();
        // The check also empties the desk's text, so reading the list leaves nothing behind for
        // later expectations.
        EXPECT_EQ(desk_.Take(), "list 1; ");
        return desk_.fixtures;
    }
    FixtureData ReadLamp(uint16_t channel) {
        const Fixtures list = ReadList();
        const auto lamp = std::ranges::find(list, channel, &FixtureData::channel);
        // A channel that isn't found gives default data, so the caller's comparisons fail instead
        // of the end being read.
        return lamp == list.end() ? FixtureData() : *lamp;
    }
    std::string GetIdentifiers() const {
        std::vector<int32_t> identifiers;
        // The order is that of the keys, here the channels 1 to 4, 11 to 14 and 21. A lamp without
        // an identifier shows as -1.
        for (const auto& [channel, lamp] : lamps_)
            identifiers.push_back(lamp->consoleIdentifier.Get());
        return Join(identifiers);
    }
    /// After a frame.
    std::string Hear() {
        link_.HandleMessages();
        return desk_.Take();
    }
    // Pending fixtures are those that the console tells of and the project has no lamp for.
    size_t CountPending() const { return link_.GetPatchSynchronization()->GetPendingFixtures().Get().size(); }

    void HandleConsoleLinkChanged() override {}
    void HandleMismatchingFixtures(ConsoleLink&) override { ++mismatches_; }
    void HandlePendingFixturesChanged(ConsoleLink&) override { ++pendingChanges_; }

    PackedLibrary library_;
    int mismatches_ = 0;
    int pendingChanges_ = 0;
    Desk desk_{*manager_, universe_->GetIdentity(), UserSession::Type::InShow};
    // Takes the address of the library's table, so it has to be declared after library_. Being
    // last, it is also destroyed first.
    ConsoleLink link_{*manager_, *project_, coordinator_, true, true, &library_.table};
};

// A list is taken over as a whole or not at all: one lamp that contradicts the project keeps the
// others from getting their identifiers too.
TEST_F(PatchSynchronizationTest, ListsThatAgreeGiveIdentifiers) {
    Fixtures list = ReadList();
    for (FixtureData& fixture : list) {
        if (fixture.channel != 0)
            fixture.consoleIdentifier = fixture.channel == 3 ? 32 : fixture.channel + 100U;
    }
    // The iterator stays valid because the list never changes its size. What is written through it
    // goes out with the next SendList.
    const auto lamp = std::ranges::find(list, 3, &FixtureData::channel);
    // A new identifier makes lamp 3 disagree with the project. The right one is kept to be put
    // back below.
    const Core::Types::Uuid library = std::exchange(lamp->libraryIdentifier, Core::Types::Uuid::Create());
    {
        const LogLines log;
        SendList(list, ListKind::Answer);
        // The 0x20 is the console identifier 32 in hexadecimal. The project's library identifier
        // comes first, then the one from the list.
        const std::string warning =
            "3 UI::Support::ConsoleLink::FindMismatchingFixturesVisitor::VisitCore: Fixture 0x20 has "
            "mismatching Morvidex identifiers - Trelvan: " +
            library.ToString().ToStdString() +
            ", External: " + lamp->libraryIdentifier.ToString().ToStdString() + ".";
        EXPECT_TRUE(std::ranges::count(log.lines, warning)) << testing::PrintToString(log.lines);
    }
    EXPECT_EQ(mismatches_, 1);
    EXPECT_EQ(link_.GetPatchSynchronization()->GetMismatchingFixtures(),
              std::vector{lamps_.at(3)->GetIdentity()});
    lamp->libraryIdentifier = library;
    SendList(list, ListKind::Answer);
    // The corrected list alone doesn't help after a mismatch. Identifiers are given only once the
    // show has been entered again.
    EXPECT_EQ(GetIdentifiers(), "-1 -1 32 -1 -1 -1 -1 -1 -1");
    EXPECT_EQ(CountPending(), 0U);

    EnterShow();
    SendList(list, ListKind::Answer);
    // Lamp 3 keeps 32, the others get their channel plus 100, as in 21 + 100 = 121.
    EXPECT_EQ(GetIdentifiers(), "101 102 32 104 111 112 113 114 121");
    EXPECT_EQ(mismatches_, 1);
    // Entering the show makes the link ask for the list once. The identifiers it took from the
    // answer aren't sent back as changes.
    EXPECT_EQ(desk_.Take(), "list?; "); // And nothing of what it has said itself.

    // Lists are still compared after the identifiers have been given, so a patch channel that is
    // off by one is reported.
    ++lamp->patchChannel;
    SendList(list, ListKind::Answer);
    EXPECT_EQ(mismatches_, 2);
}

TEST_F(PatchSynchronizationTest, ChangesAreToldOnceAndNotEchoed) {
    Fixture& lamp = *lamps_.at(3);
    lamp.note.Set(U"Spare", true);
    EXPECT_EQ(Hear(), "modified 3: 16; ");
    EXPECT_EQ(desk_.fixtures[0].note, U"Spare");
    // The first Hear has used up the change, so a second round has nothing to tell.
    EXPECT_EQ(Hear(), "");
    Change change = MakeChange(Change::Note);
    change.fixture.note = U"Broken";
    Modify({change});
    EXPECT_EQ(lamp.note.Get(), U"Broken");
    EXPECT_EQ(Hear(), "");

    // What the user does just before isn't taken for the console's work, even while he drags.
    coordinator_.isManipulating = true;
    lamp.SetTransformation(Matrix4f::CreateTranslation(1, 2, 3), true);
    EXPECT_EQ(Hear(), "");
    // The console's message pushes the held move out first, although the user is still dragging.
    // Otherwise the move would be mixed up with the console's own change.
    Modify({MakeChange(Change::Unit)});
    EXPECT_EQ(desk_.Take(), "modified 3: 32; ");
    // Held back like the first move, until the dragging ends.
    lamp.SetTransformation(Matrix4f::CreateTranslation(1, 2, 4), true);
    EXPECT_EQ(Hear(), "");
    coordinator_.isManipulating = false;
    EXPECT_EQ(Hear(), "modified 3: 32; ");

    lamp.controllers.At(0)->patch.universe.Set(nullptr, true);
    // Two changes before one round go out as a single message. Its number 5 joins the flags 4 and
    // 1, and the lamp is already named by its new channel.
    lamp.channel.Set(30, true);
    EXPECT_EQ(Hear(), "modified 30: 5; ");
    EXPECT_TRUE(desk_.fixtures[0].universe.IsNil());
    lamp.controllers.At(0)->activeMode.Set(Model::Base::FixtureController::NoMode, true);
    // The new mode makes this an exchange of the lamp, and the circuit changed in the same round
    // gets no message of its own.
    lamp.circuit.Set(U"A", true);
    EXPECT_EQ(Hear(), "exchanged 30; ");
    auto copy = lamp.Clone(*project_);
    auto& twin = static_cast<Fixture&>(*copy);
    // Done before the clone joins the project, so it is announced as 31 at once and never appears
    // under the channel of its original.
    twin.channel.Store(31);
    project_->objects.Append(std::move(copy));
    EXPECT_EQ(Hear(), "new 31; ");
    project_->objects.RemoveAt(project_->objects.IndexOf(&lamp));
    EXPECT_EQ(Hear(), "removed 30 identifiers 32; ");
}

/// For a quarter turn about y, the x angle is left out.
TEST_F(PatchSynchronizationTest, BeamAxesComeBackAsTheyWereSent) {
    constexpr float Degree = Core::Types::Composite::Degree;
    auto& lamp = static_cast<LightingFixture&>(*lamps_.at(3));
    ASSERT_EQ(lamp.GetType(), LightingFixture::FixtureTypes::MovingHead);
    lamp.definition.panTrim = 30;
    const struct {
        // The last two cases lie at or near a quarter turn about y, 89.8 being 0.2 degrees away,
        // and are given the wider tolerance.
        Vector3f angles; ///< In degrees.
        float tolerance = 0.01f;
    } cases[] = {
        {{0, 0, 0}},      {{0, 35, 0}},    {{180, 0, 0}},          {{180, -120, 0}},     {{0, 0, 180}},
        {{20, 40, -130}}, {{-75, 5, 160}}, {{10, 89.8f, 0}, 0.6f}, {{0, -90, 70}, 0.6f},
    };
    for (const auto& [angles, tolerance] : cases) {
        const Vector3f sent = angles * Degree;
        Change change = MakeChange(Change::Transformation);
        change.fixture.position = {1, 2, 3};
        change.fixture.beamAxisRotation = sent;
        Modify({change});
        const FixtureData read = ReadLamp(3);
        EXPECT_EQ(read.position.z, 3);
        // Angles can't be compared directly, as different ones give the same rotation: (180, -120,
        // 0) is also (0, -60, 180). The axes of both matrices are compared instead.
        const Matrix4f expected = Matrix4f::CreateFromEulerAngles(sent);
        const Matrix4f actual = Matrix4f::CreateFromEulerAngles(read.beamAxisRotation.value());
        // For small angles the distance between two unit vectors is the angle in radians, so 0.01
        // degrees allow about 0.00017.
        for (int axis = 0; axis < 3; ++axis)
            EXPECT_LT((expected.GetAxis(axis) - actual.GetAxis(axis)).GetLength(), tolerance * Degree)
                << angles.x << " " << angles.y << " " << angles.z;
    }

    // The rotation of the lamp itself counts more. What isn't a number counts nothing.
    Change change = MakeChange(Change::Transformation);
    change.fixture.rotation = {0, 1, 0};
    change.fixture.beamAxisRotation = {0, 2, 0};
    Modify({change});
    EXPECT_NEAR(ReadLamp(3).rotation->y, 1, 1e-4f);
    // One bad number discards the whole change: the rotation sent along is valid, yet the lamp
    // keeps its 1 radian.
    change.fixture.position.x = std::numeric_limits<float>::quiet_NaN();
    change.fixture.rotation = {0, 0, 0};
    Modify({change});
    EXPECT_NEAR(ReadLamp(3).rotation->y, 1, 1e-4f);
}

TEST_F(PatchSynchronizationTest, OnlyTheFixtureWithTheIdentifierIsRemoved) {
    const uint32_t count = project_->objects.GetCount();
    const auto remove = [&](const Identifiers& identifiers) {
        desk_.Dispatch(&UserSessionHandler::HandleFixtureRemove, identifiers);
        link_.HandleMessages();
        // Counts what has gone since the test began, not just by this call.
        return count - project_->objects.GetCount();
    };
    // No lamp has a 7, and asking for the value that means no identifier must not remove the lamps
    // that have none.
    EXPECT_EQ(remove({7, FixtureData::NoConsoleIdentifier}), 0U);
    // Copied beforehand, as the lamp can't be asked once it is removed.
    const Core::Types::Uuid lamp = lamps_.at(3)->GetIdentity();
    lamps_.at(3)->note.Set(U"Spare", true);
    EXPECT_EQ(Hear(), "modified 3: 16; ");
    EXPECT_EQ(remove({32}), 1U);
    EXPECT_FALSE(project_->objects.Find(lamp));
    while (project_->GetUndo().CanUndo()) // Nothing of it can be undone any more.
        project_->GetUndo().Undo();
    EXPECT_EQ(Hear(), "");
}

/// They know their fixtures by channels, and all that they tell is the patch.
TEST_F(PatchSynchronizationTest, PlainConsolesPatchByChannels) {
    const auto& patch = lamps_.at(4)->controllers.At(0)->patch;
    FixtureData fixture;
    fixture.channel = 4;
    fixture.universe = universe_->GetIdentity();
    fixture.patchChannel = 200;
    // The fixture carries no console identifier, so lamp 4 can only be found by its channel.
    SendList({fixture}, ListKind::ConsolePatch);
    EXPECT_EQ(patch.channel.Get(), 200);
    EXPECT_EQ(patch.universe.Get(), project_->universes.At(0));
    fixture.channel = 40;
    SendList({fixture}, ListKind::ConsolePatch);
    EXPECT_EQ(CountPending(), 1U);

    // The universe is left nil, which takes the fixture out of the patch. It works on lamp 4 and
    // on the pending channel 40 alike.
    Change unpatched{Change::Patch, {}};
    unpatched.fixture.channel = 4;
    Change other = unpatched;
    other.fixture.channel = 40;
    Modify({unpatched, other});
    EXPECT_FALSE(patch.universe.Get());
    const auto& pending = link_.GetPatchSynchronization()->GetPendingFixtures().Get();
    // Has to be read before the show is entered, since that empties the pending fixtures and
    // begin() would then point at nothing.
    EXPECT_TRUE(pending.begin()->second.data.universe.IsNil());
    // One notification for channel 40 becoming pending and one for its changed patch. Emptying the
    // list below gives the third.
    EXPECT_EQ(pendingChanges_, 2);
    EnterShow();
    EXPECT_EQ(CountPending(), 0U);
    EXPECT_EQ(pendingChanges_, 3);
}

TEST_F(PatchSynchronizationTest, ExchangedLampsComeFromTheLibrary) {
    const auto sample = LightingFixture::Create(project_.get(), LightingFixture::FixtureTypes::Conventional);
    sample->name.Store(U"Profile");
    sample->controllers.AppendWithoutUndo(std::make_unique<Model::Base::FixtureController>(*sample));
    Library::TableEntry& entry = library_.Add(Library::TableEntry::Kind::Object, *sample);
    // These two names are what the make and name of an exchanged fixture are matched with.
    entry.firstName = U"Maker";
    entry.secondName = U"Profile";
    library_.Save();

    // Lamp 4 is addressed by its identity in the project, because it has no console identifier
    // yet.
    desk_.Dispatch(&UserSessionHandler::HandleFixtureIdentify,
                   std::vector<FixtureIdentificationData>{{lamps_.at(4)->GetIdentity(), 33}});
    link_.HandleMessages();
    EXPECT_EQ(lamps_.at(4)->consoleIdentifier.Get(), 33);

    Fixtures exchanged(2);
    exchanged[0].consoleIdentifier = 32;
    exchanged[0].make = U"Maker";
    exchanged[0].name = U"Profile";
    exchanged[0].channel = 3;
    exchanged[0].note = U"New";
    exchanged[1].consoleIdentifier = 33; // Nobody knows what it looks like.
    exchanged[1].channel = 4;
    // Taken before the exchange. Afterwards the lamp is read by its channel and not through
    // lamps_, which may still mean the old object.
    const Vector3f place = lamps_.at(3)->GetTransformation().GetTranslation();
    SendList(exchanged, ListKind::ExchangedFixtures);
    const FixtureData lamp = ReadLamp(3);
    EXPECT_EQ(lamp.name, U"Profile");
    EXPECT_EQ(lamp.note, U"New");
    EXPECT_EQ(lamp.consoleIdentifier, 32U);
    EXPECT_EQ(lamp.position.x, place.x);
    // Without an entry in the library lamp 4 leaves the project and waits as the one pending
    // fixture.
    EXPECT_EQ(std::ranges::count(ReadList(), 33U, &FixtureData::consoleIdentifier), 0);
    EXPECT_EQ(CountPending(), 1U);
}

} // namespace
} // namespace UI::Support
