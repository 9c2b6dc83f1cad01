#include "Communication/Providers/Lasers/LaserDevice.h"

#include "Communication/Providers/Lasers/LasergraphDSP.h"
#include "ProviderFixture.h"

namespace Communication::Providers {
namespace {

using SourcePoint = LaserDevice::SourcePoint;

/// With two points in each piece. They are as red as the frame's number and as green as the piece's.
class LaserDeviceTest : public ProviderFixture<LasergraphDSP> {
protected:
    void Take(int frame, int index, int count, size_t pointCount = 2) {
        const std::vector<SourcePoint> points(
            pointCount, {0, 0, static_cast<uint8_t>(frame), static_cast<uint8_t>(index)});
        device_.HandlePiece(
            {static_cast<uint8_t>(frame), static_cast<uint8_t>(index), static_cast<uint8_t>(count), points},
            now_);
    }
    /// The frames and pieces of the points that are shown: "1/1 1/1 1/2".
    std::string GetShown() const {
        std::string text;
        if (const auto frame = device_.GetConduit().GetFrame())
            for (const Base::LaserImage::Point& point : frame->GetPoints())
                text +=
                    (text.empty() ? "" : " ") + std::to_string(point.red) + "/" + std::to_string(point.green);
        return text;
    }

    uint32_t now_ = 1000;
    LaserSender sender_{static_cast<LaserProvider&>(provider_), "Test", Loopback};
    LaserDevice& device_ = sender_.AddDevice(0, 2);
};

TEST_F(LaserDeviceTest, ShowsFramesWithoutGaps) {
    Take(1, 1, 3);
    Take(1, 2, 3);
    EXPECT_EQ(GetShown(), "");
    Take(1, 3, 3, 1);
    EXPECT_EQ(GetShown(), "1/1 1/1 1/2 1/2 1/3");

    Take(2, 1, 3);
    Take(2, 3, 3);
    EXPECT_EQ(GetShown(), "1/1 1/1 1/2 1/2 1/3");
    Take(17, 1, 2); // The last number that counts as a newer one.
    Take(17, 2, 2);
    EXPECT_EQ(GetShown(), "17/1 17/1 17/2 17/2");
    Take(255, 1, 1);
    Take(0, 1, 1, 0);
    EXPECT_EQ(GetShown(), "");
}

TEST_F(LaserDeviceTest, GoesOnAfterAnInterruption) {
    Take(1, 1, 2);
    Take(40, 1, 2); // Too far ahead.
    Take(40, 2, 2);
    EXPECT_EQ(GetShown(), "");
    now_ += 500;
    Take(55, 1, 2);
    Take(55, 2, 2);
    EXPECT_EQ(GetShown(), "55/1 55/1 55/2 55/2");
}

TEST_F(LaserDeviceTest, IgnoresPiecesThatFitNoFrame) {
    Take(1, 1, 0);
    Take(1, 0, 1);
    Take(1, 2, 1);
    Take(1, 1, 1, 3);
    EXPECT_EQ(GetShown(), "");
    Take(1, 1, 1);
    Take(2, 2, 2); // The first piece was lost.
    EXPECT_EQ(GetShown(), "1/1 1/1");
}

} // namespace
} // namespace Communication::Providers
