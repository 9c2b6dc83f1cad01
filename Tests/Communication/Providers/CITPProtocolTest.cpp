/*
 * Compares the messages with their bytes on the wire, in both directions, and cuts byte streams
 * into messages. EncodeBytes() gives a whole message with its header, while DecodeBytes() takes
 * the fields alone, because the reader is expected to stand behind the header and the code.
 * ExpectFields() joins the two: it encodes, decodes and encodes again, so the message types need
 * no comparison of their own. The tests after that cover counts that promise too much, streams
 * that arrive in pieces, and texts that have to be tidied up.
 */
#include "Communication/Providers/CITP/CITPMessages.h"
#include "Communication/Providers/CITP/QVEXMessages.h"
#include "ProviderFixture.h"

namespace Communication::Providers::CITPProtocol {
namespace {

using Core::IO::MemoryStreamReader;

template <typename Message>
std::string EncodeBytes(const Message& message, uint16_t requestIndex = 0) {
    const Core::IO::Buffer bytes = Encode(message, requestIndex);
    return {bytes.GetData(), bytes.GetData() + bytes.GetLength()};
}

template <typename Message>
std::optional<Message> DecodeBytes(const std::string& fields) {
    MemoryStreamReader reader(fields.data(), static_cast<uint32_t>(fields.size()));
    return Decode<Message>(reader);
}

/// The fields alone, in hexadecimal, come out and go in; cut anywhere, they don't. The last ones may be open.
template <typename Message>
void ExpectFields(const Message& message, const std::string& hex, size_t openLength = 0) {
    const std::string fields = FromHex(hex);
    const std::string bytes = EncodeBytes(message);
    ASSERT_GE(bytes.size(), fields.size());
    EXPECT_EQ(bytes.substr(bytes.size() - fields.size()), fields);
    // The header that all messages share takes 20 bytes. Behind it FPTC has its code and four more
    // bytes, MSEX two bytes of version before the code, and the other layers the code alone.
    const std::string subHeader = bytes.substr(20, bytes.size() - fields.size() - 20);
    EXPECT_EQ(subHeader.size(), Message::Kind.layer == FPTC ? 8 : Message::Kind.layer == MSEX ? 6 : 4);
    const std::optional<Message> decoded = DecodeBytes<Message>(fields);
    ASSERT_TRUE(decoded);
    // Comparing the bytes once more shows that no field was lost or changed on the way in.
    EXPECT_EQ(EncodeBytes(*decoded), bytes);
    // A message may be longer than its known fields; what follows them is passed over.
    EXPECT_TRUE(DecodeBytes<Message>(fields + "more"));
    // Cuts within the last openLength bytes are left out of the check. With 16 bytes of fields and
    // an openLength of 5, the lengths 0 to 10 must fail.
    for (size_t length = 0; length + openLength < fields.size(); ++length)
        EXPECT_FALSE(DecodeBytes<Message>(fields.substr(0, length))) << length;
}

TEST(CITPProtocolTest, WholeMessages) {
    const std::string header = "43 49 54 50 01 00 00 00 ";
    // The first number is the length of the whole message, low byte first: 20 bytes of header, 4
    // of code and 5 for "Desk" with its zero make 29, or 1D 00 00 00. The next four bytes give the
    // number of parts, 1, and the index of this part, 0, in 16 bits each.
    const std::pair<std::string, std::string> cases[] = {
        {EncodeBytes(PINF_PeerName{U"Desk"}), "1D 00x3 01 00x3 50 49 4E 46 50 4E 61 6D 44 65 73 6B 00"},
        {EncodeBytes(SDMX_Capabilities{{2, 3, 101, 102, 105}}),
         "24 00x3 01 00x3 53 44 4D 58 43 61 70 61 05 00 02 00 03 00 65 00 66 00 69 00"},
        {EncodeBytes(SDMX_ChannelBlock{false, 0, 9, {1, 2, 3}}),
         "21 00x3 01 00x3 53 44 4D 58 43 68 42 6B 00 00 09 00 03 00 01 02 03"},
        {EncodeBytes(QVEX_EnterShow{U"Show1"}),
         "24 00x3 01 00x3 51 56 45 58 00 01 02 00 53 00 68 00 6F 00 77 00 31 00 00 00"},
        {EncodeBytes(MSEX_ClientInformation{{0x0100, 0x0101, 0x0102}}),
         "21 00x3 01 00x3 4D 53 45 58 01 02 43 49 6E 66 03 00 01 01 01 02 01"},
        {EncodeBytes(FPTC_SendPatch{}), "1E 00x3 01 00x3 46 50 54 43 53 50 74 63 00x4 00 00"},
        {EncodeBytes(QVEX_ClearRecorder{}), "18 00x3 01 00x3 51 56 45 58 00 04 01 00"},
    };
    for (const auto& [bytes, hex] : cases)
        EXPECT_EQ(bytes, FromHex(header + hex)) << hex;
    // The request index stands in bytes 6 and 7 of the header, so a reply can be matched to its
    // request.
    EXPECT_EQ(EncodeBytes(QVEX_NACK{}, 7),
              FromHex("43 49 54 50 01 00 07 00 19 00x3 01 00x3 51 56 45 58 FF FF FF FF 00"));
}

TEST(CITPProtocolTest, StandardFields) {
    ExpectFields(PINF_PeerName{U"Desk"}, "44 65 73 6B 00");
    // This text has one byte per character. U+2026 doesn't fit and goes out as a space, unlike
    // U+00E4 below, which is the single byte E4.
    ExpectFields(PINF_PeerLocation{0x1234, U"A", {}, U"R\u2026"}, "34 12 41 00 00 52 20 00");
    ExpectFields(SDMX_Capabilities{}, "00 00");
    ExpectFields(SDMX_UniverseName{3, U"\u00E4"}, "03 E4 00");
    ExpectFields(SDMX_EncryptionIdentifier{U"Hog4"}, "48 6F 67 34 00");
    // The blind flag and the universe take a byte each, the first channel and the number of levels
    // two: 0x0100 becomes 00 01, and the two levels 02 00.
    ExpectFields(SDMX_ChannelBlock{true, 2, 0x0100, {7, 8}}, "01 02 00 01 02 00 07 08");
    ExpectFields(SDMX_ChannelList{{{1, 0x0101, 255}, {2, 3, 4}}}, "02 00 01 01 01 FF 02 03 00 04");
    ExpectFields(SDMX_SetExternalSource{U"VC/1"}, "56 43 2F 31 00");
    ExpectFields(SDMX_SetExternalUniverseSource{9, U"VC/1"}, "09 56 43 2F 31 00");
    ExpectFields(FPTC_Patch{0x0102, 3, 0, 0x0405, 6, U"M", U"N"}, "02 01 03 00 05 04 06 00 4D 00 4E 00");
    ExpectFields(FPTC_Unpatch{{1, 0x0203}}, "02 00 01 00 03 02");
    ExpectFields(FPTC_SendPatch{{5}}, "01 00 05 00");
    ExpectFields(FSEL_Select{true, 0, {2, 11}}, "01 00 02 00 02 00 0B 00");
    ExpectFields(FSEL_Deselect{{2}}, "01 00 02 00");

    // MSEX writes identifiers as 36 characters of text, without a zero at the end, so the next
    // field follows at once.
    const Uuid uuid("07c94369-22b2-449f-aa4f-97ad56aed71b");
    const std::string uuidText =
        "30 37 63 39 34 33 36 39 2D 32 32 62 32 2D 34 34 39 66 2D 61 61 34 66 2D 39 37 "
        "61 64 35 36 61 65 64 37 31 62 ";
    // The product name has two bytes per character here and keeps U+2026 as 26 20, while the layer
    // names A and B have one.
    ExpectFields(MSEX_ServerInformation{U"P\u2026", 1, 2, {{U"A"}, {U"B"}}},
                 "50 00 26 20 00 00 01 02 02 41 00 42 00");
    ExpectFields(
        MSEX_ServerInformation2{uuid, U"P", 1, 2, 3, {0x0102}, 4, {Tag("JPEG")}, {Tag("RGB8")}, {{}}},
        uuidText + "50 00 00 00 01 02 03 01 02 01 04 00 01 4A 50 45 47 01 52 47 42 38 01 00");
    ExpectFields(MSEX_VideoSources{{{1, U"S", 2, 3, 0x0405, 1920, 1080}}},
                 "01 00 01 00 53 00 00 00 02 03 05 04 80 07 38 04");
    ExpectFields(MSEX_StreamFrame{1, Tag("JPEG"), 2, 3, {4, 5}}, "01 00 4A 50 45 47 02 00 03 00 02 00 04 05");
    ExpectFields(MSEX_StreamFrame2{uuid, {1, Tag("JPEG"), 2, 3, {4, 5}}},
                 uuidText + "01 00 4A 50 45 47 02 00 03 00 02 00 04 05");
    // The fields before the data length take 36 + 2 + 4 + 2 + 2 = 46 bytes. The first 36 are no
    // identifier when they are all x, yet the message is accepted, with a nil identifier in its
    // place.
    const auto nobody = DecodeBytes<MSEX_StreamFrame2>(std::string(46, 'x') + FromHex("00 00"));
    ASSERT_TRUE(nobody);
    EXPECT_TRUE(nobody->mediaServer.IsNil());

    // The version stands before the code with its high byte first, so 0x0100 is 01 00 in the
    // sub-header. In the version list of MSEX_ClientInformation the same number is 00 01.
    EXPECT_EQ(EncodeBytes(MSEX_RequestStream{0x0101, 1, Tag("JPEG"), 720, 405, 25, 5}).substr(20),
              FromHex("01 01 52 71 53 74 01 00 4A 50 45 47 D0 02 95 01 19 05"));
    EXPECT_EQ(EncodeBytes(MSEX_GetVideoSources{0x0100}).substr(20), FromHex("01 00 47 56 53 72"));
    EXPECT_EQ(EncodeBytes(MSEX_Nack{Tag("GELT")}).substr(20), FromHex("01 02 4E 61 63 6B 47 45 4C 54"));
}

TEST(CITPProtocolTest, ShowFields) {
    const std::string vectors = "00 00 80 3F 00x8 00 00 00 40 00x8 "; // (1, 0, 0) and (2, 0, 0)
    ExpectFields(QVEX_GetLiveViewImage{1, 2, 3, {1, 0, 0}, {2, 0, 0}}, "01 02 00 03 00 " + vectors);
    ExpectFields(QVEX_LiveViewStatus{1, 2, 3, {1, 0, 0}, {2, 0, 0}}, "01 02 00 03 00 " + vectors);
    ExpectFields(QVEX_LiveViewImage{1, {7, 8}}, "01 02 00 00 00 07 08");
    ExpectFields(QVEX_SetCueRecordingCapabilities{1, {{U"I", U"", U"V"}}},
                 "01 01 49 00 00 00 00 00 56 00 00 00");
    ExpectFields(QVEX_RecordCue{{{U"I", U"V"}}}, "01 49 00 00 00 56 00 00 00");
    ExpectFields(QVEX_SetClearRecorderCapability{2}, "02");
    ExpectFields(QVEX_SetRotationMode{1}, "01");
    ExpectFields(QVEX_FixtureRemove{{0x01020304}}, "01 00 04 03 02 01");
    ExpectFields(QVEX_FixtureSelection{{1, 2}}, "02 00 01 00x3 02 00x3");
    ExpectFields(QVEX_FixtureConsoleStatus{{{5, true, false}}}, "01 00 05 00x3 01 00");
    ExpectFields(QVEX_LaserFeedList{6, {{U"L"}}}, "06 00x3 01 4C 00 00 00");
    ExpectFields(QVEX_LaserFeedControl{1, 25}, "01 19");
    // One point takes five bytes. They are the open part, so a frame that ends among them may be
    // accepted or refused.
    ExpectFields(QVEX_LaserFeedFrame{6, 1, 2, 1, {1, 2, 3, 4, 5}}, "06 00x3 01 02 00x3 01 00 01 02 03 04 05",
                 5);
    ExpectFields(QVEX_LaserFeedEncryption{U"R"}, "52 00 00 00");

    const Uuid uuid("00112233-4455-6677-8899-aabbccddeeff");
    // Identifiers of 16 bytes come in two orders. The mixed one turns around the first three
    // groups, so 00112233 becomes 33 22 11 00, and leaves the last eight bytes as they are.
    const std::string networkOrder = "00 11 22 33 44 55 66 77 88 99 AA BB CC DD EE FF ";
    const std::string mixedOrder = "33 22 11 00 55 44 77 66 88 99 AA BB CC DD EE FF ";
    ExpectFields(QVEX_FixtureIdentify{{{uuid, 7}}}, "01 00 " + networkOrder + "07 00x3");
    const QVEX_FixturePlace place{true, 1, 0x0203, U"U", 4, U"C", {}, {1, 0, 0}, {2, 0, 0}};
    const std::string placeBytes = "01 01 03 02 55 00 00 00 04 00 43 00 00 00 00 00 " + vectors;
    ExpectFields(QVEX_FixtureModify{{{5, 0x3F, place}}}, "01 00 05 00x3 3F " + placeBytes);

    using Type = QVEX_FixtureList::IdentifierType;
    // NewFixtures goes out as the first byte, 01, before the 16-bit count of fixtures.
    QVEX_FixtureList list{QVEX_FixtureList::NewFixtures, {{5, U"M", U"N", U"O", 6, true, {}, place}}};
    QVEX_FixtureList::Fixture& fixture = list.fixtures.front();
    fixture.AddIdentifier(Type::Library, uuid);
    fixture.AddIdentifier(Type::Mode, {});
    fixture.AddIdentifier(Type::Fixture, uuid);
    // Each identifier carries its length, 02 00 here, so one of an unknown type can be read past
    // and kept for encoding.
    fixture.identifiers.push_back({7, {1, 2}}); // Nobody knows this type.
    // The types are 2 for the library, 3 for the mode and 4 for the fixture. The library's
    // identifier is in mixed order, the fixture's in network order.
    ExpectFields(list, "01 01 00 05 00x3 4D 00 00 00 4E 00 00 00 4F 00 00 00 06 00 01 04 02 10 00 " +
                           mixedOrder + "03 10 00 00x16 04 10 00 " + networkOrder + "07 02 00 01 02 " +
                           placeBytes);
    EXPECT_EQ(fixture.FindIdentifier(Type::Library), uuid);
    EXPECT_EQ(fixture.FindIdentifier(Type::Fixture), uuid);
    // With 15 bytes left the identifier can't be a Uuid, and looking for it gives nil, as if it
    // were missing.
    fixture.identifiers.front().data.pop_back();
    EXPECT_TRUE(fixture.FindIdentifier(Type::Library).IsNil());
}

TEST(CITPProtocolTest, FixturesWithoutAPatchComeFirst) {
    std::vector<QVEX_FixtureList::Fixture> fixtures;
    const auto add = [&](bool isPatched, uint8_t universe, uint16_t address) {
        fixtures.emplace_back().place = {isPatched, universe, address, {}, 0, {}, {}, {}, {}};
    };
    // The address tells the entries apart after sorting: 0 is the one without a patch. Patched
    // ones go by universe and then by address, so 400 in universe 0 comes before 10 in universe 1.
    add(true, 1, 10);
    add(false, 0, 0);
    add(true, 0, 400);
    add(true, 0, 30);
    std::ranges::sort(fixtures, [](const auto& a, const auto& b) {
        return QVEX_FixtureList::FixturePatchComparer().Compare(a, b) < 0;
    });
    std::vector<int> addresses;
    for (const QVEX_FixtureList::Fixture& fixture : fixtures)
        addresses.push_back(fixture.place.address);
    EXPECT_EQ(addresses, std::vector({0, 30, 400, 10}));
}

TEST(CITPProtocolTest, CountsAreNotTrusted) {
    // The count says 65535 fixtures and nothing follows; below, one level follows where 65535 are
    // announced. Both must fail for want of data.
    EXPECT_FALSE(DecodeBytes<QVEX_FixtureList>(FromHex("00 FF FF")));
    EXPECT_FALSE(DecodeBytes<SDMX_ChannelBlock>(FromHex("00 00 00 00 FF FF 01")));
    // More than the count can tell.
    EXPECT_EQ(EncodeBytes(SDMX_Capabilities{std::vector<uint16_t>(70000)}).size(), 24U + 2 + 2 * 65535);
}

/// The codes of the messages that come out of a stream that arrives in pieces of this length.
std::vector<std::string> Split(const std::string& stream, size_t pieceLength) {
    std::vector<std::string> codes;
    std::vector<uint8_t> waiting;
    for (size_t i = 0; i < stream.size(); i += pieceLength) {
        const std::string piece = stream.substr(i, pieceLength);
        waiting.insert(waiting.end(), piece.begin(), piece.end());
        // SplitStream() hands out whole messages and returns how many bytes at the front are done
        // with. The code is taken from bytes 20 to 23, which suits PINF and SDMX, the layers used
        // here.
        const size_t done = SplitStream(waiting, [&](std::span<const uint8_t> message) {
            codes.emplace_back(message.begin() + 20, message.begin() + 24);
        });
        // What is left is the start of a message that goes on in the next piece; without it no
        // message longer than a piece would come out.
        waiting.erase(waiting.begin(), waiting.begin() + static_cast<ptrdiff_t>(done));
    }
    return codes;
}

TEST(CITPProtocolTest, StreamsFallIntoMessages) {
    const std::string name = EncodeBytes(PINF_PeerName{U"Desk"});
    const std::string levels = EncodeBytes(SDMX_ChannelBlock());
    std::string newer = name;
    // Byte 5 belongs to the version, byte 11 is the highest of the length, and 19 is less than the
    // header alone. In all three cases reading has to go on at the next message, although the
    // length can't be used to find it.
    newer[5] = 1;
    std::string tooLong = name;
    tooLong[11] = 1;
    std::string tooShort = name;
    tooShort[8] = 19;
    const std::pair<std::string, std::vector<std::string>> cases[] = {
        {name + levels, {"PNam", "ChBk"}},
        {"CIT" + name + "noise CITP" + levels, {"PNam", "ChBk"}},
        {std::string(100'001, 'C') + name, {"PNam"}},
        {std::string(99'999, 'x') + name, {"PNam"}},
        {newer + tooLong + levels + tooShort + levels, {"ChBk", "ChBk"}},
        {name.substr(0, name.size() - 1), {}},
    };
    for (const auto& [stream, codes] : cases) {
        // Single bytes and sevens split the header, the code and the fields in different places;
        // the whole stream at once brings several messages in one call.
        for (const size_t length : {size_t{1}, size_t{7}, stream.size()})
            EXPECT_EQ(Split(stream, length), codes) << stream.size() << " in pieces of " << length;
    }
}

TEST(CITPProtocolTest, KeptTextsAreShortAndInOneLine) {
    // Line feed, tab and the control character U+0085 each become a space, and a letter beyond
    // ASCII stays.
    EXPECT_EQ(CleanText(U"a\nb\tc\u0085d\u00E4"), U"a b c d\u00E4");
    EXPECT_EQ(CleanText(String::FromLatin1(std::string(300, 'x').c_str())).GetLength(), 255U);
}

} // namespace
} // namespace Communication::Providers::CITPProtocol
