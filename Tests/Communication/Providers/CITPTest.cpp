/*
 * Runs the CITP provider against peers that connect over loopback and compares what goes over the
 * wire with what the manager shows. CITPTest finds the provider's port in its multicast
 * announcement, as a console would, and knows the greeting that a new connection gets.
 * CITPConsoleTest adds a project's handler on a console's session and notes its calls as lines of
 * text. Most results come from other threads, so they are waited for with HappensSoon() and its
 * relatives. Messages of one connection are handled in order, so an answer to the last one shows
 * that those before it are done.
 */
#include "CITPFixture.h"
#include "Communication/Base/FixtureData.h"
#include "Communication/Providers/CITP/QVEXMessages.h"
#include "Communication/Providers/Levels/ArtNetUniverse.h"
#include "Communication/Providers/Levels/CompuliteVCUniverse.h"
#include "Communication/Providers/Levels/SACNUniverse.h"

#include <sys/socket.h>

namespace Communication::Providers {
namespace {

using Core::Types::Ref;

constexpr uint32_t Group = 0xE00000B4;

// Has a valid header and a code that the provider doesn't know. It takes 28 bytes: 20 of header, 4
// of code and 4 for the text with its two-byte zero.
struct UnknownMessage {
    static constexpr MessageKind Kind{QVEX, 0x12345};
    void ListFields(auto& fields) { fields.WideText(String(U"?")); }
};

// Starts with a provider that has announced itself; listeningPort_ and greeting_ are read from
// that announcement, so the tests depend on no fixed port or name.
class CITPTest : public ProviderFixture<CITP> {
protected:
    explicit CITPTest(std::string_view settings = "1\nc Provider CITP\nx MulticastInterface=74A0B613\n#\n")
        : ProviderFixture(settings) {
        const int listener = Platform::OpenDatagramSocket({0, port_});
        EXPECT_EQ(Platform::JoinMulticastGroup(listener, Group, 1), Platform::JoinResult::Joined);
        std::string announcement(1000, 0);
        Platform::SocketAddress from;
        EXPECT_TRUE(HappensSoon([&] {
            // The received length becomes the length of the string. After an empty result it has
            // to grow to 1000 again, since the next try writes up to 1000 bytes into it.
            announcement.resize(Platform::ReceiveDatagram(listener, from, announcement.data(), 1000));
            return !announcement.empty() || (announcement.resize(1000), false);
        }));
        Platform::CloseSocket(listener);
        EXPECT_EQ(announcement.substr(16, 8), "PINFPLoc");
        // The port comes right behind the header and the code, low byte first. The bytes are made
        // unsigned before they are joined, else one above 127 could be extended with ones and
        // spoil the high byte.
        listeningPort_ = static_cast<uint16_t>(static_cast<uint8_t>(announcement[24]) |
                                               static_cast<uint8_t>(announcement[25]) << 8);
        // The type, "Visualizer", fills the bytes 26 to 35 and its zero is byte 36, so the name
        // starts at 37 and runs to the next zero.
        const std::string name = announcement.substr(37, announcement.find('\0', 37) - 37);
        EXPECT_EQ(announcement.substr(26),
                  "Visualizer" + FromHex("00") + name + FromHex("00") + "Running" + FromHex("00"));
        // A new connection gets these three messages unasked. A test that compares later answers
        // has to read them first.
        greeting_ = Bytes(PINF_PeerName{Core::Types::String::FromUtf8(name)}) +
                    Bytes(SDMX_Capabilities{{2, 3, 101, 102, 105}}) + Bytes(QVEX_GetLaserFeedList());
    }

    std::vector<std::string> GetSessions() const {
        std::vector<std::string> names;
        for (const Base::UserSession::Entry& session : manager_->GetUserSessions())
            names.push_back(session.name.ToStdString());
        return names;
    }
    // The list has to match as a whole, in its order; an empty list waits until the last named
    // session has gone.
    bool HasSessions(const std::vector<std::string>& names) {
        return HappensSoon([&] { return GetSessions() == names; });
    }

    uint16_t listeningPort_ = 0;
    std::string greeting_;
};

TEST_F(CITPTest, AConsoleBringsItsNameAndItsLevels) {
    EXPECT_FALSE(provider_.IsReceiving());
    Peer desk(listeningPort_);
    EXPECT_TRUE(desk.Receives(greeting_));
    // Levels count before the console has given its name. Their universe goes by a provisional one
    // until then, and the session isn't listed yet.
    desk.Send(Bytes(SDMX_ChannelBlock{false, 1, 0, {9}}));
    EXPECT_TRUE(Shows(U"CITP/CITP Session 1/1", {9}));
    EXPECT_TRUE(GetSessions().empty());
    // Channels count from 0, so 12 levels from 500 end at 511, the last channel, and are taken. 13
    // would end at 512, and that block leaves the live levels as they were.
    desk.Send(Bytes(PINF_PeerName{U"Big\nDesk"}) + Bytes(SDMX_ChannelBlock{false, 1, 1, {1, 2}}) +
              Bytes(SDMX_ChannelBlock{true, 1, 500, std::vector<uint8_t>(12, 5)}) +
              Bytes(SDMX_ChannelBlock{false, 1, 500, std::vector<uint8_t>(13, 5)})); // One too many.
    EXPECT_TRUE(HasSessions({"Big Desk (127.0.0.1)"}));
    // The blind levels are kept apart from the live ones: 500 zeros and then twelve fives.
    std::vector<int> blind(500);
    blind.resize(512, 5);
    EXPECT_TRUE(Shows(U"CITP/Big Desk/1", {9, 1, 2}, blind));

    // The reference keeps the universe alive beyond the end of the session, for the last line of
    // this test.
    const Ref<Base::Universe> universe =
        manager_->FindUniverse(manager_->FindUniverseByPathKey(U"CITP/Big Desk/1"));
    // Without a name of its own the universe is described by its channels: index 1 is the second
    // one and starts at 1 * 512 + 1 = 513.
    EXPECT_EQ(universe->GetDisplayName(), U"Big Desk, Universe 2 (513 - 1024)");
    EXPECT_EQ(universe->GetShortKey(), U"Big Desk01");
    desk.Send(Bytes(SDMX_UniverseName{1, U"Floor"}) + Bytes(PINF_PeerName{U"Desk"}));
    EXPECT_TRUE(HasSessions({"Desk (127.0.0.1)"}));
    EXPECT_EQ(universe->GetDisplayName(), U"Desk, Floor");
    desk.Close();
    EXPECT_TRUE(HasSessions({}));
    EXPECT_TRUE(HappensSoon([&] { return !provider_.IsReceiving(); }));
    EXPECT_TRUE(HappensSoon([&] { return manager_->GetUniverses().empty(); }));
    EXPECT_EQ(universe->GetDisplayName(), U"Desk, Floor");
}

/// Else the project would follow it into the dark.
TEST_F(CITPTest, AUniverseWithoutLevelsIsNone) {
    Peer desk(listeningPort_);
    // A name, an external source and blind levels are not enough to make a universe. The console's
    // name goes last, so when the session is listed the other three have been handled.
    desk.Send(Bytes(SDMX_UniverseName{0, U"Floor"}) +
              Bytes(SDMX_SetExternalUniverseSource{1, U"BSRE1.31/1/1"}) +
              Bytes(SDMX_ChannelBlock{true, 2, 0, {5}}) + Bytes(PINF_PeerName{U"Desk"}));
    ASSERT_TRUE(HasSessions({"Desk (127.0.0.1)"}));
    EXPECT_TRUE(manager_->GetUniverses().empty());
    desk.Send(Bytes(SDMX_ChannelBlock{false, 0, 0, {7}}));
    EXPECT_TRUE(Shows(U"CITP/Desk/0", {7}));
    EXPECT_EQ(manager_->GetUniverses().at(0)->GetDisplayName(), U"Desk, Floor");
    const std::array<uint8_t, 1> level{8};
    // This source isn't registered with the manager. Its levels alone bring up universe 1, which
    // the console has tied to it.
    const Ref<Base::Universe> source = new SACNUniverse(provider_, 1);
    source->SetChannels(0, level, false);
    EXPECT_TRUE(Shows(U"CITP/Desk/1", {8}));
}

TEST_F(CITPTest, RefusesWhatItDoesNotKnow) {
    Peer desk(listeningPort_);
    EXPECT_TRUE(desk.Receives(greeting_));
    std::string twoParts = Bytes(UnknownMessage(), 1);
    // Byte 12 holds the number of parts, so this is the first part of two.
    twoParts[12] = 2;
    std::string layerStatus = Bytes(MSEX_Nack());
    // In MSEX the code follows the two bytes of version, so it starts at 22 and not at 20.
    layerStatus.replace(22, 4, "LSta");
    // The first seven messages get no answer. The last two do, and the answers carry their request
    // indexes, 7 and 8; the one in MSEX also names the code that it refuses.
    desk.Send(twoParts + Bytes(QVEX_NACK()) + Bytes(QVEX_RecordCue()) + Bytes(FPTC_Unpatch()) +
              Bytes(MSEX_GetVideoSources{0x0101}) + Bytes(MSEX_Nack()) + layerStatus +
              Bytes(UnknownMessage(), 7) + Bytes(MSEX_GetVideoSources{0x0102}, 8));
    EXPECT_TRUE(
        desk.Receives(Bytes(QVEX_NACK{QVEX_NACK::UnknownMessage}, 7) + Bytes(MSEX_Nack{Tag("GVSr")}, 8)));
}

TEST_F(CITPTest, FollowsTheUniversesThatAConsoleNames) {
    const std::array<uint8_t, 1> level{7};
    const auto send = [&](Base::Universe* universe) { universe->SetChannels(0, level, false); };
    const Ref<Base::Universe> artNet3 = new ArtNetUniverse(provider_, 0x03, 0, 0);
    // Registered and given levels before the console connects, so the first check covers a source
    // that was there already.
    manager_->RegisterUniverse(*artNet3);
    send(artNet3.Get());

    Peer desk(listeningPort_);
    // SetExternalSource covers all universes of the console: ArtNet 1 belongs to index 0, ArtNet 3
    // to index 2 and 0x11 to 16. The sources for single universes are sent before it and stay in
    // force for the other protocols.
    desk.Send(Bytes(PINF_PeerName{U"Desk"}) + Bytes(SDMX_SetExternalUniverseSource{5, U"BSRE1.31/7/1"}) +
              Bytes(SDMX_SetExternalUniverseSource{6, U"ArtNet/0/2/1"}) +
              Bytes(SDMX_SetExternalUniverseSource{7, U"VC/2"}) +
              Bytes(SDMX_SetExternalUniverseSource{8, U"ArtNet/0/2/2"}) + // No whole universe.
              Bytes(SDMX_SetExternalSource{U"ArtNet/0/1/1"}));
    EXPECT_TRUE(Shows(U"CITP/Desk/2", {7})); // What has come before.

    // The index is the universe that has to appear, or nothing. ArtNet 0 lies before the start of
    // the range, and 0x105 would be index 260, beyond the last one, 255. The Compulite universe
    // counts from 0 here, so 1 is the one that the console calls VC/2.
    const struct {
        Ref<Base::Universe> source;
        std::optional<int> index;
    } cases[] = {
        {new ArtNetUniverse(provider_, 0x02, 0, 0), 1}, // Not 6: the source of all decides.
        {new ArtNetUniverse(provider_, 0x11, 0, 0), 16},
        {new ArtNetUniverse(provider_, 0x00, 0, 0), std::nullopt},
        {new ArtNetUniverse(provider_, 0x105, 0, 0), std::nullopt},
        {new SACNUniverse(provider_, 7), 5},
        {new SACNUniverse(provider_, 8), std::nullopt},
        {new CompuliteVCUniverse(provider_, 1), 7},
    };
    // Grows with the loop, because universes that have appeared stay. It starts with 2, which the
    // first source has brought up.
    std::set<int> shown{2};
    for (const auto& [source, index] : cases) {
        send(source.Get());
        if (index)
            shown.insert(*index);
        // All 256 indexes are read after each source, so levels that turn up in a wrong place are
        // noticed too. There is no waiting: the levels must have been passed on when SetChannels()
        // returns.
        for (int i = 0; i < 256; ++i) {
            const auto channels = Read(Core::Types::Format(U"CITP/Desk/{0}", i));
            EXPECT_EQ(channels && channels->live == std::vector{7}, shown.contains(i))
                << source->GetPathKey().ToStdString() << " " << i;
        }
    }
    // The manager got this universe from the test and not from the provider, so the test takes it
    // out again.
    manager_->UnregisterUniverse(*artNet3);
}

TEST_F(CITPTest, APeerThatNeverReadsCostsLittle) {
    std::vector<std::unique_ptr<Peer>> peers;
    // Fills all the places for consoles. The greeting on the last connection shows that it still
    // got one.
    while (peers.size() < CITP::MostConsoles)
        peers.push_back(std::make_unique<Peer>(listeningPort_));
    EXPECT_TRUE(peers.back()->Receives(greeting_));
    // Another one is closed at once.
    const int refused = Platform::OpenConnection({Loopback, listeningPort_}, 5000);
    char byte = 0;
    // recv() returns 0 when the other side has closed. Until then it gives -1, as MSG_DONTWAIT
    // keeps it from blocking.
    EXPECT_TRUE(HappensSoon([&] { return recv(refused, &byte, 1, MSG_DONTWAIT) == 0; }));
    Platform::CloseSocket(refused);

    // One batch has 400,000 * 28 / 40 = 280,000 bytes, or 10,000 messages, and it is sent 40
    // times. Refusals of 25 bytes for all of them would make 10,000,000 bytes; fewer than
    // 7,500,000 may be waiting in the end. So the session has to drop answers while it goes on
    // reading.
    constexpr size_t RequestCount = 400'000;
    std::string requests;
    while (requests.size() < RequestCount * 28 / 40)
        requests += Bytes(UnknownMessage());
    for (int i = 0; i < 40; ++i)
        peers.front()->Send(requests);
    peers.front()->Send(Bytes(PINF_PeerName{U"Desk"})); // It has come through all of them.
    EXPECT_TRUE(HasSessions({"Desk (127.0.0.1)"}));
    // One megabyte, and what the system holds.
    EXPECT_LT(peers.front()->ReceiveAll(), RequestCount * 25 * 3 / 4);
}

TEST_F(CITPTest, AMediaServerThatConnectsByItselfKeepsNoConsoleWaiting) {
    Peer server(listeningPort_);
    EXPECT_TRUE(server.Receives(greeting_));
    // The information about the server makes the session ask for its video sources, in version 1.1
    // of the protocol. The sources are sent along without waiting for that question.
    server.Send(Bytes(PINF_PeerName{U"Test"}) + Bytes(MSEX_ServerInformation{U"Player", 1, 2, {}}) +
                Bytes(MSEX_VideoSources{{{1, U"Out", 0, 0, 0, 1, 1}}}));
    EXPECT_TRUE(server.Receives(Bytes(MSEX_GetVideoSources{0x0101})));
    struct Consumer : Base::MediaStreamConsumer {
        void HandleMediaStreamGone() override {
            // Notes which thread makes the call. The name is written before isGone is set, so it
            // can be read once isGone is true; 16 bytes hold the longest name that Linux allows,
            // with its zero.
            pthread_getname_np(pthread_self(), thread, sizeof thread);
            isGone = true;
        }
        char thread[16] = {};
        std::atomic<bool> isGone = false;
    } consumer;
    // Declared after the consumer and so destroyed before it; the consumer outlives the reference
    // to the conduit.
    Ref<Base::MediaConduit> conduit;
    // The source exists when the session has read its messages, so attaching is tried until it
    // gives a conduit.
    EXPECT_TRUE(HappensSoon([&] {
        Base::LiveBinding binding{{}, U"CITP/Test/1", {}};
        conduit = manager_->AttachMediaStreamConsumer(binding, consumer);
        return conduit;
    }));
    // One pixel in RGB8 takes the three bytes that are sent.
    server.Send(Bytes(MSEX_StreamFrame{1, Tag("RGB8"), 1, 1, {1, 2, 3}}));
    EXPECT_TRUE(HappensSoon([&] { return conduit->GetImage(); }));
    server.Close();
    EXPECT_TRUE(HappensSoon([&] { return consumer.isGone.load(); }));
    // The thread's name tells that the connection has moved from the consoles to the media
    // servers, where a slow one holds up no console.
    EXPECT_TRUE(std::string(consumer.thread).starts_with("CITP Media")) << consumer.thread;
}

TEST_F(CITPTest, LaserFramesCountOnlyFromTheirOwnController) {
    Peer controller(listeningPort_);
    EXPECT_TRUE(controller.Receives(greeting_));
    controller.Send(Bytes(PINF_PeerName{U"Lasers"}) +
                    Bytes(QVEX_LaserFeedList{7, {{U"Left"}, {U"Middle"}, {U"Right"}}}));
    // One request goes out for each feed of the list, by its index and with 25 as the frame rate,
    // before anyone has attached a consumer.
    EXPECT_TRUE(controller.Receives(Bytes(QVEX_LaserFeedControl{0, 25}) +
                                    Bytes(QVEX_LaserFeedControl{1, 25}) +
                                    Bytes(QVEX_LaserFeedControl{2, 25})));
    ASSERT_TRUE(HasSessions({"Lasers (127.0.0.1)"}));
    struct Consumer : Base::MediaStreamConsumer {
        void HandleMediaStreamGone() override { isGone = true; }
        std::atomic<bool> isGone = false;
    } consumer;
    // The last part of the key is the index of the feed from 0, so 2 is "Right". Attaching fills
    // in the display name.
    Base::LiveBinding binding{{}, U"CITP/Lasers/2", {}};
    const Ref<Base::MediaConduit> conduit = manager_->AttachMediaStreamConsumer(binding, consumer);
    ASSERT_TRUE(conduit);
    EXPECT_EQ(binding.displayName, U"Lasers (127.0.0.1) - Right");

    const auto makeFrame = [](uint32_t source, uint32_t number, uint16_t pointCount) {
        // The frame belongs to feed 2 and has five bytes for each point, as many as pointCount
        // promises.
        return Bytes(
            QVEX_LaserFeedFrame{source, 2, number, pointCount, std::vector<uint8_t>(pointCount * 5)});
    };
    const auto shows = [&](size_t pointCount) {
        return HappensSoon([&] {
            // The number of points tells the frames apart, since all their points are zero.
            const Ref<Base::LaserImage> frame = conduit->GetFrame();
            return frame && frame->GetPoints().size() == pointCount;
        });
    };
    // The frames with nine points must not be shown: the first is sent in another way than the
    // third, and the second carries the key 8 instead of 7. Their numbers, 100 and 101, are above
    // those of the frames that follow, so taking one of them would leave a later number behind
    // than 1.
    Send(makeFrame(7, 100, 9), Loopback, 1);
    Send(makeFrame(8, 101, 9));
    Send(makeFrame(7, 1, 2));
    EXPECT_TRUE(shows(2));
    // On the controller's own connection the key doesn't have to match; 0 is accepted where 7 was
    // announced.
    controller.Send(makeFrame(0, 2, 3));
    EXPECT_TRUE(shows(3));
    controller.Close();
    EXPECT_TRUE(HappensSoon([&] { return consumer.isGone && manager_->GetMediaServers().empty(); }));
}

/// A project's side of a session, which writes down what it is told.
class CITPConsoleTest : public CITPTest, protected Base::UserSessionHandler {
protected:
    using Channels = Base::UserSessionHandler::Channels;

    /// Sessions call this object until then.
    void TearDown() override { provider_.Cleanup(); }

    /// After this the peer has read all that the session says by itself.
    void Link(Peer& desk) {
        // The live level makes universe 3, which the patches of these tests refer to. Without it
        // there would be no identity to put into universe_.
        desk.Send(Bytes(PINF_PeerName{U"Desk"}) + Bytes(SDMX_ChannelBlock{false, 3, 0, {1}}));
        ASSERT_TRUE(HasSessions({"Desk (127.0.0.1)"}));
        ASSERT_TRUE(Shows(U"CITP/Desk/3", {1}));
        // Setting the handler enters the show, so the console reads QVEX_EnterShow right after the
        // greeting.
        Use([this](Base::UserSession& session) { EXPECT_TRUE(session.SetHandler(this, U"Show")); });
        ASSERT_TRUE(desk.Receives(greeting_ + Bytes(QVEX_EnterShow{U"Show"})));
        universe_ = manager_->FindUniverseByPathKey(U"CITP/Desk/3");
    }
    void Use(const std::function<void(Base::UserSession&)>& use) {
        // Takes the first session, so one has to be listed. A failed ASSERT leaves this helper but
        // not the test that called it.
        ASSERT_TRUE(manager_->UseUserSession(manager_->GetUserSessions().at(0).identity, use));
    }
    // Waits for as many lines as are expected and compares them all, in order. A success empties
    // the list, so the next call sees what came after; when the wait fails, the lines stay.
    bool Hears(const std::vector<std::string>& lines) {
        const bool isHeard = HappensSoon([&] {
            const std::lock_guard lock(mutex_);
            return lines_.size() >= lines.size();
        });
        // The lock of the loop above is released after each try, so it has to be taken again for
        // the comparison.
        const std::lock_guard lock(mutex_);
        EXPECT_EQ(lines_, lines);
        return isHeard && std::exchange(lines_, {}) == lines;
    }

    Core::Types::Uuid universe_;

private:
    // Puts the line together first and locks just to add it. The calls come from the session's
    // thread while Hears() reads in the test's.
    void Note(const std::string& name, const auto&... numbers) {
        std::string line = name;
        ((line += ' ' + std::to_string(numbers)), ...);
        const std::lock_guard lock(mutex_);
        lines_.push_back(line);
    }
    void NoteList(const std::string& name, const auto& numbers) {
        std::string line = name;
        for (const auto number : numbers)
            line += ' ' + std::to_string(number);
        Note(line);
    }

    void HandleSessionGone(Base::UserSession&) override { Note("gone"); }
    void HandleShowEntered(Base::UserSession& session, const String& showName) override {
        // The session must know the new show before it calls the handler.
        EXPECT_EQ(session.GetShowName(), showName);
        Note("entered " + showName.ToStdString(), static_cast<int>(session.GetType()));
    }
    void HandleShowLeft(Base::UserSession& session) override {
        Note("left", static_cast<int>(session.GetType()));
    }
    void HandleFixtureListRequest(Base::UserSession&, const Channels& channels, uint16_t request) override {
        NoteList("request " + std::to_string(request) + ":", channels);
    }
    void HandleFixtureSelection(Base::UserSession&, const Channels& channels, bool isComplete) override {
        NoteList(isComplete ? "select only" : "select", channels);
    }
    void HandleFixtureSelection(Base::UserSession&, const Identifiers& identifiers) override {
        NoteList("select identifiers", identifiers);
    }
    void HandleFixtureDeselection(Base::UserSession&, const Channels& channels) override {
        NoteList("deselect", channels);
    }
    void HandleFixtureStatus(Base::UserSession&, const std::vector<Base::FixtureStatus>& fixtures) override {
        for (const Base::FixtureStatus& fixture : fixtures)
            Note("status", fixture.consoleIdentifier, fixture.isFirstSet, fixture.isSecondSet);
    }

    // Writes a fixture as one piece of text, such as "(32 at 3.20 channel 5 N! turned 1 -)":
    // identifier, universe and patch channel, channel, name with the note behind it, and the two
    // rotations. The cast makes a missing identifier -1, and a dash stands for no universe or no
    // rotation.
    static std::string Describe(const Base::FixtureData& fixture) {
        const auto name = [](const auto& rotation) {
            // The x component is enough to tell the rotations apart, as the tests turn about no
            // other axis.
            return rotation ? std::to_string(static_cast<int>(rotation->x)) : "-";
        };
        return " (" + std::to_string(static_cast<int32_t>(fixture.consoleIdentifier)) + " at " +
               (fixture.universe.IsNil() ? "-" : std::to_string(fixture.universeIndex)) + "." +
               std::to_string(fixture.patchChannel) + " channel " + std::to_string(fixture.channel) + " " +
               fixture.name.ToStdString() + fixture.note.ToStdString() + " turned " + name(fixture.rotation) +
               " " + name(fixture.beamAxisRotation) + ")";
    }
    void HandleFixtureList(Base::UserSession&, const std::vector<Base::FixtureData>& fixtures,
                           FixtureListKind kind) override {
        std::string line = "list " + std::to_string(static_cast<int>(kind));
        for (const Base::FixtureData& fixture : fixtures)
            line += Describe(fixture);
        Note(line);
    }
    void HandleFixtureModify(Base::UserSession&,
                             const std::vector<Base::FixtureModificationData>& changes) override {
        std::string line = "modify";
        for (const Base::FixtureModificationData& change : changes)
            line += " " + std::to_string(change.changes) + Describe(change.fixture);
        Note(line);
    }
    void HandleFixtureRemove(Base::UserSession&, const Identifiers& identifiers) override {
        NoteList("remove", identifiers);
    }
    void HandleFixtureIdentify(Base::UserSession&,
                               const std::vector<Base::FixtureIdentificationData>& fixtures) override {
        // The last byte of the identifier stands for all of it; the test sets that one alone.
        for (const Base::FixtureIdentificationData& fixture : fixtures)
            Note("identify", fixture.fixtureIdentifier.bytes[15], fixture.consoleIdentifier);
    }

    // Guards lines_, which the session's thread fills and the test's thread empties.
    std::mutex mutex_;
    std::vector<std::string> lines_;
};

TEST_F(CITPConsoleTest, TellsTheProjectWhatTheConsoleDoes) {
    Peer desk(listeningPort_);
    Link(desk);
    // The lines follow the order of sending. The request for the patch in FPTC arrives with
    // request 0 in spite of its index 9, while the one in QVEX keeps its 7. Entering a show turns
    // the session into type 2, and leaving it back into type 1.
    desk.Send(Bytes(FSEL_Select{true, 0, {2, 11}}) + Bytes(FSEL_Select{false, 0, {3}}) +
              Bytes(FSEL_Deselect()) + Bytes(FPTC_SendPatch{{5}}, 9) + Bytes(QVEX_FixtureListRequest(), 7) +
              Bytes(QVEX_EnterShow{U"Tour"}) + Bytes(QVEX_FixtureSelection{{32}}) +
              Bytes(QVEX_FixtureConsoleStatus{{{32, true, false}}}) + Bytes(QVEX_LeaveShow()));
    EXPECT_TRUE(Hears({"select only 2 11", "select 3", "deselect", "request 0: 5",
                       "request 7:", "entered Tour 2", "select identifiers 32", "status 32 1 0", "left 1"}));

    std::string damaged = Bytes(QVEX_FixtureList{0, {}}, 4);
    // Byte 24 is the kind of the list and byte 25 the low byte of its count. The list now promises
    // one fixture and ends there, so it is refused as damaged, with its own index 4.
    damaged[25] = 1;
    desk.Send(damaged + Bytes(QVEX_GetLiveViewStatus(), 5) + Bytes(QVEX_GetLiveViewImage(), 6));
    EXPECT_TRUE(desk.Receives(Bytes(QVEX_NACK{QVEX_NACK::DamagedMessage}, 4) +
                              Bytes(QVEX_LiveViewStatus(), 5) + Bytes(QVEX_NACK{QVEX_NACK::NoImage}, 6)));
    desk.Close();
    EXPECT_TRUE(Hears({"gone"}));
}

TEST_F(CITPConsoleTest, TellsTheProjectOfTheConsolesPatch) {
    Peer desk(listeningPort_);
    Link(desk);
    // Kind 2 on the wire arrives as list 3 in the project, and the unknown kind 7 further down as
    // list 1.
    QVEX_FixtureList list{2, std::vector<QVEX_FixtureList::Fixture>(2)};
    list.fixtures[0].consoleIdentifier = 32;
    list.fixtures[0].name = U"N";
    list.fixtures[0].place = {true, 3, 20, {}, 5, {}, U"!", {}, {1, 0, 0}};
    // Its universe index is 0, and the console has shown levels for 3 only. The fixture is still
    // reported, without a universe and with patch channel 0.
    list.fixtures[1].place.isPatched = true; // To a universe that isn't there.
    QVEX_FixtureList others{7, {}};
    // Of the eight bits in 0xFF the six known ones get through, which gives 63.
    QVEX_FixtureModify changes{{{32, 0xFF, list.fixtures[0].place}}};
    Core::Types::Uuid fixture;
    fixture.bytes[15] = 9;
    // The rotation mode changes between two messages with the same place. Before it, the rotation
    // 1 is that of the fixture, "turned 1 -"; after it, that of the beam axis, "turned - 1".
    desk.Send(Bytes(FPTC_Patch{5, 3, 0, 20, 4, U"M", U"N"}) + Bytes(FPTC_Unpatch{{5, 6}}) + Bytes(list) +
              Bytes(QVEX_SetRotationMode{1}) + Bytes(others) + Bytes(changes) +
              Bytes(QVEX_FixtureRemove{{32, 33}}) + Bytes(QVEX_FixtureIdentify{{{fixture, 34}}}));
    EXPECT_TRUE(
        Hears({"list 2 (-1 at 3.20 channel 5 N turned - -)",
               "modify 1 (-1 at -.0 channel 5  turned - -) 1 (-1 at -.0 channel 6  turned - -)",
               "list 3 (32 at 3.20 channel 5 N! turned 1 -) (-1 at -.0 channel 0  turned 0 -)", "list 1",
               "modify 63 (32 at 3.20 channel 5 ! turned - 1)", "remove 32 33", "identify 9 34"}));
}

TEST_F(CITPConsoleTest, TellsTheConsoleOfTheProjectsPatch) {
    Peer desk(listeningPort_);
    Link(desk);
    Base::FixtureData fixture;
    fixture.consoleIdentifier = 32;
    fixture.universe = universe_;
    fixture.universeIndex = 3;
    fixture.patchChannel = 20;
    fixture.channel = 5;
    // Has neither a universe nor an identifier; its channel, 6, is all that an FPTC console can
    // know it by.
    Base::FixtureData unpatched;
    unpatched.channel = 6;
    using Change = Base::FixtureModificationData;
    // Called twice with the same data: first while the console has shown nothing but the older
    // layers, then after it has entered a show with QVEX.
    const auto tell = [&] {
        Use([&](Base::UserSession& session) {
            session.SendFixtureList({fixture, unpatched}, FixtureListKind::NewFixtures, 0);
            session.SendFixtureList({fixture}, FixtureListKind::ExchangedFixtures, 0);
            session.SendFixtureModify({{Change::Patch, fixture},
                                       {Change::Patch | Change::Channel, fixture},
                                       {Change::Patch, unpatched},
                                       {Change::Note, fixture}});
            session.SendFixtureRemove({7}, {34});
        });
    };
    tell();
    const std::string patch = Bytes(FPTC_Patch{5, 3, 0, 20, 0, {}, {}});
    // FPTC knows fixtures by their channels. The one without a patch is told as an unpatch of 6,
    // and the removed one by its channel, 7. The change of the note has no message here.
    EXPECT_TRUE(desk.Receives(patch + Bytes(FPTC_Unpatch{{5}}) + patch + Bytes(FPTC_Unpatch{{6}}) + patch +
                              Bytes(FPTC_Unpatch{{7}})));

    desk.Send(Bytes(QVEX_EnterShow{U"Tour"}));
    // The session has to be in its new type before the same calls are made again, else they would
    // go out in FPTC once more.
    EXPECT_TRUE(Hears({"entered Tour 2"}));
    tell();
    QVEX_FixtureList::Fixture entry;
    // The three identifiers are sent even though they are nil, so the expected entries need them
    // too.
    for (const auto type : {QVEX_FixtureList::IdentifierType::Library, QVEX_FixtureList::IdentifierType::Mode,
                            QVEX_FixtureList::IdentifierType::Fixture})
        entry.AddIdentifier(type, {});
    // Copied before the identifier and the place are filled in, so it stays the fixture without a
    // patch.
    QVEX_FixtureList::Fixture first = entry;
    first.place.channel = 6;
    entry.consoleIdentifier = 32;
    entry.place = {true, 3, 20, {}, 5, {}, {}, {}, {}};
    const uint32_t none = Base::FixtureData::NoConsoleIdentifier;
    // QVEX uses identifiers: 34 is removed, not channel 7. The unpatched fixture comes first in
    // the list, though it was given second. The bits of a change are sent along, 1 for the patch,
    // 5 for patch and channel and 16 for the note.
    EXPECT_TRUE(desk.Receives(
        Bytes(QVEX_FixtureList{1, {first, entry}}) + Bytes(QVEX_FixtureList{2, {entry}}) +
        Bytes(QVEX_FixtureModify{
            {{32, 1, entry.place}, {32, 5, entry.place}, {none, 1, first.place}, {32, 16, entry.place}}}) +
        Bytes(QVEX_FixtureRemove{{34}})));
}

TEST_F(CITPConsoleTest, TellsEachKindOfConsoleInItsWay) {
    Peer desk(listeningPort_);
    Link(desk);
    std::vector<Base::FixtureData> fixtures(3);
    fixtures[0].universe = universe_;
    fixtures[0].universeIndex = 3;
    fixtures[0].patchChannel = 20;
    fixtures[0].channelCount = 4;
    fixtures[0].make = U"M";
    fixtures[0].name = U"N";
    fixtures[0].channel = 5;
    fixtures[1] = fixtures[0];
    // Without a channel this fixture can't be told in FPTC. In the QVEX list it goes before the
    // first one, as 10 is less than 20.
    fixtures[1].channel = 0;
    fixtures[1].patchChannel = 10;
    fixtures[1].rotation = {1, 0, 0};
    fixtures[1].beamAxisRotation = {2, 0, 0};
    fixtures[2].channel = 6;
    const auto tell = [&] {
        Use([&](Base::UserSession& session) {
            EXPECT_EQ(session.FindUniverseIndex(universe_), 3);
            EXPECT_EQ(session.FindUniverseIndex({}), std::nullopt);
            session.RequestFixtureList();
            session.SendFixtureList(fixtures, FixtureListKind::Answer, 8);
            // The lists are the whole selection, the channels added, the channels removed and the
            // identifiers. An FPTC and FSEL console is told the difference, 7 off and 2 on, and a
            // QVEX console the whole, 32.
            session.SendFixtureSelection({1, 2}, {2}, {7}, {32});
            session.SendFixtureSelection({}, {}, {}, {});
            session.SendChannelLevels(universe_, {{10, 1}, {11, 2}});
            // Channel 11 is missing, so these levels don't fit into one block. The empty list and
            // the unknown universe below send nothing.
            session.SendChannelLevels(universe_, {{10, 1}, {12, 2}});
            session.SendChannelLevels(universe_, {});
            session.SendChannelLevels({}, {{10, 1}});
        });
    };
    const std::string block = Bytes(SDMX_ChannelBlock{false, 3, 10, {1, 2}});
    tell();
    // The gap at 11 gives two blocks of one level each. The empty selection sends nothing here,
    // since nothing was added or removed.
    EXPECT_TRUE(desk.Receives(Bytes(FPTC_SendPatch()) + Bytes(FPTC_Patch{5, 3, 0, 20, 4, U"M", U"N"}) +
                              Bytes(FSEL_Deselect{{7}}) + Bytes(FSEL_Select{false, 0, {2}}) + block +
                              Bytes(SDMX_ChannelBlock{false, 3, 10, {1}}) +
                              Bytes(SDMX_ChannelBlock{false, 3, 12, {2}})));

    desk.Send(Bytes(QVEX_EnterShow{U"Tour"}) + Bytes(QVEX_SetRotationMode{1}) +
              Bytes(SDMX_Capabilities{{1}}));
    EXPECT_TRUE(Hears({"entered Tour 2"}));
    // Hearing of the show doesn't tell that the two messages after it were handled. The answer to
    // this request does, and the next calls depend on them.
    desk.Send(Bytes(QVEX_GetLiveViewStatus()));
    EXPECT_TRUE(desk.Receives(Bytes(QVEX_LiveViewStatus())));
    tell();
    using Type = QVEX_FixtureList::IdentifierType;
    QVEX_FixtureList list{0, std::vector<QVEX_FixtureList::Fixture>(3)};
    for (QVEX_FixtureList::Fixture& fixture : list.fixtures) {
        for (const Type type : {Type::Library, Type::Mode, Type::Fixture})
            fixture.AddIdentifier(type, {});
    }
    // The answer is sorted, so the expected order is 6 without a patch, then address 10, then 20,
    // and not the order of the fixtures above.
    list.fixtures[0].place.channel = 6; // Without a patch it comes first.
    for (const int i : {1, 2}) {
        list.fixtures[i].make = U"M";
        list.fixtures[i].name = U"N";
        list.fixtures[i].channelCount = 4;
        // In rotation mode 1 the place carries the rotation of the beam axis, 2, and not the 1 of
        // the fixture itself.
        list.fixtures[i].place = {true, 3, 10, {}, 0, {}, {}, {}, {2, 0, 0}};
    }
    list.fixtures[2].place = {true, 3, 20, {}, 5, {}, {}, {}, {}};
    // The empty selection is sent this time, because a whole selection of nothing clears the old
    // one. With the capability 1 announced, the levels with a gap go into a single
    // SDMX_ChannelList.
    EXPECT_TRUE(desk.Receives(Bytes(QVEX_FixtureListRequest()) + Bytes(list, 8) +
                              Bytes(QVEX_FixtureSelection{{32}}) + Bytes(QVEX_FixtureSelection()) + block +
                              Bytes(SDMX_ChannelList{{{3, 10, 1}, {3, 12, 2}}})));
    // Taking the handler away leaves the show, and the console is told so.
    Use([](Base::UserSession& session) { EXPECT_TRUE(session.SetHandler(nullptr, {})); });
    EXPECT_TRUE(desk.Receives(Bytes(QVEX_LeaveShow())));
}

TEST_F(CITPTest, AConsoleIsARecorderAsLongAsItOffersAnything) {
    Peer desk(listeningPort_);
    EXPECT_TRUE(desk.Receives(greeting_));
    const auto offers = [&](size_t count) {
        return HappensSoon([&] { return manager_->GetCueRecorders().size() == count; });
    };
    desk.Send(Bytes(QVEX_SetCueRecordingCapabilities{1, {{U"Name", U"A\tB", U"Which?"}}}));
    ASSERT_TRUE(offers(1));
    const Base::CueRecorder::Entry recorder = manager_->GetCueRecorders().front();
    EXPECT_TRUE(recorder.canRecord);
    ASSERT_EQ(recorder.options.size(), 1U);
    EXPECT_EQ(recorder.options[0].choices, U"A\tB");
    EXPECT_FALSE(recorder.canClear);
    // The choice goes out under the name of its option. Clearing is sent as well, although the
    // console hasn't offered it.
    EXPECT_TRUE(manager_->UseCueRecorder(recorder.identity, [](Base::CueRecorder& console) {
        console.RecordCue({{U"Name", U"B"}});
        console.ClearRecorder();
    }));
    EXPECT_TRUE(desk.Receives(Bytes(QVEX_RecordCue{{{U"Name", U"B"}}}) + Bytes(QVEX_ClearRecorder())));

    // Clearing is offered before recording is withdrawn, so the console remains a recorder
    // throughout. The calls of front() below need that, as they don't look whether the list is
    // empty.
    desk.Send(Bytes(QVEX_SetClearRecorderCapability{2}) + Bytes(QVEX_SetCueRecordingCapabilities()));
    EXPECT_TRUE(HappensSoon([&] { return !manager_->GetCueRecorders().front().canRecord; }));
    EXPECT_TRUE(manager_->GetCueRecorders().front().isClearingEnabled);
    // The default offers no clearing, and with recording gone too the recorder disappears from the
    // list.
    desk.Send(Bytes(QVEX_SetClearRecorderCapability()));
    EXPECT_TRUE(offers(0));
    // The value 1 is enough to be listed again, so closing the connection has a recorder to take
    // away.
    desk.Send(Bytes(QVEX_SetClearRecorderCapability{1}));
    EXPECT_TRUE(offers(1));
    desk.Close();
    EXPECT_TRUE(offers(0));
}

} // namespace
} // namespace Communication::Providers
