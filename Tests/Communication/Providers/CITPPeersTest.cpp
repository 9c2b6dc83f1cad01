/*
 * Drives the list of announced media servers with a clock that the tests set by hand, so nothing
 * here waits or opens a connection. Announce() reports a server, Serve() notes the ports that are
 * tried and answers each try with isReachable_, and last_ keeps the peer tried last, so that a
 * test can end its session.
 */
#include "Communication/Providers/CITP/CITPPeers.h"

#include <gtest/gtest.h>

namespace Communication::Providers {
namespace {

class CITPPeersTest : public testing::Test {
protected:
    void Announce(uint16_t port, uint32_t now) {
        peers_.Update({.type = U"MediaServer", .address = 1, .listeningPort = port}, now);
    }
    /// The ports that are tried.
    std::vector<uint16_t> Serve(uint32_t now) {
        std::vector<uint16_t> ports;
        peers_.Serve(now, [&](CITPPeer& peer) {
            ports.push_back(peer.listeningPort);
            last_ = &peer;
            return isReachable_;
        });
        return ports;
    }

    using Ports = std::vector<uint16_t>;

    CITPPeers peers_;
    bool isReachable_ = false;
    CITPPeer* last_ = nullptr;
};

TEST_F(CITPPeersTest, TriesAgainAsLongAsAServerAnnouncesItself) {
    const uint32_t start = UINT32_MAX - 3000; // The clock goes around.
    Announce(5, start);
    EXPECT_EQ(Serve(start), Ports{5});
    uint32_t now = start;
    // The announcements 1000 to 9000 ms after the failed try bring no new one, that at 10000 does.
    // The difference stays right when now passes zero, because it is taken modulo 2^32.
    for (isReachable_ = true; now - start < 9000;) {
        Announce(5, now += 1000);
        EXPECT_EQ(Serve(now), Ports());
    }
    Announce(5, now += 1000);
    EXPECT_EQ(Serve(now), Ports{5});
    Announce(5, now += 20000);
    EXPECT_EQ(Serve(now), Ports()); // It is connected.

    last_->HandleSessionEnd();
    EXPECT_EQ(Serve(now += 1000), Ports()); // It may have been switched off.
    Announce(5, now);
    EXPECT_EQ(Serve(now), Ports{5});
}

TEST_F(CITPPeersTest, ForgetsSilentServersThatHaveNoSession) {
    EXPECT_TRUE(peers_.IsEmpty());
    Announce(5, 0);
    isReachable_ = true;
    Serve(0);
    // The server has been silent for 60 s here, and its session alone keeps it in the list.
    Serve(60000);
    EXPECT_FALSE(peers_.IsEmpty());
    last_->HandleSessionEnd();
    Serve(60000);
    EXPECT_TRUE(peers_.IsEmpty());
    Announce(5, 60000);
    EXPECT_EQ(Serve(60000), Ports{5}); // As if it were new.
}

TEST_F(CITPPeersTest, ForgedAnnouncementsDontKeepNewServersWaiting) {
    for (uint16_t port = 1; port <= 60; ++port)
        Announce(port, 0);
    uint32_t now = 0;
    // Fifteen rounds of four tries reach each of the 60 ports once, if untried ones go before
    // those that may be tried again.
    for (; now < 15000; now += 1000) {
        EXPECT_EQ(Serve(now).size(), 4U);
        for (uint16_t port = 1; port <= 60; ++port)
            Announce(port, now);
    }
    for (uint16_t port = 101; port <= 200; ++port) // Four find room.
        Announce(port, now);
    EXPECT_EQ(Serve(now), (Ports{101, 102, 103, 104}));
    EXPECT_EQ(Serve(now), (Ports{1, 2, 3, 4}));
}

} // namespace
} // namespace Communication::Providers
