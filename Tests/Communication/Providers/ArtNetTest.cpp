/*
 * Sends hand-made Art-Net packets to the provider over loopback and compares the universes and
 * poll replies that come of them. One test follows a universe from its first sender to the next,
 * one checks replies byte by byte, and one sends damaged packets. Refused packets go out before a
 * good one, so that waiting for the good one's levels also gives the others time to do wrong.
 */
#include "Communication/Providers/Levels/ArtNet.h"

#include "ProviderFixture.h"

namespace Communication::Providers {
namespace {

using Core::Types::String;

const std::string Identifier = FromHex("41 72 74 2d 4e 65 74 00");

// The port address comes low byte first: "23 01" is 0x0123, or 291. The levels start with their
// count, high byte first, which callers write themselves so that it can be wrong.
std::string MakeFrame(const std::string& portAddress, const std::string& levels) {
    return Identifier + FromHex("00 50 00 0e 00 01 " + portAddress + " " + levels);
}

class ArtNetTest : public ProviderFixture<ArtNet> {};

TEST_F(ArtNetTest, EachPortAddressIsAUniverseOfItsFirstSender) {
    Send(MakeFrame("00 00", "00 06 01 02"));        // Cut off.
    Send(MakeFrame("00 00", "02 01 00x513"));       // Too many.
    Send(FromHex("41 72 74 2d 4e 65 74 01 00 50")); // Another protocol.
    Send(MakeFrame("23 01", "00 04 ff 80 40 00"));
    EXPECT_TRUE(Shows(U"ArtNet/291", {255, 128, 64}));
    // The cut and the overlong frame both name port address 0, so levels here would mean that one
    // of them got through.
    EXPECT_EQ(Read(U"ArtNet/0"), Channels());
    EXPECT_TRUE(provider_.IsReceiving());
    EXPECT_EQ(provider_.GetStatus(), Base::Provider::Status::Working);

    const auto universe = manager_->FindUniverse(manager_->FindUniverseByPathKey(U"ArtNet/291"));
    EXPECT_EQ(universe->GetDisplayName(), String(U"ArtNet Universe 3, Sub-Net 2, Net 1 (Input 2)"));
    EXPECT_EQ(universe->GetShortKey(), String(U"ArtNet000010203"));
    EXPECT_EQ(universe->GetNumber(), 0x23);

    // Short frames leave the other channels as they are. A second sender has to wait.
    Send(MakeFrame("23 01", "00 02 01 02"), Loopback, 1);
    Send(MakeFrame("23 01", "00 02 07 08"));
    // The 64 is left from the longer frame before, and the second sender's 1 and 2 must not stay.
    EXPECT_TRUE(Shows(U"ArtNet/291", {7, 8, 64}));
    EXPECT_TRUE(HappensSoon([&] { return !Read(U"ArtNet/291"); }));
    // The first sender's levels have gone by now, so the second one may take over, and the 64
    // doesn't come back.
    Send(MakeFrame("23 01", "00 02 01 02"), Loopback, 1);
    EXPECT_TRUE(Shows(U"ArtNet/291", {1, 2}));
}

TEST_F(ArtNetTest, AnswersPolls) {
    // The answer comes to the protocol's port, whichever one the poll has left.
    const int console = Platform::OpenDatagramSocket({Loopback + 1, port_});
    const auto receive = [console] {
        std::string reply(1000, 0);
        Platform::SocketAddress from;
        reply.resize(Platform::ReceiveDatagram(console, from, reply.data(), 1000));
        return reply;
    };
    const std::string poll = Identifier + FromHex("00 20 00 0e 02 00");
    for (const std::string& request : {poll, poll + std::string(8, '\0')}) {
        Send(request, Loopback, 1);
        // Two polls in a row are to bring one set of 17 replies.
        Send(request, Loopback, 1);
        std::string replies;
        ASSERT_TRUE(HappensSoon([&] { return (replies += receive()).size() >= 17 * 239; }));
        ASSERT_EQ(replies.size(), 17 * 239);
        // The address in the replies isn't known beforehand, so it is taken from the first one,
        // behind 8 bytes of identifier and 2 of opcode.
        const std::string address = replies.substr(10, 4);
        const auto make = [&](const std::string& subnet, const std::string& outputs, const std::string& end) {
            return Identifier + FromHex("00 21") + address +
                   FromHex("36 19 00x3 " + subnet +
                           " 00 ff 00 f0 f0 7f 54 72 65 6c 76 61 6e 00x11 54 72 65 6c 76 61 6e 00x57 00x64 "
                           "00 04 85 85 85 85 00x8 00x4 " +
                           outputs + " 00x6 06 00x6") +
                   end;
        };
        // Simple consoles keep the last one.
        EXPECT_EQ(replies.substr(16 * 239), make("00", "00 01 02 03", FromHex("00x32")));
        // Replies go down by four port addresses at a time: number 16 starts at 0, so number 11
        // starts at 5 * 4 = 20, which is 0x14.
        EXPECT_EQ(replies.substr(11 * 239, 239), make("01", "14 15 16 17", address + FromHex("06 00x27")));
    }
    Platform::CloseSocket(console);
}

TEST_F(ArtNetTest, DamagedPacketsDoNoHarm) {
    SendDamaged({MakeFrame("00 00", "00 04 ff 80 40 00"), Identifier + FromHex("00 20 00 0e 02 00")},
                U"ArtNet/0");
}

} // namespace
} // namespace Communication::Providers
