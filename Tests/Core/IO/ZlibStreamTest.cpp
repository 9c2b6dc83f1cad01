/*
 * Checks that data survives packing and unpacking, and that damage shows as a failure. Pack sends
 * data through a DeflateStreamWriter into a LimitedWriter, and the tests feed the result, whole,
 * cut or altered, through a SmallReader to an InflateStreamReader. Both ends use buffers of eight
 * bytes almost throughout, so the packed stream is cut at many places.
 */
#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "StreamFixtures.h"

#include <gtest/gtest.h>

using namespace Core::IO;

namespace {

std::string Pack(const std::string& data) {
    LimitedWriter sink;
    DeflateStreamWriter writer(sink, 6);
    writer.Write(data.data(), static_cast<uint32_t>(data.size()));
    // The sink isn't finished by itself, so this call also has to bring out what waits in the
    // sink's buffer.
    writer.Finish();
    EXPECT_FALSE(writer.IsFailed());
    return sink.GetData();
}

} // namespace

TEST(ZlibStreams, GiveBackWhatWasWritten) {
    const std::string data = MakeData(300'000);
    // The packed stream carries its own end. What follows it in the source must neither be
    // returned nor count as a failure.
    SmallReader source(Pack(data) + "something else");
    InflateStreamReader reader(source);
    EXPECT_EQ(ReadAll(reader), data);
    EXPECT_EQ(reader.GetRemaining(), 0);
    EXPECT_FALSE(reader.IsFailed());

    // Reading past the end is not shown, but nothing more comes.
    EXPECT_EQ(reader.Read<uint32_t>(), 0);
    EXPECT_FALSE(reader.IsFailed());
}

TEST(ZlibStreams, KnowNothingOfTheRestUntilTheEnd) {
    // The packed form lies in the reader's own buffer long before the text is read.
    const std::string text(100'000, 'x');
    // 100,001 is 0x000186A1, the length plus one, with its low byte first.
    SmallReader source(Pack(Bytes("\xA1\x86\1\0") + text), true, 100'000);
    InflateStreamReader reader(source);
    EXPECT_EQ(reader.ReadString().GetLength(), 100'000);
}

TEST(ZlibStreams, ShowTextsThatAreShorterThanAnnounced) {
    for (const uint32_t rest : {10u, 100'000u}) { // The end is in sight, or not yet.
        SmallReader source(Pack(Bytes("\xFF\xFF\xFF\xFF") + std::string(rest, 'x')));
        InflateStreamReader reader(source);
        EXPECT_TRUE(reader.ReadString().IsNull());
        EXPECT_TRUE(reader.IsFailed());
    }
}

TEST(ZlibStreams, AnEmptyStreamIsWhole) {
    const std::string packed = Pack("");
    // Two bytes of header, an empty last block, and the checksum of nothing, which is 1.
    EXPECT_EQ(packed, Bytes("\x78\x9C\3\0\0\0\0\1"));
    SmallReader source(packed);
    InflateStreamReader reader(source);
    EXPECT_EQ(ReadAll(reader), "");
    EXPECT_FALSE(reader.IsFailed());
}

TEST(ZlibStreams, NoticeDamageAndMissingData) {
    const std::string data = MakeData(100'000);
    const std::string packed = Pack(data);
    const auto read = [](const std::string& damaged, bool& hasFailed) {
        SmallReader source(damaged);
        InflateStreamReader reader(source);
        std::string result = ReadAll(reader, 1000);
        hasFailed = reader.IsFailed();
        return result;
    };
    bool hasFailed = false;
    for (const size_t size : {size_t{0}, size_t{1}, packed.size() / 2, packed.size() - 1}) {
        const std::string start = read(packed.substr(0, size), hasFailed);
        EXPECT_TRUE(hasFailed) << size;
        EXPECT_TRUE(data.starts_with(start)) << size;
        // The data packs evenly, so half of the packed bytes should give about half of the text.
        // With 100,000 bytes at least 44,000 must arrive before the failure.
        EXPECT_GE(start.size() + 1000, data.size() * size / packed.size() * 9 / 10) << size;
    }
    // These places hit the header, the packed data and the checksum at the end. The text isn't
    // compared, as wrong bytes may come out before the damage is noticed.
    for (const size_t place : {size_t{0}, packed.size() / 2, packed.size() - 1}) {
        std::string damaged = packed;
        damaged[place] ^= 0x55;
        read(damaged, hasFailed);
        EXPECT_TRUE(hasFailed) << place;
    }
}

TEST(ZlibStreams, TheWriterFailsWithItsSinkAndAfterItsEnd) {
    LimitedWriter small(1000);
    DeflateStreamWriter failing(small, 6);
    const std::string data = MakeData(100'000);
    failing.Write(data.data(), 100'000);
    failing.Finish();
    EXPECT_TRUE(failing.IsFailed());

    LimitedWriter sink;
    DeflateStreamWriter writer(sink, 6);
    writer.Finish();
    const std::string whole = sink.GetData();
    EXPECT_FALSE(writer.IsFailed());
    writer.Write<uint8_t>(1);
    EXPECT_TRUE(writer.IsFailed());
    // A second end must not add bytes to the stream.
    writer.Finish();
    EXPECT_EQ(sink.GetData(), whole);
}
