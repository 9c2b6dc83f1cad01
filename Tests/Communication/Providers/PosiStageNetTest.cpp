#include "Communication/Providers/Motion/PosiStageNet.h"

#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/TestMechanics.h"
#include "MotionProviderFixture.h"

namespace Communication::Providers {
namespace {

/// Tracker 1, with one chunk of 12 bytes: a position (0), a speed (1) or an orientation (2).
std::string Make(const std::string& kind, const std::string& vector) {
    return FromHex("55 67 28 80 00 00 0c 00 00x8 02 00 01 01 01 00 14 80 01 00 10 80 " + kind + " 00 0c 00 " +
                   vector);
}

const std::string AtOneTwoThree = Make("00", "00 00 80 3f 00 00 00 40 00 00 40 40");
const std::string Names =
    FromHex("56 67 28 80 00 00 0c 00 00x8 02 00 01 01 01 00 04 00 44 65 73 6b 02 00 0c 80 "
            "01 00 08 80 00 00 04 00 41 6e 6e 61");

class PosiStageNetTest : public MotionProviderFixture<PosiStageNet> {
protected:
    PosiStageNetTest() : MotionProviderFixture("PosiStageNet") {}
    String GetName() {
        const auto constructs = manager_->GetMotionConstructs();
        return constructs.empty() ? String() : constructs.front().displayName;
    }
};

TEST_F(PosiStageNetTest, MovesAndNamesTrackers) {
    Send(AtOneTwoThree);
    EXPECT_TRUE(IsAt(U"PosiStageNet/1", {1, 2, -3}));
    EXPECT_EQ(GetName(), U"PosiStageNet Tracker 1");
    EXPECT_TRUE(HappensSoon([&] {
        Send(Names);
        Send(AtOneTwoThree);
        return GetName() == U"Desk Tracker 1, Anna";
    }));
    // By a quarter about its z axis, which is the opposite of ours.
    EXPECT_TRUE(HappensSoon([&] {
        Send(AtOneTwoThree);
        Send(Make("02", "00 00 00 00 00 00 00 00 db 0f c9 3f"));
        const std::optional<Matrix4f> place = ReadPlace(U"PosiStageNet/1");
        return place && std::abs(place->m[1] + 1) < 1e-6f;
    }));
}

TEST_F(PosiStageNetTest, IgnoresWhatMakesNoSense) {
    const std::string packets[] = {
        Make("00", "00x12") + '\0',                        // Longer than it says.
        Make("00", "00 00 c0 7f 00 00 00 40 00 00 40 40"), // No number.
        Make("00", "00 00 80 7f 00 00 00 40 00 00 40 40"), // Infinite.
        Make("02", "ff ff 7f 7f ff ff 7f 7f 00 00 00 00"), // Infinite as a length.
    };
    Send(AtOneTwoThree);
    ASSERT_TRUE(IsAt(U"PosiStageNet/1", {1, 2, -3}));
    for (const std::string& packet : packets)
        Send(packet);
    std::string second = AtOneTwoThree;
    second[24] = 2; // The number of the tracker.
    Send(second);
    ASSERT_TRUE(IsAt(U"PosiStageNet/2", {1, 2, -3}));
    const Matrix4f place = Matrix4f::CreateTranslation(1, 2, -3);
    EXPECT_EQ(ReadPlace(U"PosiStageNet/1").value_or(place), place);
}

TEST_F(PosiStageNetTest, DamagedPacketsDoNoHarm) {
    SendDamagedMotion({AtOneTwoThree, Names, Make("01", "00 00 80 3f 00x8"), Make("02", "00 00 80 3f 00x8")});
}

/// 100 trackers, 60 times a second, while projects come and go. For the thread sanitizer; `--gtest_repeat`
/// makes it longer.
TEST_F(PosiStageNetTest, DrivesOneProjectAfterTheOther) {
    using Model::Base::MotionFixture;
    constexpr uint8_t TrackerCount = 100;
    std::atomic<bool> isRunning = true;
    std::thread tracking([&] {
        std::string packet = AtOneTwoThree;
        while (isRunning) {
            for (uint8_t number = 0; number < TrackerCount; ++number) {
                packet[24] = static_cast<char>(number);
                Send(packet);
            }
            ++packet[33]; // A little to the side.
            Platform::SleepUntil(Platform::Nanoseconds() + 1'000'000'000 / 60);
        }
    });
    for (int i = 0; i < 5; ++i) {
        Model::RealTime::TestManager frames;
        const auto project = Model::Base::Project::Create();
        for (uint8_t number = 0; number < TrackerCount; ++number) {
            auto fixture = std::make_unique<MotionFixture>(project.get());
            fixture->motionType = MotionFixture::MotionType::Construct;
            fixture->construct.Store({{}, Core::Types::Format(U"PosiStageNet/{0}", number), {}});
            project->objects.AppendWithoutUndo(std::move(fixture));
        }
        EXPECT_TRUE(HappensSoon([&] {
            project->ReconnectMotionFixtures();
            frames.Run(16);
            return !project->objects.FindIf([](const Model::Base::Object& object) { // None stands still.
                return *static_cast<const MotionFixture&>(object).GetMotion() == Matrix4f();
            });
        }));
    }
    isRunning = false;
    tracking.join();
}

} // namespace
} // namespace Communication::Providers
