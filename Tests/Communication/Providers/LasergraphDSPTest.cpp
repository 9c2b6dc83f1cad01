#include "Communication/Providers/Lasers/LasergraphDSP.h"

#include "AllocationCounter.h"
#include "LasergraphPacket.h"
#include "ProviderFixture.h"

namespace Communication::Providers {
namespace {

/// Takes packets without a network.
class LasergraphDSPTest : public ProviderFixture<LasergraphDSP> {
protected:
    LasergraphDSPTest() { provider_.Cleanup(); }
    ~LasergraphDSPTest() override { static_cast<void>(provider_.Initialize()); }

    void Take(const std::string& packet) {
        link_.OnDatagram(socket_, Loopback, 0, reinterpret_cast<const uint8_t*>(packet.data()),
                         static_cast<uint32_t>(packet.size()));
    }

    LasergraphDSP& link_ = static_cast<LasergraphDSP&>(provider_);
    Core::Networking::UDPSocket socket_;
};

TEST_F(LasergraphDSPTest, ReadsPoints) {
    const std::string packet = MakeLasergraphPacket(1, 1, 1, FromHex("7f 80 f0 01 02 03 80 7f 0f ff 00 00"));
    Take(packet.substr(1));
    Take(packet + '\0');
    EXPECT_FALSE(provider_.IsReceiving());
    Take(packet);
    Base::LiveBinding binding{{}, U"LasergraphDSP/0", {}};
    struct : Base::MediaStreamConsumer {
        void HandleMediaStreamGone() override {}
    } consumer;
    const auto conduit = manager_->AttachMediaStreamConsumer(binding, consumer);
    ASSERT_TRUE(conduit);
    EXPECT_EQ(binding.displayName, U"Test - Virtual Laser 1");
    const auto points = conduit->GetFrame()->GetPoints();
    ASSERT_EQ(points.size(), 2U);
    EXPECT_EQ(std::tuple(points[0].x, points[0].y, points[0].red, points[0].green, points[0].blue),
              std::tuple(1, 0, 1, 2, 3));
    EXPECT_EQ(std::tuple(points[1].x, points[1].y, points[1].red), std::tuple(0, 1, 255));
    manager_->DetachMediaStreamConsumer(binding.identity, consumer);
}

TEST_F(LasergraphDSPTest, ARunningShowAllocatesNothing) {
    if (!AllocationCounter::IsAvailable)
        GTEST_SKIP();
    const std::string points(235 * 6, '\x55');
    const std::string packets[] = {MakeLasergraphPacket(1, 1, 3, points),
                                   MakeLasergraphPacket(1, 2, 3, points),
                                   MakeLasergraphPacket(1, 3, 3, points)};
    const auto show = [&] { std::ranges::for_each(packets, [this](const auto& each) { Take(each); }); };
    show();
    const AllocationCounter counter;
    for (int i = 0; i < 100; ++i)
        show();
    EXPECT_EQ(counter.GetCount(), 0U);
}

} // namespace
} // namespace Communication::Providers
