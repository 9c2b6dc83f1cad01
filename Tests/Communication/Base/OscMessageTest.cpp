/*
 * Checks how OSC messages are cut out of a byte stream and written into one. Receive appends bytes
 * to a buffer and decodes until no complete message is left; the rest waits for the next call. The
 * framing is recognized from the first bytes and then kept, so buffer and framing together are the
 * state of one connection. Tests that begin a new stream must set the framing back.
 */
#include "Communication/Base/OscMessage.h"

#include "../Providers/ProviderFixture.h"

namespace Communication::Base {
namespace {

using Providers::FromHex;

/// A stream, and what was read of it.
class OscMessageTest : public testing::Test {
protected:
    /// "/a 5 x": the messages that are there now, each with its integers, numbers and texts.
    std::vector<std::string> Receive(const std::string& bytes) {
        // The buffer keeps an incomplete message, so two calls in a row continue the same stream.
        EXPECT_TRUE(received_.Append(bytes.data(), static_cast<uint32_t>(bytes.size())));
        std::vector<std::string> messages;
        // Messages to this address are to be passed over without ending the loop.
        const auto isWanted = [](const Core::Types::String& address) { return address != U"/no"; };
        while (const auto message = OscMessage::Decode(framing_, received_, isWanted)) {
            std::ostringstream text;
            text << message->address.ToStdString();
            for (const OscArgument& argument : message->arguments) {
                text << ' ';
                // Types whose value isn't of interest appear as their letter alone, such as T or
                // b.
                if (argument.type == 'i')
                    text << argument.integer;
                else if (argument.type == 'f')
                    text << argument.number;
                else if (argument.type == 's')
                    text << argument.text.ToStdString();
                else
                    text << argument.type;
            }
            messages.push_back(text.str());
        }
        return messages;
    }

    OscFraming framing_ = OscFraming::Unknown;
    Core::IO::Buffer received_;
};

using Messages = std::vector<std::string>;

/// As `oscsend` writes it.
const std::string Selection =
    FromHex("2f 65 6f 73 2f 6f 75 74 2f 61 63 74 69 76 65 2f 63 68 61 6e 00 00 00 00 "
            "2c 73 00 00 31 2d 33 2c 37 00 00 00");
// The packet has 36 bytes, 0x24: the address has 20 characters and gets four zero bytes, because
// an OSC string ends with at least one and fills a multiple of four. The types take 4 bytes and
// the text takes 8.
const std::string SelectionText = "/eos/out/active/chan 1-3,7";

TEST_F(OscMessageTest, RecognizesTheFramingAndAnswersInIt) {
    const struct {
        OscFraming framing;
        std::string bytes;
        std::string answer;
    } cases[] = {
        {OscFraming::BigEndianSize, FromHex("00 00 00 24") + Selection, FromHex("00 00 00 0c")},
        {OscFraming::LittleEndianSize, FromHex("24 00 00 00") + Selection, FromHex("0c 00 00 00")},
        {OscFraming::Slip, FromHex("c0") + Selection + FromHex("c0"), FromHex("c0")},
        {OscFraming::Slip, Selection + FromHex("c0"), FromHex("c0")}, // Without the first END.
    };
    for (const auto& [framing, bytes, answer] : cases) {
        // Splits the stream at every place, including before the first byte and after the last,
        // because a connection may deliver it in any pieces. Each time exactly one message must
        // come and nothing may be left over.
        for (size_t cut = 0; cut <= bytes.size(); ++cut) {
            framing_ = OscFraming::Unknown;
            Messages messages = Receive(bytes.substr(0, cut));
            for (std::string& message : Receive(bytes.substr(cut)))
                messages.push_back(std::move(message));
            ASSERT_EQ(messages, Messages{SelectionText}) << cut;
            ASSERT_EQ(framing_, framing);
            ASSERT_EQ(received_.GetLength(), 0U);
        }
        // The framing is still known from the last round, and one call has to deliver both
        // messages.
        EXPECT_EQ(Receive(bytes + bytes), (Messages{SelectionText, SelectionText}));

        Core::IO::Buffer output;
        // The message takes 12 bytes, which the sizes state as 0c. Its last byte, C0, is also the
        // END of SLIP, so there it becomes DB DC, and a real END follows.
        ASSERT_TRUE((OscMessage{U"/a", {{.type = 'i', .integer = 0xC0}}}.Encode(framing, output)));
        const bool isSlip = framing == OscFraming::Slip;
        EXPECT_EQ(std::string(output.GetData(), output.GetData() + output.GetLength()),
                  answer + FromHex("2f 61 00 00 2c 69 00 00 00 00 00") + FromHex(isSlip ? "db dc c0" : "c0"));
    }
    Core::IO::Buffer output;
    // Before the framing is known, nothing can be encoded, and the output stays empty.
    EXPECT_FALSE((OscMessage{U"/a", {}}.Encode(OscFraming::Unknown, output)));
    EXPECT_EQ(output.GetLength(), 0U);
}

TEST_F(OscMessageTest, ReadsWhatItWrites) {
    // With its zero byte, abc fills four bytes exactly, while abcd needs eight. The integer and
    // the last text contain the two special bytes of SLIP, C0 and DB, if the text is written with
    // one byte per character.
    const OscMessage message{U"/abc",
                             {{.type = 's', .text = U"abc"},
                              {.type = 's', .text = U"abcd"},
                              {.type = 'T'},
                              {.type = 'f', .number = -1.5F},
                              {.type = 'i', .integer = -0x24003F25}, // DB FF C0 DB
                              {.type = 's', .text = U"\u00C0\u00DB\u0416"}}};
    for (const OscFraming framing :
         {OscFraming::LittleEndianSize, OscFraming::BigEndianSize, OscFraming::Slip}) {
        // Set in advance: this test is about the content, not about recognizing the framing.
        framing_ = framing;
        Core::IO::Buffer output;
        ASSERT_TRUE(message.Encode(framing, output));
        // The Cyrillic letter can't be represented in what is written and comes back as a blank.
        EXPECT_EQ(Receive({output.GetData(), output.GetData() + output.GetLength()}),
                  Messages{"/abc abc abcd T -1.5 -603995941 \u00C0\u00DB "});
    }
}

TEST_F(OscMessageTest, SkipsWhatItCannotRead) {
    // The first packet also settles the framing for those after it. In it, 00x8 means eight zero
    // bytes, which makes up the 16 that its size states. Where arguments are cut off, the message
    // still comes, with 0 or an empty text in their place: of the integer after the blob, only one
    // of four bytes is there.
    const struct {
        const char* packet;
        Messages messages;
    } cases[] = {
        {"00 00 00 10 2f 61 00 00 2c 64 00 00 00x8", {}}, // A double,
        {"00 00 00 08 23 62 75 6e 64 6c 65 00", {}},      // a bundle,
        {"00 00 00 08 2f 6e 6f 00 2c 00 00 00", {}},      // one that is not wanted,
        {"00 00 00 00", {}},                              // nothing at all.
        {"00 00 00 11 2f 61 00 00 2c 62 69 00 00 00 00 01 ff 00 00 00 00", {"/a b 0"}}, // Cut off.
        {"00 00 00 08 2f 61 00 00 2c 69 73 00", {"/a 0 "}},              // Without its arguments.
        {"00 00 00 0c 2f 61 00 00 2c 62 69 00 ff ff ff ff", {"/a b 0"}}, // Longer than all.
    };
    // Follows each packet, to show that exactly the stated size was skipped. One byte too many or
    // too few would garble this message.
    const std::string next = FromHex("00 00 00 0c 2f 62 00 00 2c 69 00 00 00 00 00 07");
    // A copy, because the expected messages are extended below.
    for (auto [packet, messages] : cases) {
        messages.push_back("/b 7");
        EXPECT_EQ(Receive(FromHex(packet) + next), messages) << packet;
    }
}

TEST_F(OscMessageTest, GivesUpOnOtherProtocols) {
    // None of these begins like a known framing or, in the last case, ends: two MiB without an END
    // are too much to wait for.
    for (const std::string& bytes : {std::string("HTTP/1.1 200 OK"), FromHex("00 10 00 01"),
                                     FromHex("2f 61 62 00 41"), "/abcd" + std::string(2 << 20, 'x')}) {
        framing_ = OscFraming::Unknown;
        EXPECT_EQ(Receive(bytes), Messages());
        EXPECT_EQ(framing_, OscFraming::Unusable);
        // Giving up is final. Even a proper message is dropped then, and the buffer is emptied, so
        // that it can't grow with a stream that nobody reads.
        EXPECT_EQ(Receive(FromHex("00 00 00 24") + Selection), Messages());
        EXPECT_EQ(received_.GetLength(), 0U);
    }
}

} // namespace
} // namespace Communication::Base
