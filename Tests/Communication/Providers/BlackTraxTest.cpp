/*
 * Builds motion packets byte by byte, sends them to the provider and reads back where its trackers
 * are. The packet tests cover both byte orders, nonsense, silence and too many names, and go
 * through the network, so they wait for results. The tracker tests leave the network out: they
 * call one tracker directly and pass the time in milliseconds themselves, which makes the expected
 * places exact. There, a position has to be set before publishing shows anything.
 */
#include "Communication/Providers/Motion/BlackTrax.h"

#include "Communication/Providers/Motion/BlackTraxTracker.h"
#include "MotionProviderFixture.h"

namespace Communication::Providers {
namespace {

/// Numbers are big-endian. The name is that of the one trackable in it.
std::string Make(const std::string& modules, int count = 1, const std::string& name = "Anna") {
    // Lengths count their own headers. For "Anna" with one position module, the content is 1 + 4 +
    // 1 + 29 = 35 bytes, the trackable 38 and the packet 56. They are written as one byte each, so
    // a whole packet must stay below 256 bytes. A count that doesn't match the modules is written
    // as it is.
    const std::string content =
        static_cast<char>(name.size()) + name + static_cast<char>(count) + FromHex(modules);
    const std::string trackable = FromHex("01 00") + static_cast<char>(content.size() + 3) + content;
    return FromHex("41 54 43 34 00 02 00 00 00 01 00 00") + static_cast<char>(trackable.size() + 18) +
           FromHex("00x4 01") + trackable;
}

// The length 0x1d is 29: 5 bytes up to the numbers and three doubles of 8. A double that starts
// with 3f f0 is 1, with 40 00 it is 2, and with 40 08 it is 3.
const std::string AtOneTwoThree = "02 00 1d 00 00 3f f0 00x6 40 00 00x6 40 08 00x6";
const std::string AtZero = "02 00 1d 00 00 00x24";
// 7f f8 starts a NaN in the place of x.
const std::string AtNoNumber = "02 00 1d 00 00 7f f8 00x6 40 00 00x6 40 08 00x6";
const std::string TurnedAboutX = "04 00 1f 00 00 01 23 3f f9 21 fb 54 44 2d 18 00x16"; // By a quarter.

class BlackTraxTest : public MotionProviderFixture<BlackTrax> {
protected:
    BlackTraxTest() : MotionProviderFixture("BlackTrax") {}
};

TEST_F(BlackTraxTest, MovesTrackersInBothByteOrders) {
    Send(Make(AtOneTwoThree));
    EXPECT_TRUE(IsAt(U"BlackTrax/Anna", {1, 2, 3}));
    EXPECT_TRUE(provider_.IsReceiving());
    EXPECT_EQ(manager_->GetMotionConstructs().front().displayName, U"BlackTrax Tracker Anna");
    // Moves the tracker away, or the next check would pass with the old place even if the
    // little-endian packet were ignored.
    Send(Make(AtZero));
    EXPECT_TRUE(IsAt(U"BlackTrax/Anna", {}));
    // The same 56 bytes (0x38) as from Make, with the bytes of the numbers turned round. The 00 02
    // behind the first four bytes is the same in both orders.
    Send(FromHex("54 41 34 43 00 02 01 00 00 00 00 38 00 00x4 01 01 26 00 04 41 6e 6e 61 01 02 1d 00 00 00 "
                 "00x6 f0 3f 00x6 00 40 00x6 08 40"));
    EXPECT_TRUE(IsAt(U"BlackTrax/Anna", {1, 2, 3}));

    // An unknown module before the one that counts, and another name.
    Send(Make("03 00 05 00 00 " + TurnedAboutX + " " + AtZero, 3, "anna"));
    ASSERT_TRUE(IsAt(U"BlackTrax/anna", {}));
    // A quarter turn about x takes the y axis to z. The turn and the position come from different
    // modules of one trackable and have to end up in one matrix.
    const Vector3f y = ReadPlace(U"BlackTrax/anna").value().GetAxis(1);
    EXPECT_NEAR(y.z, 1, 1e-6);
    EXPECT_TRUE(IsAt(U"BlackTrax/Anna", {1, 2, 3}));
}

TEST_F(BlackTraxTest, IgnoresWhatMakesNoSense) {
    std::string otherVersion = Make(AtOneTwoThree);
    std::swap(otherVersion[4], otherVersion[5]);
    std::string otherOrder = Make("04 00 1f 00 00 03 21 3f f9 21 fb 54 44 2d 18 00x16");
    const std::string packets[] = {
        otherVersion,
        otherOrder,
        Make(AtOneTwoThree) + '\0', // Longer than it says.
        Make(AtNoNumber),
        Make("02 00 1d 00 00 7f ef ff ff ff ff ff ff 00x16"), // Too large for us.
        Make("02 00 1d 00 00 3f f0"),                         // Cut off.
        Make("03 00 00 " + AtOneTwoThree, 2),                 // Shorter than itself.
    };
    for (const std::string& packet : packets) {
        // Puts Anna at zero first, so that a place taken from the bad packet would show.
        Send(Make(AtZero));
        Send(packet);
        // Packets are handled in the order they arrive, so once this one shows, the bad one has
        // had its turn.
        Send(Make(AtOneTwoThree, 1, "Last"));
        ASSERT_TRUE(IsAt(U"BlackTrax/Last", {1, 2, 3}));
        const std::optional<Matrix4f> place = ReadPlace(U"BlackTrax/Anna");
        // Anna may be missing as well, since a silent tracker goes after a while and a slow run
        // can take that long.
        EXPECT_TRUE(!place || *place == Matrix4f()) << &packet - packets;
        // Without a fresh start, "Last" would still be in place from the round before, and waiting
        // for it would prove nothing.
        provider_.Cleanup();
        ASSERT_TRUE(provider_.Initialize());
    }
}

TEST_F(BlackTraxTest, SilentTrackersGoAndComeBack) {
    // Taken before sending, so the measured time can't come out shorter than the silence really
    // was.
    const uint64_t start = Platform::Milliseconds();
    Send(Make(AtOneTwoThree));
    ASSERT_TRUE(IsAt(U"BlackTrax/Anna", {1, 2, 3}));
    EXPECT_TRUE(HappensSoon([&] { return IsGone(U"BlackTrax/Anna"); }));
    EXPECT_GE(Platform::Milliseconds() - start, 1000U);
    EXPECT_TRUE(HappensSoon([&] { return !provider_.IsReceiving(); }));
    Send(Make(AtOneTwoThree));
    EXPECT_TRUE(IsAt(U"BlackTrax/Anna", {1, 2, 3}));
}

TEST_F(BlackTraxTest, HoldsOnlySoManyTrackers) {
    size_t most = 0;
    EXPECT_TRUE(HappensSoon([&] {
        // Six packets of 200 names make 1200, more than the 1024 that may be held. Counting from
        // 1000 keeps each name at four digits and each trackable at 4 + 4 + 1 = 9 bytes, without
        // modules. A packet then has 1818 bytes, which needs both bytes of the length.
        for (int first = 1000; first < 2200; first += 200) {
            std::string trackables;
            for (int i = first; i < first + 200; ++i)
                trackables += FromHex("01 00 09 04") + std::to_string(i) + '\0';
            const size_t length = trackables.size() + 18;
            Send(FromHex("41 54 43 34 00 02 00 00 00 01 00") + static_cast<char>(length >> 8) +
                 static_cast<char>(length) + FromHex("00x4 c8") + trackables);
        }
        // Keeps the highest number seen, as trackers may go again between two rounds.
        most = std::max(most, manager_->GetMotionConstructs().size());
        return most >= 1024;
    }));
    EXPECT_EQ(most, 1024U);
}

TEST_F(BlackTraxTest, DamagedPacketsDoNoHarm) {
    SendDamagedMotion({Make(AtOneTwoThree), Make(TurnedAboutX + " " + AtZero, 2),
                       Make("20 00 33 3f f0 00x22 00x12 3f 80 00 00 00x8")});
}

/// With a clock of its own.
class TrackerTest : public BlackTraxTest {
protected:
    TrackerTest() { tracker_.Register(); }
    Vector3f GetPlace() { return ReadPlace(U"BlackTrax/Test").value_or(Matrix4f()).GetTranslation(); }

    BlackTraxTracker tracker_{provider_, U"Test"};
};

TEST_F(TrackerTest, GoesOnAtItsVelocity) {
    tracker_.SetVelocity({1, 0, 0}, 900);
    tracker_.Publish(950);
    EXPECT_FALSE(ReadPlace(U"BlackTrax/Test")); // Nobody knows where it is.
    tracker_.SetPosition({5, 0, 0}, 1000);
    // The velocity is per second and counts from the time of the position, not from its own: 40 ms
    // after 1000, x is 5.04.
    for (uint32_t time = 0; time <= 1000; time += 40) {
        tracker_.Publish(1000 + time);
        EXPECT_NEAR(GetPlace().x, 5 + static_cast<float>(time) / 1000, 1e-5);
    }
    tracker_.SetPosition({5, 0, 0}, 2000);
    tracker_.SetVelocity({}, 2000);
    tracker_.Publish(2000);
    EXPECT_EQ(GetPlace(), Vector3f(5, 0, 0));
}

TEST_F(TrackerTest, StandsWhenTheSamePositionKeepsArriving) {
    tracker_.SetVelocity({1, 0, 0}, 1000);
    // A repeated position doesn't restart the movement, which runs on from the first arrival: x is
    // 5.24 at 1240. At 1260 the tracker counts as standing and is back at 5.
    for (uint32_t time = 1000; time <= 3000; time += 20) {
        tracker_.SetPosition({5, 0, 0}, time);
        tracker_.Publish(time);
        EXPECT_NEAR(GetPlace().x, time < 1250 ? 5 + static_cast<float>(time - 1000) / 1000 : 5, 1e-5) << time;
    }
    // A new position sets it moving again with the velocity from long before: 100 ms later it is
    // at 6.1.
    tracker_.SetPosition({6, 0, 0}, 3000);
    tracker_.Publish(3100);
    EXPECT_NEAR(GetPlace().x, 6.1f, 1e-5);
}

TEST_F(TrackerTest, StandsWhereItWasLastSeen) {
    for (uint32_t i = 1; i <= 10000; ++i) {
        const auto x = static_cast<float>(i);
        tracker_.SetPosition({-x, 0, 0}, i);
        tracker_.Publish(i);
        // Two positions lie 2 * x apart with no time between them. A speed worked out from them
        // would divide by zero, so the place must be exactly the last one received.
        tracker_.SetPosition({x, 0, 0}, i); // In the same millisecond.
        tracker_.Publish(i + 40);
        ASSERT_EQ(GetPlace().x, x);
    }
}

} // namespace
} // namespace Communication::Providers
