#include "Communication/Providers/Consoles/ETCEos.h"

#include "Communication/Providers/Levels/ArtNetUniverse.h"
#include "Communication/Providers/Levels/SACNUniverse.h"
#include "ProviderFixture.h"

#include <mutex>
#include <numeric>

namespace Communication::Providers {
namespace {

using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Channels = Base::UserSessionHandler::Channels;

/// A console on a port of its own.
class Desk {
public:
    Desk() : listener_(Platform::OpenListener(0)) {}
    ~Desk() {
        Close();
        Platform::CloseSocket(listener_);
    }

    std::string GetSettings() const {
        const uint16_t port = Platform::GetLocalPort(listener_);
        char text[100];
        std::snprintf(text, sizeof text,
                      "1\nc Provider ETC Eos\nx IpAddress=0100007F\nx OSCPort=%02X%02X0000\n#\n", port & 0xFF,
                      port >> 8);
        return text;
    }

    bool Accept() {
        return HappensSoon([this] {
            Platform::SocketAddress peer;
            connection_ = Platform::AcceptConnection(listener_, peer);
            return connection_ != Platform::NoSocket;
        });
    }
    void Close() {
        if (connection_ != Platform::NoSocket)
            Platform::CloseSocket(std::exchange(connection_, Platform::NoSocket));
        received_.clear();
    }

    void Select(const String& channels) {
        Core::IO::Buffer bytes;
        const Base::OscMessage message{U"/eos/out/active/chan", {{.type = 's', .text = channels}}};
        ASSERT_TRUE(message.Encode(Base::OscFraming::BigEndianSize, bytes));
        Send({bytes.GetData(), bytes.GetData() + bytes.GetLength()});
    }
    void Send(const std::string& bytes) {
        ASSERT_EQ(Platform::SendBytes(connection_, bytes.data(), static_cast<uint32_t>(bytes.size())),
                  bytes.size());
    }
    /// Once more since the last one.
    bool Receives(const std::string& bytes) {
        return HappensSoon([&] {
            char chunk[1000];
            received_.append(chunk, Platform::ReceiveBytes(connection_, chunk, sizeof chunk));
            const size_t place = received_.find(bytes);
            if (place == received_.npos)
                return false;
            received_.erase(0, place + bytes.size());
            return true;
        });
    }

private:
    const int listener_;
    int connection_ = Platform::NoSocket;
    std::string received_;
};

class ETCEosTest : public testing::Test, protected Base::UserSessionHandler {
protected:
    static std::unique_ptr<Base::Provider> Create(Base::CommunicationManager& manager) {
        return std::make_unique<ETCEos>(manager);
    }

    ~ETCEosTest() override {
        desk_.Close();
        provider_.Cleanup();
    }

    /// The handler is attached before the console speaks.
    void Connect() {
        ASSERT_TRUE(desk_.Accept());
        ASSERT_TRUE(HappensSoon([this] { return manager_->GetUserSessions().size() == 1; }));
        Use([this](Base::UserSession& session) { EXPECT_TRUE(session.SetHandler(this, U"Show")); });
    }
    void Use(const std::function<void(Base::UserSession&)>& use) {
        ASSERT_TRUE(manager_->UseUserSession(manager_->GetUserSessions().at(0).identity, use));
    }
    void Select(const Channels& channels) {
        Use([&](Base::UserSession& session) { session.SendFixtureSelection(channels, {}, {}, {}); });
    }
    /// All selections since the last time.
    bool Hears(const std::vector<Channels>& selections) {
        const bool isHeard = HappensSoon([&] {
            const std::lock_guard lock(mutex_);
            return selections_.size() >= selections.size();
        });
        const std::lock_guard lock(mutex_);
        return isHeard && std::exchange(selections_, {}) == selections;
    }

    void HandleSessionGone(Base::UserSession&) override { ++goneCount_; }
    void HandleSessionUniversesChanged(Base::UserSession&) override { ++universesChangedCount_; }
    void HandleFixtureSelection(Base::UserSession&, const Channels& channels, bool isComplete) override {
        EXPECT_TRUE(isComplete);
        const std::lock_guard lock(mutex_);
        selections_.push_back(channels);
    }

    Desk desk_;
    LiveManager manager_{std::array{Create}, desk_.GetSettings()};
    Base::Provider& provider_ = *manager_->GetProviders().front();
    std::atomic<int> goneCount_ = 0;
    std::atomic<int> universesChangedCount_ = 0;
    std::mutex mutex_;
    std::vector<Channels> selections_;
};

TEST_F(ETCEosTest, SelectionsGoBothWays) {
    Connect();
    Select({9}); // Nobody knows yet how the console wants it.
    desk_.Select(U"1-3,7");
    EXPECT_TRUE(Hears({{1, 2, 3, 7}}));
    Select({7, 5});
    EXPECT_TRUE(desk_.Receives(FromHex("00 00 00 28") + "/eos/newcmd" + FromHex("00 2c 73 00 00") +
                               "Chan 7 + Chan 5 Enter" + FromHex("00x3")));

    const struct {
        String text;
        Channels channels;
    } cases[] = {
        {U"0-4", {4}}, {U"9-7,3,2,3", {2, 3}}, {U"5 6", {5}}, {U"", {}}, {U"65537", {1}}, {U"65535", {65535}},
    };
    desk_.Select(U"5,7"); // No news, as the next ones when they come again.
    for (const auto& [text, channels] : cases) {
        desk_.Select(text);
        desk_.Select(text);
        EXPECT_TRUE(Hears({channels})) << text.ToStdString();
    }
    String all;
    for (int i = 0; i < 100; ++i)
        all.Append(U"1-65535,");
    desk_.Select(all);
    Channels channels(65535);
    std::iota(channels.begin(), channels.end(), uint16_t{1});
    EXPECT_TRUE(Hears({channels}));
}

TEST_F(ETCEosTest, TheSelectionOutlivesNewParameters) {
    Connect();
    desk_.Select(U"5");
    ASSERT_TRUE(Hears({{5}}));
    Use([](Base::UserSession& session) {
        session.SendChannelParameters({{5, 0x8000, 0x4001, true}, {6, 0x8000, 0x4001, false}});
    });
    desk_.Select(U"");
    EXPECT_TRUE(desk_.Receives("/eos/chan/5/param/pan/tilt/dmx" +
                               FromHex("00x2 2c 69 69 00 00 00 80 00 00 00 40 01")));
    EXPECT_TRUE(desk_.Receives("/eos/chan/6/param/pan/tilt/dmx" +
                               FromHex("00x2 2c 69 69 00 00 00 00 80 00 00 00 40")));
    EXPECT_TRUE(desk_.Receives("Chan 5 Enter"));
    desk_.Select(U"6");
    EXPECT_TRUE(Hears({{6}}));
}

TEST_F(ETCEosTest, ShowsUniversesUnderTheNumbersOfTheConsole) {
    const Ref<ArtNetUniverse> artNet = new ArtNetUniverse(provider_, 0x0101, 0, 0);
    const Ref<SACNUniverse> sacn = new SACNUniverse(provider_, 1);
    const TestUniverse other(provider_, 3);
    const std::array<uint8_t, 2> levels{10, 20};
    artNet->SetChannels(0, levels, false); // While there is no console.
    Connect();
    EXPECT_EQ(manager_->GetUniverses().size(), 1U);
    artNet->SetChannels(0, levels, false);
    artNet->SetChannels(0, levels, false);
    sacn->SetChannels(0, levels, false);
    other->SetChannels(0, levels, false);
    ASSERT_EQ(manager_->GetUniverses().size(), 3U);
    EXPECT_EQ(universesChangedCount_, 2);
    const Ref<Base::Universe> universe = manager_->FindUniverse(manager_->FindUniverseByNumber(1));
    ASSERT_TRUE(universe);
    EXPECT_EQ(universe->GetDisplayName(), U"ETC Eos, Universe 2 (513 - 1024)");
    EXPECT_EQ(universe->GetShortKey(), U"ETCEos00001");
    EXPECT_EQ(manager_->FindUniverseByPathKey(U"ETCEos/1"), universe->GetIdentity());
    EXPECT_FALSE(manager_->FindUniverseByPathKey(U"ETCEos/0").IsNil());
    Use([&](Base::UserSession& session) {
        EXPECT_EQ(session.FindUniverseIndex(universe->GetIdentity()), 0);
        EXPECT_EQ(session.FindUniverseIndex(other->GetIdentity()), std::nullopt);
    });

    desk_.Close();
    EXPECT_TRUE(HappensSoon([&] { return manager_->GetUniverses().size() == 1; }));
    EXPECT_EQ(goneCount_, 1);
    Connect();
    desk_.Select(U"1");
    EXPECT_TRUE(Hears({{1}}));
    Use([this](Base::UserSession& session) { // A late handler learns what is selected.
        EXPECT_TRUE(session.SetHandler(nullptr, {}));
        EXPECT_TRUE(session.SetHandler(this, {}));
    });
    EXPECT_TRUE(Hears({{1}}));
}

/// Of those with its number, the console's own goes first, and comes back when it was away.
TEST_F(ETCEosTest, FollowsOneSourceAtATime) {
    constexpr uint32_t Console = 0x7F000001;
    constexpr uint32_t Stranger = 0x7F000002;
    Connect();
    const auto shows = [&](const Ref<Base::Universe>& source, uint8_t level) {
        source->SetChannels(0, {&level, 1}, false);
        struct Reader : Base::UniverseHandler {
            void OnUniverseGone(Base::Universe&) override {}
            void OnLevels(Base::Universe&, const Base::Levels& live, const Base::Levels&, uint32_t,
                          uint8_t) override {
                level = live[0];
            }
            int level = -1;
        } reader;
        const Uuid universe = manager_->FindUniverseByPathKey(U"ETCEos/0");
        EXPECT_TRUE(manager_->AddUniverseHandler(universe, reader));
        manager_->RemoveUniverseHandler(universe, reader);
        return reader.level;
    };
    const Ref<Base::Universe> lowByte = new ArtNetUniverse(provider_, 0x100, Stranger, 0);
    const Ref<Base::Universe> sameNumber = new ArtNetUniverse(provider_, 0, Stranger, 0);
    Ref<Base::Universe> sacn = new SACNUniverse(provider_, 1);
    const Ref<Base::Universe> own = new ArtNetUniverse(provider_, 0, Console, 0);
    for (const auto& source : {lowByte, sameNumber, sacn, own})
        manager_->RegisterUniverse(*source);
    EXPECT_EQ(shows(lowByte, 1), 1);
    EXPECT_EQ(shows(sameNumber, 2), 2);
    EXPECT_EQ(shows(lowByte, 3), 2);
    EXPECT_EQ(shows(sacn, 4), 4);
    EXPECT_EQ(shows(own, 5), 4);
    EXPECT_EQ(shows(sameNumber, 6), 4);
    manager_->UnregisterUniverse(*sacn);
    EXPECT_EQ(shows(sameNumber, 7), 7);
    sacn = new SACNUniverse(provider_, 1);
    manager_->RegisterUniverse(*sacn);
    EXPECT_EQ(shows(sacn, 0), 0);
    EXPECT_EQ(shows(sameNumber, 8), 0);
    for (const auto& source : {lowByte, sameNumber, sacn, own})
        manager_->UnregisterUniverse(*source);
}

/// For the thread sanitizer, too; `--gtest_repeat` makes it longer.
TEST_F(ETCEosTest, EndsWhileEverybodyIsBusy) {
    Connect();
    std::atomic<bool> isDone = false;
    const auto send = [&](const auto& create) {
        for (uint16_t number = 0; !isDone; number = (number + 1) % 200) {
            const std::array<uint8_t, 1> level{1};
            create(number)->SetChannels(0, level, false);
        }
    };
    std::thread artNet([&] {
        send([&](uint16_t number) { return Core::Types::MakeRef<ArtNetUniverse>(provider_, number, 0, 0); });
    });
    std::thread sacn([&] {
        send([&](uint16_t number) {
            return Core::Types::MakeRef<SACNUniverse>(provider_, static_cast<uint16_t>(number + 1));
        });
    });
    EXPECT_TRUE(HappensSoon([&] { return manager_->GetUniverses().size() >= 200; }));
    EXPECT_EQ(manager_->GetUniverses().size(), 200U);
    desk_.Close();
    provider_.Cleanup();
    isDone = true;
    artNet.join();
    sacn.join();
    EXPECT_EQ(goneCount_, 1);
    EXPECT_TRUE(manager_->GetUniverses().empty());
    EXPECT_TRUE(manager_->GetUserSessions().empty());
}

} // namespace
} // namespace Communication::Providers
