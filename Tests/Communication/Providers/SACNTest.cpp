#include "Communication/Providers/Levels/SACN.h"

#include "ProviderFixture.h"

namespace Communication::Providers {
namespace {

using Core::Types::String;

/// With loopback as the interface, and universes 1 and 2.
constexpr std::string_view Settings =
    "1\nc Provider sACN\nx MulticastInterface=74A0B613\nx FirstUniverse=01000000\n"
    "x LastUniverse=02000000\n#\n";

struct Frame {
    char sender = 'A';
    uint8_t priority = 100;
    uint8_t options = 0;
    uint16_t universe = 1;
    std::string values = "ff 80 40";
    uint8_t code = 0;   ///< 0xDD: the values are priorities.
    int countError = 0; ///< How many more it says than there are.
    uint8_t sequence = 0;
};

std::string Big16(int number) {
    return {static_cast<char>(number >> 8), static_cast<char>(number)};
}

std::string MakeRoot(char vector, char sender) {
    return FromHex("00 10 00 00 41 53 43 2d 45 31 2e 31 37 00 00 00 70 71 00 00 00") + vector +
           std::string(16, sender);
}

std::string Make(const Frame& frame) {
    const std::string values = FromHex(frame.values);
    return MakeRoot(4, frame.sender) + FromHex("70 5b 00 00 00 02 54 65 73 74 00x60") +
           static_cast<char>(frame.priority) + FromHex("00 00") + static_cast<char>(frame.sequence) +
           static_cast<char>(frame.options) + Big16(frame.universe) + FromHex("70 0e 02 a1 00 00 00 01") +
           Big16(static_cast<int>(values.size()) + 1 + frame.countError) + static_cast<char>(frame.code) +
           values;
}

/// As it was before the standard.
std::string MakeOld(const Frame& frame) {
    const std::string values = FromHex(frame.values);
    return MakeRoot(3, frame.sender) + FromHex("70 37 00 00 00 02 54 65 73 74 00x28") +
           static_cast<char>(frame.priority) + static_cast<char>(frame.sequence) + Big16(frame.universe) +
           FromHex("70 0d 02 a1") + Big16(frame.code) + FromHex("00 01") +
           Big16(static_cast<int>(values.size()) + frame.countError) + values;
}

std::string MakeAnnouncement(const std::string& universes) {
    return MakeRoot(8, 'A') +
           FromHex("70 56 00 00 00 02 54 65 73 74 00x64 70 0e 00 00 00 01 00 00 " + universes);
}

class SACNTest : public ProviderFixture<SACN> {
protected:
    SACNTest() : ProviderFixture(Settings) {}

    /// While all of them go on sending, in this order.
    bool ShowsWhileSending(const std::vector<std::string>& packets, const String& key,
                           const Channels& channels) {
        return HappensSoon([&] {
            for (const std::string& packet : packets)
                Send(packet);
            return Read(key) == channels;
        });
    }
};

TEST_F(SACNTest, TakesBothFormsAndNothingElse) {
    const std::string old = MakeOld({.universe = 3});
    const std::string good = Make({});
    for (size_t length = 0; length < 126; ++length)
        Send(good.substr(0, length));
    for (size_t length = 0; length < 90; ++length)
        Send(old.substr(0, length));
    Send(Make({.countError = -4})); // No start code.
    Send(Make({.code = 0x17}));     // Text.
    Send(Make({.universe = 2}));
    ASSERT_TRUE(Shows(U"BSRE131/2", {255, 128, 64}));
    EXPECT_FALSE(Read(U"BSRE131/1"));
    EXPECT_FALSE(Read(U"BSRE131/3"));

    Send(old);
    EXPECT_TRUE(Shows(U"BSRE131/3", {255, 128, 64}));
    Send(Make({.universe = 257, .values = "07", .countError = 500}));
    EXPECT_TRUE(Shows(U"BSRE131/257", {7}));
    const auto universe = manager_->FindUniverse(manager_->FindUniverseByPathKey(U"BSRE131/257"));
    ASSERT_TRUE(universe);
    EXPECT_EQ(universe->GetDisplayName(), String(U"sACN Universe 257"));
    EXPECT_EQ(universe->GetShortKey(), String(U"sACN00257"));
    EXPECT_EQ(universe->GetNumber(), 0);
    Send(Make({.universe = 257, .values = "08x527"})); // More than there is room for.
    EXPECT_TRUE(Shows(U"BSRE131/257", std::vector<int>(512, 8)));
}

TEST_F(SACNTest, TheHighestPriorityWinsEachChannel) {
    using Form = std::string (*)(const Frame&);
    const struct {
        uint16_t universe;
        String key;
        Form first;
        Form second;
    } cases[] = {
        {1, U"BSRE131/1", Make, Make},
        {2, U"BSRE131/2", MakeOld, MakeOld},
        {3, U"BSRE131/3", Make, MakeOld},
    };
    for (const auto& [universe, key, first, second] : cases) {
        const std::string a = first({.universe = universe, .values = "0a 14 1e"});
        // 0 is the usual one, 100.
        const std::string b =
            second({.sender = 'B', .priority = 0, .universe = universe, .values = "14 0a 1e"});
        EXPECT_TRUE(ShowsWhileSending({a, b}, key, {{20, 20, 30}, {}}));
        const std::string c =
            second({.sender = 'B', .priority = 120, .universe = universe, .values = "01 02 00"});
        EXPECT_TRUE(ShowsWhileSending({a, c}, key, {{1, 2}, {}}));
        // None for the first channel, more than anybody's for the second one, and the usual for those not
        // named.
        const std::string priorities = first({.universe = universe, .values = "00 c8", .code = 0xDD});
        EXPECT_TRUE(ShowsWhileSending({a, c, priorities}, key, {{1, 20}, {}}));
    }
    // Who is silent counts no more and leaves the stage to others, and his priorities are forgotten.
    std::vector<std::string> kept;
    for (const auto& each : cases)
        kept.push_back(each.first({.universe = each.universe, .values = "0a 14 1e"}));
    for (const auto& each : cases)
        EXPECT_TRUE(ShowsWhileSending(kept, each.key, {{10, 20, 30}, {}}));
    EXPECT_TRUE(HappensSoon([&] { return manager_->GetUniverses().empty(); }));
    EXPECT_FALSE(provider_.IsReceiving());
}

TEST_F(SACNTest, PreviewsArriveAsTheyWereSent) {
    const std::string preview = Make({.sender = 'B', .options = 0x80, .values = "05 06"});
    EXPECT_TRUE(ShowsWhileSending({Make({}), preview}, U"BSRE131/1", {{255, 128, 64}, {5, 6}}));
    EXPECT_TRUE(ShowsWhileSending({Make({.values = "00"}), preview}, U"BSRE131/1", {{0, 128, 64}, {5, 6}}));
}

/// As from a desk with two cards, one of which has the longer way.
TEST_F(SACNTest, LatePacketsDontCount) {
    const struct {
        uint8_t sequence;
        std::vector<int> levels; ///< afterwards
    } cases[] = {{5, {1}}, {4, {1}}, {242, {1}}, {5, {4}}, {241, {5}}, {5, {6}}, {250, {6}}, {6, {8}}};
    for (const auto make : {Make, MakeOld}) {
        int level = 0;
        for (const auto& [sequence, levels] : cases) {
            Send(make({.values = std::string("0") + std::to_string(++level), .sequence = sequence}));
            Send(Make({.universe = 2, .values = std::string("0") + std::to_string(level)}));
            ASSERT_TRUE(Shows(U"BSRE131/2", {level}));
            EXPECT_EQ(Read(U"BSRE131/1"), (Channels{levels, {}})) << level;
        }
        // Previews are counted apart. And who is only late counts as silent.
        Send(Make({.options = 0x80, .values = "09", .sequence = 1}));
        EXPECT_TRUE(Shows(U"BSRE131/1", {8}, {9}));
        EXPECT_TRUE(ShowsWhileSending({make({.values = "07", .sequence = 5})}, U"BSRE131/1", {{7}, {}}));
    }
}

/// Universe 2 goes with the sender's last packet, so by then he is forgotten in universe 1, too.
TEST_F(SACNTest, TheStageStaysLitWhileOthersPreview) {
    const std::string preview = Make({.sender = 'B', .options = 0x80, .values = "05 06"});
    EXPECT_TRUE(ShowsWhileSending({Make({}), Make({.universe = 2}), preview}, U"BSRE131/1",
                                  {{255, 128, 64}, {5, 6}}));
    EXPECT_TRUE(HappensSoon([&] {
        Send(preview);
        return !Read(U"BSRE131/2");
    }));
    EXPECT_EQ(Read(U"BSRE131/1"), (Channels{{255, 128, 64}, {5, 6}}));
}

TEST_F(SACNTest, JoinsTheGroupsOfChosenAndOfAnnouncedUniverses) {
    constexpr uint32_t FirstGroup = 0xEFFF0000; // 239.255.0.0
    Send(Make({.universe = 2}), FirstGroup + 2);
    EXPECT_TRUE(Shows(U"BSRE131/2", {255, 128, 64}));
    // 300 and 1, and a universe that doesn't exist.
    Send(MakeAnnouncement("01 2c 00 01 fa 00"), 0xEFFFFAD6);
    EXPECT_TRUE(HappensSoon([&] {
        Send(Make({.universe = 300}), FirstGroup + 300);
        return Read(U"BSRE131/300").has_value();
    }));
}

TEST_F(SACNTest, KeepsTheChosenUniversesInOrder) {
    const auto properties = provider_.GetSettingsProperties();
    auto& first = dynamic_cast<Core::Types::IntProperty&>(*properties[2]);
    auto& last = dynamic_cast<Core::Types::IntProperty&>(*properties[3]);
    const auto range = [&] { return std::pair(first.GetValue(), last.GetValue()); };
    last.SetValue(1000);
    EXPECT_EQ(range(), std::pair(489, 1000));
    first.SetValue(1);
    EXPECT_EQ(range(), std::pair(1, 512));
    first.SetValue(600);
    EXPECT_EQ(range(), std::pair(600, 600));
    last.SetValue(5);
    EXPECT_EQ(range(), std::pair(5, 5));
}

TEST_F(SACNTest, DamagedPacketsDoNoHarm) {
    SendDamaged({Make({}), Make({.options = 0x80}), Make({.values = "00 c8", .code = 0xDD}), MakeOld({}),
                 MakeAnnouncement("00 01 01 2c 00 02")},
                U"BSRE131/1");
}

} // namespace
} // namespace Communication::Providers
