#include "Communication/Providers/Motion/Kinesys.h"

#include "Communication/Providers/Motion/KinesysConstruct.h"
#include "MotionProviderFixture.h"

namespace Communication::Providers {
namespace {

/// With angles in hundredths of a degree.
std::string Make(uint16_t sequence, int count, const std::string& records) {
    return FromHex("4b 49 4e 45 53 59 53 20 4e 45 54 00 00 03 00 01 00 00") +
           static_cast<char>(sequence >> 8) + static_cast<char>(sequence) + static_cast<char>(count) +
           FromHex("00x9 " + records);
}

const std::string AtOne = "01 2c 00 00 03 e8 00x4"; // Construct 3, x.
const std::string AtZero = "01 2c 00 00 00 00 00x4";
const std::string High = "01 2d 00 00 09 c4 00x4"; // Its z.

class KinesysTest : public MotionProviderFixture<Kinesys> {
protected:
    KinesysTest() : MotionProviderFixture("Kinesys") {}
};

TEST_F(KinesysTest, TakesWhatIsNew) {
    Send(Make(1, 2, AtOne + " " + High));
    EXPECT_TRUE(IsAt(U"Kinesys/3", {1, 0, 2.5f}));
    EXPECT_EQ(manager_->GetMotionConstructs().front().displayName, U"Kinesys Construct 3");
    Send(Make(200, 1, AtOne));
    Send(Make(100, 1, "01 90 00 00 00 00 00x4")); // Construct 4, too late.
    Send(Make(32200, 1, AtOne));
    Send(Make(200, 2, AtZero + " " + High)); // Around again.
    EXPECT_TRUE(IsAt(U"Kinesys/3", {0, 0, 2.5f}));
    EXPECT_TRUE(IsGone(U"Kinesys/4"));
    // A controller that starts again counts from 0.
    EXPECT_TRUE(HappensSoon([&] { return IsGone(U"Kinesys/3"); }));
    Send(Make(0, 1, AtOne));
    EXPECT_TRUE(IsAt(U"Kinesys/3", {1, 0, 0}));
}

TEST_F(KinesysTest, TurnsOnAtItsRateAndStops) {
    KinesysConstruct construct(provider_, 7);
    construct.Register();
    const auto getAngle = [&] { // About z, in degrees.
        const Vector3f x = ReadPlace(U"Kinesys/7").value_or(Matrix4f()).GetAxis(0);
        return std::atan2(x.y, x.x) * 57.29578f;
    };
    construct.SetRotation(&Vector3f::z, 30, 10, 1000);
    construct.Publish(1000);
    EXPECT_NEAR(getAngle(), 30, 1e-3);
    construct.Publish(1500);
    EXPECT_NEAR(getAngle(), 35, 1e-3);
    construct.SetRotation(&Vector3f::z, 30, 0, 1500); // In the same millisecond.
    construct.Publish(1540);
    EXPECT_NEAR(getAngle(), 30, 1e-3);
}

TEST_F(KinesysTest, DamagedPacketsDoNoHarm) {
    SendDamagedMotion({Make(1, 2, AtOne + " " + High), Make(2, 1, "01 2f 7f ff ff ff 7f ff 00 00")});
}

} // namespace
} // namespace Communication::Providers
