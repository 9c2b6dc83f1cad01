#include "Communication/Providers/SACN.h"

#include "ProviderFixture.h"

namespace Communication::Providers {
namespace {

using Core::Types::String;

/// With loopback as the interface, and universes 1 and 2.
constexpr std::string_view Settings =
    "1\nc Provider sACN\nx MulticastInterface=74A0B613\nx FirstUniverse=01000000\n"
    "x LastUniverse=02000000\n#\n";

const std::string Root = FromHex("00 10 00 00 41 53 43 2d 45 31 2e 31 37 00 00 00 70 71");

struct Frame {
    char sender = 'A';
    std::string priority = "64";
    std::string options = "00";
    std::string universe = "00 01";
    std::string values = "00 04 00 ff 80 40"; ///< the count, the start code, and the levels
};

std::string Make(const Frame& frame) {
    return Root + FromHex("00 00 00 04") + std::string(16, frame.sender) +
           FromHex("70 5b 00 00 00 02 54 65 73 74 00x60 " + frame.priority + " 00 00 00 " + frame.options +
                   " " + frame.universe + " 70 0e 02 a1 00 00 00 01 " + frame.values);
}

std::string MakeOld() {
    return Root + FromHex("00 00 00 03") + std::string(16, 'B') +
           FromHex("70 37 00 00 00 02 54 65 73 74 00x28 64 00 00 03 70 0d 02 a1 00 00 00 01 00 03 ff 80 40");
}

std::string MakeAnnouncement(const std::string& length, const std::string& universes) {
    return Root + FromHex("00 00 00 08") + std::string(16, 'A') +
           FromHex("70 56 00 00 00 02 54 65 73 74 00x64 " + length + " 00 00 00 01 00 00 " + universes);
}

class SACNTest : public ProviderFixture<SACN> {
protected:
    SACNTest() : ProviderFixture(Settings) {}
};

TEST_F(SACNTest, TakesBothFormsAndNothingElse) {
    const std::string old = MakeOld();
    const std::string good = Make({});
    for (size_t length = 0; length < 126; ++length)
        Send(good.substr(0, length));
    for (size_t length = 0; length < 90; ++length)
        Send(old.substr(0, length));
    Send(Make({.values = "00 00 00 ff"})); // No start code.
    Send(Make({.values = "00 04 17 ff"})); // Text.
    Send(Make({.universe = "00 02"}));
    ASSERT_TRUE(Shows(U"BSRE131/2", {255, 128, 64}));
    EXPECT_FALSE(Read(U"BSRE131/1"));
    EXPECT_FALSE(Read(U"BSRE131/3"));

    Send(old);
    EXPECT_TRUE(Shows(U"BSRE131/3", {255, 128, 64}));
    Send(Make({.universe = "01 01", .values = "02 10 00 07"})); // It has less than it says.
    EXPECT_TRUE(Shows(U"BSRE131/257", {7}));
    Send(Make({.universe = "01 01", .values = "02 10 00 08x527"})); // More than there is room for.
    EXPECT_TRUE(Shows(U"BSRE131/257", std::vector<int>(512, 8)));

    const auto universe = manager_->FindUniverse(manager_->FindUniverseByPathKey(U"BSRE131/257"));
    EXPECT_EQ(universe->GetDisplayName(), String(U"sACN Universe 257"));
    EXPECT_EQ(universe->GetShortKey(), String(U"sACN00257"));
    EXPECT_EQ(universe->GetNumber(), 0);
}

TEST_F(SACNTest, TheHighestPriorityWinsEachChannel) {
    Send(Make({.values = "00 04 00 0a 14 1e"}));
    Send(Make({.sender = 'B', .priority = "00", .values = "00 04 00 14 0a 1e"})); // 0 is the usual one, 100.
    EXPECT_TRUE(Shows(U"BSRE131/1", {20, 20, 30}));
    Send(Make({.sender = 'B', .priority = "78", .values = "00 04 00 01 02 00"}));
    EXPECT_TRUE(Shows(U"BSRE131/1", {1, 2}));
    // For channel 2 only, and for those that it doesn't name as usual.
    Send(Make({.sender = 'A', .values = "00 03 dd 00 c8"}));
    EXPECT_TRUE(Shows(U"BSRE131/1", {1, 20}));

    // Who is silent counts no more, and leaves the stage to others.
    EXPECT_TRUE(HappensSoon([&] {
        Send(Make({.values = "00 04 00 0a 14 1e"}));
        return Read(U"BSRE131/1") == Channels{{10, 20, 30}, {}};
    }));
    EXPECT_TRUE(HappensSoon([&] { return !Read(U"BSRE131/1"); }));
    EXPECT_FALSE(provider_.IsReceiving());
}

TEST_F(SACNTest, PreviewsArriveAsTheyWereSent) {
    Send(Make({}));
    Send(Make({.sender = 'B', .options = "80", .values = "00 03 00 05 06"}));
    EXPECT_TRUE(Shows(U"BSRE131/1", {255, 128, 64}, {5, 6}));
    Send(Make({.values = "00 02 00 00"}));
    EXPECT_TRUE(Shows(U"BSRE131/1", {0, 128, 64}, {5, 6}));
}

TEST_F(SACNTest, JoinsTheGroupsOfChosenAndOfAnnouncedUniverses) {
    constexpr uint32_t FirstGroup = 0xEFFF0000; // 239.255.0.0
    ASSERT_TRUE(Platform::SetMulticastInterface(senders_[0], 1));
    Send(Make({.universe = "00 02"}), FirstGroup + 2);
    EXPECT_TRUE(Shows(U"BSRE131/2", {255, 128, 64}));
    // 300 and 1, and a universe that doesn't exist.
    Send(MakeAnnouncement("70 0e", "01 2c 00 01 fa 00"), 0xEFFFFAD6);
    EXPECT_TRUE(HappensSoon([&] {
        Send(Make({.universe = "01 2c"}), FirstGroup + 300);
        return Read(U"BSRE131/300").has_value();
    }));
}

TEST_F(SACNTest, DamagedPacketsDoNoHarm) {
    SendDamaged({Make({}), Make({.options = "80"}), Make({.values = "00 03 dd 00 c8"}), MakeOld(),
                 MakeAnnouncement("70 0e", "00 01 01 2c 00 02")},
                U"BSRE131/1");
}

} // namespace
} // namespace Communication::Providers
